// The pet in its shop: it sits, washes, and turns around for L and R.
#pragma once

#include "Game/Characters/Pets/PetNPC.h"

struct CECPetShopCharacter : CECPetNPC {
    static constexpr ECInfo Info{159, "Pet Shop Character", "CPetShopCharacter", 0x0e676d67};
};

class CPetShopCharacter : public CPetNPC {
public:
    void Resolve() override;
    void Unresolve() override;

protected:
    void UpdateBehaviour() override;
    void UpdateAnimation(Name) override {}  // what it does follows from its steps
    void UpdateTalking() override {}        // she is elsewhere

    // Each time it stands there anew.
    void WriteState(ByteWriter&) const override {}
    void ReadState(ByteReader&) override {}

private:
    void PlayNextIdle();

    CVController* m_pxPad = nullptr;
    int m_iIdleStep = 0;
    bool m_bTurns = false;
};
