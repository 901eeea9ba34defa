/*
 * Runs the pet through a round of idle segments and lets the player turn it with L and R. A turn
 * interrupts the round, which then begins again at its first step.
 */
#include "Game/Shops/PetShopCharacter.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

void CPetShopCharacter::Resolve() {
    CPetNPC::Resolve();
    if (GetBreed() == CNoPet) SetBreed(0);  // who has no pet sees the first one
    SetMode(CPetMode::Staying);
    constexpr CVControllerChannelDesc Channels[] = {{"Turn", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonR, qiButtonL}};
    m_pxPad = &GetWorld().AddController(0, Channels, Bindings);
}

void CPetShopCharacter::Unresolve() {
    // The pointer is cleared as the pad is removed, so a second call removes nothing and
    // UpdateBehaviour reads 0.
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CPetNPC::Unresolve();
}

void CPetShopCharacter::PlayNextIdle() {
    static constexpr Name Steps[] = {"seg_breathe1",          "seg_rest1",        "seg_rest1_idle",
                                     "seg_rest1_to_breathe1", "seg_cr_standidle", {}};
    constexpr int Sits = 2;
    PlaySegment(Steps[m_iIdleStep]);
    // The sitting step comes again three times out of four, the others play once a round.
    const bool sitsOn = m_iIdleStep == Sits && qkRandom() % 4 != 0;
    if (!sitsOn) m_iIdleStep = (m_iIdleStep + 1) % int(std::size(Steps));
}

void CPetShopCharacter::UpdateBehaviour() {
    if (!IsPlayingSegment()) {
        PlayNextIdle();
        m_bTurns = false;
    }
    const int side = m_pxPad ? m_pxPad->GetChannel(0).m_iValue : 0;
    // One turn at a time: the flag falls only when a segment has ended.
    if (m_bTurns || side == 0) return;
    m_bTurns = true;
    m_iIdleStep = 0;
    PlaySegment(side < 0 ? Name("seg_turnRight") : Name("seg_turnLeft"));
}
