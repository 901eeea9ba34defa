#include "Game/Characters/Pets/PetNPC.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/MoreMovements.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Characters/Pets/PetPlace.h"
#include "Game/Common/Help.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

constexpr float Beside = 150;  // from here on it runs after her

// X and B are the buttons for tricks.
static constexpr CPose CatPoses[] = {{"X", "seg_shakehand"},     {"B", "seg_beg"},       {"XX", "seg_liedown"},
                                     {"BB", "seg_Handstand"},    {"XB", "seg_spin"},     {"BBX", "seg_roll"},
                                     {"BXB", "seg_scratchpost"}, {"XBX", "seg_backflip"}};
static constexpr CPose DogPoses[] = {{"X", "seg_shakehand"},     {"B", "seg_beg"},        {"XX", "seg_liedown"},
                                     {"BB", "seg_on_hind_legs"}, {"XB", "seg_chasetail"}, {"BBX", "seg_rollover"},
                                     {"BXB", "seg_spin"},        {"XBX", "seg_backflip"}};

static std::span<const CPose> GetPoses(CPetKind kind) {
    if (kind == CPetKind::None) return {};
    return kind == CPetKind::Dog ? DogPoses : CatPoses;
}

// ---- Its life

CPetNPC::CPetNPC() {
    m_bWanders = false;
    m_fAgility = 1.5f;
    m_xPoseInput.m_axPoses = {};  // until it has a breed
    m_xPoseInput.m_fTimeout = 0.25f;
    m_xShown.m_fnPutOn = [this](CWornPart& part) {
        if (auto* worn = dynamic_cast<CPetPart*>(&part)) worn->m_iBreed = m_xOutfit.m_iBreed;
        part.SetMaterial(GetLight());
    };
}

void CPetNPC::Link() {
    CNPC::Link();
    if (m_pxLocalTransform) m_pxLocalTransform->m_bScaled = true;
}

void CPetNPC::Join() {
    Dress();
    CNPC::Join();
}

void CPetNPC::Dress() {
    if (const auto* table = CPetPartManager::Find()) SetOutfit(table->GetOutfit());
}

void CPetNPC::Leave() {
    m_xShown.Clear();
    CNPC::Leave();
}

void CPetNPC::Update() {
    if (IsPosing() != m_bPoses) ChangePosing();
    SitForPicture();
    CNPC::Update();
    KeepNoseFree();
    m_xShown.Update();
    if (!m_bPoses) return;
    UpdatePoses();
    if (!CIsScreenDark()) HearPoseButtons();
}

// Its body ends at its shoulders: the head would go through a shop window.
void CPetNPC::KeepNoseFree() {
    constexpr float Height = 25, Nose = 42;
    auto* world = CGetGameWorld(*this);
    const bool isMoved = m_bPoses || GetState() == State::Held || GetState() == State::Greeting;
    if (!world || !GetBody() || isMoved) return;
    const qmVector start = m_pxWorldTransform->m_xPosition + qmVector{0, Height, 0};
    const qmVector ahead = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation) * Nose;
    const auto hits = CRayCast(*world, start, ahead, {.m_iExcludedGroups = qcGroupMoving});
    if (hits.empty() || hits[0].m_xNormal.y > CSteepestFloor) return;
    const qmVector wall = qmVectorNormalise({hits[0].m_xNormal.x, 0, hits[0].m_xNormal.z});
    Move(wall * (qmDot(-ahead, wall) * (1 - hits[0].m_fFraction)));
}

void CPetNPC::SetVisible(bool visible) {
    CNPC::SetVisible(visible);
    m_xShown.ForEach([&](CWornPart& part) { part.SetVisible(visible); });
}

void CPetNPC::SetEnabled(bool enabled) {
    CNPC::SetEnabled(enabled);
    m_xShown.ForEach([&](CWornPart& part) { part.SetEnabled(enabled); });
}

void CPetNPC::TakeLight(const Ref<CVMaterialStages>& material) {
    CNPC::TakeLight(material);
    m_xShown.ForEach([&](CWornPart& part) { part.SetMaterial(material); });
}

// ---- What it is made of

