/*
 * Runs a list of overlays from which the player picks one with a pad. Resolve measures centre and
 * spacing from the first and the last member, and ShowItems spreads a shorter list around the same
 * centre. The chosen item stands out by its size and a pulsing alpha. Update steps the selection
 * and reports moves and choices through two callbacks.
 */
#include "Game/Menus/OverlayMenu.h"

#include <cmath>

#include "Game/Common/ScreenFade.h"
#include "Game/Common/Sounds.h"
#include "Game/Menus/MenuRecords.h"
#include "Game/Menus/Overlays.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/Overlay.h"

constexpr float RestingAlpha = 64;

float CGetPulse(float time, float period) {
    // Swings between 32 and 96. With a period of 2 the peak comes at 0.5 and the lowest point at
    // 1.5.
    return period > 0 ? RestingAlpha + std::trunc(32 * std::sin(2 * qmPi * time / period)) : RestingAlpha;
}

void COverlayMenu::Resolve() {
    CVWorldNodeGroup::Resolve();
    m_xPad.emplace(GetWorld(), 0);
    m_iItems = GetMembers().size();
    if (m_iItems == 0) return;
    for (size_t i = 0; i < m_iItems; ++i) {
        if (GetItem(i)) GetItem(i)->FadeAlpha(RestingAlpha);
    }
    float top = CGetOverlayY(GetItem(0)), bottom = CGetOverlayY(GetItem(m_iItems - 1));
    m_fCentre = (top + bottom) / 2;
    // Y grows upwards, so this is positive: three items at 60, 20 and -20 give 80 / 2 = 40.
    if (m_iItems > 1) m_fSpacing = (top - bottom) / float(m_iItems - 1);
    SetSelection(0);
}

void COverlayMenu::SetController(int port) {
    // The old pad is destroyed first, which takes its controller out of the world before another
    // is added.
    m_xPad.emplace(GetWorld(), port);
}

void COverlayMenu::Release() {
    m_xPad.reset();
    CVWorldNodeGroup::Release();
}

CVWorldNodeOverlay* COverlayMenu::GetItem(size_t index) const {
    return index < GetMembers().size() ? GetMembers()[index].As<CVWorldNodeOverlay>() : nullptr;
}

void COverlayMenu::SetSelection(size_t index) {
    if (m_iItems == 0) return;
    m_iSelection = std::min(index, m_iItems - 1);
    HighlightSelection(0);
}

void COverlayMenu::SetItemEnabled(size_t index, bool enabled) {
    CVWorldNodeOverlay* item = GetItem(index);
    if (!item) return;
    if (enabled) {
        item->FadeRGB(127, 0, 68);
        m_xDisabled.reset();
    } else {
        item->FadeRGB(128, 128, 128);
        m_xDisabled = index;
    }
}

void COverlayMenu::ShowItems(size_t count) {
    m_iItems = std::min(count, GetMembers().size());
    for (size_t i = 0; i < GetMembers().size(); ++i) {
        CVWorldNodeOverlay* item = GetItem(i);
        if (!item) continue;
        item->SetVisible(i < m_iItems);
        // Two items around a centre of 20 with a spacing of 40 get the places 0.5 and -0.5, so
        // they stand at 40 and 0.
        float place = float(m_iItems - 1) / 2 - float(i);
        if (i < m_iItems) item->FadeY(m_fCentre + place * m_fSpacing);
    }
    SetSelection(0);
}

void COverlayMenu::HighlightSelection(float seconds) {
    static const CECMenu defaults;
    const CECMenu* own = GetEntityClass<CECMenu>();
    const CECMenu& settings = own ? *own : defaults;
    auto scale = [&](float size) {
        if (settings.m_bZoom && m_pxHighlighted) m_pxHighlighted->FadeScale(size, size, CVCurve::Linear, seconds);
    };
    scale(settings.m_fScale);
    if (m_pxHighlighted) m_pxHighlighted->FadeAlpha(RestingAlpha);
    // The change of item must stay between the two calls of scale: the first shrinks the old one,
    // the second enlarges the new one.
    m_pxHighlighted = GetItem(m_iSelection);
    scale(settings.m_fChosenScale);
}

void COverlayMenu::Move(int step) {
    do {
        m_iSelection = (m_iSelection + m_iItems + size_t(step)) % m_iItems;
    } while (!IsItemEnabled(m_iSelection));
    HighlightSelection(0.25f);
    CPlaySoundEffect(&GetWorld(), "ge_menu_move.wav");
    if (m_fnWhenMoved) m_fnWhenMoved(m_iSelection);
}

void COverlayMenu::Update() {
    CVWorldNodeGroup::Update();
    if (!GetEntityClass<CECMenu>()) return;
    float period = GetEntityClass<CECMenu>()->m_fPulseTime;
    m_fTime += g_fFrameTime;
    if (m_fTime > period) m_fTime -= period;
    if (m_iItems == 0) return;
    if (m_pxHighlighted) m_pxHighlighted->FadeAlpha(CGetPulse(m_fTime, period));

    const CWorldHost* host = CWorldHost::Find();
    // Input stops here, while the pulse above goes on.
    if (CIsScreenDark() || (host && host->IsFrozen(GetWorld()))) return;
    if (int step = m_xPad->GetStepY(); step != 0 && m_iItems > 1) Move(step);
    if (!m_xPad->IsPressed(m_eButton)) return;
    if (m_fnWhenTaken) m_fnWhenTaken(m_iSelection);
    CPlaySoundEffect(&GetWorld(), m_xSound);
}
