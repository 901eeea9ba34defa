/*
 * Carries out what scripts ask about girls and people: who is played, what she may do, how steps
 * sound and what is worn. A Run that lacks its figure or manager does nothing. Where a script
 * names a figure, FindCharacter looks it up and falls back on the played girl. Footsteps find
 * theirs another way, by the actor whose event called the script, and then choose a sound by the
 * ground and by what is on the feet.
 */
#include "Game/Characters/GirlFunctions.h"

#include "Game/Characters/CharacterPart.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

// Who is named, or else the girl who is played.
template <class T>
static T* FindCharacter(ECNodeRef& named) {
    // The played girl stands in just when no node is found. A node of another type gives null, and
    // she isn't taken for it.
    CVWorldNode* node = CVFindScriptNode(named);
    return dynamic_cast<T*>(node ? node : CHub::FindPlayedGirl());
}

// ---- Girls

void SetFacialExpressionParms::Run() {
    auto* character = FindCharacter<CFaceOwner>(m_pxCharacter);
    if (character && character->m_xFace) character->m_xFace->SetExpression(m_iExpression);
}

void DisableCharacterSwapParms::Run() {
    // The lowest bit alone counts: 1 and 3 disable, 0 and 2 enable.
    if (auto* girl = FindCharacter<CHubPlayer>(m_pxGirl)) girl->m_bMaySwap = !(m_bDisable & 1);
}

void DisableMovementControlsParms::Run() {
    // This stops her steering alone; the other buttons and the change to another girl still work.
    if (auto* girl = FindCharacter<CHubPlayer>(m_pxGirl)) girl->m_bFollowsStick = !(m_bDisable & 1);
}

void DisableAllInputParms::Run() {
    // Stronger than the switch for the stick: UpdateControl then leaves before steering, poses,
    // camera, pet and swap, and CIsGirlHeld says yes.
    if (auto* girl = FindCharacter<CHubPlayer>(m_pxGirl)) girl->m_bHearsPad = !(m_bDisable & 1);
}

void SwapCharacterParms::Run() {
    CVWorldNode* girl = CVFindScriptNode(m_pxGirl);
    // A node that is no girl is ignored, but when no node is found, null goes on to the hub.
    if (CHub::Find() && (!girl || dynamic_cast<CHubPlayer*>(girl))) CHub::Get().SetPlayedCharacter(girl, false);
}

void ChangeSkatesParms::Run() {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->RestoreSkates();
}

bool IsCurrentlyPlayedCharacterParms::Test() {
    // No fallback on the played girl here, or a name that finds nobody would pass for her.
    return CHub::Find() && CHub::FindPlayedGirl() == CVFindScriptNode(m_pxGirl);
}

bool IsCharacterInRoomParms::Test() {
    const auto* character = FindCharacter<CVWorldNode>(m_pxCharacter);
    return character && character->GetRoom() && character->GetRoom()->GetId() == m_iRoom;
}

bool IsCharacterWithinDistanceOfNodeParms::Test() {
    const auto* character = FindCharacter<CVWorldNode>(m_pxCharacter);
    const CVWorldNode* node = CVFindScriptNode(m_pxNode);
    return character && node && character->m_pxWorldTransform && node->m_pxWorldTransform &&
           qmDistance(character->m_pxWorldTransform->m_xPosition, node->m_pxWorldTransform->m_xPosition) < m_fDistance;
}

bool IsCharacterPrimaryButtonPressedParms::Test() {
    const CHubPlayer* girl = CGetPlayedGirl();  // with her camera before her eyes the button takes photos
    return girl && !girl->m_xCamera.IsUp() && CHub::Get().GetPad().GetChannel(size_t(CPadKey::A)).m_iValue > 0;
}

// ---- Footsteps

static Name FindStep(int surface, bool isSkating, bool isOnIce) {
    // Ice goes before any surface, and a surface without an entry gets the general sound. Surface
    // 10 is metal on foot, but on skates it has no entry and gives the ordinary skate step.
    struct Step {
        int m_iSurface;
        Name m_xSample;
    };
    static constexpr Step OnFoot[] = {{3, "s_ge_fstep_grass.wav"},   {10, "s_ge_fstep_metal.wav"},
                                      {5, "s_ge_fstep_wood.wav"},    {20, "s_ge_fstep_marble.wav"},
                                      {21, "s_ge_fstep_carpet.wav"}, {22, "s_ge_fstep_sand.wav"}};
    static constexpr Step OnSkates[] = {{5, "s_ge_skate_wood_step.wav"}, {3, "s_ge_skate_grass_step.wav"}};
    if (isOnIce) return "s_ge_iceskate_step.wav";
    for (const Step& step : isSkating ? std::span<const Step>(OnSkates) : OnFoot) {
        if (step.m_iSurface == surface) return step.m_xSample;
    }
    return isSkating ? Name("s_ge_skate_step.wav") : Name("s_ge_fstep_concrete.wav");
}