CPetKind CPetNPC::GetKind() const {
    const auto* table = CPetPartManager::Find();
    return table ? table->GetKind(m_xOutfit.m_iBreed) : CPetKind::None;
}

bool CPetNPC::SetBreed(int breed) {
    auto* table = CPetPartManager::Find();
    if (!table) return false;
    bool isNew = breed != m_xOutfit.m_iBreed;
    table->SetBreed(m_xOutfit, breed);
    m_xShown.Show(*table, m_xOutfit.m_aiParts);
    m_xShown.ForEach([&](CWornPart& part) { static_cast<CPetPart&>(part).m_iBreed = breed; });
    if (!isNew) return true;
    m_xPoseInput.m_axPoses = GetPoses(GetKind());
    if (m_pxKindMovements) OnMovementsGone();
    OnMovementsLoaded();
    if (!m_pxLocalTransform) return true;
    float size = GetKind() == CPetKind::Dog ? 0.75f : 0.607f;
    m_pxLocalTransform->m_xScale = {size, size, size, 1};
    TransformChanged();
    return true;
}

bool CPetNPC::SetPart(size_t slot, int part) {
    auto* table = CPetPartManager::Find();
    if (!table || slot <= CPetCoat || slot >= CPetSlotCount) return false;
    m_xOutfit.m_aiParts[slot] = part;
    m_xShown.Show(*table, m_xOutfit.m_aiParts);
    if (slot == CPetShirt) table->m_bShirtWorn = part != CNoPetPart;
    return true;
}

bool CPetNPC::SetOutfit(const CPetOutfit& outfit) {
    if (!CPetPartManager::Find()) return false;
    m_xOutfit.m_aiParts = outfit.m_aiParts;
    CPetPartManager::Get().m_bShirtWorn = outfit.m_aiParts[CPetShirt] != CNoPetPart;
    return SetBreed(outfit.m_iBreed);
}

// ---- Movements

void CPetNPC::OnMovementsLoaded() {
    auto* actor = dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get());
    const auto* table = CPetPartManager::Find();
    if (!actor || !actor->GetInstance() || !table) return;
    CLinkMovements(*actor, GetWorld(), m_pxKindMovements, table->GetMovements(GetKind()));
    if (m_bPoses) CLinkMovements(*actor, GetWorld(), m_pxTricks, table->GetTricks(GetKind()));
}

void CPetNPC::OnMovementsGone() {
    auto* actor = dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get());
    CUnlinkMovements(actor, m_pxKindMovements);
    CUnlinkMovements(actor, m_pxTricks);
}

float CPetNPC::GetSegmentSpeed(Name segment) const {
    const auto* settings = GetEntityClass<CECPetNPC>();
    if (!settings) return 1;
    bool isDog = GetKind() == CPetKind::Dog;
    const CECPetNPC::Speeds& speeds = isDog ? settings->m_xDog : settings->m_xCat;
    const float more = isDog ? 0.25f : 0.393f, haste = m_bHurries ? 1.8f : 1;
    if (segment == m_xMovements.m_xJogStart) return speeds.m_fJogStart + more;
    if (segment == m_xMovements.m_xJog) return (speeds.m_fJog + more) * haste;
    if (segment == m_xMovements.m_xJogEnd) return speeds.m_fJogEnd + more;
    return speeds.m_fOther;
}

bool CPetNPC::Sits() const {
    constexpr float StandsOn = 2;
    return m_bPoses || m_bInPicture || m_fTogether > StandsOn || m_eMode == CPetMode::Staying ||
           m_eMode == CPetMode::Idling || m_eMode == CPetMode::BroughtBack || m_eMode == CPetMode::AtSpot;
}

void CPetNPC::GoOn(Name after) {
    const Movements& m = m_xMovements;
    if (GetState() == State::Facing || GetState() == State::Walking || GetState() == State::Held)
        return CNPC::GoOn(after);
    bool isDown =
        after && (after == m.m_xToRest || after == m.m_xRest || after == m.m_xRestIdle || after == m.m_xGreet);
    if (Sits()) {
        if (after == m.m_xRest || after == m.m_xRestIdle) return CNPC::GoOn(after);
        if ((isDown || !PlayOwn(m.m_xToRest, false)) && !PlayOwn(m.m_xRest, true)) PlayOwn(m.m_xBreathe, true);
        return;
    }
    if (!isDown || !PlayOwn(m.m_xFromRest, false)) PlayOwn(m.m_xBreathe, true);
}

