/*
 * Moves a girl on skates: what she wears, which movement is seen, how fast she goes and what ice
 * adds. Skate turns input into a target speed and a style; Update lets the base class go first,
 * then checks for ice, picks the style by the new speed and has Glide push her body. Skates go on
 * and off through AttachSkates, which keeps outfit and movements in step. Ice and tasks can force
 * them on, scenes and covering modes put them aside, and both ways remember what she had before.
 */
#include "Game/Characters/Skater.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
#include "Game/Common/Phone.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

constexpr float Rolling = 0.1f, Pushing = 0.14f;  // speeds from which it is seen
constexpr Name StandingSegment = "seg_skate_still_breathe", TrickMovements = "m_character_g_icesk8_animations";

void CSkater::Link() {
    CPlayerCharacter::Link();
    m_xSounds.Choose(GetWorld(), false);
}

void CSkater::Unresolve() {
    TakeSkatesOff();
    if (m_bOnIce) EnterIce(false);
    // After EnterIce, which chooses roller sounds anew when she leaves the ice.
    m_xSounds.Forget();
    CPlayerCharacter::Unresolve();
}

// ---- Her movements

void CSkater::OnMovementsLoaded() {
    m_pxSkating = AddGroup(m_pxNonAction, "skating");
    if (m_bOnIce) LinkMovements(m_pxTricks, TrickMovements);
    if (!m_pxSkating) return;
    // The index in this list is also a Style, so the two must keep the same order.
    static constexpr Name Segments[] = {StandingSegment, "seg_skate_fast_speedup", "seg_skate_fwd_breathe",
                                        "seg_skate_fwd_slowdown"};
    for (size_t i = 0; i < m_apxStyles.size(); ++i) {
        m_apxStyles[i] = m_pxMover->PlayLayerAnimation(m_pxSkating, Segments[i], {.m_iLoops = -1});
        if (m_apxStyles[i]) qaSetMotionLayerWeight(*m_apxStyles[i], i == size_t(m_eStyle), 0);
    }
    auto hear = [](qaMotionLayer* layer, auto use) {
        auto callback = [use](qaLayerMessage, auto&, qaMotionLayer& heard) {
            use(heard);
            return false;
        };
        if (layer) qaSetMotionLayerCallback(*layer, callback, qaLayerMessageBit(qaLayerMessage::Wrapped));
    };
    hear(m_apxStyles[size_t(Style::Standing)], [this](qaMotionLayer& layer) { OnSkateIdleDone(layer); });
    hear(m_apxStyles[size_t(Style::Pushing)], [this](qaMotionLayer&) { OnSkateSpeedSegmentEvent(); });
    ShowMovement(0);
}

// On skates her body carries her, else the steps of her movements.
void CSkater::ShowMovement(float fadeTime) {
    if (!m_pxSkating) return;
    SetActorDriven(!m_bSkates);
    qaSetMotionLayerWeight(*m_pxSkating, m_bSkates, fadeTime);
    qaSetMotionLayerWeight(*m_pxMovement, !m_bSkates, fadeTime);
}

void CSkater::OnMovementsGone() {
    UnlinkMovements(m_pxTricks);
    // ShowMovement and SetStyle test these for null, and m_eStyle stays, so the same style is
    // shown when movements are loaded again.
    m_pxSkating = nullptr;
    m_apxStyles = {};
}

void CSkater::SetStyle(Style style, float fadeTime) {
    if (style == m_eStyle) return;
    m_eStyle = style;
    m_bPushesAgain = false;
    for (size_t i = 0; i < m_apxStyles.size(); ++i) {
        if (m_apxStyles[i]) qaSetMotionLayerWeight(*m_apxStyles[i], i == size_t(style), fadeTime);
    }
    qaMotionLayer* layer = m_apxStyles[size_t(style)];
    if (layer && style == Style::Pushing) layer->m_fPosition = 0;
}

void CSkater::OnSkateSpeedSegmentEvent() {
    // A push lasts for one turn of its movement. If Skate has set m_bPushesAgain meanwhile, the
    // flag is used up and she pushes for another turn.
    if (m_eStyle == Style::Pushing && !std::exchange(m_bPushesAgain, false)) SetStyle(Style::Rolling);
}

