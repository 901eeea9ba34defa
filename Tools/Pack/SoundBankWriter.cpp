/*
 * Writes a sound bank as one block of bytes whose parts refer to each other by their distance from
 * its start. The header and a record of fixed size for each patch are reserved at the front; the
 * parts of the patches are appended behind them, innermost first, and the records are filled in as
 * their places become known. A patch is made either of slots with their modulators or of a
 * sequence of groups, layers and entries.
 */
#include "Tools/Pack/SoundBankWriter.h"

#include "Quessa/Kernel/ByteWriter.h"

constexpr uint32_t BankHeaderSize = 64, PatchSize = 52;

// Each function writes a part behind all that it names, and returns where it lies.
static uint32_t WriteModulator(ByteWriter& bank, const qsModulator& modulator) {
    // A modulator that does nothing takes no room. 0 can stand for it because that place lies in
    // the header, where no part can begin.
    if (!modulator.m_bOscillates && modulator.m_axCurve.empty()) return 0;
    uint32_t place = bank.Position();
    uint32_t flags = uint32_t(modulator.m_eShape);
    if (modulator.m_bReversed) flags |= 0x100;
    if (modulator.m_bNegated) flags |= 0x200;
    if (modulator.m_bRectified) flags |= 0x400;
    if (modulator.m_bOscillates) flags |= 0x800;
    if (!modulator.m_axCurve.empty()) flags |= 0x1000;
    bank.Write(modulator.m_fRate);
    bank.Write(modulator.m_fDepth);
    // The curve follows directly: the fields take 19 bytes and are padded to 20. The place is
    // written even without a curve, and flag 0x1000 tells whether there is one.
    bank.Write(place + 20);
    bank.Write(modulator.m_fDelay);
    bank.Write(uint16_t(flags));
    // One byte holds the number of points, so a curve may have at most 255.
    bank.Write(uint8_t(modulator.m_axCurve.size()));
    bank.Align(4);
    for (const qsModulator::Point& point : modulator.m_axCurve) bank.Write(point.x), bank.Write(point.y);
    return place;
}

static uint32_t WriteSlots(ByteWriter& bank, const std::vector<qsSampleSlot>& slots) {
    // The modulators of all slots are written before the first slot. The slots then lie together
    // without gaps, as the patch names only the first one and their number.
    std::vector<std::array<uint32_t, qsQuantityCount>> modulators;
    for (const qsSampleSlot& slot : slots) {
        auto& places = modulators.emplace_back();
        for (size_t i = 0; i < qsQuantityCount; ++i) places[i] = WriteModulator(bank, slot.m_axModulators[i]);
    }
    uint32_t place = bank.Position();
    for (size_t i = 0; i < slots.size(); ++i) {
        const qsSampleSlot& slot = slots[i];
        uint32_t flags = slot.m_bWholeSemitones;
        for (size_t k = 0; k < qsQuantityCount; ++k) {
            // Bit 0 is taken by the whole semitones, and each quantity has the next two bits: 2
            // and 4 for the first, 8 and 16 for the second.
            if (slot.m_abMaybeCurve[k]) flags |= 2u << 2 * k;
            if (slot.m_abMaybeWave[k]) flags |= 4u << 2 * k;
        }
        bank.Write(slot.m_iSampleName);
        for (uint32_t modulator : modulators[i]) bank.Write(modulator);
        bank.Write(int16_t(slot.m_iVolume));
        bank.Write(int16_t(slot.m_iTransposition));
        bank.Write(int16_t(slot.m_iPan));
        bank.Write(uint16_t(flags));
        // All ranges come first and then all directions, not in pairs.
        for (const qsVariation& variation : slot.m_axVariations) bank.Write(uint8_t(variation.m_iRange));
        for (const qsVariation& variation : slot.m_axVariations) bank.Write(uint8_t(variation.m_eDirection));
        bank.Write(int16_t(slot.m_iPitchScale));
        bank.Write(slot.m_fLength);
        bank.Write(uint32_t(slot.m_iRate));
    }
    return place;
}

