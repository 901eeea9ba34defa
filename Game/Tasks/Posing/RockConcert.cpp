#include "Game/Tasks/Posing/RockConcert.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/WideText.h"

constexpr Name AudienceView = "Audience View";  // a camera

// ---- The stage

// Each of them poses where she stands.
bool CRockConcert::HasAllGirls() const {
    return std::ranges::all_of(GetSettings()->m_apxGirlPlaces, [&](const ECNodeRef& place) {
        return !place || GetManager().FindPoint(place->m_pxWorldTransform->m_xPosition);
    });
}

CHubPlayer* CRockConcert::GetPerformer(size_t number) const {
    const auto& places = GetSettings()->m_apxGirlPlaces;
    return number < std::size(places) && places[number] ? GetGirl(number) : nullptr;
}

void CRockConcert::SetUp() {
    const auto& settings = *GetEntityClass<CECRockConcert>();
    m_xGirls = {};
    for (size_t i = 0; GetPerformer(i); ++i) {
        Place(GetPerformer(i), settings.m_apxGirlPlaces[i]);
        m_xGirls.Add(*GetPerformer(i));
    }
    if (settings.m_pxCamera) m_xCamera = {GetWorld(), settings.m_pxCamera->GetId()};
    m_xAudience = {GetWorld(), AudienceView};
    if (CVWorldNode* mark = GetWorld().FindNode("Turn Mark")) m_xTurnMark = CHalo(mark->GetRef(), false);
    CShowTree(settings.m_pxShow.Get(), settings.m_bThreeRounds);
    ShowTexts(true);
    m_xCrowd.emplace(GetWorld());
    m_xTogether.reset();
    m_xApplause = {};
    m_iGirl = 0;
    m_iRounds = m_iScore = 0;
    m_bOver = m_bThanked = false;
}

void CRockConcert::TidyUp() {
    m_xTurnMark.Show(nullptr);
    m_xTogether.reset();
    m_xCrowd.reset();
    m_xAudience.Release();
    m_xCamera.Release();
    ShowTexts(false);
    CShowTree(GetEntityClass<CECRockConcert>()->m_pxShow.Get(), false);
}

// ---- Turns

void CRockConcert::Begin() {
    Hold(false);
    m_xCrowd->Murmur();
    LetHostSay(HostBegins, 0, GetEntityClass<CECRockConcert>()->m_pxShow);
    BeginNextTurn();
}

// Begins the turn of the next girl, or of all together.
void CRockConcert::BeginNextTurn() {
    m_bRowsDone = false;
    m_xAudience.Release();
    CHubPlayer& girl = *GetPerformer(m_iGirl);
    CHub::Get().SetPlayedCharacter(&girl, true);
    if (!m_xTogether) m_xTurnMark.Show(&girl);
    girl.StopAction({}, 0.25f);
    const std::u16string& name = CFindText("CHARACTER_MIREL", size_t(girl.GetGirl()));
    ShowTurn(m_xTogether ? CFindText("CONCERT_TOGETHER") : qkSprintfWide(CFindText("CONCERT_TURN"), name));
    BeginTurn(!m_xTogether);
    if (m_xTogether) m_xTogether->Start(GetEntityClass<CECRockConcert>()->m_fTime);
}

void CRockConcert::OnTurnEnded(int points) {
    m_xTurnMark.Show(nullptr);
    if (m_xTogether) return m_xTogether.reset();
    const bool hasThreeRounds = GetEntityClass<CECRockConcert>()->m_bThreeRounds;
    m_iScore += hasThreeRounds || points == 0 ? points : GetReward() / CGirlCount;
    if (GetPerformer(++m_iGirl)) return;
    constexpr int Rounds = 3;
    m_iGirl = 0;
    m_bOver = !hasThreeRounds || ++m_iRounds == Rounds;
    if (m_bOver) return;
    m_xTogether.emplace(*GetManager().GetDisplay());
    LetHostSay(HostCounts, size_t(m_iRounds) - 1, GetEntityClass<CECRockConcert>()->m_pxShow);
    ShowTurn();
    CLaunchFireworks(GetSettings()->m_pxFireworks1.Get());
    m_xCrowd->Cheer();
    m_xAudience = {GetWorld(), AudienceView};
    m_xApplause.Begin(2.5f);
}

void CRockConcert::Play() {
    m_xCrowd->Update();
    m_xTurnMark.Update();
    const bool isAnyoneBusy = m_xGirls.Update();
    if (!m_xTogether && !m_bOver) LetOthersClap();
    CPosingRound* round = GetManager().GetRound();
    if (round && m_xTogether) {
        m_xTogether->Update(GetWorld());
        if (m_xTogether->IsUp()) round->Stop();
    }
    m_xApplause.Update();
    // While the others still end their poses the next one may begin.
    const bool isBusy = m_bOver ? isAnyoneBusy : CGetPlayedGirl()->GetPose() >= 0;
    if (round || isBusy || !m_xApplause.IsOver()) return;
    if (!m_bOver) return BeginNextTurn();
    if (!std::exchange(m_bThanked, true)) {
        ShowTurn();
        LetHostSay(HostThanks, 0, GetEntityClass<CECRockConcert>()->m_pxShow);
    }
    if (HasHeardAll()) Finish();
}

// They begin between two beats: then their hands meet on the next one.
void CRockConcert::LetOthersClap() {
    const float beats = CMusicPlayer::Find() ? CMusicPlayer::Get().GetPosition() / GetLook().m_fBeat : 0.5f;
    if (beats - std::floor(beats) < 0.5f) return;
    for (size_t i = 0; CHubPlayer* girl = GetPerformer(i); ++i) {
        bool isFree = girl != CGetPlayedGirl() && girl->GetPose() < 0 && !girl->IsActing();
        if (isFree) girl->PlayAction("seg_clap");
    }
}

void CRockConcert::OnPose(int pose, bool isWanted) {
    m_xTogether ? m_xGirls.Copy(pose) : ShowTurn();  // her name would hide her head
    if (!m_xTogether && !isWanted) return;
    m_xCrowd->Cheer(m_xTogether ? 0.5f : 0);
    CLaunchFireworks(GetSettings()->m_pxFireworks1.Get());
}

// The poses were paid at once.
CTaskEvaluation CRockConcert::GetEvaluation() const {
    CTaskEvaluation evaluation;
    evaluation.m_iShown = m_iScore;
    return evaluation;
}

CRockConcert::Next CRockConcert::OnRowsDone() {
    m_bRowsDone = true;
    return Next::GoOn;
}

CRockConcert::Next CRockConcert::OnTimeOut() {
    if (m_bRowsDone) return Next::End;
    m_xCrowd->Boo();
    LetHostSay(HostYawns, m_iGirl, GetEntityClass<CECRockConcert>()->m_pxShow);
    return Next::End;
}