// Now and then she does more than breathe: after two breaths at the latest, and never twice on end.
void CSkater::OnSkateIdleDone(qaMotionLayer& standing) {
    // After an idle the count is 0. The next turn starts a breath, the one after it a breath or an
    // idle at even odds, and the third an idle if the second was a breath.
    const bool wantsTo = !m_bIdles && !m_bChanging && qkRandom() % 2 == 0;
    m_bIdles = wantsTo || m_iBreaths >= 2;
    m_iBreaths = m_bIdles ? 0 : m_iBreaths + 1;
    const qaAnimSegment* segment = m_pxMover->FindAnimation(m_bIdles ? Name("seg_skate_still_idle1") : StandingSegment);
    if (segment) qaPlayLayerAnimation(standing, {.m_pxSegment = segment, .m_iLoops = -1});
}

// ---- Skates on and off

void CSkater::AttachSkates(bool on) {
    const auto* parts = CCharacterPartManager::Find();
    CCharacterOutfit outfit = GetOutfit();
    const bool has = on && parts && parts->GetSkates() != CNoPart;
    outfit.m_eSkates = !has ? CCharacterOutfit::None : m_bOnIce ? CCharacterOutfit::Ice : CCharacterOutfit::Roller;
    SetOutfit(outfit);
    // This can be false even if on is true: when there is no part manager, or it names no skates.
    m_bSkates = has;
    m_fPush = 0;
    m_xMotion = has ? Motion{1, 0.2f, 0.08f} : Motion();
    constexpr float FadeTime = 0.25f;
    ShowMovement(FadeTime);
    m_xSparks.End();
    if (has) {
        if (m_bOnIce) m_xSparks.Begin(*this);
        if (IsPushing()) SetStyle(Style::Standing);
    } else {
        SetStyle(Style::Standing);
        m_xSounds.Stop();
    }
}

// Ice and tasks do so, and she keeps them until both have ended.
void CSkater::ForceSkates(bool& reason, bool on) {
    if (on == reason) return;
    // Say she goes on ice without skates, and a task begins there: only the first reason notes
    // what she had. When she leaves the ice she gets roller skates for the task, and its end takes
    // them off.
    if (!IsForced()) m_bHadBeforeForce = m_bSkates;
    reason = on;
    // The address tells which reason it is, so callers must pass the member itself, not a copy.
    const bool staysOnIce = m_bOnIce && &reason == &m_bForced;  // she has some, and keeps her speed
    if (!m_bHadBeforeForce && !staysOnIce) AttachSkates(IsForced());
}

void CSkater::RestoreSkates() {
    if (!IsForced()) return AttachSkates(m_bWanted);
    // A wish while she is forced has to wait: if she wants no skates, this flag is cleared, and
    // ForceSkates takes them off when the last reason ends.
    m_bHadBeforeForce &= m_bWanted;
}

void CSkater::TakeSkatesOff() {
    AttachSkates(false);
    m_bForced = m_bWanted = false;
}

void CSkater::StartChangingSkates() {
    if (m_bSkates && IsForced()) return;
    auto findRefusal = [this]() -> Name {
        const auto* hub = CHub::Find();
        const auto* parts = CCharacterPartManager::Find();
        // To take them off needs no permission here; an empty name means no refusal.
        if (m_bSkates) return {};
        if (!parts || parts->GetPartState(parts->GetSkates()) != CItemState::Bought) return "NOTBOUGHT_ROLLERSKATES";
        if (hub && !hub->AllowsSkates(*this)) return "MESSAGE_NOSKATESALLOWED";
        return m_bSneaks ? Name("NOSTEALTH_ROLLERSKATES") : Name();
    };
    if (Name refusal = findRefusal()) {
        ResetMotion();
        if (auto* menu = CGameMode_PauseMenu::Find()) menu->ShowMessage(refusal);
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        return;
    }
    m_bWanted = !m_bSkates;
    CPlaySoundEffect(&GetWorld(), "s_ge_change_skates.wav");
    auto end = [this](bool finished) { OnSkateSegmentEvent(finished); };
    m_bChanging =
        PlayAction(m_bWanted ? "seg_skate_skates_on" : "seg_skate_skates_off", {.m_fBlend = 0.1f, .m_fnEnded = end});
}

void CSkater::OnSkateSegmentEvent(bool finished) {
    m_bChanging = false;
    if (finished && m_bSkates != m_bWanted) RestoreSkates();  // its movement hasn't told
}

void CSkater::StopAction(Name segment, float fadeOut) {
    m_bChanging = false;  // she can be steered while it fades
    CPlayerCharacter::StopAction(segment, fadeOut);
}

