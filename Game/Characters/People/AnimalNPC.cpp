#include "Game/Characters/People/AnimalNPC.h"

#include <cmath>
#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/WorldMode.h"

constexpr float Near = 300, Beside = 200, ShySeconds = 5;

CAnimalNPC::CAnimalNPC() : m_xGirlTeleported("main_character_teleported", [this](auto&) { OnGirlTeleported(); }) {}

bool CAnimalNPC::IsGirlRunning() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !girl->GetBody()) return false;
    const float running = girl->IsRolling() ? 300 : 150;    // a second; who rolls out is quiet
    qmVector speed = qcGetBodyVelocity(*girl->GetBody(), qcSpace::World);
    return std::hypot(speed.x, speed.z) > running;
}

bool CAnimalNPC::IsHomeAt(const qmVector& place) const {
    const auto* settings = GetEntityClass<CECAnimalNPC>();
    return !settings || !settings->m_pxPen || settings->m_pxPen->Contains(place);
}

bool CAnimalNPC::IsAtHome() const {
    return IsHomeAt(m_pxWorldTransform->m_xPosition);
}

CVWorldNode* CAnimalNPC::FindWayHome() const {
    const auto* settings = GetEntityClass<CECAnimalNPC>();
    return settings && m_bFollows ? settings->m_pxPen.Get() : nullptr;
}

bool CAnimalNPC::CanInteract() const {
    return CNPC::CanInteract() && m_fShyTime <= 0 && !m_bFollows;
}

void CAnimalNPC::Update() {
    m_fShyTime -= g_fFrameTime;
    CNPC::Update();
    ClimbUp();
}

void CAnimalNPC::OnStateChanged() {
    CNPC::OnStateChanged();
    if (GetState() == State::Idle) m_fShyTime = 0;
}

void CAnimalNPC::UpdateBehaviour() {
    if (GetState() == State::Greeting) return BeGreeted();
    if (GetState() == State::Held) return;
    KeepUpWithGirl(m_bFollows && !CIsGirlNear(this, Beside));
    if (m_bFollows) Follow();
    if (!m_bFollows && m_fShyTime <= 0 && CNPC::CanInteract() && IsGirlRunning() && CIsGirlNear(this, Near)) RunAway();
    // It waits for her sitting.
    const Name breathe = m_xMovements.m_xBreathe;
    if (GetState() == State::Idle && SeesGirl() && IsPlayingSegment(breathe)) GoOn(breathe);
    CNPC::UpdateBehaviour();
}

// ---- Home

void CAnimalNPC::Follow() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    if (IsAtHome()) return ComeHome(*girl);
    const bool isReached = CIsGirlNear(this, Beside) && !IsHomeAt(girl->m_pxWorldTransform->m_xPosition);
    const bool waitsOutside = !CHub::Get().AllowsSkates(*girl);
    if (!isReached && !waitsOutside) {
        SetMoveTarget(*girl, true);
    } else if (GetState() == State::Walking) {
        Pause();
        SetState(State::Idle);
    }
}

void CAnimalNPC::SetHome(bool home) {
    const auto* settings = GetEntityClass<CECAnimalNPC>();
    m_bHome = home && settings;
    if (settings) m_xStrollPlaces.SetGroup(home ? settings->m_pxPenWanderGroup : settings->m_pxWanderGroup);
}

// Past her, to where she sees it.
void CAnimalNPC::ComeHome(const CHubPlayer& girl) {
    constexpr int Reward = 15;
    m_bFollows = false;
    SetHome(true);
    const CVCamera* camera = CVCamera::GetCurrent();
    const qmVector& place = girl.m_pxWorldTransform->m_xPosition;
    RunTo(camera ? m_xStrollPlaces.FindRefuge(place, camera->GetView().m_xPosition, 0) : nullptr);
    CProgress::Get().AddMoney(Reward);
}

void CAnimalNPC::OnGirlTeleported() {
    if (!m_bFollows || GetState() == State::Held) return;
    PlaceBesideGirl();
    constexpr int LeftAtDoor = 2329;
    CHubPlayer* girl = CGetPlayedGirl();
    const bool isInside = girl && !CHub::Get().AllowsSkates(*girl);
    if (std::exchange(m_bWaitsOutside, isInside) || !isInside) return;
    CPlayVoiceLine(LeftAtDoor, {.m_iPriority = 1, .m_xSpeaker = girl->GetRef()});
}

// Puts an animal that has fallen through the ground back to its first place.
void CAnimalNPC::ClimbUp() {
    constexpr float Deep = 1000, Above = 100;
    CVWorldNode* first = m_xStrollPlaces.GetFirst();
    if (!first || first->m_pxWorldTransform->m_xPosition.y - m_pxWorldTransform->m_xPosition.y < Deep) return;
    PlaceAtNode(*first, true, false);
    Move({0, Above, 0});
}

// ---- The girl

void CAnimalNPC::MeetGirl() {
    const auto* settings = GetEntityClass<CECNPC>();
    bool isBusy = !CanInteract() || GetState() == State::Greeting || CIsSceneRunning();
    if (!settings || isBusy || !Has(CVNodeVisible) || IsGirlRunning() || !CIsGirlNear(this, Near)) return;
    if (!CTalkPrompt::Offer(*this, settings->m_xPrompt.m_iKey)) return;
    SetState(State::Greeting);
    m_xStroking.Begin(*CGetPlayedGirl(), m_xMovements.m_xGreet, [this](bool finished) {
        if (GetState() == State::Greeting) finished ? OnGreeted() : SetState(State::Idle);
    });
}

// A girl who moves on before it likes her frightens the animal.
void CAnimalNPC::BeGreeted() {
    if (!CGetPlayedGirl()) return SetState(State::Idle);
    TurnTowards(GetWayTo(*CGetPlayedGirl()));
    if (!m_xStroking.IsBrokenOff()) return;
    StopSegment();
    m_xStroking.HasWonHeart() ? OnGreeted() : RunAway();
}

// She can lead only one animal home at a time.
void CAnimalNPC::OnGreeted() {
    constexpr int Reward = 5;
    CProgress::Get().AddMoney(Reward);
    bool leadsOne = false;
    GetWorld().GetNodesOfClass(CECAnimalNPC::Info).ForEach([&](CVWorldNode& node) {
        const auto* animal = dynamic_cast<CAnimalNPC*>(&node);
        leadsOne |= animal && animal->IsFollowing();
    });
    m_bFollows = !leadsOne && !IsAtHome();
    Pause();
    SetState(State::Idle);
}

// Nobody stops it on its way.
void CAnimalNPC::RunTo(CVWorldNode* place) {
    if (!place) return SetState(State::Idle);
    SetMoveTarget(*place, true);
    m_fShyTime = ShySeconds;
}

void CAnimalNPC::RunAway() {
    m_bFollows = false;
    const CHubPlayer* girl = CGetPlayedGirl();
    CVWorldNode* refuge =
        girl ? m_xStrollPlaces.FindRefuge(m_pxWorldTransform->m_xPosition, girl->m_pxWorldTransform->m_xPosition, Near)
             : nullptr;
    RunTo(refuge);
}

// ---- In the save

void CAnimalNPC::WriteState(ByteWriter& record) const {
    CNPC::WriteState(record);
    record.Write(m_bHome);
}

void CAnimalNPC::ReadState(ByteReader& record) {
    CNPC::ReadState(record);
    SetHome(record.Read<uint8_t>());
}

void CAnimalNPC::ResetState() {
    CNPC::ResetState();
    SetHome(false);
}
