/*
 * Doors that lead into a sub mode when the played girl is in range and answers the prompt. Update
 * hands the settings to CEnterSubMode together with a callback, which finds the door again and
 * calls its ConfigureMode. Shop doors write into the shop of the new mode, while the doors for
 * pairs and treat making leave their values in the hub mode. CHoldPlaces stands apart from this:
 * it overrides the state of doors by their group bits.
 */
#include "Game/Hub/Places/WorldSpawn.h"

#include <vector>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/SpawnRecords.h"
#include "Game/Hub/SubMode.h"
#include "Game/Progress/Progress.h"

void CWorldSpawn::Resolve() {
    CSwitchedPlace::Resolve();
    const auto* settings = GetEntityClass<CECWorldSpawn>();
    if (settings) KeepState(settings->m_bActive);
}

const CWorldIconParams* CWorldSpawn::GetIcon() const {
    const auto* settings = GetEntityClass<CECWorldSpawn>();
    return settings && IsOpen() ? &settings->m_xIcon : nullptr;
}

Name CWorldSpawn::GetHelp() const {
    // Needs the settings; Update has checked them before it asks.
    return GetEntityClass<CECWorldSpawn>()->m_xPrompt.m_iKey;
}

void CWorldSpawn::Update() {
    const auto* settings = GetEntityClass<CECWorldSpawn>();
    if (!IsOpen() || !settings) return;
    CSwitchedPlace::Update();
    // Out of range the prompt is updated as well, with false, so it learns that she has left.
    if (!CGetPlayedGirl() || !m_xPrompt.Update(IsInRange(*settings), GetHelp())) return;
    // The callback keeps a reference instead of this. If the door is gone when the mode is
    // configured, the mode just keeps its own values.
    ECNodeRef self = GetRef();
    auto configure = [self](CGameMode_World& mode) {
        if (const auto* spawn = self.As<CWorldSpawn>()) spawn->ConfigureMode(mode);
    };
    CEnterSubMode({.m_xMode = settings->m_iMode,
                   .m_sWorld = settings->m_sWorld,
                   .m_fnConfigure = configure,
                   .m_xReturnPlace = settings->m_pxTargetNode,
                   .m_bFaceOnReturn = bool(settings->m_bFaceOnReturn),
                   .m_xLoadingScreen = settings->m_iLoadingScreen});
}

// ---- What its mode must know

void CClothesShopSpawn::ConfigureMode(CGameMode_World& mode) const {
    const auto* settings = GetEntityClass<CClothesSpawnSettings>();
    auto* owner = dynamic_cast<CShopOwner*>(&mode);
    if (!settings || !owner) return;
    // Without the flag the shop keeps the lines that it already has; the same goes for the slots
    // below.
    if (settings->m_bSomeLines) owner->m_xShop.m_iClothingLines = settings->m_xClothingLines.m_iBits;
    if (settings->m_bSomeSlots) owner->m_xShop.m_iWearSlots = settings->m_xSlots.m_iBits;
    owner->m_xShop.m_fPriceFactor = settings->m_fPriceFactor;
}

void CPetClothesShopSpawn::ConfigureMode(CGameMode_World& mode) const {
    constexpr ECBitSet Animal{0, 1};  // its body and its coat are never for sale
    // This must come first: it may overwrite the slots, and the two that are removed below would
    // then be back.
    CClothesShopSpawn::ConfigureMode(mode);
    // Bits count from the top, so slots 0 and 1 are 0xC0000000: from 0xFFFFFFFF there remains
    // 0x3FFFFFFF.
    if (auto* owner = dynamic_cast<CShopOwner*>(&mode)) owner->m_xShop.m_iWearSlots &= ~Animal.m_iBits;
}

Name CPetClothesShopSpawn::GetHelp() const {
    // Get is called only after Find has shown that there is progress. Without any she counts as
    // having no pet.
    bool hasPet = CProgress::Find() && CProgress::Get().GetCurrentPet() != CNoPet;
    // Only the text of the prompt differs; the door enters the same mode either way.
    return hasPet ? CWorldSpawn::GetHelp() : Name("CONTEXTHELP_CHOOSEPET");
}

void CPetTreatShopSpawn::ConfigureMode(CGameMode_World& mode) const {
    // Slot 5, counted from the highest bit: 1 << (31 - 5).
    constexpr uint32_t TreatSlot = 0x04000000;
    // Unlike the clothes shop this replaces all shop settings, so lines and price factor get their
    // defaults.
    if (auto* owner = dynamic_cast<CShopOwner*>(&mode)) owner->m_xShop = {.m_iWearSlots = TreatSlot};
}

static CGameRewards GetRewards(const uint32_t (&rewards)[3]) {
    return {int(rewards[0]), int(rewards[1]), int(rewards[2])};
}

void CPairsSpawn::ConfigureMode(CGameMode_World&) const {
    const auto* settings = GetEntityClass<CECPairsSpawn>();
    if (!settings) return;
    // The mode that is passed in isn't touched. Each visit replaces the whole set in the hub, so
    // nothing is left over from another door.
    CGameMode_HubWorld::Find()->m_xPairs = {.m_iPlayers = int(settings->m_iPlayers),
                                            .m_iCardSet = int(settings->m_iCardSet),
                                            .m_iLogo = int(settings->m_iLogo),
                                            .m_iRecord = int(settings->m_iRecord),
                                            .m_aiRewards = GetRewards(settings->m_aiRewards)};
}

void CPetTreatMakerSpawn::ConfigureMode(CGameMode_World&) const {
    const auto* settings = GetEntityClass<CECPetTreatMakerSpawn>();
    if (!settings) return;
    CGameMode_HubWorld::Find()->m_xTreatMaker = {.m_iStyle = int(settings->m_iStyle),
                                                 .m_iLogo = int(settings->m_iLogo),
                                                 .m_iIngredients = int(settings->m_iIngredients),
                                                 .m_iRecord = int(settings->m_iRecord),
                                                 .m_aiRewards = GetRewards(settings->m_aiRewards)};
}

// ---- Groups

static std::vector<CSwitchedPlace*> ListPlaces(ECBitSet groups) {
    std::vector<CSwitchedPlace*> places;
    // The argument only carries the type, from which come both the class to search for and the
    // settings to read.
    auto list = [&]<class Settings>(const Settings&) {
        CHub::Get().GetWorld().GetNodesOfClass(Settings::Info).ForEach([&](CVWorldNode& node) {
            auto* place = dynamic_cast<CSwitchedPlace*>(&node);
            // One shared group is enough: a door in groups 1 and 4 is listed for group 4 alone. An
            // empty set lists nothing.
            if (place && node.GetEntityClass<Settings>()->m_xGroups.m_iBits & groups.m_iBits) places.push_back(place);
        });
    };
    list(CECSectorTeleport());
    list(CECWorldSpawn());
    return places;
}

void CHoldPlaces(ECBitSet groups, std::optional<bool> open) {
    // Reaches the places that the world has at the time of this call.
    for (CSwitchedPlace* place : ListPlaces(groups)) place->SetActiveOverride(open);
    constexpr ECBitSet LeadHome{0, 1, 3};
    // An empty optional isn't equal to false, so both "open" and "scripts decide" give the way
    // home back. Any one of the three groups is enough; without them the flag stays as it is.
    if (groups.m_iBits & LeadHome.m_iBits) CGameMode_HubWorld::Find()->m_bWayHomeShut = open == false;
}
