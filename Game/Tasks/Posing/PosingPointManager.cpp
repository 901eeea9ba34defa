#include "Game/Tasks/Posing/PosingPointManager.h"

#include <algorithm>
#include <utility>

#include "Game/Cameras/PosingCamera.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"

constexpr Name CameraIdle = "seg_posecam_idle";
constexpr float CameraBlend = 0.4f;

int CPosingActivity::GetPoseSet() const {
    return CProgress::Find() ? CProgress::Get().m_iPoseSet : 0;
}

CPosingPointManager* CPosingPointManager::Find(CVMode_World& world) {
    return dynamic_cast<CPosingPointManager*>(world.GetNodesOfClass(CECPosingPointManager::Info).GetFirst());
}

// ---- Its life

void CPosingPointManager::Join() {
    CVWorldNodeGroup::Join();
    const auto* settings = GetEntityClass<CECPosingPointManager>();
    if (!settings) return;
    m_xDisplay.emplace(settings->m_xDisplay, settings->m_apxCopyGlows);
    CPayPoints(*m_xDisplay, GetWorld());
}

void CPosingPointManager::Leave() {
    m_pxTurn = nullptr;
    m_xPrompt.Withdraw();
    m_xDisplay.reset();
    CVWorldNodeGroup::Leave();
}

void CPosingPointManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    m_xDisplay->m_bWaits = CLock::IsLocked(CLocked::Steering);
    m_xDisplay->Update(g_fFrameTime);
    if (m_pxTurn) {
        m_pxTurn->m_xButtonLock.Release();
        if (!m_pxTurn->m_xGirl || !m_pxTurn->m_xRound.Update(GetWorld())) End();
        return;
    }
    const CHubPlayer* girl = CGetPlayedGirl();
    CPosingPoint* point = girl ? FindPoint(girl->m_pxWorldTransform->m_xPosition) : nullptr;
    if (!m_xPrompt.Update(point, "STARTPOSE") || !point->CanStartPosing()) return;
    Begin(*point, dynamic_cast<CPosingActivity*>(point) ? point : nullptr);
}

CPosingPoint* CPosingPointManager::FindPoint(const qmVector& place) const {
    const auto* settings = GetEntityClass<CECPosingPointManager>();
    return settings ? CFindPosingPlace<CPosingPoint>(*this, place, settings->m_xDisplay.m_fRadius) : nullptr;
}

// ---- A turn

static bool StandsThere(const CHubPlayer& girl, const CPosingPoint& point) {
    constexpr float There = 1, SameWay = 0.99f;
    const CVTransform &own = *girl.m_pxWorldTransform, &place = *point.m_pxWorldTransform;
    return qmDistance(own.m_xPosition, place.m_xPosition) < There &&
           qmDot(qmQuatAxisZ(own.m_xRotation), qmQuatAxisZ(place.m_xRotation)) > SameWay;
}

void CPosingPointManager::Begin(CPosingPoint& point, CVWorldNode* activity) {
    const auto& settings = *point.GetEntityClass<CECPosingPoint>();
    CHubPlayer& girl = *CGetPlayedGirl();
    m_xPrompt.Withdraw();
    if (!StandsThere(girl, point)) girl.PlaceAtNode(point, true, false);  // who was placed before isn't placed again
    m_pxTurn.reset(new Turn{.m_xPoint = point.GetRef(),
                            .m_xGirl = girl.GetRef(),
                            .m_xActivity = activity ? activity->GetRef() : ECNodeRef(),
                            .m_pxFreeze = girl.FreezeControls(),
                            .m_xRound = {*this, *m_xDisplay, girl, settings.m_fTime},
                            .m_xPet = CSeatedPet(point)});
    if (!activity) {
        auto stop = [this] {
            m_pxTurn->m_xGirl.As<CHubPlayer>()->StopAction({}, 0.2f);  // the rest of her pose would be a wait
            m_pxTurn->m_xRound.Stop();
        };
        m_pxTurn->m_xStop.emplace(CFindText("INGAMEOPTION_STOPPOSING"), Name(), stop);
    }
    m_pxTurn->m_xRound.Ask(ChoosePoses(), !settings.m_bEndless);
    FollowWithCamera(point);
    CPlayRumble("pose now");
    qkPrintf("%s poses\n", girl.GetName().c_str());
    GetActivity().OnTurnBegun();
}

void CPosingPointManager::End() {
    if (!m_pxTurn) return;
    std::unique_ptr<Turn> turn = std::move(m_pxTurn);
    if (auto* girl = turn->m_xGirl.As<CHubPlayer>()) girl->m_xPoseInput.Require(-1);
    m_xDisplay->LandPoints();
    m_xDisplay->Hide();
    ECNodeRef activity = turn->m_xActivity;
    int points = turn->m_xRound.GetPoints();
    const bool glides = turn->m_eWay != CVRampKind::Ignore;
    turn->m_xCamera.Release(turn->m_eWay);
    turn = nullptr;  // she has the pad again, unless somebody else holds her
    auto* camera = glides ? nullptr : CCameraManager::FindCamera(GetWorld());
    if (camera) camera->ResetView(CCameraView::Behind);
    if (CHub::Find()) CHub::Get().RefreshCounters();
    if (auto* director = activity.As<CPosingActivity>()) return director->OnTurnEnded(points);
}

CPosingActivity& CPosingPointManager::GetActivity() {
    auto* activity = m_pxTurn->m_xActivity.As<CPosingActivity>();
    return activity ? *activity : m_xNobody;
}

