#include "Game/Tasks/Posing/PartyPosing.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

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
    m_bOver = m_bForgiven = m_bShowsAgain = false;
    Say(0, *FindPartner());
    GoOn(true);
}

constexpr float LongestSilence = 15;  // seconds

void CPartyPosing::GoOn(bool partnersTurn) {
    m_bPartnersTurn = partnersTurn;
    m_bShowsAgain &= partnersTurn;
    m_iLength = m_aiChain.size() - (m_bShowsAgain ? 1 : 0);
    m_iStruck = 0;
    if (m_bShowsAgain) qkPrintf("%s poses again\n", FindPartner()->GetName().c_str());
    const bool hasForgotten = m_fSilence > LongestSilence;
    ShowOutcome(m_bShowsAgain ? CFindText(hasForgotten ? "PARTY_FORGOTTEN" : "PARTY_WATCH") : u"");
    m_fSilence = 0;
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

// Who has forgotten how the chain goes is shown it, and it is no mistake.
void CPartyPosing::WaitForPose() {
    CPosingRound* round = GetManager().GetRound();
    const bool isThinking = round && m_iStruck < m_iLength && CGetPlayedGirl()->GetPose() < 0 && !CIsSpeaking();
    m_fSilence = isThinking ? m_fSilence + g_fFrameTime : 0;
    if (m_fSilence <= LongestSilence) return;
    m_bShowsAgain = true;
    round->Stop();
}

// What she has shown before goes by the faster, the longer the chain is. Two that are alike would be taken for one.
bool CPartyPosing::IsPartnerBusy() const {
    constexpr float KnownChain = 5.6f, Shortest = 0.9f;  // seconds for all of it, and for one pose
    if (FindPartner()->GetPose() < 0) return false;
    const bool isKnown = m_bPartnersTurn && !m_bOver && !m_bShowsAgain && m_iStruck > 0 && m_iStruck <= m_iLength;
    const bool isRepeated = isKnown && m_iStruck < m_iLength && m_aiChain[m_iStruck] == m_aiChain[m_iStruck - 1];
    return !isKnown || isRepeated || m_fPose < std::max(KnownChain / float(m_iLength), Shortest);
}

void CPartyPosing::Play() {
    m_fPose += g_fFrameTime;
    if (m_bPartnersTurn && !m_bOver) CalmDown();
    if (!m_bPartnersTurn && !m_bShowsAgain) WaitForPose();
    if (IsPartnerBusy() || GetManager().GetRound() || CIsSpeaking()) return;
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
    constexpr size_t LongestChain = 16, NeverMissed = 4, ShortestChain = 6;
    if (m_iStruck == LongestChain) return EndGame(Longest);
    int pose = qkRandom() % CPosesInSet;
    if (!m_aiChain.empty() && pose == m_aiChain.back()) pose = (pose + 1) % CPosesInSet;
    if (m_iStruck < m_aiChain.size()) {
        pose = m_aiChain[m_iStruck];
        bool isScripted = GetEntityClass<CECPartyPosing>()->m_bBeginsAtOnce;
        bool misses = isScripted ? m_iStruck >= NeverMissed
                                 : m_aiChain.size() >= ShortestChain && qkRandom() % (4 - pose / CPosesInSet) == 0;
        if (misses && !m_bShowsAgain) {
            pose = CPoseCount - 1 - pose;
            EndGame(PartnerIsWrong);
        }
    } else {
        m_aiChain.push_back(pose);
    }
    ++m_iStruck;
    m_fPose = 0;
    FindPartner()->ChangePose(pose);
    GetManager().GetDisplay()->ShowPressed(FindPartner()->GetPoseButtons(pose), true);
    ShowTurn(CFindText("BASICPOSE01", size_t(pose)));
}

// ---- The played girl

// After her first mistake she is shown the chain once more.
void CPartyPosing::OnPose(int pose, bool) {
    if (m_iStruck == m_iLength) return m_aiChain.push_back(pose);
    if (pose == m_aiChain[m_iStruck]) return;
    CPlaySound(&GetWorld(), "ge_menu_noselect.wav");
    GetManager().GetDisplay()->ShowName({});  // some sound like praise
    m_bShowsAgain = !std::exchange(m_bForgiven, true);
    if (!m_bShowsAgain) return EndGame(SheIsWrong);
    ShowTurn();
    ShowOutcome(CFindText("PARTY_WATCH"));
    GetManager().GetRound()->Stop();
}

bool CPartyPosing::OnPoseEnded() {
    const bool goesOn = !m_bOver && !m_bShowsAgain && ++m_iStruck <= m_iLength;
    if (goesOn && m_iStruck == m_iLength) {
        ShowTurn(CFindText("PARTYPOSING_OWN"));
        GetManager().GetDisplay()->SetHint(CPosingLook().m_xHint);
    }
    return goesOn;
}
