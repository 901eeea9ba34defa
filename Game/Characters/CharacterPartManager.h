// The table of all that girls can wear, and the rules by which an outfit becomes what is seen.
#pragma once

#include "Game/Characters/Outfit.h"
#include "Game/Characters/PartTable.h"

struct CECCharacterPartDTHeader;

class CCharacterPartManager : public CPartTable, public CVSingleton<CCharacterPartManager> {
public:
    CCharacterPartManager();

    void Link() override;
    void Prepare() override;
    bool Buy(int id) override;

    // ---- Outfits

    COutfit GetDefaultOutfit(CGirl girl) const;
    COutfit GetOutfit(CGirl girl) const;  // hers, as the game's progress has it

    // What is seen of it: parts bring others with them, or give way to them.
    CWornParts Resolve(const COutfit& outfit) const;

    // Slots whose clothes don't go with one of the lines, or with each other. A jacket may be of any kind: nobody would
    // guess that it is what is wrong.
    ECBitSet FindConflicts(const COutfit& outfit, ECBitSet lines) const;

    // Hair of nobody's own colour has a picture with each girl.
    CPartLook GetLook(const CPart& part, CGirl girl) const;

    int GetLinkedPart(int id) const;             // that is worn with it; CNoPart: none
    bool LeavesHairFree(int hat) const;          // as a crown does
    CGirl GetShirtDesigner(int id) const;        // whose print it shows; None: it has no place for one
    int GetSkates() const { return m_iSkates; }  // that girls put on; CNoPart: there are none
    void SelectSkates(int id);

protected:
    uint32_t GetSaveVersion() const override { return 4; }
    void WriteOwn(ByteWriter& record) const override;
    void ReadOwn(ByteReader& record) override;
    void OnNewGame() override;
    bool Suits(const CPart& part, int girl) const override;

private:
    const CECCharacterPartDTHeader* FindRecord(int id) const;
    void ChooseSkates();

    int m_iSkates = CNoPart;  // the dearest that the player owns, until he chooses others
    std::shared_ptr<Models> m_pxSkatesModel;
};
