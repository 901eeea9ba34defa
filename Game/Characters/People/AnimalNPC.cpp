/*
 * Gives an animal its shyness, its greeting and its way home, on top of the states of CNPC. A girl
 * who runs near it drives it to a refuge; one who greets it to the end earns money and may lead it
 * to its pen, where more is paid. m_fShyTime and m_bFollows steer this: while either holds, the
 * animal can't be greeted and doesn't halt at the sight of her. Following is renewed in each frame
 * from the idle and walking states.
 */
#include "Game/Characters/People/AnimalNPC.h"

#include <cmath>
#include <cstdlib>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Prompt.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

constexpr float Near = 300;

CAnimalNPC::CAnimalNPC() : m_xGirlTeleported("main_character_teleported", [this](auto&) { OnGirlTeleported(); }) {}

bool CAnimalNPC::IsGirlRunning() const {
    constexpr float Running = 150;  // a second
    const CHubPlayer* girl = CGetPlayedGirl();
    const qmVector speed = girl ? girl->GetBodyVelocity() : qmVector();
    // The height is left out, so a fall or a jump alone is not running.
    return std::hypot(speed.x, speed.z) > Running;
}

// Also when it has none.
bool CAnimalNPC::IsInPen() const {
    const auto* settings = GetEntityClass<CECAnimalNPC>();
    // As an animal without a pen counts as being in it, UpdateGreeting never lets it follow.
    return !settings || !settings->m_pxPen || settings->m_pxPen->Contains(m_pxWorldTransform->m_xPosition);
}

bool CAnimalNPC::CanInteract() const {
    return CNPC::CanInteract() && m_fShyTime <= 0 && !m_bFollows;
}

// ---- In each frame

void CAnimalNPC::Update() {
    // Runs on below zero, which is why the tests ask for <= 0. It comes first so that this frame's
    // behaviour sees the new value.
    m_fShyTime -= g_fFrameTime;
    CNPC::Update();
    ClimbUp();
}

void CAnimalNPC::OnStateChanged() {
    CNPC::OnStateChanged();
    // Whoever has reached the refuge and stands is no longer shy, even if the five seconds aren't
    // over.
    if (GetState() == State::Idle) m_fShyTime = 0;
    if (GetState() != State::Facing) UpdateAnimation({});  // after a turn nothing plays
}

void CAnimalNPC::UpdateBehaviour() {
    if (GetState() == State::Greeting) return UpdateGreeting();
    // An animal that is shy already is running, and one that follows puts up with her pace.
    const bool isFree = GetState() != State::Held && !m_bFollows && m_fShyTime <= 0;
    if (isFree && IsGirlRunning() && CIsGirlNear(this, Near)) RunAway();
    CNPC::UpdateBehaviour();
}

void CAnimalNPC::UpdateIdle() {
    // The base may begin a stroll or a turn here; Follow comes after it and so has the last word.
    CNPC::UpdateIdle();
    if (m_bFollows) Follow();
}

void CAnimalNPC::UpdateWalking() {
    CNPC::UpdateWalking();
    if (m_bFollows) Follow();
}

// Puts an animal that has fallen through the ground back to its first place.
void CAnimalNPC::ClimbUp() {
    constexpr float Deep = 1000, Above = 100;
    CVWorldNode* first = m_xStrollPlaces.GetFirst();
    // With the first place at height 50, it is fetched back from -950 or deeper. Without places
    // there is nowhere to put it.
    if (!first || first->m_pxWorldTransform->m_xPosition.y - m_pxWorldTransform->m_xPosition.y < Deep) return;
    PlaceAtNode(*m_xStrollPlaces.ChooseFirst(), true, false);
    Move({0, Above, 0});
}

// ---- Turning where it stands

constexpr Name TurnsLeft = "seg_turnleft", TurnsRight = "seg_turnright";

// Once it stands it turns at once: a breath before each turn would take it seconds.
void CAnimalNPC::UpdateAnimation(Name after) {
    // Only steps and rests still need a movement that brings it to a stand. After anything else
    // nothing is started, and UpdateFacing, finding no segment, can turn it at once.
    const bool mustStand = m_xMovements.IsRest(after) || m_xMovements.IsStep(after);
    if (GetState() != State::Facing || mustStand) CNPC::UpdateAnimation(after);
}

bool CAnimalNPC::IsTurning() {
    if (!IsPlayingSegment(TurnsLeft) && !IsPlayingSegment(TurnsRight)) return false;
    // The segment turns the animal by itself; this adds the share of the correction for this
    // frame.
    TurnBy(m_fTurnRate * g_fFrameTime);
    return true;
}

// Its movements make quarter turns. What is missing or too much is spread over their time.
bool CAnimalNPC::StartTurn(float angle) {
    const Name segment = angle > 0 ? TurnsLeft : TurnsRight;
    auto* actor = dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get());
    const qaAnimSegment* found = actor ? actor->FindAnimation(segment) : nullptr;
    // False makes UpdateFacing turn it smoothly without a movement.
    if (!found || !PlayOwn(segment, false, -1)) return false;
    // For 120 degrees in 2 seconds this adds (120 - 90) / 2 = 15 degrees a second; for 60 degrees
    // it takes 15 away.
    m_fTurnRate = (angle - std::copysign(qmPi / 2, angle)) / qaFractionToSeconds(*found, 1);
    return true;
}

