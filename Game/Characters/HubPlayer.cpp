/*
 * Drives a girl of the hub on top of what CSkater does: by the pad while she is played, and by
 * idling, looking at the played girl and chatter while she isn't. Update leads through the frame:
 * it lets her slow down, notices when a freeze begins or ends, hands on to UpdateControl or
 * UpdateIdleBehaviour, and at last stops her before walls. A freeze lasts as long as somebody
 * holds the handle from FreezeControls, and she stands in poses meanwhile. Her movement layers and
 * her face come with OnMovementsLoaded and go with OnMovementsGone, while her switches outlast
 * them and are kept in the save.
 */
#include "Game/Characters/HubPlayer.h"

#include <algorithm>
#include <cmath>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Tasks.h"
#include "Game/Save/SavedPlace.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"

enum : size_t { Breathing, Walking, Jogging };  // her movement segments
constexpr float PetButtonSeconds = 1;
// Parts of her full speed, which Disc/Figures/Girls/gaits.py has.
constexpr float Standing = 0.2f, FastestWalk = 0.75f, FastestSneak = 0.5f;

CHubPlayer* CGetPlayedGirl() {
    return dynamic_cast<CHubPlayer*>(CHub::FindPlayedGirl());
}

CHubPlayer* CFindGirl(CGirl girl) {
    return CHub::Find() ? dynamic_cast<CHubPlayer*>(CHub::Get().FindGirl(girl)) : nullptr;
}

bool CIsGirlHeld() {
    const CHubPlayer* girl = CGetPlayedGirl();
    return CLock::IsLocked(CLocked::Steering) || (girl && !girl->m_bHearsPad);
}

// ---- Her life

void CHubPlayer::Link() {
    CSkater::Link();
    m_xSwap.Link();
    const auto* settings = GetEntityClass<CECHubPlayer>();
    // Without settings she can still swap, but has no chatter.
    if (!settings) return;
    m_xPoseInput.m_fTimeout = settings->m_fPoseTimeout;
    if (settings->m_pxVoiceList) m_xChatter.emplace(*this, settings->m_pxVoiceList, settings->m_xLikedLines);
}

void CHubPlayer::Resolve() {
    CSkater::Resolve();
    // The registration hangs on m_xKept, which Unresolve clears before the base's own part.
    m_xKept = CRegisterProvider(*this, {CGetBlockName(*this), 1}, &CHubPlayer::WriteState, &CHubPlayer::RestoreState);
}

void CHubPlayer::Unresolve() {
    m_xCamera.Lower();
    m_xSwap.SetNearbyGirl(nullptr);
    m_xKept = nullptr;
    m_xChatter.reset();
    CSkater::Unresolve();
}

void CHubPlayer::OnMovementsLoaded() {
    // The order gives these the numbers of the enum above, so they are added before the base is
    // called. By their ranges she breathes at a speed of 0.1, walks at 0.5 and jogs at 0.9.
    m_xSegments.AddMovementSegment({"seg_breathe", -1, Standing, false});
    m_xSegments.AddMovementSegment({"seg_walk", Standing, FastestWalk});
    m_xSegments.AddMovementSegment({"seg_jog", FastestWalk, 1});
    CSkater::OnMovementsLoaded();
    LinkMovements(m_pxDeeds, "deeds");
    // The face keeps a reference to this actor, so OnMovementsGone drops it before the base goes
    // on.
    m_xFace.emplace(*m_pxMover);
    m_iRestStep = 0;
    // She may have been told to sneak while there was no walk to change, as by a save, so it is
    // done again here.
    if (m_bSneaks) SetSneaking(true);
    if (m_bFrozen)
        UpdatePoseIdle();
    else
        HearBreaths();
}

void CHubPlayer::OnMovementsGone() {
    CSilence(*this);
    UnlinkMovements(m_pxPoses);
    UnlinkMovements(m_pxDeeds);
    m_xFace.reset();
    CSkater::OnMovementsGone();
}

