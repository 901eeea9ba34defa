/*
 * Turns stick and button input into the motion of two kinds of player. Each update runs the base
 * update first, then looks up the settings and the controller that they name, and gives up for
 * that frame if one is missing. The first-person player turns its view, settles whether it stands
 * or jumps, and sets its ground speed last, so that the speed follows the new heading and keeps
 * the rise of the jump. The third-person player waits for its motion layers, turns, and weights
 * the layers by the stick; either its speed or the steps of the animation move it.
 */
#include "Veltra/Physics/Players.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Players.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/ScriptCall.h"

// -1 to 1.
static float Read(const CVController& pad, int channel) {
    // A missing channel, negative or past the end, reads as a stick at rest, so callers need not
    // check what the pad has.
    if (channel < 0 || size_t(channel) >= pad.GetChannelCount()) return 0;
    const qiChannel& source = pad.GetChannel(size_t(channel));
    return float(source.m_iValue) / float(source.m_iRange);
}

void CVWorldNodePlayer::Walk(const qmVector& velocity, bool mayRise) {
    qcBody* body = GetBody();
    // Without a simulation the velocity goes on whole, with its y, so a player that flies where it
    // looks can climb.
    if (!body || !body->m_pxWorld) return SetVelocity(velocity);
    qmVector wanted = velocity;
    wanted.y = qcGetBodyVelocity(*body, qcSpace::World).y;
    // A body that touches nothing may go on falling but not rise: a y of 1.5 becomes 0, while -3
    // stays.
    if (!mayRise && !(body->m_iState & qcBodyInContact)) wanted.y = std::min(wanted.y, 0.0f);
    qcWakeBody(*body);
    // With the stick at rest the wanted x and z are 0, so this call is also what brakes the
    // player.
    qcBlendBodyVelocity(*body, wanted, 0.3f);
}

// Replaces only y and keeps the ground speed, so that a jump or a landing doesn't stop a running
// player.
static void SetRise(qcBody& body, float speed) {
    qmVector velocity = qcGetBodyVelocity(body, qcSpace::World);
    velocity.y = speed;
    qcSetBodyLinearVelocity(body, velocity, qcSpace::World);
}

// ---- Through its own eyes

void CVWorldNodePlayer1stPerson::Update() {
    CVWorldNodePlayer::Update();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraPlayer1stPerson>();
    const CVController* pad = settings ? CVFindController(settings->m_pxController) : nullptr;
    if (!pad || !m_pxLocalTransform) return;
    Look(*pad, qmRadians(settings->m_fTurnSpeed) * g_fFrameTime);
    const CVController::Stick& stick = pad->m_axSticks[0];
    const bool walks = GetBody() && GetBody()->m_pxWorld;  // else it flies where it looks
    // Jump dereferences the body, so it may run only when there is one. It comes before Walk,
    // which reads back the vertical speed that Jump leaves.
    if (walks) Jump(*settings);
    // Walking takes the yaw alone, so that looking at the ground doesn't shorten the steps.
    qmQuat heading = walks ? qmQuatRotationY(m_fYaw + stick.m_fAngle) : m_pxLocalTransform->m_xRotation;
    Walk(qmQuatRotateVector(heading, {0, 0, -settings->m_fMoveSpeed * stick.m_fMagnitude}));
}

void CVWorldNodePlayer1stPerson::Look(const CVController& pad, float speed) {
    // A direction straight up or down has no heading: then the last one stays.
    constexpr float Steepest = qmRadians(88.2f);
    if (std::abs(m_fPitch) < Steepest) {
        qmEuler angles = qmQuatToEulerZXY(m_pxWorldTransform->m_xRotation);
        m_fPitch = angles.x, m_fYaw = angles.y;
    }
    const CVController::Stick& stick = pad.m_axSticks[1];
    m_fPitch = std::clamp(m_fPitch - Read(pad, stick.m_iYChannel) * speed, -qmPi / 2, qmPi / 2);
    // The whole turn added before fmod keeps a small step from ending below zero: 0.1 less 0.3
    // gives about 6.08, not -0.2.
    m_fYaw = std::fmod(m_fYaw - Read(pad, stick.m_iXChannel) * speed + 2 * qmPi, 2 * qmPi);
    m_pxLocalTransform->m_xRotation = qmQuatFromEuler(qmEulerOrder::ZXY, {m_fPitch, m_fYaw, 0});
}

