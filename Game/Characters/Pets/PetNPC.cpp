/*
 * Moves, dresses and animates a dog or a cat, whose mode says what it is meant to do and whose
 * state says what it is doing now. Each frame it first takes note of a beginning or end of posing,
 * then runs the base class, the worn parts and, while it poses, the tricks. Changes of mode it
 * decides on in play go through ChangeMode, so that CPetManager's copy agrees. The breed gives the
 * kind, and the kind gives movements, tricks, voice, speeds and size.
 */
#include "Game/Characters/Pets/PetNPC.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/MoreMovements.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Prompt.h"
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

// X and B are the buttons for tricks.
static constexpr CPose CatPoses[] = {{"X", "seg_shakehand"},     {"B", "seg_beg"},       {"XX", "seg_liedown"},
                                     {"BB", "seg_Handstand"},    {"XB", "seg_spin"},     {"BBX", "seg_roll"},
                                     {"BXB", "seg_scratchpost"}, {"XBX", "seg_backflip"}};
// Both tables have the same eight sequences in the same order. Some begin others, as B does BB and
// BBX, so the first press doesn't settle which trick is meant.
static constexpr CPose DogPoses[] = {{"X", "seg_shakehand"},     {"B", "seg_beg"},        {"XX", "seg_liedown"},
                                     {"BB", "seg_on_hind_legs"}, {"XB", "seg_chasetail"}, {"BBX", "seg_rollover"},
                                     {"BXB", "seg_spin"},        {"XBX", "seg_backflip"}};

static std::span<const CPose> GetPoses(CPetKind kind) {
    // The span points into the static tables, so m_xPoseInput can keep it.
    if (kind == CPetKind::None) return {};
    return kind == CPetKind::Dog ? DogPoses : CatPoses;
}

// ---- Its life

CPetNPC::CPetNPC() {
    m_bWanders = false;
    m_xPoseInput.m_axPoses = {};  // until it has a breed
    m_xPoseInput.m_fTimeout = 0.25f;
    // Gives a part the breed and the light of the moment it is put on. Later changes reach the
    // worn parts through SetBreed and TakeLight.
    m_xShown.m_fnPutOn = [this](CWornPart& part) {
        if (auto* worn = dynamic_cast<CPetPart*>(&part)) worn->m_iBreed = GetBreed();
        part.SetMaterialOverride(GetLight());
    };
}

void CPetNPC::Link() {
    CNPC::Link();
    m_xMovements.m_xToRest = "seg_rest1";
    m_xMovements.m_xRest = m_xMovements.m_xRestIdle = "seg_rest1_idle";
    m_xMovements.m_xShift = {};
    if (m_pxLocalTransform) m_pxLocalTransform->m_bScaled = true;
}

void CPetNPC::Resolve() {
    // Comes first, so that the breed and its parts are chosen before the base class resolves.
    Dress();
    CNPC::Resolve();
}

void CPetNPC::Dress() {
    if (const auto* table = CPetPartManager::Find()) SetOutfit(table->GetPetOutfit());
}

void CPetNPC::Unresolve() {
    m_xShown.Clear();
    CNPC::Unresolve();
}

void CPetNPC::Update() {
    // Before everything else, so that the whole frame goes by the current m_bPoses.
    TakePosingChange();
    CNPC::Update();
    m_xShown.Update();
    if (!m_bPoses) return;
    UpdatePoses();
    // On a dark screen no new buttons are taken, while UpdatePoses still runs.
    if (!CIsScreenDark()) RecordSequenceInput();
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
    m_xShown.ForEach([&](CWornPart& part) { part.SetMaterialOverride(material); });
}

// ---- What it is made of

CPetKind CPetNPC::GetKind() const {
    const auto* table = CPetPartManager::Find();
    // Without a table the kind is None. Voice, speeds and size ask just whether it is a dog, so
    // None gets the cat's, but no poses.
    return table ? table->GetBreedKind(GetBreed()) : CPetKind::None;
}

