// What the fashion show lends to the third girl.
#pragma once

#include <vector>

#include "Game/Characters/Outfit.h"
#include "Game/Save/StateStore.h"

int CGetSeasonsLine();               // of clothes
bool CIsDressedForShow(CGirl girl);  // from top to toe

class CCostumes {
public:
    void LendTo(CGirl girl);
    void TakeBack();  // she has her own clothes again

    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

private:
    std::vector<COutfit> m_axOwnClothes;  // of who wears a costume
};