// ---- Home

static void Earn(int money) {
    CProgress::Get().AddMoney(money);
    CHub::Get().RefreshCounters();
}

void CAnimalNPC::Follow() {
    constexpr float Beside = 200;
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    // The pen is asked first, so it comes home even when the girl is far off.
    if (IsInPen()) return ComeHome();
    if (!CIsGirlNear(this, Beside)) {
        SetMoveTarget(*girl, true);
    } else if (GetState() == State::Walking) {
        SetState(State::Idle);
    }
}

void CAnimalNPC::ComeHome() {
    constexpr int Reward = 15;
    m_bFollows = false;
    // Changes the places to stroll to before the pause begins, so that its next stroll stays with
    // the group of the pen.
    SetHome(true);
    Earn(Reward);
    Pause();  // there it strolls, also if it had nowhere to go before
    SetState(State::Idle);
}

void CAnimalNPC::SetHome(bool home) {
    const auto* settings = GetEntityClass<CECAnimalNPC>();
    m_bHome = home && settings;
    if (settings) m_xStrollPlaces.SetGroup(home ? settings->m_pxPenWanderGroup : settings->m_pxWanderGroup);
}

void CAnimalNPC::OnGirlTeleported() {
    if (m_bFollows && GetState() != State::Held) PlaceBeforeGirl();
}

// ---- The girl

void CAnimalNPC::UpdateTalking() {
    const auto* settings = GetEntityClass<CECNPC>();
    CHubPlayer* girl = CGetPlayedGirl();
    const bool isCalm = GetState() == State::Idle || GetState() == State::Facing;
    if (!settings || !girl || !isCalm || !CanInteract() || !Has(CVNodeVisible)) return;
    if (IsGirlRunning() || girl->m_xCamera.IsUp() || !CIsGirlNear(this, Near)) return;
    // Asked last, so that the prompt is offered only when all else allows a greeting.
    if (!CTalkPrompt::Offer(*this, settings->m_xPrompt.m_iKey)) return;
    // Comes before the greeting is played, since the change of state may start breathing.
    SetState(State::Greeting);
    PlaySegment(m_xMovements.m_xGreet, {.m_fBlend = 0.5f});
    // The way leads from the animal to her; turned round, it makes her face the animal.
    girl->TurnToward(-GetWayTo(*girl));
}

static bool IsStickPushed() {
    constexpr int Moved = 1000;
    auto isPushed = [](CPadKey key) { return std::abs(CHub::Get().GetPad().GetChannel(size_t(key)).m_iValue) > Moved; };
    return isPushed(CPadKey::StickX) || isPushed(CPadKey::StickY);
}

// A girl who moves on frightens it. She can lead only one animal home at a time.
void CAnimalNPC::UpdateGreeting() {
    constexpr int Reward = 5;
    if (CGetPlayedGirl()) TurnTowards(GetWayTo(*CGetPlayedGirl()));
    if (IsPlayingSegment(m_xMovements.m_xGreet)) {
        if (!IsStickPushed()) return;
        StopSegment();
        return RunAway();
    }
    Earn(Reward);
    bool leadsOne = false;
    GetWorld().GetNodesOfClass(CECAnimalNPC::Info).ForEach([&](CVWorldNode& node) {
        const auto* animal = dynamic_cast<CAnimalNPC*>(&node);
        leadsOne |= animal && animal->IsFollowing();
    });
    // It can't have found itself in the search: CanInteract refuses a greeting while it follows.
    m_bFollows = !leadsOne && !IsInPen();
    Pause();
    SetState(State::Idle);
}

void CAnimalNPC::RunAway() {
    constexpr float ShySeconds = 5;
    const CHubPlayer* girl = CGetPlayedGirl();
    CVWorldNode* refuge = girl ? m_xStrollPlaces.ChooseRefuge(m_pxWorldTransform->m_xPosition,
                                                              girl->m_pxWorldTransform->m_xPosition, Near)
                               : nullptr;
    if (!refuge) return;
    // Jogging sets out without turning on the spot first, even when the refuge lies behind it.
    StrollTo(*refuge, true);
    m_bFollows = false;
    m_fShyTime = ShySeconds;
}

// ---- In the save

void CAnimalNPC::WriteState(ByteWriter& record) const {
    CNPC::WriteState(record);
    record.Write(m_bHome);
}

void CAnimalNPC::ReadState(ByteReader& record) {
    CNPC::ReadState(record);
    // Has to follow the base, whose ReadState calls ResetState and thereby sends the animal back
    // to the city.
    SetHome(record.Read<uint8_t>());
}

void CAnimalNPC::ResetState() {
    CNPC::ResetState();
    SetHome(false);
}
