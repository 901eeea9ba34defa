/*
 * Lays out nine icons in three columns, moves a cursor over them and names the page to open. An
 * icon's index in the table ties everything together: the cursor, the place on the screen, the
 * part of the shared texture, the text and the page. The cursor is kept in the phone, not here, so
 * a new home page finds it where it was or moves it to the icon of the page just left. Update
 * returns Home as long as no existing page is chosen.
 */
#include "Game/Phone/HomePage.h"

#include "Game/Phone/PhoneMode.h"
#include "Veltra/Resources/ResourceManager.h"

struct CPDAHomeIcon {
    Name m_xText;
    CPDAPageId m_ePage;
    float m_fLeftU, m_fTopV, m_fRightU, m_fBottomV;
};
static constexpr CPDAHomeIcon Icons[] = {
    {"PDA_MESSAGES", CPDAPageId::Messages, 0.25f, 0, 0.5f, 0.33f},
    {"PDA_CONTACTS", CPDAPageId::Contacts, 0.25f, 0.33f, 0.5f, 0.65f},
    {"PDA_TASKS", CPDAPageId::Tasks, 0.5f, 0, 0.75f, 0.33f},
    {"PDA_PHOTO", CPDAPageId::Photos, 0.5f, 0.33f, 0.75f, 0.65f},
    {"PDA_SETTINGS", CPDAPageId::Settings, 0.75f, 0, 1, 0.32f},
    {"PDA_INFO", CPDAPageId::Collected, 0.75f, 0.33f, 1, 0.64f},
    {"PDA_MP3PLAYER", CPDAPageId::MusicPlayer, 0.5f, 0.66f, 0.75f, 1},
    {"PDA_GPS", CPDAPageId::GPS, 0.25f, 0.66f, 0.5f, 1},
    {"PDA_RETURNHOME", CPDAPageId::ReturnHome, 0.75f, 0.66f, 1, 1},
};
constexpr int Columns = 3, IconCount = int(std::size(Icons));

CPDAHomePage::CPDAHomePage(CGameMode_PDA& phone) : CPDAPage(phone) {
    auto request = [&](Name name) {
        return CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, name), &phone, true);
    };
    m_pxIcons = request("t_pda_icon_group");
    m_pxUnread = request("Mail_UnRead_Icon_PDA");
    // If the previous page has no icon in the table, the cursor stays as the phone remembers it.
    auto before = std::ranges::find(Icons, phone.GetPreviousPage(), &CPDAHomeIcon::m_ePage);
    if (before != std::end(Icons)) phone.m_iHomeCursor = size_t(before - std::begin(Icons));
}

CPDAPageId CPDAHomePage::Update() {
    bool isReady = m_xPhone.IsRaised();
    m_xPhone.ShowPrompt("Back", isReady ? Name("PDA_CLOSE") : Name());
    bool canOpen = isReady && CGameMode_PDA::HasPage(Icons[m_xPhone.m_iHomeCursor].m_ePage);
    m_xPhone.ShowPrompt("Action", canOpen ? Name("PDA_SELECT") : Name());

    const CMenuPad& pad = m_xPhone.GetPad();
    int cursor = int(m_xPhone.m_iHomeCursor);
    // A step that would leave the table is dropped: from icon 7 a step of 3 would give 10, so the
    // cursor stays at 7. Rows are not looked at, so one step on from icon 2 leads to icon 3, the
    // first of the next row.
    auto move = [&](int step) {
        if (cursor + step >= 0 && cursor + step < IconCount) cursor += step;
    };
    move(pad.GetStepY() * Columns);
    move(pad.GetStepX());
    if (cursor != int(m_xPhone.m_iHomeCursor)) m_xPhone.PlayUISound("s_ge_phone_move.wav");
    m_xPhone.m_iHomeCursor = size_t(cursor);

    if (!pad.IsPressed(CMenuPad::Accept)) return CPDAPageId::Home;
    CPDAPageId chosen = Icons[cursor].m_ePage;
    bool isThere = CGameMode_PDA::HasPage(chosen);
    m_xPhone.PlayUISound(isThere ? Name("ge_phone_menuselect.wav") : Name("ge_menu_noselect.wav"));
    return isThere ? chosen : CPDAPageId::Home;
}

void CPDAHomePage::Draw() {
    if (m_xPhone.GetStore().m_iUnread > 0) CDrawOnScreen(m_pxUnread->Get(), -81, 116, 64, 64, m_xPhone.GetPulse());
    qdTexture* icons = m_pxIcons->Get();
    CDrawOnScreen(icons, 108, 154, 56, 56, 127, 0, 0, 0.25f, 0.33f);
    CDrawOnScreen(icons, -172, 154, 56, 56, 127, 0, 0.33f, 0.25f, 0.66f);

    constexpr float Size = 70, TextScale = 1.3f;
    // Icon 5 is in column 2 of row 1: x = 2 * 130 - 170 = 90, y = 80 - 115 = -35.
    auto place = [](int i) { return std::pair(float(i % Columns * 130 - 170), float(80 - i / Columns * 115)); };
    for (int i = 0; i < IconCount; ++i) {
        auto [x, y] = place(i);
        const CPDAHomeIcon& icon = Icons[i];
        // The chosen one blinks, but never vanishes.
        uint8_t alpha = size_t(i) == m_xPhone.m_iHomeCursor ? std::max<uint8_t>(m_xPhone.GetPulse(), 40) : 128;
        CDrawOnScreen(icons, x, y, Size, Size, alpha, icon.m_fLeftU, icon.m_fTopV, icon.m_fRightU, icon.m_fBottomV);
    }
    // The texts get their own pass, so that the scale is changed once and the icons are drawn
    // without it.
    CSetScreenScale(TextScale);
    for (int i = 0; i < IconCount; ++i) {
        auto [x, y] = place(i);
        // Dividing by the scale cancels it for the position, so the text keeps to its icon. For
        // icon 0, x is (-170 + 35) / 1.3, about -103.8.
        m_xPhone.DrawText(Icons[i].m_xText, (x + Size / 2) / TextScale, y / TextScale, {0, 0, 0, 127});
    }
    // The scale is not part of this page, so it has to be put back for whatever is drawn next.
    CSetScreenScale(1);
}