// The person whose movement runs the script.
static CSimulationObject* FindMover() {
    const CVScriptCall& call = CVScriptCall::Get();
    CSimulationObject* mover = nullptr;
    // PlayFootstepParms::Run leaves when there is no mover, so FindStepPlace can rely on the event
    // being there.
    if (!call.m_pxEvent) return mover;
    for (const Ref<CVSector>& sector : call.m_xWorld.GetSectors()) {
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
            auto* object = dynamic_cast<CSimulationObject*>(&node);
            // A script event knows the actor and not the node, so the objects of all sectors are
            // compared by their actor.
            if (object && object->GetActor() == call.m_pxEvent->m_pxActor.Get()) mover = object;
        });
    }
    return mover;
}

// A foot may be in the air while it is heard: the sound comes from the ground below it.
static qmVector FindStepPlace(CSimulationObject& character) {
    constexpr float Reach = 20;
    const CVScriptEvent& event = *CVScriptCall::Get().m_pxEvent;
    const qaNodeInstance* foot = event.m_pxActor->FindBone(Name::FromHash(event.m_iNode));
    qmVector place =
        foot ? qaGetNodePosition(*event.m_pxActor->GetInstance(), *foot) : character.m_pxWorldTransform->m_xPosition;
    CGameMode_World* world = CGetGameWorld(character);
    std::optional<CHit> ground = world ? CFindGround(*world, place, Reach, Reach) : std::nullopt;
    // Only the height changes. Where no ground is found within reach, the sound stays at the foot.
    if (ground) place.y = ground->m_xPoint.y;
    return place;
}

void PlayFootstepParms::Run() {
    CSimulationObject* character = FindMover();
    if (!character || !CHub::Find() || !CHub::Get().IsNodeAtCurrentLocation(*character)) return;
    auto* girl = dynamic_cast<CHubPlayer*>(character);
    const std::optional<int> ground = character->GetGroundSurface();
    const bool isPlayed = girl && girl->IsPlayed(), isSkating = girl && girl->IsSkating();
    // Others are silent without ground under them, while the played girl is still heard. On skates
    // there are steps only while she pushes, not while she glides.
    if ((!ground && !isPlayed) || (isSkating && !girl->IsPushing())) return;
    const Name step = FindStep(ground.value_or(CNoSurface), isSkating, isSkating && girl->HasIceSkates());
    // Whole numbers: 100 becomes 50, and 5 becomes 2.
    const int volume = m_iVolume / 2;
    // The played girl's steps are played without a place; those of others come from where the foot
    // is.
    if (isPlayed) {
        CPlaySoundEffect(&character->GetWorld(), step, volume);
    } else {
        CPlaySoundEffect(&character->GetWorld(), step, FindStepPlace(*character), 100, 10000, volume);
    }
}

// ---- Clothes

void UnlockCharacterPartParms::Run() {
    if (auto* table = CCharacterPartManager::Find()) table->UnlockPart(m_iPart);
}

void BuyCharacterPartParms::Run() {
    if (auto* table = CCharacterPartManager::Find()) table->BuyPart(m_iPart);
}

void GiveCharacterPartParms::Run() {
    auto* character = FindCharacter<CCharacter>(m_pxCharacter);
    auto* table = CCharacterPartManager::Find();
    // Both are looked up before anything is bought, so an unknown part or a missing figure changes
    // nothing.
    const CPart* part = table ? table->FindPart(m_iPart) : nullptr;
    if (!character || !part) return;
    table->BuyPart(m_iPart);
    character->PutOnNew(*part);
}

void UnlockClothingLineParms::Run() {
    if (auto* table = CCharacterPartManager::Find()) table->UnlockClothingLine(m_iLine);
}

void BuyClothingLineParms::Run() {
    if (auto* table = CCharacterPartManager::Find()) table->BuyClothingLine(m_iLine);
}

// A torso that brings its own legs counts for them too.
bool IsCharacterPartOfClothingLineParms::Test() {
    const auto* character = FindCharacter<CCharacter>(m_pxCharacter);
    const auto* table = CCharacterPartManager::Find();
    // As a size_t a negative slot is huge, so one comparison turns away both ends.
    if (!character || !table || size_t(m_iSlot) >= CWearSlotCount || m_iLine < 0 || m_iLine > 31) return false;
    int id = character->GetOutfitPart(size_t(m_iSlot));
    int brought = table->GetLinkedPart(character->GetOutfitPart(CWearTorso));
    return table->IsPartInClothingLine(m_iSlot == CWearLegs && brought != CNoPart ? brought : id, m_iLine);
}

bool IsDesignedTShirtBeingWornParms::Test() {
    const auto* progress = CProgress::Find();
    const auto* table = CCharacterPartManager::Find();
    if (!progress || !table || progress->m_ePlayed == CGirl::None) return false;
    // This asks the outfit kept in the progress, not the figure in the world.
    return CFindShirt(table->GetDesignedTShirtSlot(progress->GetOutfitPart(progress->m_ePlayed, CWearTorso)));
}