static uint32_t WriteEntries(ByteWriter& bank, const std::vector<qsSequenceEntry>& entries) {
    uint32_t place = bank.Position();
    for (const qsSequenceEntry& entry : entries) {
        bank.Write(entry.m_fTime);
        bank.Write(int16_t(entry.m_iSilentChoices));
        bank.Write(int16_t(entry.m_aiNames.size()));
        // Makes the entries differ in length: one with three names takes 20 bytes, one with a
        // single name 12. The next entry can only be found by way of the count before the names.
        for (uint32_t name : entry.m_aiNames) bank.Write(name);
    }
    return place;
}

static uint32_t WriteLayers(ByteWriter& bank, const std::vector<qsSequenceLayer>& layers) {
    // Holds the place of each layer's entries, in the order of the layers. These must be written
    // first, so that the records of the layers stay next to each other.
    std::vector<uint32_t> entries;
    for (const qsSequenceLayer& layer : layers) entries.push_back(WriteEntries(bank, layer.m_axEntries));
    uint32_t place = bank.Position();
    for (size_t i = 0; i < layers.size(); ++i) {
        bank.Write(0u);
        bank.Write(uint32_t(layers[i].m_axEntries.size()));
        bank.Write(entries[i]);
        bank.Write(layers[i].m_fShortestDelay);
        bank.Write(layers[i].m_fLongestDelay);
    }
    return place;
}

static uint32_t WriteGroups(ByteWriter& bank, const std::vector<qsSequenceGroup>& groups) {
    // As with the layers, everything inside the groups is written first, and their records of 16
    // bytes follow in one piece.
    std::vector<uint32_t> layers;
    for (const qsSequenceGroup& group : groups) layers.push_back(WriteLayers(bank, group.m_axLayers));
    uint32_t place = bank.Position();
    for (size_t i = 0; i < groups.size(); ++i) {
        bank.Write(layers[i]);
        bank.Write(uint32_t(groups[i].m_axLayers.size()));
        bank.Write(groups[i].m_fStart);
        bank.Write(int16_t(groups[i].m_iVolume));
        bank.Write(uint16_t(0));
    }
    return place;
}

std::vector<uint8_t> WriteSoundBank(const std::vector<std::unique_ptr<qsSoundPatch>>& patches) {
    ByteWriter bank;
    bank.Fill(BankHeaderSize + patches.size() * PatchSize);
    bank.WriteAt(36, uint32_t(patches.size()));
    bank.WriteAt(48, BankHeaderSize);
    for (size_t i = 0; i < patches.size(); ++i) {
        const qsSoundPatch& patch = *patches[i];
        // Groups take precedence: if a patch has any, its slots are not written.
        bool sequence = !patch.m_axGroups.empty();
        uint32_t parts = sequence ? WriteGroups(bank, patch.m_axGroups) : WriteSlots(bank, patch.m_axSlots);
        // Records lie at fixed places, the third at 64 + 2 * 52 = 168, so they can be filled in
        // while the bank grows behind them.
        size_t place = BankHeaderSize + i * PatchSize;
        bank.WriteAt(place + 4, patch.m_iUserTag);
        bank.WriteAt(place + 12, patch.m_iNameHash);
        // Tells whether the place and the number that follow mean groups or slots.
        bank.WriteAt(place + 34, uint16_t(sequence));
        bank.WriteAt(place + 36, parts);
        bank.WriteAt(place + 40, uint32_t(sequence ? patch.m_axGroups.size() : patch.m_axSlots.size()));
        bank.WriteAt(place + 44, patch.m_bDry ? 0x100u : 0u);
        bank.WriteAt(place + 48, uint16_t(patch.m_eExclusivity));
        bank.WriteAt(place + 50, uint16_t(patch.m_iPriority));
    }
    // The length of the whole bank, so it must come after the last part.
    bank.WriteAt(32, bank.Position());
    return bank.Bytes();
}