// m_iGroundFrames is set to 8 in each frame on the ground and counts down in the air, so the
// button still works in the first seven frames after a ledge; in the eighth the counter is 0.
void CVWorldNodePlayer1stPerson::Jump(const CECDefaultVeltraPlayer1stPerson& settings) {
    constexpr int GroundFrames = 8;
    // A unit normal with y above 0.7 belongs to a slope of less than about 45.6 degrees; on
    // anything steeper the player doesn't stand.
    constexpr float Level = 0.7f;
    CVScriptCall call(GetWorld(), this);
    qcBody& body = *GetBody();
    float rise = qcGetBodyVelocity(body, qcSpace::World).y;
    std::optional<qcSupport> support = qcFindSupport(body);
    // Standing still the body falls asleep after each step, and touches nothing then.
    bool stands = support ? support->m_xNormal.y > Level : bool(body.m_iState & (qcBodyInContact | qcBodyDisabled));
    if (m_iGroundFrames > 0) --m_iGroundFrames;
    if (stands) {
        // While the player stands the counter is 7 here, so the actions run only after a jump or
        // after eight frames or more in the air, and also when it first stands.
        if (m_iGroundFrames == 0) settings.m_xLandActions.ExecuteAll();
        if (m_bJumps) SetRise(body, 0);
        m_bJumps = false;
        m_iGroundFrames = GroundFrames;
    } else if (!m_bJumps && rise > 0) {
        SetRise(body, 0);  // so that a step in the ground doesn't throw the player up
    }
    const qiChannel* button = CVFindChannel(settings.m_pxController, settings.m_iJumpChannel);
    if (m_iGroundFrames == 0 || !button || button->m_eEvent == qiChannelEvent::None) return;
    qcWakeBody(body);
    SetRise(body, settings.m_fJumpSpeed);
    settings.m_xJumpActions.ExecuteAll();
    // Keeps the next frames from cutting this rise off as if a step in the ground had caused it.
    m_bJumps = true;
    // Without this the frames left over would allow a second jump in the air.
    m_iGroundFrames = 0;
}

// ---- Seen from outside

// The steps of the animation push the body.
void CVWorldNodePlayer3rdPerson::LinkBody() {
    // The body and the layers come in any order, so this runs when either is made, and again when
    // the layers go. Without layers it passes no actor.
    if (!GetBody() || !m_pxWorldTransform->m_bStepped) return;
    constexpr uint32_t Steps = qcLinkRoot | qcLinkActorDrives | qcLinkBodyDrives | qcLinkByVelocity;
    qcSetBodyActorLink(*GetBody(), m_pxMove ? m_pxMesh->GetInstance() : nullptr, Steps);
}

// Makes the motion layers when the mesh and its animations are there; they go with the mesh.
bool CVWorldNodePlayer3rdPerson::HasLayers(const CECDefaultVeltraPlayer3rdPerson& settings) {
    // Update asks in each frame, so the layers are made in the first frame in which everything has
    // loaded, and made again after the mesh was unloaded.
    if (m_pxMove) return true;
    auto* actor = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get());
    if (!actor || !actor->GetInstance() || !actor->GetAnimData() || !actor->GetAnimData()->IsLoaded()) return false;
    m_pxMove = actor->SetLayerPose(nullptr, "move", 0);
    if (!m_pxMove) return false;
    auto play = [&](const ECTextRef& animation) {
        return actor->PlayLayerAnimation(m_pxMove, animation.m_iKey, {.m_iLoops = -1});
    };
    m_pxIdle = play(settings.m_xIdle), m_pxWalk = play(settings.m_xWalk), m_pxRun = play(settings.m_xRun);
    LinkBody();
    // The handler stays on the mesh when the layers go. Layers made a second time must not wrap it
    // around itself.
    if (std::exchange(m_bHearsMesh, true)) return true;
    actor->m_fnEvent = [this, others = actor->m_fnEvent](CVResourceEvent event, CVResource& mesh, CVResource* child) {
        if (event == CVResourceEvent::Unloading) {
            m_pxMove = m_pxIdle = m_pxWalk = m_pxRun = nullptr;
            LinkBody();
        }
        if (others) others(event, mesh, child);
    };
    return true;
}

