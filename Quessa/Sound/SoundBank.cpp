/*
 * Turns the bytes of a sound bank into sound patches. All patches are read first, with their slots
 * or groups; then the names in sequences are linked to patches, and only then is each patch handed
 * to the resource system. Samples are looked up while a slot is read, so one that is not there by
 * then stays missing from it. A single Bank goes through the readers and adds up the parts they
 * take, since offsets may lead to the same bytes repeatedly.
 */
#include "Quessa/Sound/SoundBank.h"

#include <algorithm>

// Bytes of each record in the file. An entry has its names behind these 8 bytes, 4 bytes for each
// name.
constexpr size_t PatchSize = 52, SlotSize = 40, GroupSize = 16, LayerSize = 20, EntrySize = 8;

namespace {
// Its parts may be used more than once, but not without end.
class Bank : public ByteReader {
public:
    explicit Bank(const ByteReader& file) : ByteReader(file) {}
    // The sum runs over the whole bank: 1000 groups that share one list of 1000 layers would make
    // a million parts out of few bytes, and fail here. Call it before the loop that reads the
    // parts.
    void Count(size_t parts) {
        constexpr size_t MostParts = 1 << 18;
        Check((m_iParts += parts) <= MostParts, "the same parts too often");
    }

private:
    size_t m_iParts = 0;
};
}  // namespace

// All offsets count from the start of the bank; 0 is none.
static qsModulator ReadModulator(Bank& bank, uint32_t offset) {
    qsModulator modulator;
    if (!offset) return modulator;
    ByteReader data = bank.At(offset);
    modulator.m_fRate = data.Read<float>();
    modulator.m_fDepth = data.Read<float>();
    uint32_t curve = data.Read<uint32_t>();
    modulator.m_fDelay = data.Read<float>();
    auto flags = data.Read<uint16_t>();
    auto points = data.Read<uint8_t>();
    // The whole low byte has to be a known shape; the two bits taken for the shape below would
    // turn a 5 into a 1.
    modulator.m_bOscillates = flags & 0x800 && (flags & 0xff) <= uint8_t(qsModulator::Shape::Triangle);
    modulator.m_eShape = qsModulator::Shape(flags & 3);
    modulator.m_bReversed = flags & 0x100;
    modulator.m_bNegated = flags & 0x200;
    modulator.m_bRectified = flags & 0x400;
    // Without this bit neither the curve's offset nor its number of points counts.
    if (!(flags & 0x1000)) return modulator;
    bank.Count(points);
    for (data = bank.At(curve); points > 0; --points) {
        float x = data.Read<float>();
        modulator.m_axCurve.push_back({x, data.Read<float>()});
    }
    return modulator;
}

static qsSampleSlot ReadSlot(Bank& bank, ByteReader data, const qkPackage* package) {
    qsSampleSlot slot;
    slot.m_iSampleName = data.Read<uint32_t>();
    auto* sample = qkFindResource<qsSampleRecord>(qkResourceKind::Sample, Name::FromHash(slot.m_iSampleName), package);
    // A sample that is not found leaves the pointer empty, and Start passes the slot over.
    if (sample) slot.m_pxSample = sample->Watch();
    for (qsModulator& modulator : slot.m_axModulators) modulator = ReadModulator(bank, data.Read<uint32_t>());
    slot.m_iVolume = data.Read<int16_t>();
    slot.m_iTransposition = data.Read<int16_t>();
    slot.m_iPan = data.Read<int16_t>();
    auto flags = data.Read<uint16_t>();
    slot.m_bWholeSemitones = flags & 1;
    for (int i = 0; i < qsQuantityCount; ++i) {
        // The shift comes before the and: volume has the bits 2 and 4, pitch 8 and 16, pan 32 and
        // 64.
        slot.m_abMaybeCurve[size_t(i)] = flags & 2 << 2 * i;
        slot.m_abMaybeWave[size_t(i)] = flags & 4 << 2 * i;
    }
    for (qsVariation& variation : slot.m_axVariations) variation.m_iRange = data.Read<uint8_t>();
    for (qsVariation& variation : slot.m_axVariations) {
        variation.m_eDirection = data.Read<qsVariation::Direction>();
    }
    slot.m_iPitchScale = data.Read<int16_t>();
    slot.m_fLength = data.Read<float>();
    slot.m_iRate = data.Read<int32_t>();
    // Update divides by the rate to move along the sample, so it must not be 0 where there is a
    // sample.
    ByteReader::Check(!sample || slot.m_iRate > 0, "no rate");
    return slot;
}

// Takes the reader by reference, because entries differ in length and the next one starts where
// this one ends: with 3 names it is 8 + 12 = 20 bytes long. Negative numbers count as 0.
static qsSequenceEntry ReadEntry(Bank& bank, ByteReader& data) {
    qsSequenceEntry entry;
    entry.m_fTime = data.Read<float>();
    entry.m_iSilentChoices = std::max<int>(data.Read<int16_t>(), 0);
    auto names = std::max<int16_t>(data.Read<int16_t>(), 0);
    bank.Count(size_t(names));
    for (int left = names; left > 0; --left) entry.m_aiNames.push_back(data.Read<uint32_t>());
    return entry;
}

