// Who tries the clothes on: she breathes, looks at herself, and turns around for L and R.
#pragma once

#include "Game/Characters/Character.h"
#include "Game/Characters/GirlRecords.h"
#include "Game/Characters/SegmentPlayer.h"

struct CECShopCharacter : CECCharacter {
    static constexpr ECInfo Info{112, "Shop Character", "CShopCharacter", 0x487723ee};
};

class CVController;

class CShopCharacter : public CCharacter {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

private:
    bool BeginMovements() override;
    void EndMovements() override;
    void PlayNextIdle();

    CVController* m_pxPad = nullptr;
    CSegmentPlayer m_xMoves;
    int m_iIdleStep = 0;
    bool m_bTurns = false;
};
