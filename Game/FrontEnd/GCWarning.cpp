/*
 * Shows a notice that cannot be closed at once. Begin starts the clock when the picture is clear;
 * after 1.5 seconds a bar starts to flash and a press counts, and after a minute the screen goes
 * on by itself. Both ways end in PassOver, which leads to the logos.
 */
#include "Game/FrontEnd/GCWarning.h"

#include "Game/Menus/Overlays.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"

static CVController& AddButtons(CVMode& mode) {
    constexpr CVControllerChannelDesc Channels[] = {{"A"},     {"B"}, {"X"}, {"Y"},        {"Z"},
                                                    {"Start"}, {"L"}, {"R"}, {"LTRIGGER"}, {"RTRIGGER"}};
    // The number in a binding is the place of its channel in the list above, so the two must be
    // changed together.
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonA},   {1, qiButtonB},  {2, qiButtonX}, {3, qiButtonY},
                                                {4, qiButtonZ},   {5, qiStart},    {6, qiButtonL}, {7, qiButtonR},
                                                {8, qiAnalogueL}, {9, qiAnalogueR}};
    return mode.AddController(0, Channels, Bindings);
}

CGameMode_GCWarning::CGameMode_GCWarning()
    : CBootMode("CGameMode_GCWarning", "GC Warning", 0.5f), m_xButtons(AddButtons(*this)) {}

void CGameMode_GCWarning::Begin() {
    m_eState = State::Reading;
    // After a reset this happens twice, at the press and again once the picture is clear, so
    // reading time counts from the second.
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
    bool isPressed = false;
    for (size_t i = 0; i < m_xButtons.GetChannelCount(); ++i)
        isPressed |= m_xButtons.GetChannel(i).m_eEvent == qiChannelEvent::Press;
    if (m_eState == State::Waiting && (isPressed || m_fTime >= 60)) PassOver();
}

void CGameMode_GCWarning::PassOver() {
    if (auto* bar = CFindOverlay(*this, "FlashingBar")) bar->FadeAlpha(0);
    LeadTo("CGameMode_Logos");
}