// ---- Modes

void CPetNPC::SetMode(CPetMode mode) {
    if (mode == m_eMode) return;
    m_eModeBefore = std::exchange(m_eMode, mode);
    m_xAfterTreat.reset();
    bool isThere = mode != CPetMode::None && mode != CPetMode::Hidden;
    SetDetached(!isThere);
    SetVisible(isThere);
    SetEnabled(isThere);
    if (!isThere) return;
    if (m_eModeBefore == CPetMode::None) Dress();  // the player may just have got it
    bool sat = IsPlayingSegment(m_xMovements.m_xRest) || IsPlayingSegment(m_xMovements.m_xRestIdle);
    if (GetState() == State::Idle && !IsPlayingSegment()) GoOn(sat ? m_xMovements.m_xRest : Name());
    if (mode == CPetMode::Idling) Speak();
}

Name CPetNPC::GetVoice() const {
    return GetKind() == CPetKind::Dog ? "pup2.wav" : "kitten2.wav";
}

// A bark or a mew.
void CPetNPC::Speak() {
    m_fSilence = 6 + 6 * float(qkRandom()) / 32767;
    const auto* settings = GetEntityClass<CECPetNPC>();
    if (settings) PlaySegment(settings->m_iTalk);
    CPlaySoundEffect(&GetWorld(), GetVoice(), m_pxWorldTransform->m_xPosition);
}

// At her feet the picture's edge would cut it: it sits at the side of her photo, and behind her while she talks. There
// all of it is seen.
void CPetNPC::SitForPicture() {
    const CHubPlayer* girl = CGetPlayedGirl();
    const bool isPhoto = girl && girl->m_xCamera.IsUp();
    const bool isInPicture = (isPhoto || CIsConversationRunning()) && !m_bPoses;
    if (isInPicture == std::exchange(m_bInPicture, isInPicture)) return;
    if (!girl || m_eMode != CPetMode::Following) return;
    const CVTransform& place = *girl->m_pxWorldTransform;
    const qmVector ahead = qmQuatNegAxisZ(place.m_xRotation), aside = qmQuatAxisX(place.m_xRotation);
    const float before = isPhoto ? 300 : -45, beside = isPhoto ? 115 : 70;
    for (const qmVector& way : {ahead * before + aside * beside, ahead * before - aside * beside}) {
        const qmQuat turn = qmQuatFromVectors(isPhoto ? -way : ahead, qmVector{0, 1, 0});
        if (isInPicture && PlaceBeside(*girl, way, turn)) break;
    }
    SetState(State::Idle);
    GoOn(isInPicture ? m_xMovements.m_xToRest : m_xMovements.m_xRest);
}

// ---- Each frame

// She never stumbles over it, nor does it shut her in. The place that a room has for it is out of her way.
bool CPetNPC::HandleContact(CVWorldNode* other) {
    return !other || other != CGetPlayedGirl() || m_eMode == CPetMode::AtSpot;
}

bool CPetNPC::IsBesideGirl() const {
    return m_eMode == CPetMode::Following && CIsGirlNear(this, Beside);
}

void CPetNPC::UpdateBehaviour() {
    if (GetState() != State::Walking || !CGetPlayedGirl() || CIsUnderWay(*CGetPlayedGirl())) m_xPlaceBesideGirl.reset();
    const bool isFree = !m_bPoses && !m_bInPicture && (GetState() == State::Idle || GetState() == State::Walking);
    KeepUpWithGirl(m_eMode == CPetMode::Following && isFree && !IsBesideGirl());
    if (GetState() == State::Greeting && CGetPlayedGirl()) TurnTowards(GetWayTo(*CGetPlayedGirl()));
    if (m_xStroking.IsUnderWay() && m_xStroking.IsBrokenOff()) StopSegment();
    CNPC::UpdateBehaviour();
}