void CSkater::ResetMovement() {
    m_xSounds.Stop();
    CPlayerCharacter::ResetMovement();
}

void CSkater::LoseControl() {
    CPlayerCharacter::LoseControl();
    TakeSkatesOff();
}

// ---- Put aside

void CSkater::PutSkatesAside(bool& reason, bool on) {
    const bool before = m_bInScene || m_bCovered;
    reason = on;
    const bool now = m_bInScene || m_bCovered;
    // With a scene and then a mode above it, the second reason changes nothing, and neither does
    // the end of the first. Only when both are over does she get back the skates she had.
    if (now == before) return;
    if (now) m_bHadBefore = m_bSkates;
    if (m_bHadBefore) AttachSkates(!now);
}

void CSkater::SaveTransform(bool on) {
    CPlayerCharacter::SaveTransform(on);
    PutSkatesAside(m_bInScene, true);
}

void CSkater::RestoreTransform() {
    CPlayerCharacter::RestoreTransform();
    PutSkatesAside(m_bInScene, false);
}

constexpr uint32_t Covered = CVServiceUpdate | CVServiceRender;

// The mode above may need the memory of her skates.
void CSkater::OnServicesLost(uint32_t services) {
    m_xSounds.Stop();
    // Both services must be lost before she counts as covered, but one that comes back is enough
    // to end it.
    if ((services & Covered) == Covered) PutSkatesAside(m_bCovered, true);
}

void CSkater::OnServicesGained(uint32_t services) {
    if (services & Covered) PutSkatesAside(m_bCovered, false);
}

// ---- On her way

void CSkater::Skate(const Input& input) {
    if (m_bOnIce && input.m_bTrick) PlayTrick("seg_iceskate_fwd_1leg");
    if (m_bOnIce && input.m_bOtherTrick) PlayTrick("seg_iceskate_bkwd");
    if (m_bBrakes && !input.m_bBrake) m_xSounds.Set(CSkateSounds::Brakes, 0);
    m_bBrakes = input.m_bBrake;
    if (m_bBrakes) {
        SetStyle(Style::Braking);
        if (m_fSpeed > 0.2f) m_xSounds.Set(CSkateSounds::Brakes, 255);
        m_fTargetSpeed = 0;
        return;
    }
    float stick = input.m_fStick;
    if (!m_bBeforeWall) {
        const bool pushes = input.m_bPush || (m_fSpeed > 0.12f && stick > 0.2f);
        if (input.m_bPush) m_fPush = std::min(m_fPush + 0.5f, 1.0f);
        if (pushes && IsPushing()) m_bPushesAgain = true;
        if (pushes) SetStyle(Style::Pushing);
        // Cut only after the test above: at speed 0.2 a stick at 0.3 keeps her pushing, yet adds
        // nothing to the target speed.
        if (stick <= 0.4f) stick = 0;
    }
    // The push alone gives at most 0.5. A full stick of 1 with one push of 0.5 gives 0.75.
    m_fTargetSpeed = std::min((stick + m_fPush) / 2, 1.0f);
}

void CSkater::PlayTrick(Name segment) {
    constexpr float LeastSpeed = 0.9f;
    if (m_bInTrick || m_fSpeed <= LeastSpeed) return;
    m_bInTrick = PlayAction(segment, {.m_fBlend = 0.1f, .m_fnEnded = [this](bool) { m_bInTrick = false; }});
}

void CSkater::Update() {
    const float speedBefore = m_fSpeed;
    CPlayerCharacter::Update();
    const auto* hub = CHub::Find();
    const bool isOnIce = hub && IsPlayed() && hub->IsOnIce(*this);
    if (isOnIce != m_bOnIce) EnterIce(isOnIce);
    if (m_bOnIce) CutIce();
    if (!m_bSkates) return;
    // Only the fall through the limit counts: from 0.15 to 0.13 ends the push, while one begun at
    // 0.05 may go on.
    const bool hasSlowedDown = IsPushing() && speedBefore >= Pushing && m_fSpeed < Pushing;
    if (hasSlowedDown) SetStyle(Style::Standing, 0.35f);
    if (!IsPushing() && !m_bBrakes) SetStyle(m_fSpeed > Rolling ? Style::Rolling : Style::Standing);
    Glide();
}

