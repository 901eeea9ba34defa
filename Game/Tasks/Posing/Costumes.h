// What the fashion show lends to girls who don't wear clothes of the season, and to the one who takes the photos.
#pragma once

#include <utility>
#include <vector>

#include "Game/Characters/Outfit.h"
#include "Game/Save/StateStore.h"

int CGetSeasonsLine();               // of clothes
bool CIsDressedForShow(CGirl girl);  // from top to toe

class CCostumes {
public:
    void LendTo(const std::vector<CGirl>& girls);  // who aren't dressed for the show
    void LendWithWig(CGirl girl);
    void TakeBack();  // all have their own clothes again

    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

private:
    using Costume = std::vector<std::pair<size_t, int>>;  // slots, and the parts that are worn there
    void Lend(CGirl girl, const Costume& costume);

    std::vector<COutfit> m_axOwnClothes;  // of who wears a costume
};