// At least half of it, above the prompts.
bool CPetNPC::IsInSight() const {
    constexpr float Half = 20;
    constexpr CVOverlayRectangle Seen{-320, 320, 240, -176};
    const CVOverlayRectangle place = CFindOnScreen(*this, {0, Half, 0}, Half, Half);
    const float area = (place.m_fRight - place.m_fLeft) * (place.m_fTop - place.m_fBottom);
    return CGetSharedArea(place, Seen) > area / 2;
}

// Told to sit, or overtaken, it may be right in her skirt; and after they met it may sit below the picture. Where it
// finds no better place it tries once.
bool CPetNPC::LooksForBetterPlace() {
    constexpr float Skirt = 50;
    const CHubPlayer* girl = CGetPlayedGirl();
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    const bool isMisplaced = girl && girl->GetSpeed() == 0 &&
                             (CIsGirlNear(this, Skirt) || CDisturbsTalk(*girl, *this, place) ||
                              (m_eMode == CPetMode::Following && (!IsInSight() || CIsBehindGirl(*girl, place))));
    const bool mayGo = !m_bPoses && (m_eMode == CPetMode::Following || m_eMode == CPetMode::Staying);
    return !std::exchange(m_bMisplaced, isMisplaced) && isMisplaced && mayGo;
}

void CPetNPC::UpdateIdle() {
    const CHubPlayer* photographer = m_bInPicture ? CGetPlayedGirl() : nullptr;
    if (photographer && photographer->m_xCamera.IsUp()) return TurnTowards(GetWayTo(*photographer));
    const bool isLeft = m_eMode == CPetMode::Following && !m_bPoses && CGetPlayedGirl() && !IsBesideGirl();
    if (LooksForBetterPlace() || isLeft) return SetMoveTarget(*CGetPlayedGirl(), true);
    if (m_eMode == CPetMode::Idling && (m_fSilence -= g_fFrameTime) <= 0) return Speak();
    if (Sits()) CNPC::UpdateIdle();  // now and then it does something
}

void CPetNPC::UpdateFacing() {
    if (IsBesideGirl()) return SetState(State::Idle);
    CNPC::UpdateFacing();
}

void CPetNPC::Hurry(bool hurries) {
    if (std::exchange(m_bHurries, hurries) == hurries) return;
    if (IsPlayingSegment(m_xMovements.m_xJog)) PlayOwn(m_xMovements.m_xJog, true);
}

// Its last steps lead past the girl. While she runs or rolls it runs there at her side; where she stands it keeps to
// the place that it has chosen.
void CPetNPC::RunAheadOfGirl() {
    constexpr float Away = 106, Reached = 30, Lead = 70, SkatingLead = 200;
    const CHubPlayer& girl = *CGetPlayedGirl();
    const qmVector way = GetWayTo(girl), front = qmQuatNegAxisZ(girl.m_pxWorldTransform->m_xRotation);
    if (!m_xPlaceBesideGirl) m_xPlaceBesideGirl = CFindPlaceForPet(girl, *this);
    if (CIsUnderWay(girl)) {
        const qmVector place = way + m_xPlaceBesideGirl.value_or(front * Away) +
                               front * (girl.GetSpeed() * (girl.IsSkating() ? SkatingLead : Lead));
        const float lag = qmDot(place, front);
        Hurry(lag > (m_bHurries ? 0 : Reached));
        return TurnTowards(CLeadRound(way, lag > 0 ? place : place + front * (Reached - 2 * lag)));
    }
    if (!m_xPlaceBesideGirl) return SetState(State::Idle);
    const qmVector last = way + *m_xPlaceBesideGirl;
    const float distance = qmVectorLength(last);
    if (distance < Reached || m_xWay.IsStuck(distance)) return SetState(State::Idle);
    TurnTowards(CLeadRound(way, last));
}

// Then it runs straight to her: routes lead by the middle of wide places, which may lie behind it.
bool CPetNPC::HasFreeWayToGirl() const {
    constexpr float InSight = 450, Knee = 25;
    auto* world = CGetGameWorld(*this);
    if (!world || !CIsGirlNear(this, InSight)) return false;
    const qmVector start = m_pxWorldTransform->m_xPosition + qmVector{0, Knee, 0};
    return CRayCast(*world, start, GetWayTo(*CGetPlayedGirl()), {.m_iExcludedGroups = qcGroupMoving}).empty();
}

