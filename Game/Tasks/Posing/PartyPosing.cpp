#include "Game/Tasks/Posing/PartyPosing.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"

// ---- Its course

void CPartyPosing::SetUp() {
    const auto& settings = *GetEntityClass<CECPartyPosing>();
    Place(CGetPlayedGirl(), settings.m_apxGirlPlaces[0]);
    Place(FindPartner(), settings.m_apxGirlPlaces[1]);
    const ECNodeRef* guestPlace = settings.m_apxGuestPlaces;
    for (CVWorldNode* girl : CHub::Get().GetGirls()) {
        bool plays = girl == CGetPlayedGirl() || girl == FindPartner();
        if (!plays && guestPlace != std::end(settings.m_apxGuestPlaces))
            Place(dynamic_cast<CHubPlayer*>(girl), *guestPlace++);
    }
    if (settings.m_pxCamera) m_xCamera = {GetWorld(), settings.m_pxCamera->GetId()};
    ShowTexts(true);
}

void CPartyPosing::TidyUp() {
    m_xCamera.Release();
    ShowTexts(false);
    if (GetManager().GetDisplay()) GetManager().GetDisplay()->Hide();  // her partner's last buttons
}

void CPartyPosing::Begin() {
    m_aiChain.clear();
    m_bOver = false;
    Say(0, *FindPartner());
    GoOn(true);
}

void CPartyPosing::GoOn(bool partnersTurn) {
    m_bPartnersTurn = partnersTurn;
    m_iLength = m_aiChain.size();
    m_iStruck = 0;
    ShowOutcome();
    Hold(partnersTurn);
    ShowTurn(partnersTurn ? u"" : CFindText("PARTYPOSING_TURN"));
    if (partnersTurn) return;
    BeginTurn();
    GetManager().GetDisplay()->SetHint("PARTY_HINT");
}

// Who can't wait for her turn hears whose it is.
void CPartyPosing::CalmDown() const {
    if (IsHasty()) ShowOutcome(qkSprintfWide(CFindText("PARTY_FIRST"), FindPartner()->GetName()));
}

void CPartyPosing::Play() {
    if (m_bPartnersTurn && !m_bOver) CalmDown();
    if (FindPartner()->GetPose() >= 0 || GetManager().GetRound() || CIsSpeaking()) return;
    if (m_bOver) return Finish();
    bool isTurnOver = m_iStruck > m_iLength;
    m_bPartnersTurn && !isTurnOver ? StrikeNext() : GoOn(!m_bPartnersTurn);
}

constexpr Name SheIsWrong = "PARTYPOSING_FAILED", PartnerIsWrong = "PARTYPOSING_MISSED",
               Longest = "PARTYPOSING_SUCCESS";

void CPartyPosing::EndGame(Name outcome) {
    m_bOver = true;
    m_iLongest = std::max(m_iLongest, uint32_t(m_iLength));
    ShowTurn();
    ShowOutcome(qkSprintfWide(CFindText(outcome), unsigned(m_iLength), FindPartner()->GetName()));
    CForEachGirl([](CHubPlayer& girl) {
        if (girl.GetPose() < 0) girl.PlayAction("seg_clap");
    });
    qkPrintf("A chain of %d poses ends: %s\n", int(m_aiChain.size()), outcome == SheIsWrong ? "lost" : "won");
}

std::u16string CPartyPosing::GetResult() const {
    return qkSprintfWide(CFindText("PARTYPOSING_LONGEST"), unsigned(m_iLength), unsigned(m_iLongest));
}

void CPartyPosing::WriteState(ByteWriter& block) const {
    CPosingMiniGame::WriteState(block);
    block.Write(m_iLongest);
}

void CPartyPosing::ReadState(ByteReader& block) {
    CPosingMiniGame::ReadState(block);
    m_iLongest = block.Read<uint32_t>();
}

void CPartyPosing::ResetState() {
    CPosingMiniGame::ResetState();
    m_iLongest = 0;
}

CTaskEvaluation CPartyPosing::GetEvaluation() const {
    return CTaskEvaluation(GetReward() * int(m_iLength));
}

// ---- The partner

void CPartyPosing::StrikeNext() {
    constexpr size_t LongestChain = 16, NeverMissed = 4;
    if (m_iStruck == LongestChain) return EndGame(Longest);
    int pose = qkRandom() % CPosesInSet;
    if (m_iStruck < m_aiChain.size()) {
        pose = m_aiChain[m_iStruck];
        bool isScripted = GetEntityClass<CECPartyPosing>()->m_bBeginsAtOnce;
        bool misses = isScripted ? m_iStruck >= NeverMissed : qkRandom() % (4 - pose / CPosesInSet) == 0;
        if (misses) {
            pose = CPoseCount - 1 - pose;
            EndGame(PartnerIsWrong);
        }
    } else {
        m_aiChain.push_back(pose);
    }
    ++m_iStruck;
    FindPartner()->PlayPose(pose);
    GetManager().GetDisplay()->ShowPressed(FindPartner()->GetPoseButtons(pose), true);
    ShowTurn(CFindText("BASICPOSE01", size_t(pose)));
}

// ---- The played girl

void CPartyPosing::OnPose(int pose, bool) {
    if (m_iStruck == m_iLength) return m_aiChain.push_back(pose);
    if (pose == m_aiChain[m_iStruck]) return;
    CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    GetManager().GetDisplay()->ShowName({});  // some sound like praise
    EndGame(SheIsWrong);
}

bool CPartyPosing::OnPoseEnded() {
    const bool goesOn = !m_bOver && ++m_iStruck <= m_iLength;
    if (goesOn && m_iStruck == m_iLength) {
        ShowTurn(CFindText("PARTYPOSING_OWN"));
        GetManager().GetDisplay()->SetHint(CPosingLook().m_xHint);
    }
    return goesOn;
}
