/*
 * Keeps the shop's girl moving. BeginMovements starts the first idle, and Update starts the next
 * one as soon as the actor is no longer busy. The pad's one channel can break into an idle with a
 * turn, and m_bTurns then holds off further turns until the next idle begins.
 */
#include "Game/Shops/ShopCharacter.h"

#include <utility>

#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/World/WorldMode.h"

constexpr float SoftBlend = 0.12f;  // seconds

void CShopCharacter::Resolve() {
    CCharacter::Resolve();
    constexpr CVControllerChannelDesc Channels[] = {{"Turn", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonR, qiButtonL}};
    m_pxPad = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
}

void CShopCharacter::Unresolve() {
    // The exchange clears m_pxPad, so that Update reads no channel of a removed controller.
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CCharacter::Unresolve();
}

bool CShopCharacter::BeginMovements() {
    m_xMoves.Begin(*m_pxMesh);
    PlayNextIdle();
    return true;
}

void CShopCharacter::EndMovements() {
    m_xMoves.End();
}

void CShopCharacter::Update() {
    CCharacter::Update();
    const auto* actor = dynamic_cast<const CVAnimatedActorResource*>(m_pxMesh.Get());
    if (m_xMoves.CanMove() && actor && !actor->IsBusy()) PlayNextIdle();
    int side = m_pxPad ? m_pxPad->GetChannel(0).m_iValue : 0;
    if (m_bTurns || side == 0) return;
    // After the turn the cycle starts over with breathing.
    m_iIdleStep = 0;
    m_bTurns = m_xMoves.Play(side < 0 ? Name("seg_turnRight") : Name("seg_turnLeft"), {.m_fBlend = SoftBlend});
}

void CShopCharacter::PlayNextIdle() {
    static constexpr Name Steps[] = {"seg_breathe1", "seg_breathe1_to_rest1", "seg_rest1", {},
                                     "seg_rest1",    "seg_rest1_to_breathe1"};
    static constexpr Name Looks[] = {"seg_clothescustom1", "seg_clothescustom2", "seg_clothescustom3",
                                     "seg_clothescustom4"};
    m_bTurns = false;
    // The empty entry, fourth of six, stands for a random look: two bits of the random number give
    // 0 to 3, one value for each of Looks.
    Name next = Steps[m_iIdleStep] ? Steps[m_iIdleStep] : Looks[qkRandom() >> 7 & 3];
    m_iIdleStep = (m_iIdleStep + 1) % int(std::size(Steps));
    m_xMoves.Play(next, {.m_fBlend = SoftBlend}, true);
}
