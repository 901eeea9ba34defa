/*
 * Lets the pet that follows the girl show its tricks at the points of a group. Update looks for a
 * point near her and offers a prompt; Begin then places girl, pet and camera and makes a Turn.
 * While there is a Turn, Update runs its round and nothing else, and End destroys it when the
 * round is over. The helpers for the pet's model, buttons and place also serve the pets' show.
 */
#include "Game/Tasks/Posing/PetPosingPoint.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Texts.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

bool CIsPetModelReady() {
    const auto* parts = CPetPartManager::Find();
    // Without part tables the model counts as ready, so nobody waits in vain. With them, there
    // must be a pet, as it is used untested.
    return !parts || parts->IsKindModelReady(CPetManager::Get().GetPet()->GetKind());
}

Ref<CVTextureResource> CGetPetButton(CPoseButton button, bool lit) {
    const auto* table = CPetPartManager::Find();
    if (!table) return nullptr;
    return lit ? table->GetButtonIconLit(CFindPet(), button) : table->GetButtonIcon(CFindPet(), button);
}

// ---- Its life

void CPetPosingPointManager::Resolve() {
    CVWorldNodeGroup::Resolve();
    const auto* settings = GetEntityClass<CECPetPosingPointManager>();
    if (!settings) return;
    m_xDisplay.emplace(settings->m_xDisplay, CPosingDisplay::Bars::Upright, CGetPetButton);
    CPayPoints(*m_xDisplay, GetWorld());
}

void CPetPosingPointManager::Unresolve() {
    // The Turn goes before the display that its round was handed.
    m_pxTurn = nullptr;
    m_xPrompt.Withdraw();
    m_xDisplay.reset();
    CVWorldNodeGroup::Unresolve();
}

void CPetPosingPointManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    m_xDisplay->Update(g_fFrameTime);
    if (m_pxTurn) {
        if (!CPetManager::Find() || !m_pxTurn->m_xRound.Update(GetWorld())) End();
        return;
    }
    CPetPosingPoint* point = FindPoint();
    // Called for a null point too, so that the prompt follows the girl's leaving. It has to return
    // false then, because point is used right after it.
    if (m_xPrompt.Update(point, "STARTPETPOSE") && point->CanStartPosing()) Begin(*point);
}

CPetPosingPoint* CPetPosingPointManager::FindPoint() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    const auto* pets = CPetManager::Find();
    // The order matters: CIsPetModelReady reads the pet, so it is asked last.
    if (!girl || !pets || !pets->IsPetFollowing() || !CIsPetModelReady()) return nullptr;
    return CFindPosingPlace<CPetPosingPoint>(*this, girl->m_pxWorldTransform->m_xPosition,
                                             GetEntityClass<CECPetPosingPointManager>()->m_xDisplay.m_fRadius);
}

// ---- A turn

CVWorldNode& CFindPetPlace(const ECNodeRef& camera, CVWorldNode& point) {
    const auto* node = camera.As<CStaticCameraNode>();
    // The pet belongs where the camera looks. If the camera, its game camera or the target is
    // missing, the point itself serves.
    CVWorldNode* place = node && node->GetGameCamera() ? node->GetGameCamera()->GetTarget().m_xNode.Get() : nullptr;
    return place ? *place : point;
}

// Puts the girl aside, so that the camera sees the pet.
static void PutAside(CHubPlayer& girl, const CVWorldNode& point) {
    constexpr float Aside = 100;
    const CVTransform& place = *point.m_pxWorldTransform;
    // She lands 100 units along the point's own X axis: beside an unrotated point at the origin,
    // that is (100, 0, 0).
    girl.Teleport(place.m_xPosition + qmQuatAxisX(place.m_xRotation) * Aside, place.m_xRotation, girl.GetParent(),
                  girl.GetSector());
}

void CPetPosingPointManager::Begin(CPetPosingPoint& point) {
    const auto& settings = *point.GetEntityClass<CECPetPosingPoint>();
    CPetManager& pets = CPetManager::Get();
    CPetNPC& pet = *pets.GetPet();
    CHubPlayer& girl = *CGetPlayedGirl();
    m_xPrompt.Update(false, {});  // it comes back at the end
    PutAside(girl, point);
    pet.PlaceAtNode(CFindPetPlace(settings.m_pxCamera, point), false, false);
    // The place comes from the camera's target but the direction from the point, so the pet is
    // turned without being moved.
    pet.Teleport(pet.m_pxWorldTransform->m_xPosition, point.m_pxWorldTransform->m_xRotation, pet.GetParent(),
                 pet.GetSector());
    pets.SetPetMode(CPetMode::Staying);
    pets.SetPetMode(CPetMode::BroughtBack);

    // The stop option's callback reads m_pxTurn when it is called, not now, and by then the new
    // Turn is stored there.
    m_pxTurn.reset(new Turn{
        .m_xPoint = point.GetRef(),
        .m_pxPosing = pet.BeginPosing(),
        .m_pxFreeze = girl.FreezeControls(),
        .m_xStop =
            {CStoppable::Posing, CFindText("INGAMEOPTION_STOPPOSING"), {}, [this] { m_pxTurn->m_xRound.Stop(); }},
        .m_xRound = {*this, *m_xDisplay, pet, settings.m_fTime},
        .m_xCamera = settings.m_pxCamera ? CHeldCamera(GetWorld(), settings.m_pxCamera->GetId()) : CHeldCamera()});
    // Only possible after the reset above, since ChooseRandomPoses reads the point from m_pxTurn.
    m_pxTurn->m_xRound.SetPoseRows(ChooseRandomPoses(), !settings.m_bEndless);
    CPlayRumble("pose now");
    qkPrintf("The pet shows its tricks\n");
}

std::vector<int> CPetPosingPointManager::ChooseRandomPoses() {
    constexpr size_t Tricks = 8;
    const auto& settings = *m_pxTurn->m_xPoint->GetEntityClass<CECPetPosingPoint>();
    // A free point asks for 0 poses, whatever number its settings give.
    return CDrawPoses(0, Tricks, settings.m_bFree ? 0 : settings.m_iPoses);
}

std::u16string CPetPosingPointManager::GetPoseName(int pose) const {
    return CPetManager::Get().GetPet()->GetTrickName(pose);
}

// The pet goes out of sight, and comes back with her.
void CPetPosingPointManager::End() {
    // Taken out before the Turn is destroyed, since the Turn holds the reference. It is null if
    // the point is gone, and then nobody is left to tell.
    auto* point = m_pxTurn->m_xPoint.As<CPetPosingPoint>();
    m_pxTurn = nullptr;
    m_xDisplay->CloseScreens();
    if (!point) return;
    if (CGetPlayedGirl()) PutAside(*CGetPlayedGirl(), *point);
    point->OnPosingEnded();
}
