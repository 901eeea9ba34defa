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
    CNPC::Update();
    m_xShown.Update();
    if (!m_bPoses) return;
    UpdatePoses();
    if (!CIsScreenDark()) HearPoseButtons();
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
    const float more = isDog ? 0.25f : 0.393f;
    if (segment == m_xMovements.m_xJogStart) return speeds.m_fJogStart + more;
    if (segment == m_xMovements.m_xJog) return speeds.m_fJog + more;
    if (segment == m_xMovements.m_xJogEnd) return speeds.m_fJogEnd + more;
    return speeds.m_fOther;
}

bool CPetNPC::Sits() const {
    return m_bPoses || m_eMode == CPetMode::Staying ||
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

// ---- Each frame

bool CPetNPC::IsBesideGirl() const {
    constexpr float Beside = 150;
    return CIsGirlNear(this, Beside);
}

void CPetNPC::UpdateBehaviour() {
    if (GetState() == State::Greeting && CGetPlayedGirl()) TurnTowards(GetWayTo(*CGetPlayedGirl()));
    if (m_xStroking.IsUnderWay() && m_xStroking.IsBrokenOff()) StopSegment();
    CNPC::UpdateBehaviour();
}

void CPetNPC::UpdateIdle() {
    const bool isLeft = m_eMode == CPetMode::Following && !m_bPoses && CGetPlayedGirl() && !IsBesideGirl();
    if (isLeft) return SetMoveTarget(*CGetPlayedGirl(), true);
    if (m_eMode == CPetMode::Idling && (m_fSilence -= g_fFrameTime) <= 0) return Speak();
    if (Sits()) CNPC::UpdateIdle();  // now and then it does something
}

void CPetNPC::UpdateWalking() {
    if (m_eMode == CPetMode::Following && CGetPlayedGirl()) {
        if (IsBesideGirl()) return SetState(State::Idle);
        SetMoveTarget(*CGetPlayedGirl(), true);
    } else if (m_eMode != CPetMode::GoingToPlace) {
        return SetState(State::Idle);
    }
    CNPC::UpdateWalking();
}

// ---- A treat from the girl

// Where it waits.
void CPetNPC::MeetGirl() {
    constexpr float Near = 300, Widest = 90;
    const CHubPlayer* girl = CGetPlayedGirl();
    const auto* settings = GetEntityClass<CECPetNPC>();
    const bool waits = (m_eMode == CPetMode::Staying || m_eMode == CPetMode::Idling) &&
                       IsPlayingSegment(m_xMovements.m_xRest);
    const bool isFree = waits && !m_bPoses && !m_bTaskHoldsIt && !CIsScreenDark();
    if (!girl || !settings || !isFree || girl->m_xCamera.IsUp() || !CIsGirlNear(this, Near)) return;
    if (CGetSightAngle(*girl, *this) <= Widest && CTalkPrompt::Offer(*this, settings->m_xPrompt.m_iKey)) Greet();
}

void CPetNPC::Greet() {
    m_xStroking.Begin(*CGetPlayedGirl(), m_xMovements.m_xGreet, [this](bool) { EndGreeting(); });
    if (!m_xStroking.IsUnderWay()) return;  // it has no such movement
    qkPrintf("Pet: greets\n");
    SetState(State::Greeting);
    // Then it does again what it did before it sat down.
    if (m_eMode == CPetMode::Idling) {
        m_xAfterTreat = CPetMode::GoingToPlace;
    } else if (m_eMode == CPetMode::Staying && m_eModeBefore == CPetMode::Following) {
        m_xAfterTreat = CPetMode::Following;
    }

    auto* manager = CPetManager::Find();
    if (manager && CTasks::Find() && CTasks::Get().IsTaskActive(CTaskPetHomeTutorial)) manager->m_bHadTreat = true;
    auto* progress = CProgress::Find();
    if (!progress || progress->GetPetTreats() == 0) return;
    progress->AddPetTreats(-1);
    if (manager) manager->ShowOverlays();
}

void CPetNPC::EndGreeting() {
    if (GetState() != State::Greeting) return;
    SetState(State::Idle);
    std::optional<CPetMode> next = std::exchange(m_xAfterTreat, {});
    if (next) ChangeMode(*next);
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
    m_xPoseInput.EndPose();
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