bool CPetNPC::SetBreed(int breed) {
    auto* table = CPetPartManager::Find();
    if (!table) return false;
    // Asked before SetBreedParts, which is given the outfit that holds the breed.
    bool isNew = breed != GetBreed();
    table->SetBreedParts(m_xOutfit, breed);
    m_xShown.ApplyOutfit(*table, m_xOutfit.m_aiParts);
    // Parts that stay on aren't put on again, so they must be told of the new breed here. The cast
    // needs every shown part to be a CPetPart.
    m_xShown.ForEach([&](CWornPart& part) { static_cast<CPetPart&>(part).m_iBreed = breed; });
    if (!isNew) return true;
    m_xPoseInput.m_axPoses = GetPoses(GetKind());
    // The old movements must be unlinked before those of the new kind are linked. This happens for
    // any new breed, even one of the same kind.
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
    // Body and coat come with the breed, so the slots up to CPetCoat are refused.
    if (!table || slot <= CPetCoat || slot >= CPetSlotCount) return false;
    m_xOutfit.m_aiParts[slot] = part;
    m_xShown.ApplyOutfit(*table, m_xOutfit.m_aiParts);
    if (slot == CPetShirt) table->m_bShirtWorn = part != CNoPetPart;
    return true;
}

bool CPetNPC::SetOutfit(const CPetOutfit& outfit) {
    if (!CPetPartManager::Find()) return false;
    // Copies the parts alone. If the breed were copied too, SetBreed would find nothing new and
    // skip poses, movements and size.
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
    // Tricks are linked just while it poses, which is why TakePosingChange calls this method again
    // when posing begins.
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
    const float more = isDog ? 0.25f : 0.393f;
    if (segment == m_xMovements.m_xJogStart) return speeds.m_fJogStart + more;
    if (segment == m_xMovements.m_xJog) return speeds.m_fJog + more;
    if (segment == m_xMovements.m_xJogEnd) return speeds.m_fJogEnd + more;
    return speeds.m_fOther;
}

Name CPetNPC::GetTalk() const {
    const auto* settings = GetEntityClass<CECPetNPC>();
    return settings ? settings->m_iTalk : Name();
}

// It sits where it is left, and stands up to go along.
void CPetNPC::UpdateAnimation(Name after) {
    if (GetState() == State::Walking || GetState() == State::Held) return CNPC::UpdateAnimation(after);
    if (GetState() == State::Greeting) return;  // it goes on as soon as that is over
    const CMovements& m = m_xMovements;
    // An empty name matches nothing, not even a segment whose name is empty too.
    auto isOneOf = [after](auto... segments) { return after && ((after == segments) || ...); };
    const bool performs = GetState() == State::Performing;
    const bool waits = m_eMode == CPetMode::Staying || m_eMode == CPetMode::AtSpot;
    const bool staysDown = waits || performs || m_eMode == CPetMode::Idling || m_eMode == CPetMode::BroughtBack;
    bool plays = false;
    // A Following pet that has just sat down gets m_xFromRest here. After that segment no branch
    // fits, so it ends with m_xBreathe at the bottom.
    if (isOneOf(m.m_xToRest, m.m_xRest)) {
        plays = staysDown ? PlayOwn(m.m_xRest, true) : PlayOwn(m.m_xFromRest, false);
    } else if (m.IsStep(after)) {
        plays = Halt(after);
    } else if (performs) {
        // These tricks end on its feet, so it sits down before it rests. If that segment can't be
        // played, it rests at once.
        const bool endsUpright = isOneOf(Name("seg_backflip"), Name("seg_on_hind_legs"), Name("seg_chasetail"));
        plays = (endsUpright && PlayOwn(m.m_xToRest, false)) || PlayOwn(m.m_xRest, true);
    } else if (waits || isOneOf(GetTalk()) || (m_eMode == CPetMode::Idling && isOneOf(m.m_xFromRest))) {
        plays = PlayOwn(m.m_xToRest, false);
    }
    // Also the way out when a segment chosen above couldn't be played.
    if (!plays) PlayOwn(m.m_xBreathe, true);
}

// ---- Modes

void CPetNPC::SetMode(CPetMode mode) {
    // The same mode again changes nothing, so m_eModeBefore always differs from a newly set one.
    // ReadState and ResetState first store another mode to get past this.
    if (mode == m_eMode) return;
    m_eModeBefore = std::exchange(m_eMode, mode);
    const bool isThere = mode != CPetMode::None && mode != CPetMode::Hidden;
    SetDetached(!isThere);
    SetVisible(isThere);
    SetEnabled(isThere);
    if (!isThere) return;
    if (m_eModeBefore == CPetMode::None) Dress();  // the player may just have got it
    const bool waited = m_eModeBefore == CPetMode::Staying || m_eModeBefore == CPetMode::AtSpot;
    const bool waits = mode == CPetMode::Staying || mode == CPetMode::AtSpot;
    // A pet sent to a place gets up if it is resting just now; one that is to follow gets up if it
    // was waiting before.
    const bool isOff = mode == CPetMode::GoingToPlace && IsPlayingSegment(m_xMovements.m_xRest);
    if (isOff || (waited && mode == CPetMode::Following)) PlayOwn(m_xMovements.m_xFromRest, false);
    if (waits && m_eModeBefore == CPetMode::Following) PlayOwn(m_xMovements.m_xToRest, false);
    if (mode == CPetMode::Idling) {
        PlayOwn(GetTalk(), false);
        Speak();
    }
}

