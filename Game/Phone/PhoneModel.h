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
    void Play(Name movement, bool loop = false);
    bool IsMoving(Name movement) const { return m_pxActor->IsPlaying(movement); }
    void Update();
    void StandAside(bool on) { m_bAside = on; }
    float GetWayAside() const { return m_fAside; }  // from 0 to 1
    void StandLower() { m_bLower = true; }          // below a text, for as long as the screen is on

    void SwitchScreen(bool on);

    // Before the frame's own picture: what is drawn covers the screen.
    void DrawScreen(const std::function<void()>& drawPage);
    void Draw(qdTexture* cover);  // null: the one that it came with

private:
    Ref<CVChannelActorResource> m_pxActor;
    Ref<CVTransform> m_pxPlace = new CVTransform;
    bool m_bAside = false, m_bLower = false;
    float m_fAside = 0, m_fLower = 0;
    Ref<CVTextureResource> m_pxScreenBase, m_pxCoverBase;
    std::unique_ptr<qdRenderTexture> m_pxScreen;  // while it is on
};
