/*
 * Plays a memory game in which the partner and the player take turns to repeat a growing chain of
 * poses and add one more. Play drives it each frame: it waits until the girl whose turn it is has
 * ended her pose, then lets the partner strike the next one or changes turns. The player's own
 * poses come in through OnPose and OnPoseEnded. When a turn begins, m_iLength equals the size of
 * m_aiChain, and m_iPosition is the place in it that comes next.
 */
#include "Game/Tasks/Posing/PartyPosing.h"

#include "Game/Common/Deal.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr size_t LongestChain = 16;

static void ShowText(CVMode_World& world, std::string_view node, std::u16string_view text) {
    auto* overlay = CFindTextOverlay(world, node);
    if (!overlay) return;
    // The old words stay in place while the overlay fades out; setting the empty text would make
    // them vanish at once.
    if (!text.empty()) overlay->SetText(text);
    overlay->FadeAlpha(text.empty() ? 0 : 127.0f, {}, 0.25f);
}

void CPartyPosing::ShowPoseName(std::u16string_view text) const {
    ShowText(GetWorld(), "Party Posing Pose Name", text);
}

CHubPlayer* CPartyPosing::FindPartner() const {
    const CHubPlayer* first = IsRunning() ? GetGirl(0) : CGetPlayedGirl();
    const bool isQuila = first && first->GetCharacterIndex() == CGirl::Quila;
    // Quila is the partner of everybody but herself, so no girl is paired with her own node.
    return CFindGirl(isQuila ? CGirl::Elowa : CGirl::Quila);
}

// ---- Its course

void CPartyPosing::BeginPosing() {
    CPosingMiniGame::BeginPosing();
    if (!IsRunning()) return;
    m_aiChain.clear();
    m_iLength = m_iPosition = 0;
    m_fIntro = m_fPoseName = 0;
    m_xResult = {};
    m_bPartnersTurn = true;
    m_bTurnComplete = m_bPlaying = m_bResultShown = m_bOver = false;
    Hold(true);
    InTheDark([this] { SetUp(); },
              [this] {
                  if (!GetParty().m_bScripted) ShowTeleportMessage();
              });
}

void CPartyPosing::SetUp() {
    m_xCamera = GetParty().m_pxCamera ? CShowGirl(*GetGirl(0), GetParty().m_pxCamera->GetId()) : CHeldCamera();
    Place(GetGirl(0), GetSettings()->m_apxGirlPlaces[0]);
    Place(FindPartner(), GetSettings()->m_apxGirlPlaces[1]);
    const ECNodeRef* place = GetParty().m_apxGuestPlaces;
    for (size_t i = 1; CHubPlayer* girl = GetGirl(i); ++i) {
        // A place is used up only by a girl who gets it. Once they are all taken, further guests
        // aren't moved.
        const bool isGuest = girl != FindPartner() && IsIn(*girl) && place != std::end(GetParty().m_apxGuestPlaces);
        if (isGuest) Place(girl, *place++);
    }
    CShowTree(GetWorld().FindNode("Party Posing Overlay"), true);
    for (const char* text : {"Party Posing Pose Name", "Party Posing Results"}) {
        if (auto* overlay = CFindTextOverlay(GetWorld(), text)) overlay->FadeAlpha(0);
    }
}

void CPartyPosing::StopActivity() {
    ShowPoseName({});
    ShowText(GetWorld(), "Party Posing Results", {});
    GetManager().ShowEnteredSequence({});
    CShowTree(GetWorld().FindNode("Party Posing Overlay"), false);
    m_xCamera.Release();
    CPosingMiniGame::StopActivity();
}

void CPartyPosing::Play() {
    constexpr float Pause = 0.5f;
    m_fIntro += g_fFrameTime;
    if (!m_bPlaying) m_bPlaying = !GetParty().m_bScripted || (m_fIntro > Pause && !CIsSpeaking());
    if (!m_bPlaying) return;
    if (m_fPoseName > 0 && (m_fPoseName -= g_fFrameTime) <= 0) {
        ShowPoseName({});
        GetManager().ShowEnteredSequence({});
    }
    const CHubPlayer* girl = m_bPartnersTurn ? FindPartner() : CGetPlayedGirl();
    // The result appears while the deciding pose is still held, and the exchange empties it so
    // that it is shown once.
    if (girl->GetCurrentPose() >= 0) {
        if (!m_xResult) return;
        ShowText(GetWorld(), "Party Posing Results", CFindText(std::exchange(m_xResult, {})));
        m_bResultShown = true;
        return;
    }
    if (m_bOver) {
        ShowText(GetWorld(), "Party Posing Results", {});
        // An active task is completed whether the game was won or lost.
        return IsActive() ? CTasks::Get().CompleteTask(GetTaskId()) : OnCancelled();
    }
    if (m_bTurnComplete) return BeginNextTurn();
    if (m_bPartnersTurn) StrikeNext();
}

void CPartyPosing::BeginNextTurn() {
    m_bTurnComplete = false;
    m_iPosition = 0;
    ++m_iLength;
    m_bPartnersTurn = !m_bPartnersTurn;
    Hold(m_bPartnersTurn);
    if (!m_bPartnersTurn) BeginTurn();
}

void CPartyPosing::EndGame(Name result) {
    m_bOver = true;
    m_xResult = result;
    qkPrintf("A chain of %d poses ends\n", int(m_aiChain.size()));
}

// ---- The partner

void CPartyPosing::StrikeNext() {
    constexpr size_t NeverMissed = 4;
    if (m_iPosition == LongestChain) return EndGame("PARTYPOSING_SUCCESS");
    CBeginDeal();  // each time anew, for meanwhile people draw numbers, too
    int pose = qkRandom() % CPosesInSet;
    if (m_iPosition < m_iLength) {
        pose = m_aiChain[m_iPosition++];
        // In a scripted game the fifth repeated pose is the first to be missed, as the position
        // has already been raised to 5. Otherwise the chance grows with the pose's set: 1 in 4 for
        // the first set, 1 in 3 for the second.
        const bool misses =
            GetParty().m_bScripted ? m_iPosition > NeverMissed : qkRandom() % (4 - pose / CPosesInSet) == 0;
        if (misses) {
            // Counts from the other end, so pose 0 becomes CPoseCount - 1. The partner's miss is
            // the player's success.
            pose = CPoseCount - 1 - pose;
            EndGame("PARTYPOSING_SUCCESS");
        }
    } else {
        m_aiChain.push_back(pose);
        m_bTurnComplete = true;
    }
    FindPartner()->PlayPose(pose);
    GetManager().ShowEnteredSequence(FindPartner()->GetPoseSequence(pose), true);
    ShowPoseName(CFindText("BASICPOSE01", size_t(pose)));
    m_fPoseName = 3.5f;
}

// ---- The played girl

void CPartyPosing::OnPose(int pose, Asked) {
    if (m_iPosition >= m_iLength) {
        m_aiChain.push_back(pose);
    } else if (pose != m_aiChain[m_iPosition]) {
        m_xResult = "PARTYPOSING_FAILED";
    }
}

bool CPartyPosing::OnPoseEnded() {
    // A wrong pose ends the game only here, after Play has shown the result. Otherwise she strikes
    // one pose more than m_iLength: at length 1 she repeats one and adds one, and position 2
    // completes the turn.
    m_bOver = m_bResultShown;
    m_bTurnComplete = ++m_iPosition > m_iLength;
    return !m_bOver && !m_bTurnComplete;
}