void CPetNPC::UpdateWalking() {
    const bool follows = m_eMode == CPetMode::Following && CGetPlayedGirl();
    if (IsBesideGirl() || (m_bMisplaced && CIsGirlNear(this, Beside)) || (follows && HasFreeWayToGirl()))
        return RunAheadOfGirl();
    Hurry(!follows || CIsUnderWay(*CGetPlayedGirl()));  // whom she chases she can't keep up with
    if (follows) {
        SetMoveTarget(*CGetPlayedGirl(), true);
    } else if (m_eMode != CPetMode::GoingToPlace) {
        return SetState(State::Idle);
    }
    CNPC::UpdateWalking();
}

// ---- A treat from the girl

// Where it waits it gets a treat, if she has some or must learn it; she turns to it by herself. Else she strokes it,
// also on their way together, once she has stood for a while: who has just stopped means something else with A.
void CPetNPC::MeetGirl() {
    constexpr float Near = 300, Widest = 90, Pause = 0.2f;
    CHubPlayer* girl = CGetPlayedGirl();
    const auto* settings = GetEntityClass<CECPetNPC>();
    const Movements& m = m_xMovements;
    const bool waits =
        (m_eMode == CPetMode::Staying || m_eMode == CPetMode::Idling || m_eMode == CPetMode::AtSpot) &&
        (IsPlayingSegment(m.m_xToRest) || IsPlayingSegment(m.m_xRest) || IsPlayingSegment(m.m_xRestIdle));
    // Beside somebody who thanks her for a task she means him.
    const bool isFree =
        !m_bPoses && !m_bTaskHoldsIt && !CIsSceneRunning() && !CIsTaskEnding() && !CLock::IsLocked(CLocked::People);
    const bool isTogether = isFree && IsBesideGirl() && GetState() != State::Greeting && girl->GetSpeed() == 0;
    m_fTogether = isTogether ? m_fTogether + g_fFrameTime : 0;
    if (!girl || !settings || !isFree || (!waits && m_fTogether < Pause) || !CIsGirlNear(this, Near)) return;
    const bool learns = CTasks::Find() && CTasks::Get().IsActive(CTaskPetHomeTutorial);
    // Before a sight she wants to take a photo.
    const auto* help = CContextHelpOverlay::Find();
    if (!learns && help && help->Has(CRaisedCamera::Help)) return;
    const bool getsTreat = waits && (learns || (CProgress::Find() && CProgress::Get().GetPetTreats() > 0));
    const float angle = CGetSightAngle(*girl, *this);
    const Name offer = getsTreat ? Name(settings->m_xPrompt.m_iKey) : Name("CONTEXTHELP_STROKE");
    const Rank rank = !waits ? Rank::Pet : learns ? Rank::First : Rank::WaitingPet;
    if ((getsTreat || angle <= Widest) && Offer(offer, rank)) Greet(getsTreat);
}

void CPetNPC::Greet(bool getsTreat) {
    m_xStroking.Begin(*CGetPlayedGirl(), getsTreat ? m_xMovements.m_xGreet : Name("seg_stroked"),
                      [this](bool) { EndGreeting(); });
    if (!m_xStroking.IsUnderWay()) return;  // it has no such movement
    qkPrintf("Pet: greets\n");
    SetState(State::Greeting);
    // Then it does again what it did before it sat down.
    if (m_eMode == CPetMode::Idling) {
        m_xAfterTreat = CPetMode::GoingToPlace;
    } else if (m_eMode == CPetMode::Staying && m_eModeBefore == CPetMode::Following) {
        m_xAfterTreat = CPetMode::Following;
    }

    if (!getsTreat) return;
    auto* manager = CPetManager::Find();
    if (manager && CTasks::Find() && CTasks::Get().IsActive(CTaskPetHomeTutorial)) manager->m_bHadTreat = true;
    auto* progress = CProgress::Find();
    if (!progress || progress->GetPetTreats() == 0) return;
    progress->AddPetTreats(-1);
    if (manager) manager->ShowOverlays();
    ShowTreat();
}

