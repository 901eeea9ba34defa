// What pets are made of and wear. A body shows the coat of its breed, whose pictures another part has.
#pragma once

#include "Game/Characters/Pets/PetRecords.h"
#include "Game/Characters/WornPart.h"
#include "Game/Progress/Ids.h"

class CPetPart : public CWornPart {
public:
    int m_iBreed = CNoPet;  // of who wears it

protected:
    Name GetBone() const override;
};

class CBodyPetPart : public CPetPart {
public:
    void RenderPass(CVPass pass, const CVPortalView* view) override;
};

class CSkinPetPart : public CPetPart {
public:
    void Activate() override;

    // For the first and the second picture of a body; null: there is none.
    using Coat = std::array<qdTexture*, 2>;
    Coat GetTextures(bool underShirt) const;
};
