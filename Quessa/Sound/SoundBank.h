// Sound banks: the recipes of the game's sounds. Each sound patch of a bank becomes a resource of its own.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Quessa/Kernel/Resources.h"
#include "Quessa/Sound/Modulator.h"
#include "Quessa/Sound/Sample.h"

// How far a value may be off when a sound starts.
struct qsVariation {
    enum class Direction : uint8_t { Either, Up, Down };
    int m_iRange = 0;
    Direction m_eDirection = Direction::Either;
};

enum qsQuantity { qsVolume, qsPitch, qsPan, qsQuantityCount };

// One sample of a patch.
struct qsSampleSlot {
    uint32_t m_iSampleName = 0;
    std::weak_ptr<qsSampleRecord> m_pxSample;
    int m_iRate = 0;      // Hz
    float m_fLength = 0;  // milliseconds
    int m_iVolume = 255;
    int m_iTransposition = 0;  // tenths of a semitone, like the variation of the pitch
    int m_iPan = 0;
    std::array<qsVariation, qsQuantityCount> m_axVariations;
    bool m_bWholeSemitones = false;  // for the variation of the pitch
    std::array<qsModulator, qsQuantityCount> m_axModulators;
    std::array<bool, qsQuantityCount> m_abMaybeCurve{}, m_abMaybeWave{};  // moved so in half of the starts only
    int m_iPitchScale = 0;                                                // semitones for a modulation of 1
};

// Sequences: groups begin at their times. Each plays its layers one after another, and a layer its entries at theirs. A
// layer is over as soon as all that it has begun is: entries whose time has not come by then are left out.
struct qsSequenceEntry {
    float m_fTime = 0;         // milliseconds, like all below
    int m_iSilentChoices = 0;  // added to the patches when one is drawn
    std::vector<uint32_t> m_aiNames;
    std::vector<std::weak_ptr<struct qsSoundPatch>> m_apxPatches;
};
struct qsSequenceLayer {
    float m_fShortestDelay = 0, m_fLongestDelay = 0;
    std::vector<qsSequenceEntry> m_axEntries;
};
struct qsSequenceGroup {
    float m_fStart = 0;
    int m_iVolume = 255;
    std::vector<qsSequenceLayer> m_axLayers;
};

enum class qsExclusivity : uint16_t {
    None,
    SingleSound,  // not while the same one plays
    RestartSound,
    SingleGroup,  // the same for all patches of its user tag
    RestartGroup,
};

struct qsSoundPatch : qkResource, qkHeapObject<qkModule::qSound>, qkWatched<qsSoundPatch> {
    bool m_bDry = false;
    qsExclusivity m_eExclusivity = qsExclusivity::None;
    int m_iPriority = 0;
    std::vector<qsSampleSlot> m_axSlots;      // all at once, or
    std::vector<qsSequenceGroup> m_axGroups;  // a sequence
};

std::unique_ptr<qkResource> qsLoadSoundBank(ByteReader data, const qkResourceOrigin& origin);
