// What girls wear: their skin shows through it, and some of it shows what the player painted.
#pragma once

#include "Game/Characters/CharacterPartRecords.h"
#include "Game/Characters/WornPart.h"
#include "Game/Progress/Pictures.h"

class CCharacterPart : public CWornPart {
public:
    void RenderPass(CVPass pass, const CVPortalView* view) override;
    void OnBodyMade() override;

    CGirl m_eGirl = CGirl::None;  // whose skin shows through it

protected:
    // What it is drawn with in place of its own picture; null: that itself.
    virtual qdTexture* GetOtherPicture() const { return nullptr; }

    // Changes colours of its picture's palette.
    virtual void Paint(std::span<uint16_t> palette, qdTextureFormat format) const;

    Name GetBone() const override;
};

// Shows the face that the player painted.
class CHeadCharacterPart : public CCharacterPart {
public:
    const qdTexture* GetOwnFace() const;  // that came with it; null while it is still to come

    qdTexture* m_pxPainted = nullptr;  // while somebody paints it: in place of the one that is kept

protected:
    qdTexture* GetOtherPicture() const override;
};

// May show a print that the player made.
class CTorsoCharacterPart : public CCharacterPart {
public:
    CGirl GetDesigner() const;  // None: it shows no print
    void RenderPass(CVPass pass, const CVPortalView* view) override;

protected:
    void Paint(std::span<uint16_t> palette, qdTextureFormat format) const override;
};

// The one of a girl, when it is of that kind; 3: of any. Null: there is none.
const CPictures::Shirt* CFindShirt(CGirl designer, int kind = 3);
