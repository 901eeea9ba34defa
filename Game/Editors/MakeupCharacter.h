// The played girl before the mirror: without her glasses, she holds still for what is painted, and shows it.
#pragma once

#include "Game/Characters/Character.h"
#include "Game/Characters/CharacterPart.h"

class CMakeupCharacter : public CCharacter {
public:
    void Update() override;

    static CMakeupCharacter* Choose(CVMode_World& world);  // of those that it has; null: none

    CHeadCharacterPart* GetHead() const { return dynamic_cast<CHeadCharacterPart*>(GetPartNode(CWearHead)); }
    void ShowFace(qdTexture* painted) const;  // null: the one that is kept
    void Breathe(Name movement) const;        // until the next one

private:
    bool m_bBegun = false;
};
