/*
 * Ties the canvas to the played girl: Resolve finds her, Update makes the canvas as soon as her
 * head has a face and shows it on her, and Unresolve keeps the result. In between, FindPlace turns
 * a point on the screen into a place on the canvas.
 */
#include "Game/Editors/MakeupFace.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/TaskManager.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldMode.h"

void CMakeupFace::Resolve() {
    CVWorldNodeProp::Resolve();
    CMakeupCharacter* girl = CMakeupCharacter::Choose(GetWorld());
    if (!girl) return;
    m_eGirl = girl->GetCharacterIndex();
    m_xGirl = girl->GetRef();
}

void CMakeupFace::Unresolve() {
    CPictures* pictures = CPictures::Find();
    if (m_xCanvas && pictures) {
        // A bare face is cleared rather than kept as a design. Without a canvas nothing was
        // painted, so nothing is stored or reported.
        if (m_xCanvas->IsBare())
            pictures->ClearFace(m_eGirl);
        else
            pictures->SetDesignedFace(m_eGirl, m_xCanvas->GetPicture());
        if (CTaskManager* tasks = CTaskManager::Find()) tasks->NotifyMakeupDone(m_bHasStamp, m_bHasDecal);
    }
    // Before the canvas goes: her head holds a plain pointer to its picture.
    if (GetGirl()) GetGirl()->ShowFace(nullptr);
    m_xCanvas.reset();
    CVWorldNodeProp::Unresolve();
}

const qdTexture* CMakeupFace::GetMask() const {
    const auto& s = *GetEntityClass<CECMakeupFace>();
    const ECOwnTextureRef* const masks[] = {&s.m_pxMask1, &s.m_pxMask2, &s.m_pxMask3, &s.m_pxMask4};
    const auto girl = size_t(m_eGirl);
    // A girl beyond the four masks gets the first one.
    const ECOwnTextureRef& own = *masks[girl < std::size(masks) ? girl : 0];
    const ECOwnTextureRef& mask = !CWaitsForShow(m_eGirl)             ? own
                                  : CProgress::Get().GetSeason() == 0 ? s.m_pxShowMask
                                                                      : s.m_pxLaterShowMask;
    return mask ? mask->Get() : nullptr;
}

void CMakeupFace::Update() {
    CVWorldNodeProp::Update();
    const qdTexture* bare = GetGirl() && GetGirl()->GetHead() ? GetGirl()->GetHead()->GetOwnFace() : nullptr;
    // Tried again at each update until her own face is there, then never again while the canvas
    // lives. The canvas begins with the face designed earlier, if there is one.
    if (!m_xCanvas && bare && GetEntityClass<CECMakeupFace>()) {
        const CPictures* pictures = CPictures::Find();
        m_xCanvas.emplace(*bare, pictures ? pictures->GetDesignedFace(m_eGirl) : nullptr, GetMask());
        SetBreatheAnimation(Neutral);
    }
    if (m_xCanvas && GetGirl()) GetGirl()->ShowFace(&m_xCanvas->GetPicture());
}

void CMakeupFace::Reset() {
    if (m_xCanvas) m_xCanvas->Reset();
}

// As its world's camera sees it.
static std::optional<CPointOnActor> FindPointOn(const CVWorldNodeAdvanced& node, const CScreenPoint& point) {
    const qaActorInstance* actor = node.GetActor() ? node.GetActor()->GetInstance() : nullptr;
    const CVCameraContext* cameras = node.GetWorld().m_pxCameraContext.Get();
    const CVCamera* camera = cameras ? cameras->GetCamera() : nullptr;
    // Without an actor or a camera, no point is found.
    return actor && camera ? CFindPointOnActor(*actor, *camera, point) : std::nullopt;
}

std::optional<CPointOnActor> CStaticMakeupFace::HitStaticFace(const CScreenPoint& point) const {
    return FindPointOn(*this, point);
}

std::optional<CScreenPoint> CMakeupFace::FindPlace(const CScreenPoint& point) const {
    const CHeadCharacterPart* head = GetGirl() ? GetGirl()->GetHead() : nullptr;
    const std::optional<CPointOnActor> found = head ? FindPointOn(*head, point) : std::nullopt;
    if (!found || found->m_pxTexture != head->GetOwnFace()) return std::nullopt;  // an eye, or nothing
    // These are u and v in the face's texture, as PaintStroke takes them, not a place on the
    // screen.
    return CScreenPoint{found->m_fU, found->m_fV};
}

void CMakeupFace::SetBreatheAnimation(int pose) {
    static constexpr Name Movements[] = {"seg_makeup_neutralbreathe", "seg_makeup_lipsbreathe",
                                         "seg_makeup_eyelbreathe", "seg_makeup_eyerbreathe", "seg_makeup_wipeoff"};
    // The same pose again would only restart the movement. The cast turns a negative pose into a
    // huge number, so that is refused, too. Without a girl the pose isn't remembered and can be
    // set later.
    if (pose == m_iPose || size_t(pose) >= std::size(Movements) || !GetGirl()) return;
    m_iPose = pose;
    GetGirl()->Breathe(Movements[pose]);
}
