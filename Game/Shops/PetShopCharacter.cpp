#include "Game/Shops/PetShopCharacter.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/WorldMode.h"

void CPetShopCharacter::Join() {
    CPetNPC::Join();
    constexpr int ShopsCat = 9;
    if (GetOutfit().m_iBreed == CNoPet) SetBreed(ShopsCat);  // who has no pet sees this one
    SetMode(CPetMode::Following);
    constexpr CVControllerChannelDesc Channels[] = {{"Turn", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonR, qiButtonL}};
    m_pxPad = &GetWorld().AddController(0, Channels, Bindings);
}

void CPetShopCharacter::Leave() {
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CPetNPC::Leave();
}

constexpr Name Sitting = "seg_rest1";

void CPetShopCharacter::SitStill(bool still) {
    if (std::exchange(m_bSitsStill, still) != still && still && !m_bTurns) PlaySegment(Sitting);
}

void CPetShopCharacter::UpdateBehaviour() {
    // At the empty name the pet chooses for itself, as it does in the city.
    static constexpr Name Steps[] = {"seg_breathe1",     Sitting, "seg_rest1_idle", "seg_rest1_to_breathe1",
                                     "seg_cr_standidle", {}};
    constexpr int Sits = 1, Washing = 2;
    if (!IsPlayingSegment()) {
        m_bTurns = false;
        if (m_iQuarters > 0) {
            --m_iQuarters;
            return Turn(1);
        }
        if (m_bSitsStill) m_iIdleStep = Sits;
        const bool wearsShirt = GetOutfit().m_aiParts[CPetShirt] != CNoPetPart;
        if (m_iIdleStep == Washing && wearsShirt) ++m_iIdleStep;  // a lifted paw would go through it
        if (Steps[m_iIdleStep]) PlaySegment(Steps[m_iIdleStep]);
        bool washesOn = m_iIdleStep == Washing && qkRandom() % 4 != 0;
        if (!washesOn) m_iIdleStep = (m_iIdleStep + 1) % int(std::size(Steps));
    }
    if (m_bFacesLens && !m_bTurns) TurnTowards(qmQuatNegAxisZ(GetHome().m_xRotation));
    const int side = m_pxPad ? m_pxPad->GetChannel(0).m_iValue : 0;
    if (m_bTurns || side == 0) return;
    m_iQuarters = 0;
    m_bFacesLens = false;
    Turn(side);
}

void CPetShopCharacter::ShowOff() {
    m_iQuarters = 3;
    m_bFacesLens = true;
    Turn(1);
}

void CPetShopCharacter::Turn(int side) {
    m_bTurns = true;
    m_iIdleStep = 0;
    PlaySegment(side < 0 ? Name("seg_turnRight") : Name("seg_turnLeft"));
}
