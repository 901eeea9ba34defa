// Wardrobes at home, for girls and for pets: a list of the lines of which there is something, then the shop that sells
// nothing.
#pragma once

#include "Game/Hub/Places/Place.h"
#include "Game/Hub/Places/PlaceAction.h"

// Settings that both kinds of wardrobe share. CWardrobe reads them through this base, so it
// needn't know which spawn it belongs to.
struct CWardrobeSettings : CECEntityClass {
    CWorldIconParams m_xIcon{.m_iKind = 1, .m_fHeight = 110};
    ECBitSet m_xOffered;
    Name m_iMode;
    ECText<512> m_sWorld;
    uint8_t m_bRoundRange = 0;
    ECNodeRef m_pxTriggerNode;
    float m_fRadius = 50;
    ECNodeRef m_pxTargetNode;
    Name m_iLoadingScreen = "Load Sector Generic";
    ECTextRef m_xPrompt{.m_iKey = 0xa50c6cdc_name};
    uint8_t m_bOpen = 1;
    ECBitSet m_xGroups{0};
    uint8_t m_bFaceOnReturn = 0;

    // A new setting has to be named here as well, since this is how the field list learns of it.
    void Fields(CVFieldList& list) override {
        LIST(m_xIcon, m_xOffered, m_iMode, m_sWorld, m_bRoundRange, m_pxTriggerNode, m_fRadius, m_pxTargetNode,
             m_iLoadingScreen, m_xPrompt, m_bOpen, m_xGroups, m_bFaceOnReturn);
    }
};
struct CECWardrobeSpawn : CWardrobeSettings {
    static constexpr ECInfo Info{51, "Wardrobe Spawn", "CWardrobe", 0xd5bc1aa2};

    // The members belong to the base, so their other defaults are set in the body.
    CECWardrobeSpawn() {
        m_xOffered = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
        m_iMode = "CGameMode_Shop";
        m_sWorld = "dressing_room";
    }
};
// Differs from the girls' spawn in its defaults and Info: five lines instead of twelve, and a mode
// and world of its own.
struct CECPetWardrobeSpawn : CWardrobeSettings {
    static constexpr ECInfo Info{163, "Pet Wardrobe Spawn", "CPetWardrobe", 0xd5bc1aa2};

    CECPetWardrobeSpawn() {
        m_xOffered = {0, 1, 2, 3, 4};
        m_iMode = "CGameMode_PetShop";
        m_sWorld = "pet_dressing_room";
    }
};

// The place itself, for both wearers. What depends on the wearer goes through IsForPet.
class CWardrobe : public CSwitchedPlace {
public:
    void Resolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;

private:
    virtual bool IsForPet() const { return false; }
    void OpenMenu();

    // Holds from a successful OpenMenu until Update finds neither a loading screen nor an open
    // pause menu.
    bool m_bMenuOpen = false;
};

class CPetWardrobe : public CWardrobe {
    bool IsForPet() const override { return true; }
};

struct ActivateWardrobeParms : CPlaceAction<CWardrobe> {
    static constexpr CVScriptInfo Info{"ActivateWardrobe", 0x597147b2};
};