void CHubPlayer::Update() {
    CSkater::Update();
    if (m_xFace) m_xFace->Update(g_fFrameTime);
    // Between SaveTransform and RestoreTransform her face still moves, but she neither steers nor
    // idles.
    if (m_bSuspended) return;

    // While the player doesn't steer, she comes to rest.
    const float decay = (IsSkating() ? 0.02f : 2) * (CIsPhoneUp() ? 2 : 1);
    // On foot a full speed of 1 is gone in half a second, on skates in 50; with the phone up it
    // takes half as long. Steer sets the target on foot anew later in the frame, so there this
    // counts only while she isn't steered.
    m_fTargetSpeed = std::max(m_fTargetSpeed - decay * g_fFrameTime, 0.0f);
    // This comes before the control, which decides by m_bFrozen whether the buttons are for poses.
    if (IsFrozen() != m_bFrozen) UpdatePoseIdle();
    if (m_bFrozen) UpdatePoses();
    if (m_bPlayed) {
        UpdateControl();
    } else {
        UpdateIdleBehaviour();
    }
    // Looked up after steering, so Steer works with the answer of the frame before.
    m_bBeforeWall = IsBeforeWall();
    if (m_bBeforeWall) {
        // HitWall is called while her speed is still there; the next line takes it away.
        if (IsSkating()) HitWall();
        m_fSpeed = m_fTargetSpeed = 0;
    }
    if (m_fSpeed > Standing) {
        m_bHasMoved = true;
    } else if (std::exchange(m_bHasMoved, false)) {
        UpdateRestIdle(true);
    }
    if (auto* hub = CHub::Find()) hub->NotifyFlocks(m_pxWorldTransform->m_xPosition, 30);
}

// ---- Breathing

// She breathes once, goes to rest, and from then on does something else now and then.
void CHubPlayer::UpdateRestIdle(bool afresh) {
    qaMotionLayer* layer = m_xSegments.GetLayer(Breathing);
    if (!layer || m_bFrozen) return;
    // Each round of breathing goes one step on: 0, 1, 2, 3, and then stays at 3, where one round
    // in ten is the idle movement instead. A segment that isn't found leaves the present one
    // running.
    m_iRestStep = afresh ? 0 : std::min(m_iRestStep + 1, 3);
    static constexpr Name Steps[] = {"seg_breathe1", "seg_breathe1torest1", "seg_rest1", "seg_rest1"};
    Name next = m_iRestStep == 3 && qkRandom() % 10 == 0 ? Name("seg_rest1_idle1") : Steps[m_iRestStep];
    const qaAnimSegment* segment = m_pxMover->FindAnimation(next);
    if (segment) qaPlayLayerAnimation(*layer, {.m_pxSegment = segment, .m_iLoops = -1});
}

void CHubPlayer::UpdatePoseIdle() {
    m_bFrozen = IsFrozen();
    // Read only while the handle is there. When it is gone the value stays, so she leaves the
    // poses as smoothly as she went into them.
    if (m_bFrozen) m_bFreezesSmoothly = *m_xFreeze.lock();
    m_xPoseInput.EndPose();
    if (m_bFrozen) {
        TakeSkatesOff();
        if (CHub::Find()) CHub::Get().GetPad().ResetChannels();  // the button that led here asks for no pose
        LinkMovements(m_pxPoses, "m_character_g_pose_animations_gc");
    } else {
        StopAction();
        UnlinkMovements(m_pxPoses);
    }
    // Without movements the state alone changes; OnMovementsLoaded calls this again if she is
    // still frozen.
    if (!m_pxMover) return;
    m_xFace->m_bBlinks = !m_bFrozen;
    m_xSegments.Change(Breathing, m_bFrozen ? "seg_posebreathe" : "seg_breathe1", m_bFreezesSmoothly ? 0.2f : 0);
    m_iRestStep = 0;
    if (!m_bFrozen) HearBreaths();
}

void CHubPlayer::HearBreaths() {
    auto callback = [this](qaLayerMessage, auto&, auto&) {
        // The layer may go on wrapping while she walks, and those rounds don't count as rest.
        if (m_fSpeed <= Standing) UpdateRestIdle(false);
        return false;
    };
    if (qaMotionLayer* layer = m_xSegments.GetLayer(Breathing))
        qaSetMotionLayerCallback(*layer, callback, qaLayerMessageBit(qaLayerMessage::Wrapped));
}

CHubPlayer::Freeze CHubPlayer::FreezeControls(bool smoothly) {
    m_xCamera.Lower();
    ResetMovement();
    // Whoever freezes her a second time shares the first handle, and with it the first choice of
    // smoothness.
    if (Freeze freeze = m_xFreeze.lock()) return freeze;
    struct Frozen {
        bool m_bSmoothly;
        CLock m_xPhone{CLocked::Phone}, m_xPeople{CLocked::People}, m_xTaskName{CLocked::TaskName};
    };
    auto frozen = std::make_shared<Frozen>(Frozen{smoothly});
    // The handle points at the flag but owns the whole of Frozen, so the three locks go when the
    // last holder lets go. She herself keeps only a weak reference, or she would never come free.
    Freeze freeze(frozen, &frozen->m_bSmoothly);
    m_xFreeze = freeze;
    return freeze;
}

