// The pet in its shop: it sits, washes, and turns around for L and R.
#pragma once

#include "Game/Characters/Pets/PetNPC.h"

struct CECPetShopCharacter : CECPetNPC {
    static constexpr ECInfo Info{159, "Pet Shop Character", "CPetShopCharacter", 0x0e676d67};
};

class CPetShopCharacter : public CPetNPC {
public:
    void Join() override;
    void Leave() override;

    void ShowOff();             // once round, and then from before
    void SitStill(bool still);  // so that what it tries on is seen

protected:
    void UpdateBehaviour() override;
    void MeetGirl() override {}  // she is elsewhere

    // Each time it stands there anew.
    void WriteState(ByteWriter&) const override {}
    void ReadState(ByteReader&) override {}

private:
    void Turn(int side);

    CVController* m_pxPad = nullptr;
    int m_iIdleStep = 0;
    int m_iQuarters = 0;  // still to turn by itself
    bool m_bTurns = false;
    bool m_bFacesLens = false;  // after that
    bool m_bSitsStill = false;
};
