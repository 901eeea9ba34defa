#include "Game/Editors/MakeupFace.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Editors/PointOnActor.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/TaskManager.h"
#include "Veltra/Resources/AnimatedActorResource.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldMode.h"

void CMakeupFace::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    CCharacter* girl = CChoosePlayedGirl(GetWorld(), CECMakeupCharacter::Info);
    if (!girl) return;
    girl->SetOutfitSlot(CWearGlasses, CNoPart);
    m_eGirl = girl->GetCharacterIndex();
    m_xGirl = girl->GetRef();
}

void CMakeupFace::Unresolve() {
    CPictures* pictures = CPictures::Find();
    if (m_xCanvas && pictures) {
        if (m_xCanvas->IsBare())
            pictures->ClearFace(m_eGirl);
        else
            pictures->SetDesignedFace(m_eGirl, m_xCanvas->GetPicture());
        if (CTaskManager* tasks = CTaskManager::Find()) tasks->NotifyMakeupDone(m_bHasStamp, m_bHasDecal);
    }
    if (CHeadCharacterPart* head = GetHead()) head->m_pxPainted = nullptr;
    m_xCanvas.reset();
    CVWorldNodeRefPoint::Unresolve();
}

CCharacter* CMakeupFace::GetGirl() const {
    return m_xGirl.As<CCharacter>();
}

CHeadCharacterPart* CMakeupFace::GetHead() const {
    return GetGirl() ? dynamic_cast<CHeadCharacterPart*>(GetGirl()->GetPartNode(CWearHead)) : nullptr;
}

const qdTexture* CMakeupFace::GetMask() const {
    const auto& s = *GetEntityClass<CECMakeupFace>();
    const ECOwnTextureRef* const masks[] = {&s.m_pxMask1, &s.m_pxMask2, &s.m_pxMask3, &s.m_pxMask4};
    const auto girl = size_t(m_eGirl);
    const ECOwnTextureRef& own = *masks[girl < std::size(masks) ? girl : 0];
    const ECOwnTextureRef& mask = !CWaitsForShow(m_eGirl)             ? own
                                  : CProgress::Get().GetSeason() == 0 ? s.m_pxShowMask
                                                                      : s.m_pxLaterShowMask;
    return mask ? mask->Get() : nullptr;
}

void CMakeupFace::Update() {
    CVWorldNodeRefPoint::Update();
    CHeadCharacterPart* head = GetHead();
    if (!head || !GetEntityClass<CECMakeupFace>()) return;
    if (!m_xCanvas && head->GetOwnFace()) {
        const CPictures* pictures = CPictures::Find();
        m_xCanvas.emplace(*head->GetOwnFace(), pictures ? pictures->GetDesignedFace(m_eGirl) : nullptr, GetMask());
        SetBreatheAnimation(Neutral);
    }
    if (m_xCanvas) head->m_pxPainted = &m_xCanvas->GetPicture();
}

std::optional<CScreenPoint> CMakeupFace::FindPlace(const CScreenPoint& point) const {
    const CHeadCharacterPart* head = GetHead();
    const qaActorInstance* actor = head && head->GetActor() ? head->GetActor()->GetInstance() : nullptr;
    const CVCamera* camera = GetWorld().m_pxCameraContext ? GetWorld().m_pxCameraContext->GetCamera() : nullptr;
    if (!actor || !camera) return std::nullopt;
    std::optional<CPointOnActor> found = CFindPointOnActor(*actor, *camera, point);
    if (!found || found->m_pxTexture != head->GetOwnFace()) return std::nullopt;  // an eye, or nothing
    return CScreenPoint{found->m_fU, found->m_fV};
}

void CMakeupFace::SetBreatheAnimation(int pose) {
    static constexpr Name Movements[] = {"seg_makeup_neutralbreathe", "seg_makeup_lipsbreathe",
                                         "seg_makeup_eyelbreathe", "seg_makeup_eyerbreathe", "seg_makeup_wipeoff"};
    if (pose == m_iPose || size_t(pose) >= std::size(Movements) || !GetGirl()) return;
    m_iPose = pose;
    if (auto* mover = dynamic_cast<CVChannelActorResource*>(GetGirl()->GetActor())) {
        mover->PlayAnimation(Movements[pose], {.m_eTurns = CVAnimTurns::Loop, .m_fBlend = 0.05f});
    }
}
