// Doors to other worlds, each with what its mode must know.
#pragma once

#include <optional>

#include "Game/Hub/Places/Place.h"

class CGameMode_World;

class CWorldSpawn : public CSwitchedPlace {
public:
    CWorldSpawn() { m_xPrompt.m_bOnlyOnFoot = true; }
    void Resolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;
    virtual void ConfigureMode(CGameMode_World& /*mode*/) const {}
    virtual Name GetHelp() const;
};

class CClothesShopSpawn : public CWorldSpawn {
protected:
    void ConfigureMode(CGameMode_World& mode) const override;
};
// The shop for pets' clothes. A player without a pet chooses one first.
class CPetClothesShopSpawn : public CClothesShopSpawn {
    void ConfigureMode(CGameMode_World& mode) const override;
    Name GetHelp() const override;
};
class CPetTreatShopSpawn : public CWorldSpawn {
    void ConfigureMode(CGameMode_World& mode) const override;
};
class CPairsSpawn : public CWorldSpawn {
    void ConfigureMode(CGameMode_World& mode) const override;
};
class CPetTreatMakerSpawn : public CWorldSpawn {
    void ConfigureMode(CGameMode_World& mode) const override;
};

// A place for a scene, with what scripts must know of it.
class CSpawnCutscene : public CVWorldNodeRefPoint {};

// Holds the doors and spawns of some groups open or closed, whatever scripts do. Nothing: scripts decide again.
// With groups 0, 1 and 3 goes the phone's way home.
void CHoldPlaces(ECBitSet groups, std::optional<bool> open);
