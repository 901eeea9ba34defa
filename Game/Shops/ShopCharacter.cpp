#include "Game/Shops/ShopCharacter.h"

#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Modes/Mode.h"
#include "Veltra/World/WorldMode.h"

void CShopCharacter::Join() {
    CCharacter::Join();
    constexpr CVControllerChannelDesc Channels[] = {{"Turn", qiAutoRepeat}};
    constexpr CVControllerBinding Bindings[] = {{0, qiButtonR, qiButtonL}};
    m_pxPad = &GetWorld().AddController(CPlayers::GetCurrent(), Channels, Bindings);
}

void CShopCharacter::Leave() {
    if (m_pxPad) GetWorld().RemoveController(*std::exchange(m_pxPad, nullptr));
    CCharacter::Leave();
}

void CShopCharacter::Update() {
    CCharacter::Update();
    auto* mover = dynamic_cast<CVChannelActorResource*>(m_pxMesh.Get());
    if (!mover || !m_pxPad) return;
    if (!mover->IsBusy()) {
        m_bTurns = false;
        PlayNextIdle();
    }
    int side = m_pxPad->GetChannel(0).m_iValue;
    if (m_bTurns || side == 0) return;
    m_bTurns = true;
    m_iIdleStep = 0;
    mover->PlayAnimation(side < 0 ? Name("seg_turnRight") : Name("seg_turnLeft"), {.m_fBlend = 0.12f});
}

void CShopCharacter::PlayNextIdle() {
    static constexpr Name Steps[] = {"seg_breathe1", "seg_breathe1_to_rest1", "seg_rest1", {},
                                     "seg_rest1",    "seg_rest1_to_breathe1"};
    static constexpr Name Looks[] = {"seg_clothescustom1", "seg_clothescustom2", "seg_clothescustom3",
                                     "seg_clothescustom4"};
    Name next = Steps[m_iIdleStep] ? Steps[m_iIdleStep] : Looks[qkRandom() >> 7 & 3];
    static_cast<CVChannelActorResource&>(*m_pxMesh).PlayAnimation(next, {.m_fBlend = 0.12f});
    m_iIdleStep = (m_iIdleStep + 1) % int(std::size(Steps));
}
