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
    void Update() { m_pxActor->Update(g_fFrameTime); }

    void SwitchScreen(bool on);

    // Before the frame's own picture: what is drawn covers the screen.
    void DrawScreen(const std::function<void()>& drawPage);
    void Draw();

private:
    Ref<CVChannelActorResource> m_pxActor;
    Ref<CVTextureResource> m_pxScreenBase;
    std::unique_ptr<qdRenderTexture> m_pxScreen;  // while it is on
};

// ---- For the pages. Their screen is 410 wide and 478 high, with the origin in its middle and y upwards.

void CSetScreenScale(float scale);
void CDrawOnScreen(qdTexture* texture, float x, float y, float width, float height, uint8_t alpha = 127,
                   float leftU = 0, float topV = 0, float rightU = 1,
                   float bottomV = 1);  // from its bottom left corner
