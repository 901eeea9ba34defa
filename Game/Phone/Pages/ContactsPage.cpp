/*
 * Lists whom she can write to and hands the chosen one to the compose page. One table serves both
 * the list and the portraits, which other pages draw too. The constructor filters it, tells the
 * lessons who is left and sets the count of the cursor, which lives in the phone's memory; Update
 * and Draw then use the same rows.
 */
#include "Game/Phone/Pages/ContactsPage.h"

#include "Game/Phone/Letters.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Progress/Progress.h"

// A quarter of a picture each, from its top left on; the last one has a picture of his own.
struct CPDAContactInfo {
    int m_iContact;
    Name m_xPictures;
    // Left, top, right and bottom as fractions of the picture: BottomRight runs from 0.5, 0.5 to
    // 1, 1.
    qdEdges m_xPart;
};
constexpr qdEdges TopLeft{0, 0, 0.5f, 0.5f}, TopRight{0.5f, 0, 1, 0.5f}, BottomLeft{0, 0.5f, 0.5f, 1},
    BottomRight{0.5f, 0.5f, 1, 1};
constexpr Name Friends = "pda_char_icons", Women = "PDA_Char_Icons_Girls", Men = "PDA_Char_Icons_Boys",
               MoreWomen = "PDA_Char_Icons_Girls2";
// Its order is that of the list on the screen. Roster rows that are absent, such as 4, 5 and 7,
// can't be written to and have no portrait.
static constexpr CPDAContactInfo Contacts[] = {
    {0, Friends, BottomRight},
    {1, Friends, BottomLeft},
    {2, Friends, TopRight},
    {3, Friends, TopLeft},
    {6, Women, TopRight},
    {8, Women, BottomLeft},
    {9, Women, BottomRight},
    {10, Men, TopRight},
    {11, Men, BottomLeft},
    {12, Men, TopLeft},
    {13, Men, BottomRight},
    {14, Women, TopLeft},
    {15, "PDA_Char_Icons_Lorcan", qdWholeTexture},
    {20, MoreWomen, TopLeft},
    {21, MoreWomen, TopRight},
    {22, MoreWomen, BottomRight},
    {23, MoreWomen, BottomLeft},
};

void CDrawPortrait(CPhoneScreen& screen, int contact, float x, float y, float width, float height, uint8_t alpha) {
    // Searched by number, because gaps in the roster make a contact's number differ from its place
    // in the table.
    auto info = std::ranges::find(Contacts, contact, &CPDAContactInfo::m_iContact);
    if (info != std::end(Contacts)) screen.DrawPicture(info->m_xPictures, x, y, width, height, alpha, info->m_xPart);
}

CPDAContactsPage::CPDAContactsPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    int played = CProgress::Find() ? int(CProgress::Get().m_ePlayed) : CGirlCount;
    for (const CPDAContactInfo& info : Contacts) {
        // The played girl can't write to herself, and a contact without a name in the texts is
        // left out.
        const bool hasName = !CGetContactName(info.m_iContact).empty();
        if (info.m_iContact != played && hasName) m_aiContacts.push_back(info.m_iContact);
    }
    // The cursor outlives the page, so she finds the same row after writing. The count is set anew
    // because the rows depend on who is played.
    phone.m_xMemory.m_xContacts.SetCount(m_aiContacts.size());
    phone.m_xLessons.OnContactsListed(m_aiContacts);
}

CPDAPageId CPDAContactsPage::Update() {
    CPageList& list = m_xPhone.m_xMemory.m_xContacts;
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = list.IsEmpty() ? Name() : Name("PDA_SEND")});
    if (IsPressed(CMenuPad::Back)) {
        // Going home puts the cursor back on the first row; going to write does not.
        list.Choose(0);
        return CPDAPageId::Home;
    }
    Move(list);
    // An empty list has to leave here, before the chosen row is used as an index.
    if (list.IsEmpty() || !m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) return CPDAPageId::Contacts;
    const int contact = m_aiContacts[list.GetChosen()];
    const bool isAllowed = m_xPhone.m_xLessons.AllowsContact(contact);
    m_xPhone.PlayUISound(isAllowed ? CPhoneChooses : CPhoneRefuses);
    if (!isAllowed) return CPDAPageId::Contacts;
    // The answered message stays unset, which makes the compose page offer questions.
    m_xPhone.m_xMemory.m_xCompose = {.m_iContact = contact};
    return CPDAPageId::Compose;
}

void CPDAContactsPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_CONTACTS");
    const CPageList& list = m_xPhone.m_xMemory.m_xContacts;
    screen.DrawArrows(list.HasMoreAbove(), list.HasMoreBelow());
    list.Draw([&](size_t row, float y) {
        uint8_t alpha = CPhoneScreen::GetAlpha(row == list.GetChosen());
        CDrawPortrait(screen, m_aiContacts[row], -106, y - 15, 50, 50, alpha);
        screen.DrawText(CGetContactName(m_aiContacts[row]), -60, y, {.m_eAlign = qdAlignX::Left});
    });
}
