#include "Game/Phone/Pages/CollectedPage.h"

#include <cmath>

#include "Game/Common/Texts.h"
#include "Game/Phone/Pages/ContactsPage.h"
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
        constexpr float Turn = 4, Size = 60, Haste = 0.35f;  // radians in a second
        float x = girl % 2 ? 95 : -95, y = girl < 2 ? 155 : 35;
        // Who is played turns like a coin, but is hardly ever seen from the side.
        const float turned = std::cos(m_fTime * Turn);
        const bool turns = CGirl(girl) == progress.m_ePlayed;
        const float width = turns ? Size * std::copysign(std::pow(std::abs(turned), Haste), turned) : Size;
        CDrawPortrait(screen, girl, x - 40, y - 72, width, Size);
        screen.DrawText(CGetContactName(girl), x, y);
        screen.DrawText(qkSprintfWide(u"%u/25", uint32_t(progress.GetTokens(CGirl(girl)))), x + 40, y - 35);
        screen.DrawPicture("icon_token", x + 40, y - 91, 34, 34);
    }
    // So many the city's counter shows, and whoever takes hearts.
    screen.DrawText(qkSprintfWide(CFindText("PDA_TOKENS_TOGETHER"), uint32_t(progress.GetTokens())), 0, -74);
    auto draw = [&](Name picture, int amount, Name what, float x) {
        screen.DrawPicture(picture, x, -140, 56, 56);
        screen.DrawText(qkSprintfWide(u"%u", uint32_t(amount)), x + 38, -126, {.m_eAlign = qdAlignX::Left});
        screen.DrawText(what, x + 30, -172, {.m_fScale = 0.95f});
    };
    draw("pda_money", progress.GetMoney(), "PDA_MONEY_LEFT", -130);
    draw("pda_style", progress.GetMoneySpent(), "PDA_MONEY_SPENT", 50);
}
