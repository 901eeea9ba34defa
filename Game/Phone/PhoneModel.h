// The phone itself: it comes up, shows a picture on its screen, and goes down again.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Quessa/Display/RenderTarget.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/Resources/GenericResource.h"

class CVMode;

class CPhoneModel {
public:
    explicit CPhoneModel(CVMode& owner);

    bool IsThere() const { return m_pxActor->GetInstance(); }
    void Play(Name movement, bool loop = false, float blend = 0);
    bool IsMoving(Name movement) const { return m_pxActor->IsPlaying(movement); }
    void Update() { m_pxActor->Update(g_fFrameTime); }

    void SwitchScreen(bool on);

    // Before the frame's own picture: what is drawn covers the screen.
    void DrawScreen(const std::function<void()>& drawPage);
    void Draw(qdTexture* cover);  // null: the one that it came with

private:
    Ref<CVChannelActorResource> m_pxActor;
    Ref<CVTextureResource> m_pxScreenBase, m_pxCoverBase;
    std::unique_ptr<qdRenderTexture> m_pxScreen;  // while it is on
};
