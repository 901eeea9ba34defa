/*
 * Shows the icons that open the other pages and is where the phone is closed. The cursor is an
 * index into the icon table and is kept in the phone's memory, so it lasts while other pages are
 * open. The lessons are asked before an icon opens or the phone closes, and a refusal only makes a
 * sound or repeats the hint.
 */
#include "Game/Phone/Pages/HomePage.h"

#include "Game/Common/Speech.h"
#include "Game/Phone/PhoneMode.h"

struct CPDAHomeIcon {
    Name m_xText;
    CPDAPageId m_ePage;
    qdEdges m_xPart;  // of the picture with all signs
};
// The order sets both the place in the grid, row by row, and the path of the cursor.
static constexpr CPDAHomeIcon Icons[] = {
    {"PDA_MESSAGES", CPDAPageId::Messages, {0.25f, 0, 0.5f, 0.33f}},
    {"PDA_CONTACTS", CPDAPageId::Contacts, {0.25f, 0.33f, 0.5f, 0.65f}},
    {"PDA_TASKS", CPDAPageId::Tasks, {0.5f, 0, 0.75f, 0.33f}},
    {"PDA_PHOTO", CPDAPageId::Photos, {0.5f, 0.33f, 0.75f, 0.65f}},
    {"PDA_SETTINGS", CPDAPageId::Settings, {0.75f, 0, 1, 0.32f}},
    {"PDA_INFO", CPDAPageId::Collected, {0.75f, 0.33f, 1, 0.64f}},
    {"PDA_MP3PLAYER", CPDAPageId::MusicPlayer, {0.5f, 0.66f, 0.75f, 1}},
    {"PDA_GPS", CPDAPageId::GPS, {0.25f, 0.66f, 0.5f, 1}},
    {"PDA_RETURNHOME", CPDAPageId::ReturnHome, {0.75f, 0.66f, 1, 1}},
};
constexpr int Columns = 3, IconCount = int(std::size(Icons));

CPDAHomePage::CPDAHomePage(CGameMode_PDA& phone) : CPDAPage(phone) {
    // Puts the cursor on the page she comes from. One without an icon, such as the ringtones,
    // leaves it where it was.
    auto before = std::ranges::find(Icons, phone.GetPreviousPage(), &CPDAHomeIcon::m_ePage);
    if (before != std::end(Icons)) phone.m_xMemory.m_iHomeIcon = size_t(before - std::begin(Icons));
}

// Left and right lead through all rows, as one reads.
void CPDAHomePage::MoveCursor() {
    int icon = int(m_xPhone.m_xMemory.m_iHomeIcon);
    // A step in Y counts three icons and one in X a single icon. From icon 2 a step right reaches
    // 3, the start of the next row; from 7 a step of three would give 10 and is dropped. Each step
    // is checked by itself, so one can fail and the other still count.
    for (int step : {m_xPhone.GetPad().GetStepY() * Columns, m_xPhone.GetPad().GetStepX()}) {
        if (icon + step >= 0 && icon + step < IconCount) icon += step;
    }
    // Silent when the edge has stopped the cursor.
    if (icon != int(m_xPhone.m_xMemory.m_iHomeIcon)) m_xPhone.PlayUISound(CPhoneMoves);
    m_xPhone.m_xMemory.m_iHomeIcon = size_t(icon);
}

CPDAPageId CPDAHomePage::Update() {
    CPhoneLessons& lessons = m_xPhone.m_xLessons;
    const bool mayClose = !lessons.HoldsPhone();
    m_xPhone.ShowPrompts({.m_xBack = mayClose ? Name("PDA_CLOSE") : Name(), .m_xAction = "PDA_SELECT"});
    MoveCursor();
    const CMenuPad& pad = m_xPhone.GetPad();
    if (pad.IsPressed(CMenuPad::Back)) {
        if (mayClose) {
            m_xPhone.Lower(false);
        } else {
            m_xPhone.PlayUISound(CPhoneRefuses);
            // The hint is left out while someone is speaking, so that it doesn't cut into the
            // speech.
            if (!CIsSpeaking()) lessons.RepeatTutorialHint();
        }
    } else if (pad.IsPressed(CMenuPad::Accept)) {
        const CPDAPageId chosen = Icons[m_xPhone.m_xMemory.m_iHomeIcon].m_ePage;
        // Asked only for a real press, as the call is not const and may move the lesson on.
        const bool isAllowed = lessons.AllowsIcon(chosen);
        m_xPhone.PlayUISound(isAllowed ? CPhoneChooses : CPhoneRefuses);
        if (isAllowed) return chosen;
    }
    return CPDAPageId::Home;
}

void CPDAHomePage::Draw(CPhoneScreen& screen) {
    constexpr Name Signs = "t_pda_icon_group";
    if (m_xPhone.m_xStore.m_iUnread > 0)
        screen.DrawPicture("Mail_UnRead_Icon_PDA", -49, 148, 64, 64, CPhoneScreen::GetPulse());
    screen.DrawPicture(Signs, 136, 182, 56, 56, 127, {0, 0, 0.25f, 0.33f});
    screen.DrawPicture(Signs, -144, 182, 56, 56, 127, {0, 0.33f, 0.25f, 0.66f});
    for (int i = 0; i < IconCount; ++i) {
        constexpr float Size = 70;
        // The divisions are whole numbers on purpose: icon 5 is in column 2 of row 1, which gives
        // x 125 and y 0.
        float x = float(i % Columns * 130 - 135), y = float(115 - i / Columns * 115);
        bool isChosen = size_t(i) == m_xPhone.m_xMemory.m_iHomeIcon;
        screen.DrawPicture(Signs, x, y, Size, Size, CPhoneScreen::GetAlpha(isChosen), Icons[i].m_xPart);
        screen.DrawTextKey(Icons[i].m_xText, x, y - Size / 2);
    }
}
