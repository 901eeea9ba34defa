/*
 * Lets her pick one of her covers and waits while it is put on. The cover object does the change
 * over several frames; the page asks it whether it has finished and keeps the phone's record in
 * step. In the list she can choose or go back, during the change she can do nothing, and a
 * finished one waits for her to continue.
 */
#include "Game/Phone/Pages/FaciasPage.h"

#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"

CPDAFaciasPage::CPDAFaciasPage(CGameMode_PDA& phone) : CPDAPage(phone), m_apxCovers(phone.m_xCover.GetOwned()) {
    m_xList.SetCount(m_apxCovers.size());
}

CPDAPageId CPDAFaciasPage::Update() {
    if (m_eState == State::List) return UpdateList();
    UpdateChange();
    return CPDAPageId::Facias;
}

void CPDAFaciasPage::UpdateChange() {
    // Runs once for each change, as both outcomes leave the Changing state.
    if (m_eState == State::Changing && !m_xPhone.m_xCover.IsChanging()) {
        // One that can't come leaves the old one.
        bool isWorn = m_xPhone.m_xCover.GetWorn() == m_apxCovers[m_xList.GetChosen()]->m_iFacia;
        // The record already names the chosen cover, so it is written again with the one really
        // worn; after a failed change this restores the old number.
        m_xPhone.m_xRecord.m_iFacia = m_xPhone.m_xCover.GetWorn();
        m_eState = isWorn ? State::Changed : State::List;
    }
    m_xPhone.ShowPrompts({.m_xAction = m_eState == State::Changed ? Name("PDA_CONTINUE") : Name()});
    if (m_eState == State::Changed && IsPressed(CMenuPad::Accept)) m_eState = State::List;
}

CPDAPageId CPDAFaciasPage::UpdateList() {
    Move(m_xList);
    // With an empty list the chosen cover counts as the worn one, so accepting does nothing and no
    // row is read.
    const int worn = m_xPhone.m_xCover.GetWorn(),
              chosen = m_xList.IsEmpty() ? worn : m_apxCovers[m_xList.GetChosen()]->m_iFacia;
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = "PDA_SELECT_FACIA"});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Settings;
    // The worn cover can be pressed and makes the sound, but starts no change.
    if (!IsPressed(CMenuPad::Accept) || chosen == worn) return CPDAPageId::Facias;
    m_xPhone.m_xCover.SetFacia(chosen);
    m_xPhone.m_xRecord.m_iFacia = chosen;
    m_eState = State::Changing;
    return CPDAPageId::Facias;
}

void CPDAFaciasPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_SETTINGS_FACIAS");
    m_eState == State::List ? DrawList(screen) : DrawChange(screen);
}

void CPDAFaciasPage::DrawChange(CPhoneScreen& screen) const {
    screen.DrawTextKey(m_eState == State::Changed ? "PDA_DOWNLOADED" : "PDA_DOWNLOADING", 0, 0);
}

// Adding one to the cursor, not taking one from the size, keeps the lower arrow off for an empty
// list: 0 + 1 < 0 is false.
void CPDAFaciasPage::DrawList(CPhoneScreen& screen) const {
    // They tell where the cursor can go.
    screen.DrawArrows(m_xList.GetChosen() > 0, m_xList.GetChosen() + 1 < m_apxCovers.size());
    m_xList.Draw([&](size_t row, float y) {
        const CECPDASkinListDTHeader& cover = *m_apxCovers[row];
        screen.DrawChoice(CFindText(std::string_view(cover.m_sName)), cover.m_iFacia == m_xPhone.m_xCover.GetWorn(),
                          {0.48f, 0, 1, 1}, y, row == m_xList.GetChosen());
    });
}
