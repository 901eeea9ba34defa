#include "Game/FrontEnd/GCWarning.h"

#include "Game/Menus/Overlays.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"

static CVController& AddButtons(CVMode& mode) {
    constexpr CVControllerChannelDesc Channels[] = {{"Any"}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA},   {0, qiButtonB},  {0, qiButtonX}, {0, qiButtonY},
                                                {0, qiButtonZ},   {0, qiStart},    {0, qiButtonL}, {0, qiButtonR},
                                                {0, qiAnalogueL}, {0, qiAnalogueR}};
    return mode.AddController(0, Channels, Bindings);
}

CGameMode_GCWarning::CGameMode_GCWarning()
    : CBootMode("CGameMode_GCWarning", "GC Warning", 0.5f), m_xButtons(AddButtons(*this)) {}

void CGameMode_GCWarning::Begin() {
    m_eState = State::Reading;
    m_fTime = 0;
    if (auto* bar = CFindOverlay(*this, "FlashingBar")) bar->FadeAlpha(255);
}

void CGameMode_GCWarning::UpdateScreen() {
    if (m_eState == State::FadingIn) return;
    m_fTime += g_fFrameTime;
    if (m_eState == State::Reading && m_fTime >= 1.5f) {
        m_eState = State::Waiting;
        auto* bar = CFindOverlay(*this, "FlashingBar");
        if (bar) bar->FadeAlphaBetween(255, 0, CVCurve::EaseInOut, CVCycle::ThereAndBack, 1);
        return;
    }
    const bool isPressed = m_xButtons.GetChannel(0).m_eEvent == qiChannelEvent::Press;
    if (m_eState == State::Waiting && (isPressed || m_fTime >= 60)) PassOver();
}

void CGameMode_GCWarning::PassOver() {
    if (auto* bar = CFindOverlay(*this, "FlashingBar")) bar->FadeAlpha(0);
    LeadTo("CGameMode_Logos");
}
