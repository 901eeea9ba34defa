// What a girl wears, as a thing of its own that moves as she does: a copy of the template that the part table knows.
#pragma once

#include "Game/Characters/CharacterParts.h"
#include "Game/Progress/Ids.h"

class CCharacterPart : public CSimulationObject {
public:
    void Activate() override;
    void Update() override;
    void Render(int pass, const CVPortalView* view) override;
    void CopyTo(CVWorldNode& target) const override;

    void AttachToCharacter(CVWorldNodeAdvanced& wearer);
    void SetGirl(CGirl girl);  // whose skin shows through it

protected:
    // What its picture is drawn with in place of that; null: that itself.
    virtual qdTexture* GetOtherPicture() const { return nullptr; }
    CGirl m_eGirl = CGirl::None;

private:
    void PaintSkin(const qdTexture& picture);

    bool m_bWorn = false;  // a template only lends its settings
    ECNodeRef m_xWearer;
    std::vector<uint16_t> m_aiPalette;  // of its picture, with her skin; none: not painted yet
};

// Shows the face that the player painted.
class CHeadCharacterPart : public CCharacterPart {
protected:
    qdTexture* GetOtherPicture() const override;
};

// May show a print that the player made.
class CTorsoCharacterPart : public CCharacterPart {
public:
    CGirl GetDesigner() const;  // None: it shows no print
    void Render(int pass, const CVPortalView* view) override;
};
