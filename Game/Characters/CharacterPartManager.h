// The table of all that girls can wear, and the rules by which an outfit becomes what is seen.
#pragma once

#include "Game/Characters/Outfit.h"
#include "Game/Characters/PartTable.h"

struct CECCharacterPartDTHeader;

// What each girl begins with, besides her own head, and what they all wear on the ice. The disc has these parts.
struct CFirstClothes {
    int m_iHair, m_iTorso, m_iLegs, m_iFeet;
};
inline constexpr CFirstClothes CGirlsFirstClothes[CGirlCount] = {
    {512, 222, 391, 404}, {529, 384, 393, 396}, {522, 389, 392, 399}, {527, 223, 394, 395}};
inline constexpr int CIceSkates = 1101;

class CCharacterPartManager : public CPartTable, public CVSingleton<CCharacterPartManager> {
public:
    CCharacterPartManager();

    void Link() override;
    void Prepare() override;
    bool BuyPart(int id) override;
    void ResetPartStates() override;

    // ---- Outfits

    CCharacterOutfit InitOutfit(CGirl girl) const;
    CCharacterOutfit GetOutfit(CGirl girl) const;  // hers, as the game's progress has it

    // What is seen of it: parts bring others with them, or give way to them.
    CWornParts ResolveOutfit(const CCharacterOutfit& outfit) const;

    // Slots whose clothes don't go with one of the lines, or with each other. A jacket may be of any kind, unless it is
    // to be looked at too.
    ECBitSet GetWearConflicts(const CCharacterOutfit& outfit, ECBitSet lines, bool withJacket = false) const;

    int GetLinkedPart(int id) const;  // that is worn with it; CNoPart: none
    bool CoversOthers(int id) const;
    CGirl GetDesignedTShirtSlot(int id) const;   // whose print it shows; None: it has no place for one
    int GetSkates() const { return m_iSkates; }  // that girls put on; CNoPart: there are none

protected:
    uint32_t GetSaveVersion() const override { return 4; }
    void WriteOwn(ByteWriter& record) const override;
    void ReadOwn(ByteReader& record) override;
    bool Suits(const CPart& part, int girl) const override;

private:
    const CECCharacterPartDTHeader* FindRecord(int id) const;
    void SelectSkates();
    void KeepSkates(int id);

    int m_iSkates = CNoPart;
    std::shared_ptr<Models> m_pxSkatesModel;
};