static qsSequenceGroup ReadGroup(Bank& bank, ByteReader data) {
    qsSequenceGroup group;
    ByteReader layers = bank.At(data.Read<uint32_t>());
    auto layerCount = data.Read<uint32_t>();
    bank.CheckCount(layerCount, LayerSize);
    bank.Count(layerCount);
    group.m_fStart = data.Read<float>();
    group.m_iVolume = data.Read<int16_t>();
    for (; layerCount > 0; --layerCount) {
        qsSequenceLayer& layer = group.m_axLayers.emplace_back();
        layers.Skip(4);
        uint32_t entryCount = layers.ReadCount(EntrySize);
        ByteReader entries = bank.At(layers.Read<uint32_t>());
        layer.m_fShortestDelay = layers.Read<float>();
        layer.m_fLongestDelay = layers.Read<float>();
        bank.Count(entryCount);
        for (; entryCount > 0; --entryCount) layer.m_axEntries.push_back(ReadEntry(bank, entries));
    }
    return group;
}

// 4: user tag. 12: name. 34: whether it is a sequence. 36: its slots or groups. 40: their number. 44: flags.
// 48: exclusivity. 50: priority.
static std::unique_ptr<qsSoundPatch> ReadPatch(Bank& bank, ByteReader data, const qkPackage* package) {
    auto patch = std::make_unique<qsSoundPatch>();
    data.Skip(4);
    patch->m_iUserTag = data.Read<uint16_t>();
    data.Skip(6);
    patch->m_iNameHash = data.Read<uint32_t>();
    data.Skip(18);
    bool sequence = data.Read<uint16_t>() != 0;
    ByteReader parts = bank.At(data.Read<uint32_t>());
    auto count = data.Read<uint32_t>();
    bank.CheckCount(count, sequence ? GroupSize : SlotSize);
    bank.Count(count);
    patch->m_bDry = data.Read<uint32_t>() & 0x100;
    patch->m_eExclusivity = data.Read<qsExclusivity>();
    // A value beyond the last rule would act as SingleGroup in qsPatchCheckExclusive.
    ByteReader::Check(patch->m_eExclusivity <= qsExclusivity::RestartGroup, "unknown rule");
    patch->m_iPriority = data.Read<uint16_t>();
    // Each record gets a reader of its own, so what is left unread does not shift the next one:
    // ReadGroup reads 14 of its 16 bytes.
    for (; count > 0; --count) {
        if (sequence) {
            patch->m_axGroups.push_back(ReadGroup(bank, ByteReader(parts.ReadBytes(GroupSize))));
        } else {
            patch->m_axSlots.push_back(ReadSlot(bank, ByteReader(parts.ReadBytes(SlotSize)), package));
        }
    }
    return patch;
}

// Looks in the bank itself first, then among the resources. A name without a patch adds an empty
// pointer, so it keeps its share of the draw, as silence.
static void Link(qsSequenceEntry& entry, std::span<const std::unique_ptr<qsSoundPatch>> bank,
                 const qkPackage* package) {
    for (uint32_t name : entry.m_aiNames) {
        auto own = std::ranges::find(bank, name, [](const auto& patch) { return patch->m_iNameHash; });
        auto* found = own != bank.end()
                          ? own->get()
                          : qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, Name::FromHash(name), package);
        entry.m_apxPatches.push_back(found ? found->Watch() : std::weak_ptr<qsSoundPatch>());
    }
}

// 36: number of patches. 48: where they are.
std::unique_ptr<qkResource> qsLoadSoundBank(ByteReader file, const qkResourceOrigin& origin) {
    Bank bank(file);
    std::vector<std::unique_ptr<qsSoundPatch>> patches;
    uint32_t count = bank.At(36).ReadCount(PatchSize);
    ByteReader records = bank.At(bank.At(48).Read<uint32_t>());
    for (; count > 0; --count) {
        patches.push_back(ReadPatch(bank, ByteReader(records.ReadBytes(PatchSize)), origin.m_pxPackage));
    }
    // A sequence may name patches that stand behind it.
    for (const auto& patch : patches) {
        for (qsSequenceGroup& group : patch->m_axGroups) {
            for (qsSequenceLayer& layer : group.m_axLayers) {
                for (qsSequenceEntry& entry : layer.m_axEntries) Link(entry, patches, origin.m_pxPackage);
            }
        }
    }
    for (auto& patch : patches) {
        // Taken before the call, in which the patch is moved away.
        uint32_t name = patch->m_iNameHash;
        qkAddResourceNode(std::move(patch), qkResourceKind::SoundPatch, {origin.m_pxPackage, name, origin.m_iUserTag});
    }
    // The bank itself has nothing left to hold, as its patches are resources of their own.
    return std::make_unique<qkResource>();
}
