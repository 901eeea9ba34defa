/*
 * Runs a concert as a chain of turns. OnTurnEnded books the points, picks the next girl and sets
 * m_bWaits; Play then begins her turn once the played girl has finished her pose. With three
 * rounds, a joint turn comes between two rounds of single ones, and its end is timed here instead
 * of by the rows' clock. FinishPosing closes the concert.
 */
#include "Game/Tasks/Posing/RockConcert.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Menus/Overlays.h"
#include "Veltra/Core/FrameTime.h"

// ---- The stage

CHubPlayer* CRockConcert::GetPerformer(size_t place) const {
    const auto& places = GetSettings()->m_apxGirlPlaces;
    // Null also past the last place, which ends the loops over performers. They stop at the first
    // empty place, so the places must be filled from the front.
    return place < std::size(places) && places[place] ? GetGirl(place) : nullptr;
}

// Each of them poses where she stands.
bool CRockConcert::IsReady() const {
    const auto& places = GetSettings()->m_apxGirlPlaces;
    for (size_t i = 0; i < std::size(places); ++i) {
        if (places[i] && !FindPoint(i)) return false;
    }
    return bool(places[0]);
}

void CRockConcert::BeginPosing() {
    CPosingMiniGame::BeginPosing();
    if (!IsRunning()) return;
    CShowTree(GetConcert().m_pxShow.Get(), GetConcert().m_bThreeRounds);
    for (size_t i = 0; GetPerformer(i); ++i) Place(GetPerformer(i), GetSettings()->m_apxGirlPlaces[i]);
    if (GetConcert().m_pxCamera) m_xCamera = CShowGirl(*GetGirl(0), GetConcert().m_pxCamera->GetId());
    m_xOthers = {};
    m_iTurn = 0;
    m_iCycles = 0;
    m_aiScores = {};
    m_bWaits = m_bTogether = false;
}

void CRockConcert::StopActivity() {
    m_xCamera.Release();
    CShowTree(GetConcert().m_pxShow.Get(), false);
    // The turns changed the played girl, so the first one is played again before the base class
    // stops. The hub may be gone by then.
    if (CHub::Find() && GetGirl(0)) CHub::Get().SetPlayedCharacter(GetGirl(0), false);
    CPosingMiniGame::StopActivity();
}

void CRockConcert::OnFinish() {
    InTheDark(
        [this] {
            // Stopping comes first: it makes the first girl the played one again, and only then is
            // she put at the end place.
            StopActivity();
            CVWorldNode* end = GetConcert().m_pxEndPlace.Get();
            if (end && GetGirl(0)) GetGirl(0)->PlaceAtNode(*end, true, false);
        },
        [this] {
            EndPosing();
            if (!IsActive()) return;
            if (GetConcert().m_bThreeRounds) return CTasks::Get().CompleteTask(GetTaskId());
            CompleteSelf();
        });
}

// ---- Turns

void CRockConcert::Play() {
    m_xOthers.Update();
    // m_bTogether is set before the joint turn begins, and m_fTimeLeft only when it does. Without
    // IsRunning, the old time of 0 would end the joint turn before its start.
    if (m_bTogether && GetManager().IsRunning()) PoseTogether();
    if (!m_bWaits || CGetPlayedGirl()->GetCurrentPose() >= 0) return;
    m_bWaits = false;
    Hold(false);
    BeginTurn();
}

void CRockConcert::PoseTogether() {
    const float limit = GetConcert().m_fTime;
    m_fTimeLeft = std::max(m_fTimeLeft - g_fFrameTime, 0.0f);
    GetManager().GetDisplay()->UpdateTimer(GetWorld(), m_fTimeLeft, limit);
    if (m_fTimeLeft > 0) return;
    m_bTogether = false;
    // The first girl's single turn follows through Play, after her present pose; m_iTurn is
    // already 0.
    m_bWaits = true;
}

void CRockConcert::OnTurnBegun() {
    if (!m_bTogether) return;
    GetManager().ClearPoseRows();
    GetManager().GetDisplay()->ShowTimer(true);
    m_fTimeLeft = GetConcert().m_fTime;
}

void CRockConcert::OnTurnEnded(int points) {
    constexpr int Cycles = 3;
    const bool hasThreeRounds = GetConcert().m_bThreeRounds;
    // With three rounds the points themselves count. Otherwise a girl who did all her rows gets an
    // equal share of the reward, rounded down, and one who didn't gets 0.
    m_aiScores[m_iTurn] += hasThreeRounds || points == 0 ? points : GetReward() / CGirlCount;
    if (!GetPerformer(++m_iTurn)) {
        m_iTurn = 0;
        // m_iCycles counts finished rounds of single turns: after the first and second a joint
        // turn follows, after the third the concert is over.
        if (!hasThreeRounds || ++m_iCycles == Cycles) return FinishPosing();
        m_bTogether = true;
    }
    Hold(true);
    m_bWaits = true;
    CHub::Get().SetPlayedCharacter(GetPerformer(m_iTurn), true);
}

void CRockConcert::OnPose(int pose, Asked asked) {
    constexpr float CheerDelay = 0.5f;
    if (!m_bTogether && asked == Asked::No) return;
    GetCrowd().QueueCheer(CheerDelay);
    LaunchFireworks1();
    if (!m_bTogether) return;
    std::vector<CHubPlayer*> others;
    // Starts at 1, because the girl at place 0 is the played one whom the others copy.
    for (size_t i = 1; GetPerformer(i); ++i) others.push_back(GetPerformer(i));
    m_xOthers.Copy(pose, others);
}

CRockConcert::Next CRockConcert::OnTimeOut() {
    GetCrowd().QueueBoo();
    return Next::End;
}

// The poses were paid at once.
void CRockConcert::GetEvaluation(CTaskEvaluation& results) const {
    constexpr Name Texts[] = {"EVALUATION_MIRELPOSELIST", "EVALUATION_TAVIPOSELIST", "EVALUATION_QUILAPOSELIST",
                              "EVALUATION_ELOWAPOSELIST"};
    int scores[CGirlCount] = {};
    for (size_t place = 0; const CHubPlayer* girl = GetGirl(place); ++place) {
        // Scores are kept by place but shown by character: if the girl at place 0 has index 2, her
        // score goes to the third text.
        scores[size_t(girl->GetCharacterIndex())] = m_aiScores[place];
    }
    for (size_t girl = 0; girl < CGirlCount; ++girl) results.Add(Texts[girl], scores[girl], false);
}