void CHubPlayer::SetSneaking(bool on) {
    m_bSneaks = on;
    m_xSegments.Change(Walking, on ? "seg_sneak1" : "seg_walk1");
}

// ---- The player

void CHubPlayer::ComeBack() {
    auto* hub = CHub::Find();
    // If the hub can't place her, or she has no index, she goes home instead.
    if (hub && GetCharacterIndex() != CGirl::None && hub->TeleportCharacter(GetCharacterIndex(), 1, true)) return;
    GoTo(GetHome());
}

void CHubPlayer::UpdateControl() {
    if (!CHub::Find()) return;
    // Tested before the pad is, so that a girl who is held by a script still comes back.
    if (HasFallenOut()) ComeBack();
    if (CHub::Get().IsPressed(CPadKey::Z) && CPhone::Find()) CPhone::Get().SkipTrack();
    if (!m_bHearsPad || IsChangingSkates()) return m_xSwap.SetNearbyGirl(nullptr);
    const bool isHeld = IsOnHerWay() || CLock::IsLocked(CLocked::Steering) || CIsScreenDark();
    // While she is held the other buttons aren't asked at all, so no pose and no photo can begin.
    const bool canMove = !isHeld && HearOtherButtons();
    // Asked after HearOtherButtons, which may have changed whether the camera is up.
    if (!isHeld && !m_xCamera.IsUp()) HearPetButton();
    if (!canMove) return m_xSwap.SetNearbyGirl(nullptr);
    if (m_bFollowsStick) Steer();
    m_xSwap.Update();
}

// Those for poses and for her camera. False: she doesn't move meanwhile, nor while they are for her pet's tricks.
bool CHubPlayer::HearOtherButtons() {
    if (m_bFrozen) {
        // A pose sequence is taken down only once she stands.
        if (m_fSpeed < Standing) RecordSequenceInput();
        return false;
    }
    const auto* pets = CPetManager::Find();
    const bool isPetBusy = pets && pets->IsBusy();
    return !isPetBusy && !m_xCamera.HearPad();
}

void CHubPlayer::HearPetButton() {
    auto* pets = CPetManager::Find();
    if (!pets || pets->IsBusy() || !CHub::Get().AllowsSkates(*this)) return;
    // The second runs only in frames that get this far. A press before it is over is lost, which
    // keeps one press from switching twice.
    m_fPetButtonDelay -= g_fFrameTime;
    if (m_fPetButtonDelay > 0 || !CHub::Get().IsPressed(CPadKey::AnalogueL)) return;
    m_fPetButtonDelay = PetButtonSeconds;
    pets->TogglePetMode();
}

// 0 to 1 either way; to the right and away from the player.
static qmVector ReadStick(CHub& hub) {
    auto read = [&](CPadKey key) {
        const qiChannel& channel = hub.GetPad().GetChannel(size_t(key));
        return float(channel.m_iValue) / float(channel.m_iRange);
    };
    return {read(CPadKey::StickX), 0, -read(CPadKey::StickY)};
}

// She goes where the stick points in the picture, or else as she sees it: then she can't walk backwards.
void CHubPlayer::Steer() {
    constexpr float LeastPush = 0.05f;
    qmVector stick = ReadStick(CHub::Get());
    if (!m_bGoesByCamera) stick.z = std::max(stick.z, 0.0f);
    // A stick in the corner at 0.8 and 0.8 has a length of 1.13 and is cut to 1, or to 0.5 when
    // she sneaks.
    const float push = std::min(qmVectorLength(stick), m_bSneaks ? FastestSneak : 1);
    const CVCamera* camera = CVCamera::GetCurrent();
    qmVector way;
    if (!m_bGoesByCamera) {
        way = -qmQuatRotateVector(m_pxWorldTransform->m_xRotation, stick);
    } else if (camera) {
        way = qmQuatRotateVector(camera->GetView().m_xRotation, stick);
    }
    if (push > LeastPush)
        TurnToward(way);
    else
        StopTurning();
    if (IsSkating()) {
        Skate(ReadSkatingInput(push));
    } else {
        constexpr float AtWall = 0.196f;
        // The limit of 0.196 lies just below Standing: before a wall she can turn away, but her
        // legs don't walk.
        m_fTargetSpeed = std::min(push, m_bBeforeWall ? AtWall : 1);
    }
    if (!CHub::Get().IsPressed(CPadKey::R)) return;
    StartChangingSkates();
    // The change may be refused, so it is checked. That she is still skating means the skates are
    // coming off.
    if (IsChangingSkates() && IsSkating()) UpdateRestIdle(true);  // how she stands when they are off
}