// Changes the mode by way of the pet's manager, which must know of it.
void CPetNPC::ChangeMode(CPetMode mode) {
    auto* manager = CPetManager::Find();
    // The manager calls SetMode in turn. It ignores the call while the player has no pet. A pet
    // that isn't the manager's changes by itself.
    if (manager && manager->GetPet() == this) return manager->SetPetMode(mode);
    SetMode(mode);
}

void CPetNPC::PlaceBesidePlayer() {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (girl && CHub::Get().AllowsSkates(*girl)) PlaceBeforeGirl();
}

Name CPetNPC::GetVoice() const {
    return GetKind() == CPetKind::Dog ? "pup2.wav" : "kitten2.wav";
}

// A bark or a mew.
void CPetNPC::Speak() {
    m_fSilence = 6 + 6 * qkRandomPart();
    CPlaySoundEffect(&GetWorld(), GetVoice(), m_pxWorldTransform->m_xPosition);
}

// ---- Each frame

void CPetNPC::UpdateBehaviour() {
    if (GetState() == State::Greeting) return UpdateGreeting();
    CNPC::UpdateBehaviour();
}

static bool IsBesideGirl(const CPetNPC& pet) {
    constexpr float Beside = 150;
    return CIsGirlNear(&pet, Beside);
}

void CPetNPC::UpdateIdle() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (m_eMode == CPetMode::Following && girl && !IsBesideGirl(*this)) return SetMoveTarget(*girl, true);
    // The countdown stands last, so the silence runs down just while it idles and its talk segment
    // is over.
    if (m_eMode != CPetMode::Idling || IsPlayingSegment(GetTalk()) || (m_fSilence -= g_fFrameTime) > 0) return;
    PlayOwn(m_xMovements.m_xFromRest, false);
    PlayOwn(GetTalk(), true, -1);
    Speak();
}

// It turns on its way.
void CPetNPC::UpdateFacing() {
    // Skips the turn on the spot and goes straight to the state that was to follow it.
    SetState(m_eAfterFacing);
}

void CPetNPC::UpdateWalking() {
    CNPC::UpdateWalking();
    CHubPlayer* girl = CGetPlayedGirl();
    if (m_eMode == CPetMode::Following && girl) {
        // Within 150 of the girl it stops; otherwise the target is set anew each frame, because
        // she moves.
        if (IsBesideGirl(*this))
            SetState(State::Idle);
        else
            SetMoveTarget(*girl, true);
    } else if (m_eMode != CPetMode::GoingToPlace) {
        // Walking without a reason ends in Staying. That includes a Following pet when there is no
        // played girl.
        ChangeMode(CPetMode::Staying);
        SetState(State::Idle);
    }
}

// ---- A treat from the girl

// Where it waits.
void CPetNPC::UpdateTalking() {
    constexpr float Near = 300, Widest = 90;
    const CHubPlayer* girl = CGetPlayedGirl();
    const auto* settings = GetEntityClass<CECNPC>();
    const bool waits =
        (m_eMode == CPetMode::Staying || m_eMode == CPetMode::Idling) && IsPlayingSegment(m_xMovements.m_xRest);
    const bool isFree = waits && !m_bPoses && !m_bTaskHoldsIt && !CIsScreenDark();
    if (!girl || !settings || !isFree || girl->m_xCamera.IsUp() || !CIsGirlNear(this, Near)) return;
    // The prompt is asked for last, so it isn't offered unless everything else fits. The number of
    // treats doesn't matter here.
    if (CGetSightAngle(*girl, *this) <= Widest && CTalkPrompt::Offer(*this, settings->m_xPrompt.m_iKey)) Greet();
}

void CPetNPC::Greet() {
    auto* manager = CPetManager::Find();
    if (manager && CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPetHomeTutorial)) manager->m_bHadTreat = true;
    auto* progress = CProgress::Find();
    // It greets even without treats, and the count isn't taken below 0.
    if (progress && progress->GetPetTreats() > 0) {
        progress->AddPetTreats(-1);
        if (manager) manager->UpdateOverlays();
    }
    qkPrintf("Pet: greets\n");
    SetState(State::Greeting);
    PlaySegment(m_xMovements.m_xGreet, {.m_fBlend = 0.5f});
    // UpdateTalking, the sole caller, has checked that there is a girl. The way leads from pet to
    // girl, so it is negated to turn her to the pet.
    CGetPlayedGirl()->TurnToward(-GetWayTo(*CGetPlayedGirl()));
}

