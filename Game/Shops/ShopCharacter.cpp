#include "Game/Shops/ShopCharacter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/World/WorldMode.h"

constexpr float SoftBlend = 0.12f;  // seconds

void CShopCharacter::Join() {
    CCharacter::Join();
    constexpr CVControllerChannelDesc Channels[] = {{"Turn", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonR, qiButtonL}};
    m_pxPad = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
}

void CShopCharacter::Leave() {
    CSilence(*this);
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CCharacter::Leave();
}

bool CShopCharacter::BeginMovements() {
    m_xMoves.Begin(*m_pxMesh);
    if (auto* actor = dynamic_cast<CVNodeActorResource*>(m_pxMesh.Get())) m_xFace.emplace(*actor);
    PlayNextIdle();
    return true;
}

void CShopCharacter::EndMovements() {
    m_xFace.reset();
    m_xMoves.End();
}

void CShopCharacter::Update() {
    CCharacter::Update();
    if (m_xFace) m_xFace->Update(g_fFrameTime);
    TurnToLens();
    m_bShowsOff = m_bShowsOff && (!m_xMoves.IsOwn() || CIsSpeaking());  // the keeper has a word about it, too
    int side = m_pxPad ? m_pxPad->GetChannel(0).m_iValue : 0;
    if (m_bTurns || side == 0) return;
    m_iIdleStep = 0;
    m_bTurns = m_xMoves.Play(side < 0 ? Name("seg_turnRight") : Name("seg_turnLeft"), {.m_fBlend = SoftBlend});
}

// To where she looked at first, beside what her movement turns her.
void CShopCharacter::TurnToLens() {
    constexpr float Rate = 3;  // radians a second
    const float turn = std::clamp(m_fLensAngle, -Rate * g_fFrameTime, Rate * g_fFrameTime);
    m_fLensAngle -= turn;
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    rotation = qmQuatMultiply(rotation, qmQuatRotationY(turn));
}

void CShopCharacter::FaceLens() {
    const qmVector ahead = qmQuatNegAxisZ(m_pxLocalTransform->m_xRotation),
                   lens = qmQuatNegAxisZ(GetHome().m_xRotation);
    m_fLensAngle = std::atan2(lens.z * ahead.x - lens.x * ahead.z, qmDot(lens, ahead));
}

constexpr Name LooksAtClothes = "seg_tries_clothes", LooksAhead = "seg_rest1_idle", KeepsStill = "seg_rest1";

Name CShopCharacter::FindLook(size_t slot) const {
    constexpr Name Glasses = "seg_tries_hat", Shoes = "seg_tries_shoes", Left = "seg_tries_left_wrist",
                   Right = "seg_tries_right_wrist";
    // Hands would go through a hat's brim.
    static constexpr Name Looks[CWearSlotCount] = {LooksAhead,     LooksAhead,     LooksAhead,     Glasses, LooksAhead,
                                                   LooksAtClothes, LooksAtClothes, LooksAtClothes, Left,    Right,
                                                   LooksAtClothes, Shoes,          Shoes};
    const bool raisesArms = Looks[slot] == LooksAhead || Looks[slot] == Glasses;  // no coat is made for that
    return raisesArms && GetOutfit().m_aiParts[CWearJacket] != CNoPart ? KeepsStill : Looks[slot];
}

void CShopCharacter::TryOn(size_t slot) {
    m_bShowsOff = false;
    m_iIdleStep = 0;
    m_xMoves.Play(FindLook(slot), {.m_fBlend = SoftBlend});
}

// Clothes and hair once round, so that all of it is seen.
void CShopCharacter::ShowOff(size_t slot) {
    const Name look = FindLook(slot);
    const bool turns = look == LooksAtClothes || look == LooksAhead || look == KeepsStill;
    FaceLens();
    m_iIdleStep = 0;
    m_bShowsOff = m_xMoves.Play(turns ? Name("seg_clothescustom3") : look, {.m_fBlend = SoftBlend});
}

void CShopCharacter::EndShow() {
    if (!std::exchange(m_bShowsOff, false)) return;
    m_iIdleStep = 0;
    PlayNextIdle();
}

void CShopCharacter::PlayNextIdle() {
    static constexpr Name Steps[] = {"seg_breathe1", "seg_breathe1_to_rest1", "seg_rest1", {},
                                     "seg_rest1",    "seg_rest1_to_breathe1"};
    static constexpr Name Looks[] = {"seg_clothescustom1", "seg_clothescustom2", "seg_clothescustom3",
                                     "seg_clothescustom4"};
    m_bTurns = false;
    Name next = Steps[m_iIdleStep] ? Steps[m_iIdleStep] : Looks[qkRandom() >> 7 & 3];
    m_iIdleStep = (m_iIdleStep + 1) % int(std::size(Steps));
    m_xMoves.Play(next, {.m_fBlend = SoftBlend}, true);
}
