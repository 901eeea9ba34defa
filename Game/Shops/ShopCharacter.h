// Who tries the clothes on: she breathes, looks at herself, turns around for L and R, and shows off what she has
// bought.
#pragma once

#include "Game/Characters/Character.h"
#include "Game/Characters/FacialExpression.h"
#include "Game/Characters/GirlRecords.h"
#include "Game/Characters/SegmentPlayer.h"

struct CECShopCharacter : CECCharacter {
    static constexpr ECInfo Info{112, "Shop Character", "CShopCharacter", 0x487723ee};
};

class CVController;

class CShopCharacter : public CCharacter, public CFaceOwner {
public:
    void Join() override;
    void Leave() override;
    void Update() override;

    void FaceLens();          // however the player has turned her
    void TryOn(size_t slot);  // looks at what she has there
    void ShowOff(size_t slot);
    void EndShow();  // what she tries on next is seen from the front
    bool IsShowingOff() const { return m_bShowsOff; }

private:
    Name FindLook(size_t slot) const;
    bool BeginMovements() override;
    void EndMovements() override;
    void PlayNextIdle();
    void TurnToLens();

    CVController* m_pxPad = nullptr;
    CSegmentPlayer m_xMoves{[this](Name) { PlayNextIdle(); }};
    int m_iIdleStep = 0;
    bool m_bTurns = false, m_bShowsOff = false;
    float m_fLensAngle = 0;  // still to turn, to the left above 0
};