// Then it does again what it did before it sat down.
void CPetNPC::UpdateGreeting() {
    if (CGetPlayedGirl()) TurnTowards(GetWayTo(*CGetPlayedGirl()));
    if (IsPlayingSegment(m_xMovements.m_xGreet)) return;
    // A Following pet told to stay follows again after its treat. From Idling it goes to its place
    // once more. If it was out of sight before, it keeps its present mode.
    const bool wasThere = m_eModeBefore != CPetMode::None && m_eModeBefore != CPetMode::Hidden;
    SetState(State::Idle);
    if (wasThere) ChangeMode(m_eModeBefore == CPetMode::Idling ? CPetMode::GoingToPlace : m_eModeBefore);
    PlayOwn(m_xMovements.m_xRest, true);
}

// ---- Tricks

CPetNPC::Posing CPetNPC::BeginPosing() {
    // Everybody who asks shares one token, and posing ends when the last of them drops it. The pet
    // keeps a weak pointer, or it would never end.
    Posing posing = m_xPosing.lock();
    if (!posing) posing = std::make_shared<const bool>(true);
    m_xPosing = posing;
    return posing;
}

void CPetNPC::TakePosingChange() {
    // Compares the token with what the last frame knew, so each beginning and each end is handled
    // once.
    if (IsPosing() == m_bPoses) return;
    m_bPoses = IsPosing();
    m_axPosingLocks.clear();
    m_xPoseInput.EndPose();
    if (m_bPoses) {
        for (CLocked what : {CLocked::Phone, CLocked::People, CLocked::TaskName}) m_axPosingLocks.emplace_back(what);
        if (CHub::Find()) CHub::Get().GetPad().ResetChannels();  // the button that led here is none for a trick
        return OnMovementsLoaded();
    }
    // The trick is stopped before its movements are unlinked.
    StopSegment();
    CUnlinkMovements(dynamic_cast<CVAnimatedActorResource*>(m_pxMesh.Get()), m_pxTricks);
    SetState(State::Idle);
    if (!m_bStaysOnStage) ChangeMode(CPetMode::Hidden);
}

std::u16string CPetNPC::GetTrickName(int pose) const {
    return CFindText(GetKind() == CPetKind::Dog ? Name("BASICDOGPOSE01") : Name("BASICCATPOSE01"), size_t(pose));
}

bool CPetNPC::StartPose(Name segment, std::function<void()> whenEnded) {
    // Called however the segment ends, as the flag is ignored. If the segment can't start, the
    // state stays as it was.
    auto end = [whenEnded](bool) { whenEnded(); };
    if (!PlaySegment(segment, {.m_fBlend = 0.1f, .m_fnEnded = end})) return false;
    SetState(State::Performing);
    return true;
}

// ---- In the save

// It has its own numbers for the modes.
static constexpr uint32_t SavedModes[] = {0, 3, 1, 2, 4, 5, 6, 7, 8};
// Indexed by mode: Hidden is saved as 3, Following as 1, Staying as 2. A new mode needs a number
// here, and the old ones must stay or existing saves would change their meaning.
static_assert(std::size(SavedModes) == size_t(CPetMode::Count));

void CPetNPC::WriteState(ByteWriter& record) const {
    CNPC::WriteState(record);
    record.Write(SavedModes[size_t(m_eMode)]);
    record.Write(int32_t(GetBreed()));
}

void CPetNPC::ReadState(ByteReader& record) {
    CNPC::ReadState(record);
    // A number not in the table gives Count. The breed is still read and set, and then the mode is
    // left alone.
    const size_t mode = size_t(std::ranges::find(SavedModes, record.Read<uint32_t>()) - std::begin(SavedModes));
    const int breed = record.Read<int32_t>();
    const auto* table = CPetPartManager::Find();
    if (table && breed != GetBreed() && table->FindBreed(breed)) SetBreed(breed);
    if (mode == size_t(CPetMode::Count)) return;
    m_eMode = CPetMode(mode) == CPetMode::None ? CPetMode::Staying : CPetMode::None;  // another one: it is to change
    SetMode(CPetMode(mode));
}

void CPetNPC::ResetState() {
    CNPC::ResetState();
    // Makes sure that SetMode sees a change and really takes the pet out of sight.
    m_eMode = CPetMode::Staying;
    SetMode(CPetMode::None);
    ChangeMode(CPetMode::None);  // its manager may have kept another one
}
