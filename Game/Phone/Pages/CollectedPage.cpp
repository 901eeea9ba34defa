/*
 * Shows the tokens of each girl in two columns, with the money held and spent below. Update only
 * waits for the way back; the figures are read afresh from the progress at each drawing, which
 * also advances the spin of the played girl's portrait.
 */
#include "Game/Phone/Pages/CollectedPage.h"

#include <cmath>

#include "Game/Phone/Pages/ContactsPage.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

CPDAPageId CPDACollectedPage::Update() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK"});
    return IsPressed(CMenuPad::Back) ? CPDAPageId::Home : CPDAPageId::Collected;
}

float CPDACollectedPage::SpinIcon(float width) {
    constexpr float Speed = 4;  // in a second
    // Kept within one full turn, so the angle does not grow and lose precision. At 4 radians a
    // second a turn takes about 1.6 seconds.
    m_fSpin = std::fmod(m_fSpin + Speed * g_fFrameTime, 2 * qmPi);
    // For a width of 64 this gives -64 at the start, 0 after a quarter turn and 64 after half a
    // turn.
    return -width * std::cos(m_fSpin);
}

void CPDACollectedPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_COLLECTED");
    if (!CProgress::Find()) return;
    const CProgress& progress = CProgress::Get();
    for (int girl = 0; girl < CGirlCount; ++girl) {
        constexpr float Size = 64;
        // Girls 0 and 1 stand in the upper row and the next two below; even numbers are on the
        // left.
        const float x = girl % 2 ? 90 : -90, y = girl < 2 ? 165 : 45;
        const CPageText text{.m_eAlign = qdAlignX::Left};
        screen.DrawText(CGetContactName(girl), x - 30, y, text);
        const std::u16string count = qkSprintfWide(u"%u/25", uint32_t(progress.GetGirlTokens(CGirl(girl))));
        const float top = y - 55, height = screen.DrawText(count, x, top, text) / text.m_fScale,
                    left = x - screen.GetTextWidth(count, text) / text.m_fScale / 2;
        const float width = CGirl(girl) == progress.m_ePlayed ? SpinIcon(Size) : Size;
        CDrawPortrait(screen, girl, left - 20, top - height / 2, width, Size);
    }
    auto draw = [&](int amount, float icon, float x) {
        constexpr qdEdges UpsideDown{0, 1, 1, 0};  // as the picture is kept
        screen.DrawPicture("pda_style", icon, -133, 64, 64, 127, UpsideDown);
        screen.DrawText(qkSprintfWide(u"%u", uint32_t(amount)), x, -117, {.m_eAlign = qdAlignX::Left});
    };
    draw(progress.GetMoney(), -128, -91);
    draw(progress.GetMoneySpent(), 52, 91);
}
