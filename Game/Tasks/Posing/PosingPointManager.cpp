/*
 * Runs one turn of posing at a time, by the played girl at a point. Begin is reached from the
 * prompt or from an activity such as a game, and sets up the freeze, the round and the camera in
 * one Turn. Update drives the round, and when that is over it ends the turn before it tells the
 * activity the points. In between, the handlers pass events on to GetActivity, which needs a turn
 * and falls back to m_xNobody. At a point that copies, the rows are followed by one more pose, and
 * m_aeCopied being filled marks that stage.
 */
#include "Game/Tasks/Posing/PosingPointManager.h"

#include <algorithm>

#include "Game/Cameras/PosingCamera.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

constexpr Name CameraIdle = "seg_posecam_idle";

CHeldCamera CShowGirl(CHubPlayer& girl, Name camera, CVRampKind kind) {
    auto* node = dynamic_cast<CStaticCameraNode*>(girl.GetWorld().FindNode(camera));
    if (CStaticCamera* shown = node ? node->GetGameCamera() : nullptr) {
        // The other values of the target are kept; just the node to look at becomes this girl.
        CCameraTarget target = shown->GetTarget();
        target.m_xNode = girl.GetRef();
        shown->SetTarget(target);
    }
    return {girl.GetWorld(), camera, kind};
}

CPosingPointManager* CPosingPointManager::Find(CVMode_World& world) {
    return dynamic_cast<CPosingPointManager*>(world.GetNodesOfClass(CECPosingPointManager::Info).GetFirst());
}

// ---- Its life

void CPosingPointManager::Resolve() {
    CVWorldNodeGroup::Resolve();
    const auto* settings = GetEntityClass<CECPosingPointManager>();
    if (!settings) return;
    m_xIcons.Request(GetWorld(), CVAnyPackage);
    auto getIcon = [this](CPoseButton button, bool lit) {
        return (lit ? m_xIcons.m_apxLit : m_xIcons.m_apxPlain)[size_t(button)];
    };
    m_xDisplay.emplace(settings->m_xDisplay, CPosingDisplay::Bars::Across, getIcon, settings->m_apxCopyGlows);
    CPayPoints(*m_xDisplay, GetWorld());
}

void CPosingPointManager::Unresolve() {
    // The turn has to end while the display exists, as it closes the screens there.
    EndPosingTurn();
    m_xPrompt.Withdraw();
    m_xDisplay.reset();
    CVWorldNodeGroup::Unresolve();
}

void CPosingPointManager::Update() {
    CVWorldNodeGroup::Update();
    if (!m_xDisplay) return;
    m_xDisplay->m_bHeld = CIsGirlHeld();
    m_xDisplay->Update(g_fFrameTime);
    if (m_pxTurn) {
        m_pxTurn->m_xButtonLock.Release();
        if (m_pxTurn->m_xPoint && !m_pxTurn->m_xPoint->Has(CVNodeEnabled)) Stop();  // whoever wanted it has gone
        // The round goes on as long as its update returns true. If it is over, or the girl has
        // gone, the turn ends below.
        if (m_pxTurn->m_xGirl && m_pxTurn->m_xRound.Update(GetWorld())) return;
        // Both are copied out because EndPosingTurn destroys the turn. The activity is told last,
        // so it may begin the next turn from within the call.
        const ECNodeRef activity = m_pxTurn->m_xActivity;
        const int points = m_pxTurn->m_xRound.GetPoints();
        EndPosingTurn();
        if (auto* director = activity.As<CPosingActivity>()) director->OnTurnEnded(points);
        return;
    }
    const CHubPlayer* girl = CGetPlayedGirl();
    const bool isFree = girl && girl->GetCurrentPose() < 0;
    CPosingPoint* point = isFree ? FindPoint(girl->m_pxWorldTransform->m_xPosition) : nullptr;
    // The point is used only after the prompt was accepted, so the prompt must not accept while
    // there is none.
    if (!m_xPrompt.Update(point, "STARTPOSE") || !point->CanStartPosing()) return;
    // A point that is an activity itself directs its own turn; at others the girl poses for
    // nobody.
    Begin(*point, dynamic_cast<CPosingActivity*>(point) ? point : nullptr);
}

CPosingPoint* CPosingPointManager::FindPoint(const qmVector& place) const {
    const auto* settings = GetEntityClass<CECPosingPointManager>();
    return settings ? CFindPosingPlace<CPosingPoint>(*this, place, settings->m_xDisplay.m_fRadius) : nullptr;
}

