/*
 * Moves a level of black between 0 and 1 and draws it over the whole screen. Update takes a fade
 * from Fading through Holding to Idle and then tells the listener. Only a weak reference to the
 * listener is kept here, so whoever wants the call must hold on to what FadeWithCallback returns.
 */
#include "Game/Common/ScreenFade.h"

#include <utility>

#include "Quessa/Display/FlatPicture.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/OverlaySet.h"

// A listener may begin the next fade.
void CScreenFade::TellListener() {
    if (Listener listener = std::exchange(m_pxListener, {}).lock()) (*listener)();
}

CScreenFade::Listener CScreenFade::FadeWithCallback(CFadeTo to, float seconds, std::function<void()> whenDone) {
    // This must come before the new listener is stored, because Fade calls and clears the one that
    // is waiting.
    Fade(to, seconds);
    auto listener = std::make_shared<std::function<void()>>(std::move(whenDone));
    m_pxListener = listener;
    return listener;
}

void CScreenFade::Fade(CFadeTo to, float seconds) {
    while (!m_pxListener.expired()) TellListener();  // a listener may begin another fade, which this one ends too
    m_fTarget = to == CFadeTo::Clear ? 0.0f : 1.0f;
    constexpr float Frame = 1 / 60.0f;
    if (seconds < Frame) return Finish();
    m_eState = State::Fading;
    // The rate is for the whole range: with 2 seconds, a fade from 0.5 to 1 takes only 1.
    m_fRate = 1 / seconds;
}

void CScreenFade::Finish() {
    m_fLevel = m_fTarget;
    m_eState = State::Holding;
    m_fHoldSteps = 3;
}

void CScreenFade::Update() {
    if (m_eState == State::Fading) {
        const float step = m_fRate * g_fFrameTime;
        const bool darkens = m_fLevel < m_fTarget;
        m_fLevel += darkens ? step : -step;
        // If the level is already at its target, the first step goes below it, and the fade
        // finishes at once.
        if (darkens ? m_fLevel > m_fTarget : m_fLevel < m_fTarget) Finish();
    } else if (m_eState == State::Holding) {
        m_fHoldSteps -= g_fFrameStep;
        if (m_fHoldSteps > 0) return;
        m_eState = State::Idle;
        TellListener();
    }
}

void CScreenFade::Draw() const {
    if (m_fLevel <= 0 || !g_bOverlaysEnabled) return;
    qdFlatDrawing flat;
    qdDrawPicture(nullptr, qdGetScreenEdges(), {0, 0, 0, uint8_t(m_fLevel * 127)});
}