// The brake reads the channel itself and so works as long as the button is down, while the others
// ask for a press.
CSkater::Input CHubPlayer::ReadSkatingInput(float push) const {
    CHub& hub = CHub::Get();
    return {.m_fStick = push,
            .m_bPush = hub.IsPressed(CPadKey::Y),
            .m_bBrake = hub.GetPad().GetChannel(size_t(CPadKey::X)).m_iValue != 0,
            .m_bTrick = hub.IsPressed(CPadKey::A),
            .m_bOtherTrick = hub.IsPressed(CPadKey::B)};
}

// What she faces and can't step onto. Other girls are no wall: she walks on, and slips past them. Nor is what her body
// goes through.
bool CHubPlayer::IsBeforeWall() {
    constexpr float Shin = 15, Reach = 35;  // 10 before her body
    auto* world = CGetGameWorld(*this);
    if (!world || !GetBody()) return false;
    const qmVector start = m_pxWorldTransform->m_xPosition + qmVector{0, Shin, 0};
    const auto hits =
        CRayCast(*world, start, GetAhead() * Reach,
                 {.m_pxIgnored = this, .m_iExcludedGroups = GetBody()->m_pxNode->m_iExcludedGroups, .m_iMost = 4});
    const auto hit = std::ranges::find_if(hits, [](const CHit& each) {
        return !dynamic_cast<CHubPlayer*>(each.m_pxNode) && !dynamic_cast<CWornPart*>(each.m_pxNode);
    });
    // A level floor has a normal with y of 1 and an upright wall one of 0, so what is flat enough
    // to step onto is no wall.
    return hit != hits.end() && hit->m_xNormal.y < CSteepestFloor;
}

// ---- Poses

bool CHubPlayer::StartPose(Name segment, std::function<void()> whenEnded) {
    auto end = [this, whenEnded](bool) {
        // The pause before she poses again by herself; a part of 0.5 makes it one second.
        m_fPoseDelay = 0.5f + qkRandomPart();
        whenEnded();
    };
    return PlayAction(segment, {.m_fBlend = 0.1f, .m_fnEnded = end});
}

// ---- Another girl is played

void CHubPlayer::UpdateIdleBehaviour() {
    // The pause runs only while no pose does, since the conditions before it are tested first.
    if (m_bFrozen && m_bPosesAlone && GetCurrentPose() < 0 && (m_fPoseDelay -= g_fFrameTime) < 0) {
        PlayPose(qkRandom() % CPoseCount);
    }
    if (m_bFrozen || IsOnHerWay()) return;
    constexpr float Near = 300;
    const bool looksAtHer =
        CIsGirlNear(this, Near) && !CLock::IsLocked(CLocked::People) && !CIsPhoneUp() && !CIsCutsceneRunning();
    if (looksAtHer) TurnToward(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition - m_pxWorldTransform->m_xPosition);
    const bool isTaskActive = CTasks::Find() && CTasks::Get().IsAnyTaskActive();
    if (m_xChatter && !isTaskActive) m_xChatter->Update();
}

void CHubPlayer::OnBodyMade() {
    CSkater::OnBodyMade();
    GetBody()->m_fVerticalSnap = CSteepestFloor;
    qcChangeBodyFlags(*GetBody(), {qcBodyStopsActors, qcBodyStopsActors});
    SetWeight();
}

// The played girl is light and the others are heavy, so that she doesn't push them away.
void CHubPlayer::SetWeight() {
    if (GetBody()) qcSetBodyMass(*GetBody(), m_bPlayed ? 150 : 1000);
}

