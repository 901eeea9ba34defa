/*
 * Shows the tokens of the girls, with portrait and name, and below them the money held and the
 * money spent. Update advances the clock and leaves for the home page on Back; Draw reads that
 * clock to turn one portrait, and shows just the title while there is no progress.
 */
#include "Game/Phone/CollectedPage.h"

#include <cmath>

#include "Game/Phone/ContactsPage.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

CPDAPageId CPDACollectedPage::Update() {
    m_fTime += g_fFrameTime;
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK"});
    return IsPressed(CMenuPad::Back) ? CPDAPageId::Home : CPDAPageId::Collected;
}

void CPDACollectedPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_COLLECTED");
    if (!CProgress::Find()) return;
    const CProgress& progress = CProgress::Get();
    for (int girl = 0; girl < CGirlCount; ++girl) {
        constexpr float Turn = 4, Size = 64;  // radians in a second
        // Odd numbers go right and the first two go on top: girl 2 stands at x -95, y 45.
        float x = girl % 2 ? 95 : -95, y = girl < 2 ? 165 : 45;
        // Who is played turns like a coin.
        float width = CGirl(girl) == progress.m_ePlayed ? Size * std::cos(m_fTime * Turn) : Size;
        // A full turn takes 2 pi / 4, about 1.57 seconds. For half of it the cosine, and with it
        // the width, is negative.
        CDrawPortrait(screen, girl, x - 40, y - 60, width, Size);
        screen.DrawText(CGetContactName(girl), x, y);
        screen.DrawText(qkSprintfWide(u"%u/25", uint32_t(progress.GetTokens(CGirl(girl)))), x + 40, y - 45);
    }
    const std::pair<float, int> amounts[] = {{-150, progress.GetMoney()}, {30, progress.GetMoneySpent()}};
    for (const auto& [x, amount] : amounts) {
        screen.DrawPicture("pda_style", x, -130, 64, 64);
        screen.DrawText(qkSprintfWide(u"%u", uint32_t(amount)), x + 40, -116, {.m_eAlign = qdAlignX::Left});
    }
}