// ---- A turn

void CPosingPointManager::Begin(CPosingPoint& point, CVWorldNode* activity) {
    const auto& settings = *point.GetEntityClass<CECPosingPoint>();
    CHubPlayer& girl = *CGetPlayedGirl();
    // A turn that still runs is closed first, so its freeze and its screens don't outlast the new
    // beginning.
    EndPosingTurn();
    m_xPrompt.Update(false, {});  // it comes back at the end
    girl.PlaceAtNode(point, true, false);
    m_pxTurn.reset(new Turn{.m_xPoint = point.GetRef(),
                            .m_xGirl = girl.GetRef(),
                            .m_xActivity = activity ? activity->GetRef() : ECNodeRef(),
                            .m_pxFreeze = girl.FreezeControls(),
                            .m_xRound = {*this, *m_xDisplay, girl, settings.m_fTime}});
    // Free posing can be stopped by the player. An activity decides for itself, as it may have its
    // own way out.
    if (!activity || GetActivity().HasStopOption()) {
        m_pxTurn->m_xStop.emplace(CStoppable::Posing, CFindText("INGAMEOPTION_STOPPOSING"), Name(), [this] { Stop(); });
    }
    if (auto* result = CFindOverlay(GetWorld(), "Result Message")) result->FadeAlpha(0);
    CPlayRumble("pose now");
    qkPrintf("%s poses\n", girl.GetName().c_str());
    // The rows are there before the activity hears of the turn, so it can replace them with
    // SetPoseRows.
    SetPoseRows(ChooseRandomPoses(), !settings.m_bEndless);
    GetActivity().OnTurnBegun();
    // OnTurnBegun may have ended the turn, so it is checked before the camera is taken.
    if (m_pxTurn && GetActivity().UsesPosingCamera()) FollowWithCamera(point);
}

void CPosingPointManager::Stop() {
    if (m_pxTurn) m_pxTurn->m_xRound.Stop();
}

void CPosingPointManager::SetPoseRows(const std::vector<int>& poses, bool withClock) {
    if (m_pxTurn) m_pxTurn->m_xRound.SetPoseRows(poses, withClock);
}

void CPosingPointManager::ShowEnteredSequence(std::span<const CPoseButton> buttons, bool glows) {
    if (m_xDisplay) m_xDisplay->ShowPoseIcons(buttons, glows);
}

void CPosingPointManager::EndPosingTurn() {
    if (!m_pxTurn) return;
    // Moved out first, so m_pxTurn is null during all that follows, and a nested call returns at
    // once.
    std::unique_ptr<Turn> turn = std::move(m_pxTurn);
    if (auto* girl = turn->m_xGirl.As<CHubPlayer>()) girl->m_xPoseInput.SetPosingMode(-1);
    turn->m_xCamera.Release(CVRampKind::Linear);
    // Copied before the turn goes, since the point is told after the screens are closed.
    const ECNodeRef point = turn->m_xPoint;
    turn = nullptr;  // she has the pad again, unless somebody else holds her
    m_xDisplay->CloseScreens();
    if (auto* ended = point.As<CPosingPoint>()) ended->OnPosingEnded();
}

CPosingActivity& CPosingPointManager::GetActivity() {
    auto* activity = m_pxTurn->m_xActivity.As<CPosingActivity>();
    return activity ? *activity : m_xNobody;
}

std::vector<int> CPosingPointManager::ChooseRandomPoses() {
    const CECPosingPoint& point = GetPoint();
    // A free point asks for no rows. Otherwise there are at most as many as the display has: five
    // poses asked for give three rows.
    const size_t rows = point.m_bFree ? 0 : std::min<size_t>(point.m_iPoses, CPosingDisplay::Rows);
    const int set = CProgress::Find() ? CProgress::Get().GetPoseSet() : 0;
    // The sets lie one after the other, so set 1 starts at CPosesInSet. Without any progress the
    // first set is used.
    return CDrawPoses(set * CPosesInSet, CPosesInSet, rows);
}

std::u16string CPosingPointManager::GetPoseName(int pose) const {
    return m_pxTurn->m_aeCopied.empty() ? CFindText("BASICPOSE01", size_t(pose)) : CFindText("TOOCHICPOSE");
}

