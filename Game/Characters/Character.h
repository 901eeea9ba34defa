// A girl made of parts: her body carries hair, clothes and shoes, which move as she does.
#pragma once

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/FigureLight.h"
#include "Game/Characters/GirlRecords.h"
#include "Game/Characters/ShownParts.h"

class CCharacterPart;

class CCharacter : public CSimulationObject {
public:
    CCharacter();
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void SetVisible(bool visible) override;
    void SetEnabled(bool enabled) override;
    void DrawShadow() override;

    // ---- Who she is

    CGirl GetCharacterIndex() const { return m_xOutfit.m_eGirl; }
    void SetCharacterIndex(CGirl girl);  // her skin shows through the clothes from now on

    // ---- What she wears. False while there is no table of parts, or no such slot.

    bool SetOutfit(const CCharacterOutfit& outfit);
    bool SetOutfitSlot(size_t slot, int part);
    bool PutOnNew(const CPart& part);  // for good; false: she has chosen something else there
    const CCharacterOutfit& GetOutfit() const { return m_xOutfit; }

    int GetOutfitPart(size_t slot) const;            // as it was chosen
    CCharacterPart* GetPartNode(size_t slot) const;  // as it is seen; null: none
    bool IsDressed() const { return m_xShown.IsComplete(); }

    // ---- Whether the player plays her

    virtual void GainControl();
    virtual void LoseControl();
    bool IsPlayed() const { return m_bPlayed; }
    float GetControlTime() const { return m_fControlTime; }  // seconds since she gained it

protected:
    bool m_bPlayed = false;

private:
    void LightByRamp();

    float m_fControlTime = 0;

    CCharacterOutfit m_xOutfit;
    CShownParts m_xShown{*this, CWearSlotCount, CNoPart};  // what is seen of it

    CFigureLight m_xLight;
};

// A world may have a figure for each girl, with a body of her own. Only that of the played girl stays, in what she
// wears now. Null: it has none.
CCharacter* CChoosePlayedGirl(CVMode_World& world, const ECInfo& figures);