std::vector<int> CPosingPointManager::ChoosePoses() {
    const auto& settings = *m_pxTurn->m_xPoint->GetEntityClass<CECPosingPoint>();
    int set = GetActivity().GetPoseSet();
    std::vector<int> poses = CDrawPoses(set * CPosesInSet, CPosesInSet, CPosesInSet);
    if (poses.front() == m_iFirstAsked) std::swap(poses.front(), poses.back());  // not the same twice running
    m_iFirstAsked = poses.front();
    poses.resize(settings.m_bFree ? 0 : std::min(size_t(settings.m_iPoses), poses.size()));
    return poses;
}

std::u16string CPosingPointManager::GetPoseName(int pose) const {
    return m_pxTurn->m_aeCopied.empty() ? CFindText("BASICPOSE01", size_t(pose)) : CFindText("TOOCHICPOSE");
}

void CPosingPointManager::OnPose(int pose, bool isWanted) {
    if (!m_pxTurn->m_aeCopied.empty()) {
        m_xDisplay->ShowCopied({});
    }
    if (m_pxTurn->m_pxRig) {
        m_pxTurn->m_pxRig->PlayAnimation(CGetPose(pose).m_sSegment, {.m_fBlend = CameraBlend});
        m_pxTurn->m_pxRig->PlayAnimation(
            CameraIdle, {.m_eTurns = CVAnimTurns::Loop, .m_fBlend = CameraBlend, .m_bAfterOthers = true});
    }
    GetActivity().OnPose(pose, isWanted);
}

bool CPosingPointManager::OnPoseEnded() {
    bool goesOn = GetActivity().OnPoseEnded();
    return goesOn && m_pxTurn->m_aeCopied.empty();
}

CPosingPointManager::Next CPosingPointManager::OnRowsDone() {
    const auto& settings = *m_pxTurn->m_xPoint->GetEntityClass<CECPosingPoint>();
    if (!settings.m_bCopies) return GetActivity().OnRowsDone();
    AskForCopy();
    return Next::GoOn;
}

CPosingPointManager::Next CPosingPointManager::OnTimeOut() {
    return GetActivity().OnTimeOut();
}

// ---- After the rows: one hard pose, of which each button is shown once the one before it was pressed

void CPosingPointManager::AskForCopy() {
    constexpr int FirstHard = 24;
    constexpr float Patience = 1;  // seconds for each button after the first
    auto& girl = *m_pxTurn->m_xGirl.As<CHubPlayer>();
    int pose = FirstHard + qkRandom() % CPosesInSet;
    m_pxTurn->m_xRound.Ask({}, false);
    girl.m_xPoseInput.Require(pose, Patience);
    m_pxTurn->m_aeCopied = girl.GetPoseButtons(pose);
    m_xDisplay->ShowName(CFindText("POSES_COPY"));
    m_xDisplay->ShowCopied(std::span(m_pxTurn->m_aeCopied).first(1));
}

void CPosingPointManager::OnButtons(std::span<const CPoseButton> row, bool isTooLate) {
    std::span<const CPoseButton> copied = m_pxTurn->m_aeCopied;
    if (copied.empty() || row.empty()) return;
    if (!isTooLate && std::ranges::equal(row, copied.first(row.size())))
        return m_xDisplay->ShowCopied(copied.first(std::min(row.size() + 1, copied.size())));
    CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
    CShowLocationLabel(CFindText("POSES_MISSED"));
    m_pxTurn->m_xRound.Stop();
}

// ---- The camera

// It glides to before her face, unless that way leads through her.
static CVRampKind ChooseWay(const CPosingPoint& point) {
    const CVCamera* view = CVCamera::GetCurrent();
    const CVTransform& place = *point.m_pxWorldTransform;
    const bool isBeforeHer =
        view && qmDot(view->GetView().m_xPosition - place.m_xPosition, qmQuatNegAxisZ(place.m_xRotation)) > 0;
    return isBeforeHer ? CVRampKind::Linear : CVRampKind::Ignore;
}

void CPosingPointManager::FollowWithCamera(CPosingPoint& point) {
    auto* activity = m_pxTurn->m_xActivity.As<CPosingActivity>();
    Name name = activity ? activity->GetTurnCamera() : Camera;
    if (!name) return;
    if (name == Camera) m_pxTurn->m_eWay = ChooseWay(point);
    m_pxTurn->m_xCamera = {GetWorld(), name, m_pxTurn->m_eWay};
    auto* cameras = CCameraManager::Find(GetWorld());
    auto* camera = cameras ? dynamic_cast<CPosingCamera*>(cameras->GetCamera()) : nullptr;
    if (!m_pxTurn->m_xCamera || !camera) return;
    cameras->GetCurrent()->PlaceAtNode(point, true, false);  // into its room
    constexpr Name Rig = "m_animated_camera";
    auto rig = MakeRef<CVChannelActorResource>(CVAnyPackage, Rig, 2);
    CVResourceManager::Get().Request(rig, &GetWorld(), false);
    rig->SetAnimData(CVAnyPackage, Rig);
    rig->SetTransform(point.m_pxWorldTransform);
    if (!rig->IsLoaded() || !rig->PlayAnimation(CameraIdle, {.m_eTurns = CVAnimTurns::Loop})) return;
    rig->Update(0);
    camera->SetRig(rig);
    m_pxTurn->m_pxRig = rig;
}
