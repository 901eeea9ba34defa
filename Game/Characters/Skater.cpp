#include "Game/Characters/Skater.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Hub.h"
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
constexpr float IceDeceleration = 0.2f, RollingDeceleration = 0.6f, BrakedDeceleration = 3.5f, TurningDeceleration = 2;
constexpr float RollingOut = 1.1f, RollingOutOnIce = 0.5f;  // once the stick is let go: it takes her two or four metres
constexpr Name StandingSegment = "seg_skate_still_breathe", TrickMovements = "m_character_g_icesk8_animations";

void CSkater::Link() {
    CPlayerCharacter::Link();
    m_xSounds.Choose(GetWorld(), false);
}

void CSkater::Leave() {
    WearSkates(COutfit::None);
    m_xSounds.Forget();
    CPlayerCharacter::Leave();
}

// ---- Her movements

void CSkater::OnMovementsLoaded() {
    m_pxSkating = AddGroup(m_pxNonAction, "skating");
    if (HasIceSkates()) LinkMovements(m_pxTricks, TrickMovements);
    if (!m_pxSkating) return;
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
    hear(m_apxStyles[size_t(Style::Standing)], [this](qaMotionLayer& layer) { OnStoodLong(layer); });
    hear(m_apxStyles[size_t(Style::Pushing)], [this](qaMotionLayer&) { OnPushEnded(); });
    SetAnimationDriven(!IsSkating());
    qaSetMotionLayerWeight(*m_pxSkating, IsSkating(), 0);
    qaSetMotionLayerWeight(*m_pxMovement, !IsSkating(), 0);
}