// Before its mouth, and then how many are left.
void CPetNPC::ShowTreat() const {
    constexpr float Height = 50, Ahead = 24, LongEnoughToRead = 8;
    CVTransform place = *m_pxWorldTransform;
    place.m_xPosition += qmVector{0, Height, 0} - qmQuatAxisZ(place.m_xRotation) * Ahead;
    if (auto* world = CGetGameWorld(*this)) world->CloneNode("treat effect", place, *GetSector());
    const std::u16string left = qkWideFromNarrow(std::to_string(CProgress::Get().GetPetTreats()));
    CShowNamedHelp("TREATS_LEFT", left, LongEnoughToRead, CHintHelp);
}

void CPetNPC::EndGreeting() {
    if (GetState() != State::Greeting) return;
    SetState(State::Idle);
    std::optional<CPetMode> next = std::exchange(m_xAfterTreat, {});
    if (next) ChangeMode(*next);
    if (m_eMode == CPetMode::Following && CGetPlayedGirl()) SetMoveTarget(*CGetPlayedGirl(), true);  // out of her skirt
}

// Changes the mode by way of the pet's manager, which must know of it.
void CPetNPC::ChangeMode(CPetMode mode) {
    auto* manager = CPetManager::Find();
    if (manager && manager->GetPet() == this) return manager->SetMode(mode);
    SetMode(mode);
}

// ---- Tricks

CPetNPC::Posing CPetNPC::BeginPosing() {
    Posing posing = m_xPosing.lock();
    if (!posing) posing = std::make_shared<const bool>(true);
    m_xPosing = posing;
    return posing;
}

void CPetNPC::ChangePosing() {
    m_bPoses = IsPosing();
    m_axPosingLocks.clear();
    m_xPoseInput.Clear();
    if (m_bPoses) {
        for (CLocked what : {CLocked::Phone, CLocked::People, CLocked::TaskName}) m_axPosingLocks.emplace_back(what);
        return OnMovementsLoaded();
    }
    StopSegment();
    CUnlinkMovements(dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get()), m_pxTricks);
    SetState(State::Idle);
    if (!m_bStaysOnStage) ChangeMode(CPetMode::Hidden);
}

std::u16string CPetNPC::GetTrickName(int pose) const {
    return CFindText(GetKind() == CPetKind::Dog ? Name("BASICDOGPOSE01") : Name("BASICCATPOSE01"), size_t(pose));
}

// Until its tricks are loaded it greets.
void CPetNPC::PoseAlong() {
    auto* actor = dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get());
    const auto* table = CPetPartManager::Find();
    std::span<const CPose> poses = GetPoses(GetKind());
    if (!actor || !actor->GetInstance() || !table || poses.empty()) return;
    if (!m_pxTricks) CLinkMovements(*actor, GetWorld(), m_pxTricks, table->GetTricks(GetKind()));
    const CPose& pose = poses[size_t(qkRandom()) % poses.size()];
    if (!PlaySegment(pose.m_sSegment, {.m_fBlend = 0.1f})) PlaySegment(m_xMovements.m_xGreet, {.m_fBlend = 0.1f});
}

bool CPetNPC::StartPose(Name segment, std::function<void()> whenEnded) {
    auto end = [whenEnded](bool) { whenEnded(); };
    if (!PlaySegment(segment, {.m_fBlend = 0.1f, .m_fnEnded = end})) return false;
    SetState(State::Performing);
    return true;
}

// ---- In the save

void CPetNPC::WriteState(ByteWriter& record) const {
    CNPC::WriteState(record);
    record.Write(int32_t(m_eMode));
    record.Write(int32_t(m_xOutfit.m_iBreed));
}

void CPetNPC::ReadState(ByteReader& record) {
    CNPC::ReadState(record);
    int mode = record.Read<int32_t>(), breed = record.Read<int32_t>();
    const auto* table = CPetPartManager::Find();
    if (table && breed != m_xOutfit.m_iBreed && table->FindBreed(breed)) SetBreed(breed);
    if (mode < 0 || mode >= int(CPetMode::Count)) return;
    m_eMode = CPetMode::Count;  // whatever was saved of its place, this one has the word
    SetMode(CPetMode(mode));
}

void CPetNPC::ResetState() {
    CNPC::ResetState();
    m_eMode = CPetMode::Staying;
    SetMode(CPetMode::None);
}