void CHubPlayer::GainControl() {
    CSkater::GainControl();
    // The weight depends on m_bPlayed, so it is set after the base's call, here and in
    // LoseControl.
    SetWeight();
    m_fPetButtonDelay = PetButtonSeconds;
    m_xCamera.m_fPause = 0;
    // What is missing is logged once, when she is first played, and not at each swap.
    if (!std::exchange(m_bLookedOver, true)) NameWhatIsMissing();
}

void CHubPlayer::NameWhatIsMissing() const {
    std::string missing;
    if (!m_pxMesh || !m_pxMesh->GetInstance()) missing += " model";
    bool moves = m_xSegments.GetLayer(Breathing) && m_xSegments.GetLayer(Walking) && m_xSegments.GetLayer(Jogging);
    if (!moves) missing += " movements";
    if (!CCharacterPartManager::Find()) missing += " clothes";
    if (!missing.empty()) qkPrintf("%s lacks:%s\n", GetName().c_str(), missing.c_str());
}

void CHubPlayer::LoseControl() {
    m_xCamera.Lower();
    CSkater::LoseControl();
    SetWeight();
    m_fSpeed = m_fTargetSpeed = 0;
    m_xSwap.SetNearbyGirl(nullptr);
}

// ---- Put elsewhere

void CHubPlayer::OnPlaced() {
    m_xCamera.Lower();
    m_xSwap.SetNearbyGirl(nullptr);
    auto* hub = CHub::Find();
    // Only the played girl's move matters to the hub; others are just put there.
    if (!hub || !m_bPlayed) return;
    hub->MarkPlayerTeleported();
    hub->SetIndicatorTarget(nullptr, true);
}

void CHubPlayer::PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) {
    CSkater::PlaceAtNode(other, rotation, scale);
    OnPlaced();
}

void CHubPlayer::Teleport(const qmVector& position, const qmQuat& rotation, CVWorldNode* parent, CVSector* sector) {
    CSkater::Teleport(position, rotation, parent, sector);
    OnPlaced();
}

void CHubPlayer::SaveTransform(bool) {
    m_xCamera.Lower();
    CSkater::SaveTransform();
    ResetMovement();
    m_xSwap.SetNearbyGirl(nullptr);
    // This holds Update back until RestoreTransform.
    m_bSuspended = true;
}

void CHubPlayer::RestoreTransform() {
    ResetMovement();  // she doesn't go on to where she was going
    CSkater::RestoreTransform();
    m_bSuspended = false;
}

// ---- In the save

// Bits of the word behind her place.
enum SavedSwitch {
    // These are places in saved data: MayPhotograph is 15, PosesAlone 16 and MayNotSwap 17. To
    // move one would make older saves read wrongly.
    Sneaks = 14,
    MayPhotograph,
    PosesAlone,
    MayNotSwap,
    IgnoresStick = 19,
    IgnoresPad,
    GoesByCamera = 31
};

void CHubPlayer::WriteState(ByteWriter& record) const {
    uint32_t switches = 0;
    // Three are written the other way round, so a word of 0 lets her swap, follow the stick and
    // hear the pad. With only sneaking and photographs set besides, the word is 16384 + 32768 =
    // 49152.
    for (auto [bit, on] : {std::pair(Sneaks, m_bSneaks),
                           {MayPhotograph, m_bMayPhotograph},
                           {PosesAlone, m_bPosesAlone},
                           {MayNotSwap, !m_bMaySwap},
                           {IgnoresStick, !m_bFollowsStick},
                           {IgnoresPad, !m_bHearsPad},
                           {GoesByCamera, m_bGoesByCamera}}) {
        switches |= uint32_t(on) << bit;
    }
    CWriteNode(record, *this, switches);
}

// All of it is read before anything changes: half a record could leave her unable to walk.
void CHubPlayer::RestoreState(ByteReader* record) {
    // Without a record she keeps the switches and the place she has.
    if (!record) return;
    const CSavedNode saved = CReadNode(*record, GetWorld());
    const auto has = [&](SavedSwitch bit) { return (saved.m_iWord >> bit & 1) != 0; };
    // Through the method and not the field, so that her walk changes too.
    SetSneaking(has(Sneaks));
    m_bMayPhotograph = has(MayPhotograph);
    m_bPosesAlone = has(PosesAlone);
    m_bMaySwap = !has(MayNotSwap);
    m_bFollowsStick = !has(IgnoresStick);
    m_bHearsPad = !has(IgnoresPad);
    m_bGoesByCamera = has(GoesByCamera);
    CRestoreNode(*this, saved);
}