void CSkater::OnMovementsGone() {
    UnlinkMovements(m_pxTricks);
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

void CSkater::OnPushEnded() {
    if (m_eStyle == Style::Pushing && !std::exchange(m_bPushesAgain, false)) SetStyle(Style::Rolling);
}

// Now and then she does more than breathe: after two breaths at the latest, and never twice on end.
void CSkater::OnStoodLong(qaMotionLayer& standing) {
    bool breathed = m_iBreaths > 0;
    bool isIdle = !m_bChanging && ((breathed && qkRandom() % 2 == 0) || m_iBreaths >= 2);
    m_iBreaths = isIdle ? 0 : m_iBreaths + 1;
    const qaAnimSegment* segment = m_pxMover->FindAnimation(isIdle ? Name("seg_skate_still_idle1") : StandingSegment);
    if (segment) qaPlayLayerAnimation(standing, {.m_pxSegment = segment, .m_iLoops = -1});
}

// ---- Skates on and off

// What she has on her feet follows from where she is and who steers her. Only what she wears on a road is her own wish.
COutfit::Skates CSkater::ChooseSkates() const {
    const auto* parts = CCharacterPartManager::Find();
    const auto* hub = CHub::Find();
    if (!parts || !CanSkate()) return COutfit::None;
    if (hub && hub->IsOnIce(*this)) return COutfit::Ice;
    bool isAllowed = !m_bSneaks && (!hub || hub->AllowsSkates(*this));
    bool wantsThem = m_bForced || (m_bOwn && isAllowed);
    return wantsThem && parts->GetSkates() != CNoPart ? COutfit::Roller : COutfit::None;
}

void CSkater::UpdateSkates() {
    WearSkates(ChooseSkates());
}

void CSkater::WearSkates(COutfit::Skates skates) {
    if (skates != GetOutfit().m_eSkates) {
        COutfit outfit = GetOutfit();
        outfit.m_eSkates = skates;
        SetOutfit(outfit);
    }
    COutfit::Skates before = std::exchange(m_eSkates, skates);
    if (skates == before) return;
    if (skates == COutfit::Ice || before == COutfit::Ice) PrepareForIce(HasIceSkates());
    if (IsSkating() && before != COutfit::None) return;  // she rolls on
    m_xMotion = IsSkating() ? Motion{1, RollingDeceleration, 0.08f} : Motion();
    m_fPush = 0;
    SetStyle(Style::Standing);
    if (!IsSkating()) {
        m_xSounds.Stop();
        StopMotion();
    }
    if (!m_pxSkating) return;
    SetAnimationDriven(!IsSkating());
    constexpr float FadeTime = 0.25f;
    qaSetMotionLayerWeight(*m_pxSkating, IsSkating(), FadeTime);
    qaSetMotionLayerWeight(*m_pxMovement, !IsSkating(), FadeTime);
}

void CSkater::AttachSkates(bool on) {
    m_bOwn = on;
    if (on) WearSkates(COutfit::None);  // she may have others by now
    UpdateSkates();
}

void CSkater::ForceSkates(bool on) {
    m_bForced = on;
    UpdateSkates();
}

void CSkater::TakeSkatesOff() {
    m_bForced = false;
    AttachSkates(false);
}

void CSkater::ChangeSkates() {
    if (m_bChanging) AttachSkates(m_bWanted);
}

void CSkater::StartChangingSkates() {
    if (HasIceSkates() || m_bForced) return;
    auto findRefusal = [this]() -> Name {
        const auto* hub = CHub::Find();
        const auto* parts = CCharacterPartManager::Find();
        if (IsSkating()) return {};
        if (!parts || parts->GetState(parts->GetSkates()) != CItemState::Bought) return "NOTBOUGHT_ROLLERSKATES";
        if (hub && !hub->AllowsSkates(*this)) return "MESSAGE_NOSKATESALLOWED";
        return m_bSneaks ? Name("NOSTEALTH_ROLLERSKATES") : Name();
    };
    if (Name refusal = findRefusal()) {
        StopMotion();
        if (auto* menu = CGameMode_PauseMenu::Find()) menu->ShowMessage(refusal);
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        return;
    }
    m_bChanging = true;
    m_bWanted = !IsSkating();
    CPlaySoundEffect(&GetWorld(), "s_ge_change_skates.wav");
    auto end = [this](bool) {
        ChangeSkates();  // its movement may not have told
        m_bChanging = false;
    };
    PlayAction(m_bWanted ? "seg_skate_skates_on" : "seg_skate_skates_off",
               {.m_fBlend = 0.1f, .m_fnEnded = end, .m_fSpeed = 1.4f});
}

void CSkater::ResetMovement() {
    m_fPush = 0;
    SetStyle(Style::Standing);
    CPlayerCharacter::ResetMovement();
}

void CSkater::LoseControl() {
    CPlayerCharacter::LoseControl();
    TakeSkatesOff();
}

constexpr uint32_t Covered = CVServiceUpdate | CVServiceRender;

// The mode above may need the memory of her skates.
void CSkater::OnServicesLost(uint32_t services) {
    m_xSounds.Stop();
    if ((services & Covered) != Covered) return;
    m_bPutAside = true;
    UpdateSkates();
}

void CSkater::OnServicesGained(uint32_t services) {
    if (!(services & Covered)) return;
    m_bPutAside = false;
    UpdateSkates();
}

// ---- On her way

void CSkater::Skate(const Input& input) {
    m_bLetGo = input.m_fStick == 0;
    m_fAhead = input.m_fAhead;
    if (HasIceSkates() && (input.m_bTrick || input.m_bOtherTrick)) {
        PlayTrick(input.m_bTrick ? "seg_iceskate_fwd_1leg" : "seg_iceskate_bkwd");
    }
    // A short press is enough to stop, unless the player then goes on.
    m_bBrakes = input.m_bBrake || (m_bBrakes && !m_bInTrick && !input.m_bPush && input.m_fStick < 0.2f);
    if (m_bBrakes) {
        SetStyle(Style::Braking);
        m_fTargetSpeed = 0;
        return;
    }
    constexpr float Eager = 0.5f;  // who holds the stick fully pushes off by herself: skates are quicker than feet
    if (input.m_bPush) m_fPush = std::min(m_fPush + 0.5f, 1.0f);
    if (!HasIceSkates() && !TurnsBack() && input.m_fStick > 0.9f) m_fPush = std::max(m_fPush, Eager);
    bool pushes = input.m_bPush || (m_fSpeed > Pushing && input.m_fStick > 0.2f);
    if (pushes && m_eStyle == Style::Pushing) m_bPushesAgain = true;
    if (pushes) SetStyle(Style::Pushing);
    float stick = input.m_fStick > 0.2f ? input.m_fStick : 0;
    m_fTargetSpeed = TurnsBack() ? 0 : std::min((stick + m_fPush) / 2, 1.0f);
}

void CSkater::PlayTrick(Name segment) {
    constexpr float LeastSpeed = 0.9f;
    if (m_bInTrick || m_fSpeed <= LeastSpeed) return;
    m_bInTrick = PlayAction(segment, {.m_fBlend = 0.1f, .m_fnEnded = [this](bool) { m_bInTrick = false; }});
}

void CSkater::Update() {
    float speedBefore = m_fSpeed;
    CPlayerCharacter::Update();
    UpdateSkates();
    if (!IsSkating()) return;
    bool hasSlowedDown = m_eStyle == Style::Pushing && speedBefore >= Pushing && m_fSpeed < Pushing;
    if (hasSlowedDown) SetStyle(Style::Standing, 0.35f);
    if (m_eStyle != Style::Pushing && !m_bBrakes) SetStyle(m_fSpeed > Rolling ? Style::Rolling : Style::Standing);
    Glide();
    if (HasIceSkates()) CutIce();
}

// A kerb or the top of a bridge would throw her up at her speed.
bool CSkater::IsInAir() {
    constexpr float Above = 20, Below = 4;
    auto* world = CGetGameWorld(*this);
    const qmVector start = m_pxWorldTransform->m_xPosition + qmVector{0, Above, 0};
    return world && CRayCast(*world, start, {0, -Above - Below, 0}, {.m_pxIgnored = this}).empty();
}

float CSkater::GetDeceleration() const {
    if (m_bBrakes) return BrakedDeceleration;
    if (TurnsBack()) return TurningDeceleration;
    if (m_bLetGo && !m_bInTrick) return HasIceSkates() ? RollingOutOnIce : RollingOut;
    return HasIceSkates() ? IceDeceleration : RollingDeceleration;
}

void CSkater::Glide() {
    constexpr float Aside = 0.7f, SharpTurn = 0.16f;  // as on foot: else she would need a wide bend
    m_fTimeToWall += g_fFrameTime;
    m_xMotion.m_fTurnRate = m_fAhead < Aside ? SharpTurn : 0.08f * (1 - 0.5f * m_fPush);
    constexpr float Underway = 0.5f;  // until then she is as quick as on foot
    m_xMotion.m_fAcceleration = m_fSpeed < Underway ? 2.5f : 1;
    m_xMotion.m_fDeceleration = GetDeceleration();
    m_fPush = std::max(m_fPush - g_fFrameTime / 15 * (m_bBrakes || TurnsBack() ? 20 : m_bLetGo ? 12 : 1), 0.0f);
    constexpr float TopSpeed = 460;  // units in a second
    const qmVector velocity = qmQuatNegAxisZ(m_pxLocalTransform->m_xRotation) * (m_fSpeed * TopSpeed);
    if (const qcBody* body = GetBody()) {
        qmVector lacking = velocity - body->m_xVelocity;
        lacking.y = IsInAir() ? std::min(-body->m_xVelocity.y, 0.0f) : 0;  // it falls by itself
        AddImpulse(lacking * body->m_pxGeometry->m_fMass);
    } else {
        SetVelocity(velocity * (1 / 60.0f));
    }
    bool rolls = m_eStyle == Style::Rolling || m_eStyle == Style::Braking;
    m_xSounds.Set(CSkateSounds::Rolls, rolls && m_fSpeed > Rolling ? 64 : 0);
    m_xSounds.Set(CSkateSounds::Brakes, m_bBrakes && m_fSpeed > 0.2f ? 255 : 0);
    if (m_bBrakes && m_fSpeed == 0) m_bBrakes = false, m_fPush = 0;
}

void CSkater::HitWall() {
    m_fPush = 0;
    SetStyle(Style::Standing);
    if (m_fTimeToWall <= 3 || m_fSpeed <= 0.25f || m_bChanging) return;
    static constexpr Name Collisions[] = {"seg_skate_collision", "seg_skate_collision_b", "seg_skate_collision_c"};
    PlayAction(Collisions[qkRandom() % 3]);
    m_fTimeToWall = 0;
    CPlayRumble("Hit Wall");
}

// ---- On ice

// On it she leaves trails and can do tricks.
void CSkater::PrepareForIce(bool on) {
    m_xSounds.Choose(GetWorld(), on);
    m_axTrails = {};
    m_xSparks.End();
    if (!on) {
        m_xPhoneLock.Release();
        m_pxTrailTexture = nullptr;
        return UnlinkMovements(m_pxTricks);
    }
    m_xPhoneLock = CLock(CLocked::Phone);
    auto texture = MakeRef<CVTextureResource>(CVAnyPackage, Name("t_skatecut_fx"));
    m_pxTrailTexture = CVResourceManager::Get().Request(texture, &GetWorld(), true);
    LinkMovements(m_pxTricks, TrickMovements);
    m_xSparks.Begin(*this);
}

void CSkater::CutIce() {
    const qmVector& place = m_pxWorldTransform->m_xPosition;
    constexpr float Held = 0.5f;  // units in a frame, by the boards
    const bool isMoving = qmDistance(place, std::exchange(m_xPlaceOnIce, place)) > Held;
    m_xSparks.Update(!isMoving ? 0 : m_bInTrick ? 1 : m_fSpeed);
    constexpr float HalfWidth = 2, AboveIce = 1, LiftedFoot = 20;
    const qmQuat& rotation = m_pxWorldTransform->m_xRotation;
    for (size_t i = 0; i < m_axTrails.size(); ++i) {
        const qaNodeInstance* foot = m_pxMesh ? m_pxMesh->FindBone(CFeet[i]) : nullptr;
        if (!foot) continue;
        qmVector inFigure = foot->m_xMatrix.Row(3);
        qmVector blade = place + qmQuatRotateVector(rotation, inFigure);
        blade.y = place.y + AboveIce;
        m_axTrails[i].Add(blade, qmQuatRotateVector(rotation, {-HalfWidth, 0, 0}), inFigure.y <= LiftedFoot);
    }
}

void CSkater::Render(int pass, const CVPortalView* view) {
    CPlayerCharacter::Render(pass, view);
    if (pass != 2 || !m_pxTrailTexture) return;
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, qdBlendAlpha),
        depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0);
    qdSetProjectionMode(qdProjection::Perspective);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, m_pxTrailTexture->Get());
    for (const CIceTrail& trail : m_axTrails) trail.Draw();
}
