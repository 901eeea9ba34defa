/*
 * Offers a short menu of further pages, where one table gives each row its target, its text and
 * its part of the shared picture.
 */
#include "Game/Phone/Pages/SettingsPage.h"

#include "Game/Phone/PhoneMode.h"

struct CPDASettingsIcon {
    CPDAPageId m_ePage;
    Name m_xText;
    qdEdges m_xPart;
};
// The row number is the index here, for drawing as well as for choosing, and the list takes its
// length from this table.
constexpr CPDASettingsIcon Settings[] = {
    {CPDAPageId::Ringtones, "PDA_SETTINGS_RINGTONES", {0, 0, 0.48f, 1}},
    {CPDAPageId::Facias, "PDA_SETTINGS_FACIAS", {0.48f, 0, 1, 1}},
};

CPDASettingsPage::CPDASettingsPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    m_xList.SetCount(std::size(Settings));
}

CPDAPageId CPDASettingsPage::Update() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = "PDA_SELECT"});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    Move(m_xList);
    // Returning another page's number is what opens it. The cursor has moved already, so the press
    // counts for the row now marked.
    return IsPressed(CMenuPad::Accept) ? Settings[m_xList.GetChosen()].m_ePage : CPDAPageId::Settings;
}

void CPDASettingsPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_SETTINGS");
    m_xList.Draw([&](size_t row, float y) {
        uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xList.GetChosen());
        screen.DrawPicture("pda_setting_images", 0, y, 80, 80, alpha, Settings[row].m_xPart);
        screen.DrawTextKey(Settings[row].m_xText, 0, y - 40);
    });
}
