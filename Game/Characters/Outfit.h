// What a girl has chosen to wear.
#pragma once

#include <array>
#include <cstddef>

#include "Game/Progress/Ids.h"

// The numbers stand in tables and saves.
enum CWearSlot : size_t {
    CWearHat,
    CWearHair,
    CWearHead,
    CWearGlasses,
    CWearEarrings,
    CWearNecklace,
    CWearJacket,
    CWearTorso,
    CWearLeftBracelet,
    CWearRightBracelet,
    CWearLegs,
    CWearFeet,
    CWearSkates,  // are bought here, and worn on the feet
    CWearSlotCount
};

using CWornParts = std::array<int, CWearSlotCount>;  // CNoPart: nothing

constexpr CWornParts CNothingWorn = [] {
    CWornParts parts{};
    parts.fill(CNoPart);
    return parts;
}();

struct CCharacterOutfit {
    CGirl m_eGirl = CGirl::None;
    CWornParts m_aiParts = CNothingWorn;
    enum Skates { None, Roller, Ice } m_eSkates = None;

    bool operator==(const CCharacterOutfit&) const = default;
};
