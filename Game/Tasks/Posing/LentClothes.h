// For a show a girl is dressed in clothes that aren't hers. Her own are kept until she gets them back, in the save,
// too.
#pragma once

#include <optional>

#include "Game/Characters/Outfit.h"
#include "Game/Save/StateStore.h"

class CLentClothes {
public:
    void Join(Name state);  // whose part of the save this is
    void Leave();

    void Lend(CGirl girl, bool isFirstSeason);
    void TakeHeadBack();  // with her hair
    void TakeBack();      // all of them

private:
    void Write(ByteWriter& block) const;
    void Restore(ByteReader* block);

    std::optional<CCharacterOutfit> m_xOwn;
    CStateStore::Kept m_pxKept;
};