void CPosingPointManager::OnPose(int pose, Asked asked) {
    // Her camera plays the movement that belongs to the pose, then idles again. Without a rig the
    // camera is left as it is.
    if (m_pxTurn->m_pxRig) {
        m_pxTurn->m_pxRig->PlayAnimation(CGetPose(pose).m_sSegment);
        m_pxTurn->m_pxRig->PlayAnimation(CameraIdle, {.m_eTurns = CVAnimTurns::Loop, .m_bAfterOthers = true});
    }
    GetActivity().OnPose(pose, asked);
    // From here on it concerns the copied pose. Reaching it ends the copy, so the input leaves its
    // mode and the glows go.
    if (m_pxTurn->m_aeCopied.empty()) return;
    m_pxTurn->m_xGirl.As<CHubPlayer>()->m_xPoseInput.SetPosingMode(-1);
    m_xDisplay->ShowCopyTarget({});
}

// With the copied pose it ends, too: nothing is left to ask for.
bool CPosingPointManager::OnPoseEnded() {
    return m_pxTurn->m_aeCopied.empty() && GetActivity().OnPoseEnded();
}

CPosingPointManager::Next CPosingPointManager::OnRowsDone() {
    if (!GetPoint().m_bCopies) return GetActivity().OnRowsDone();
    BeginCopy();
    return Next::GoOn;
}

// ---- After the rows: one hard pose, of which each button is shown once the one before it was pressed

void CPosingPointManager::BeginCopy() {
    constexpr int FirstHard = 24;
    constexpr float Patience = 1;  // seconds for each button after the first
    auto& girl = *m_pxTurn->m_xGirl.As<CHubPlayer>();
    // One of CPosesInSet poses from 24 on, whatever set the progress has reached.
    const int pose = FirstHard + qkRandom() % CPosesInSet;
    // The rows are cleared first, because the copy is shown in the first of them.
    ClearPoseRows();
    girl.m_xPoseInput.SetPosingMode(pose, Patience);
    m_pxTurn->m_aeCopied = girl.GetPoseSequence(pose);
    // The sequence must not be empty, as its first button is shown before anything was pressed.
    m_xDisplay->ShowCopyTarget(std::span(m_pxTurn->m_aeCopied).first(1));
}

void CPosingPointManager::OnButtons(std::span<const CPoseButton> row, bool isTooLate) {
    std::span<const CPoseButton> copied = m_pxTurn->m_aeCopied;
    if (copied.empty() || row.empty()) return;
    // What was entered is compared with the beginning of the sequence, and must not be longer than
    // it. After two right buttons of four, three are shown; after the fourth, the minimum keeps it
    // at four.
    if (!isTooLate && std::ranges::equal(row, copied.first(row.size()))) {
        return m_xDisplay->ShowCopyTarget(copied.first(std::min(row.size() + 1, copied.size())));
    }
    // A wrong button or one that came too late ends the whole round, as there is no second try.
    m_xDisplay->ShowCopyTarget({});
    Stop();
}

// ---- The camera

void CPosingPointManager::FollowWithCamera(CPosingPoint& point) {
    constexpr Name Camera = "posing camera";
    // Into its room before it is shown, or the city would be heard from where it stood last.
    if (CVWorldNode* node = GetWorld().FindNode(Camera)) node->PlaceAtNode(point, true, false);
    m_pxTurn->m_xCamera = CShowGirl(*m_pxTurn->m_xGirl.As<CHubPlayer>(), Camera, CVRampKind::Linear);
    auto* cameras = CCameraManager::Find(GetWorld());
    auto* camera = cameras ? dynamic_cast<CPosingCamera*>(cameras->GetCamera()) : nullptr;
    // Without the right kind of camera the turn goes on, just without a rig.
    if (!m_pxTurn->m_xCamera || !camera) return;
    constexpr Name Rig = "m_animated_camera";
    auto rig = MakeRef<CVChannelActorResource>(CVAnyPackage, Rig, 2);
    CVResourceManager::Get().Request(rig, &GetWorld(), false);
    rig->SetAnimDataByName(CVAnyPackage, Rig);
    rig->SetTransform(point.m_pxWorldTransform);
    // A rig that isn't loaded or can't idle is dropped here. m_pxRig stays empty, and OnPose then
    // leaves the camera alone.
    if (!rig->IsLoaded() || !rig->PlayAnimation(CameraIdle, {.m_eTurns = CVAnimTurns::Loop})) return;
    rig->Update(0);
    camera->SetRig(rig);
    // Kept in the turn so that OnPose can animate it, and given up when the turn ends.
    m_pxTurn->m_pxRig = rig;
}