void CSkater::Glide() {
    m_fTimeToWall += g_fFrameTime;
    m_xMotion.m_fTurnRate = 0.08f * (1 - 0.5f * m_fPush);
    // A full push of 1 lasts 15 seconds, or 0.75 with the brake on.
    m_fPush = std::max(m_fPush - g_fFrameTime / 15 * (m_bBrakes ? 20 : 1), 0.0f);
    const bool rolls = (m_eStyle == Style::Rolling || m_eStyle == Style::Braking) && m_fSpeed > Rolling;
    if (CIsPhoneUp())
        m_xSounds.Stop();
    else
        m_xSounds.Set(CSkateSounds::Rolls, rolls ? 64 : 0);
    // It falls by itself, but no kerb throws it up.
    constexpr float TopSpeed = 520;  // units in a second
    const qcBody* body = GetBody();
    if (!body) return;
    // The lacking velocity times the mass is the impulse that makes it up at once. At speed 0.5
    // she should do 260 units a second; if she does 200 that way, 60 are lacking.
    qmVector lacking = qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation) * (m_fSpeed * TopSpeed) - body->m_xVelocity;
    // Rising at 30 gives -30, which stops the rise; falling gives 0 and is left alone.
    lacking.y = std::min(-body->m_xVelocity.y, 0.0f);
    AddImpulse(lacking * body->m_pxGeometry->m_fMass);
}

void CSkater::HitWall() {
    m_fPush = 0;
    m_bInTrick = false;
    SetStyle(Style::Standing);
    // m_fTimeToWall counts up from the last collision movement, so while she rubs along a wall the
    // next one comes after 3 seconds at the earliest.
    if (m_fTimeToWall <= 3 || m_fSpeed <= 0.25f || m_bChanging) return;
    static constexpr Name Collisions[] = {"seg_skate_collision", "seg_skate_collision_b", "seg_skate_collision_c"};
    PlayAction(Collisions[qkRandom() % 3]);
    m_fTimeToWall = 0;
    CPlayRumble("Hit Wall");
}

// ---- On ice

// There she always has skates, leaves trails and can do tricks.
void CSkater::EnterIce(bool on) {
    m_xSounds.Choose(GetWorld(), on);
    // This also sets m_bOnIce, before AttachSkates reads it to choose between ice and roller
    // skates.
    ForceSkates(m_bOnIce, on);
    if (m_bInTrick) StopAction({}, 0.15f);
    if (!on) {
        m_xPhoneLock.Release();
        m_pxTrailTexture = nullptr;
        return UnlinkMovements(m_pxTricks);
    }
    m_xPhoneLock = CLock(CLocked::Phone);
    auto texture = MakeRef<CVTextureResource>(CVAnyPackage, Name("t_skatecut_fx"));
    m_pxTrailTexture = CVResourceManager::Get().Request(texture, &GetWorld(), true);
    LinkMovements(m_pxTricks, TrickMovements);
}

void CSkater::CutIce() {
    m_xSparks.Update(m_fSpeed);
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    constexpr float HalfWidth = 2, AboveIce = 1, LiftedFoot = 20;
    const qmQuat& rotation = m_pxWorldTransform->m_xRotation;
    for (size_t i = 0; i < m_axTrails.size(); ++i) {
        const qaNodeInstance* foot = m_pxMesh ? m_pxMesh->FindBone(CFeet[i]) : nullptr;
        if (!foot) continue;
        qmVector inFigure = qaGetNodeLocalPosition(*foot);
        qmVector blade = place + qmQuatRotateVector(rotation, inFigure);
        // inFigure keeps its own height, which tells below whether the foot is lifted; the trail
        // itself lies flat just above the ice.
        blade.y = place.y + AboveIce;
        m_axTrails[i].Add(blade, qmQuatRotateVector(rotation, {-HalfWidth, 0, 0}), inFigure.y <= LiftedFoot);
    }
}

void CSkater::RenderPass(CVPass pass, const CVPortalView* view) {
    CPlayerCharacter::RenderPass(pass, view);
    // The texture is held only between entering and leaving the ice, so it also tells whether to
    // draw trails.
    if (pass != CVPassTranslucent || !m_pxTrailTexture) return;
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha),
        depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0);
    qdSetProjectionMode(qdProjection::Perspective);
    // The points of the trails are in world coordinates already.
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, m_pxTrailTexture->Get());
    for (const CIceTrail& trail : m_axTrails) trail.Draw();
}
