/*
 * Lists the ringtones she has bought, to be heard or assigned. A ringtone must be selected in the
 * phone and its sound package loaded before it can do either, so both go through Fetch and then
 * UpdateFetching, frame by frame. m_iAssigned keeps her real choice while another is in the phone
 * for a trial.
 */
#include "Game/Phone/Pages/RingtonesPage.h"

#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Progress/Unlockables.h"

CPDARingtonesPage::CPDARingtonesPage(CGameMode_PDA& phone) : CPDAPage(phone), m_iAssigned(phone.GetRingtone()) {
    const auto* ringtones = CRingtoneManager::Find();
    for (int i = 0; ringtones && i < int(ringtones->GetItems().size()); ++i) {
        // Keeps the numbers of the bought ones, so row and ringtone number differ: if 0, 2 and 5
        // are bought, row 1 is ringtone 2.
        if (ringtones->GetState(size_t(i)) == CItemState::Bought) m_aiRingtones.push_back(i);
    }
    m_xList.SetCount(m_aiRingtones.size());
}

// A ringtone that was only tried may still be selected when the page goes, so the assigned one is
// put back.
CPDARingtonesPage::~CPDARingtonesPage() {
    if (m_xPhone.GetRingtone() != m_iAssigned) m_xPhone.SelectRingtone(m_iAssigned);
}

// ---- Each frame

CPDAPageId CPDARingtonesPage::Update() {
    if (m_eState == State::List) return UpdateList();
    // While a ringtone is being fetched or has just arrived, Back isn't asked for and the page
    // returns itself, so she can't leave it halfway.
    UpdateFetching();
    return CPDAPageId::Ringtones;
}

CPDAPageId CPDARingtonesPage::UpdateList() {
    bool isEmpty = m_xList.IsEmpty();
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = "PDA_ASSIGN_RINGTONE", .m_xAlternative = "PDA_PLAY"});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Settings;
    Move(m_xList);
    // Back has to work with an empty list too, but nothing below may index it.
    if (isEmpty) return CPDAPageId::Ringtones;
    int chosen = m_aiRingtones[m_xList.GetChosen()];
    if (IsPressed(CMenuPad::Accept) && chosen != m_iAssigned) {
        Fetch(State::Fetching);
    } else if (m_xPhone.GetPad().IsPressed(CMenuPad::Retry)) {
        // The one already in the phone sounds at once; another must be fetched first. After trying
        // 3 with 1 assigned, 3 stays in the phone, so a second press plays it without a wait.
        chosen == m_xPhone.GetRingtone() ? Hear() : Fetch(State::FetchingToHear);
    }
    return CPDAPageId::Ringtones;
}

void CPDARingtonesPage::Fetch(State state) {
    // The sound from the last trial ends before its ringtone is replaced.
    m_xSound.reset();
    m_eState = state;
    m_xPhone.SelectRingtone(m_aiRingtones[m_xList.GetChosen()]);
}

void CPDARingtonesPage::UpdateFetching() {
    m_xPhone.ShowPrompts({.m_xAction = m_eState == State::Fetched ? Name("PDA_CONTINUE") : Name()});
    const CSoundPackageManager* packages = CSoundPackageManager::Find();
    if (m_eState == State::Fetched) {
        if (IsPressed(CMenuPad::Accept)) m_eState = State::List;
    } else if (!packages || packages->IsRingtoneMissing()) {
        // If the ringtone can't be had, the phone goes back to the assigned one and she to the
        // list.
        m_xPhone.SelectRingtone(m_iAssigned);
        m_eState = State::List;
    } else if (packages->IsRingtonePackageLoaded()) {
        if (m_eState == State::FetchingToHear) {
            Hear();
            m_eState = State::List;
        } else {
            // Only here does the choice become hers. A fetch for hearing leaves m_iAssigned alone.
            m_iAssigned = m_xPhone.GetRingtone();
            m_eState = State::Fetched;
        }
    }
}

void CPDARingtonesPage::Hear() {
    // emplace ends an earlier sound before it starts the new one. The member keeps the sound alive
    // after this call.
    if (Name sound = m_xPhone.GetRingSound()) m_xSound.emplace(m_xPhone, sound).Play(CScaleSound(255));
}

// ---- What is seen

void CPDARingtonesPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_RINGTONES");
    if (m_eState == State::List) return DrawList(screen);
    screen.DrawTextKey(m_eState == State::Fetched ? "PDA_DOWNLOADED" : "PDA_DOWNLOADING", 0, 0);
}

void CPDARingtonesPage::DrawList(CPhoneScreen& screen) const {
    screen.DrawArrows(m_xList.HasMoreAbove(), m_xList.HasMoreBelow());
    m_xList.Draw([&](size_t row, float y) {
        const int ringtone = m_aiRingtones[row];
        const CECRingtoneDTHeader* settings = CFindRingtone(ringtone);
        // A ringtone without settings still gets its row, with an empty name, so that the rows
        // keep matching m_aiRingtones.
        const std::u16string name = settings ? CFindText(settings->m_xName.m_iKey) : std::u16string();
        screen.DrawChoice(name, ringtone == m_iAssigned, {0, 0, 0.48f, 1}, y, row == m_xList.GetChosen());
    });
}