void CVWorldNodePlayer3rdPerson::Update() {
    CVWorldNodePlayer::Update();
    const auto* settings = CVWorldNode::GetEntityClass<CECDefaultVeltraPlayer3rdPerson>();
    const CVController* pad = settings ? CVFindController(settings->m_pxController) : nullptr;
    if (!pad || !m_pxLocalTransform || !HasLayers(*settings)) return;
    // The animation's turn must be in the local rotation before Turn, which reads its yaw from
    // there.
    TurnWithAnimation();
    Turn(*pad, *settings);
    const CVController::Stick& stick = pad->m_axSticks[0];
    // Relative to the camera the player faces the way of the stick, so forward is never negative;
    // otherwise pulling the stick back walks backwards.
    float forward = settings->m_bCameraRelative ? stick.m_fMagnitude : -Read(*pad, stick.m_iYChannel);
    // Without a stepped transform the speed moves the player; else the steps of the animation do.
    if (!m_pxWorldTransform->m_bStepped)
        Walk(qmQuatRotateVector(m_pxLocalTransform->m_xRotation, {0, 0, -settings->m_fMoveSpeed * forward}), false);
    Blend(forward);
}

// The turn rate has two meanings: whole turns per unit of frame time when the stick steers, and
// the share of the remaining angle closed in one frame step when the camera does.
void CVWorldNodePlayer3rdPerson::Turn(const CVController& pad, const CECDefaultVeltraPlayer3rdPerson& settings) {
    const CVController::Stick& stick = pad.m_axSticks[0];
    const CVCamera* camera = CVCamera::GetCurrent();
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    float yaw = qmQuatToEulerZXY(rotation).y;
    if (!settings.m_bCameraRelative) {
        yaw -= Read(pad, stick.m_iXChannel) * settings.m_fTurnRate * 2 * qmPi * g_fFrameTime;
    } else if (stick.m_fMagnitude > 0 && camera) {
        float wanted = qmQuatToEulerXZY(camera->GetView().m_xRotation).y + stick.m_fAngle;
        // The power makes the turn independent of the frame rate: at a rate of 0.2 one step closes
        // 0.2 of the gap, and a step of 2 closes 1 - 0.8 * 0.8 = 0.36, as two single steps would.
        yaw = qmAngleLerp(yaw, wanted, 1 - std::pow(1 - std::clamp(settings.m_fTurnRate, 0.0f, 1.0f), g_fFrameStep));
    }
    rotation = qmQuatRotationY(yaw);
}

// Blends standing, walking and running by the speed.
void CVWorldNodePlayer3rdPerson::Blend(float forward) const {
    auto set = [](qaMotionLayer* layer, float weight, float seconds) {
        if (layer) qaSetMotionLayerWeight(*layer, weight, seconds);
    };
    // The weights add up to 1: a forward of 0.25 gives half standing and half walking, 0.75 half
    // walking and half running. Backwards uses the same layers.
    float speed = std::clamp(std::abs(forward), 0.0f, 1.0f) * 2;
    set(m_pxIdle, std::max(1 - speed, 0.0f), 0.1f);
    set(m_pxWalk, speed < 1 ? speed : 2 - speed, 0.2f);
    set(m_pxRun, std::max(speed - 1, 0.0f), 0.2f);
}
