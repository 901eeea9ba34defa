/*
 * Loads mouth movements from sound data and tells how the mouth stands at a given time. A record
 * holds either a track with one opening per frame, perhaps with visemes and weights, or just a
 * header, from which qsGetLipSyncValue makes up a movement. A package packs several header records
 * into one resource.
 */
#include "Quessa/Sound/LipSync.h"

#include <algorithm>
#include <cmath>

constexpr size_t RecordHeaderSize = 48;
constexpr uint32_t HasVisemes = 0x4, HasWeights = 0x8, IsMadeUp = 0x20;

// Three slow waves that never meet again in the same way look like somebody who talks.
static int MadeUpOpening(float time, int amplitude) {
    float sum = 0;
    for (float rate : {1310, 37, 154}) {
        float rounds = rate * time / (1 << 22);
        sum += std::sin((rounds - std::floor(rounds)) * 57.29578f);
    }
    // Three sines add up to at most 3. Amplitude 100 gives a factor of 69, so the opening stays at
    // or below 51.
    return std::min(int(std::abs(sum * 0.25f * (float(amplitude) * 0.05f + 64))), 255);
}

std::optional<qsMouth> qsGetLipSyncValue(const qsLipSync& lipSync, float time) {
    float place = time * 60 / 1024;
    // Written as a negation so that a time that is not a number is refused too. Time 512 is half a
    // second and gives frame 30.
    if (!(place >= 0 && place < float(lipSync.m_iFrames))) return std::nullopt;
    auto frame = size_t(place);
    qsMouth mouth{0, -1, {}};
    if (lipSync.m_aiOpenings.empty()) {
        mouth.m_iOpening = MadeUpOpening(time, lipSync.m_iAmplitude);
        return mouth;
    }
    mouth.m_iOpening = lipSync.m_aiOpenings[frame];
    if (!lipSync.m_aiVisemes.empty()) mouth.m_iViseme = lipSync.m_aiVisemes[frame] * 43;
    if (!lipSync.m_aaiWeights.empty()) std::ranges::copy(lipSync.m_aaiWeights[frame], mouth.m_aiWeights.begin());
    return mouth;
}

// 4: user tag. 12: name. 32: number of frames. 36: flags. 40: scale. 41: amplitude. 48: openings, then visemes, each
// with its weights behind it.
static std::unique_ptr<qsLipSync> ReadRecord(ByteReader record) {
    auto lipSync = std::make_unique<qsLipSync>();
    lipSync->m_iUserTag = record.At(4).Read<uint16_t>();
    lipSync->m_iNameHash = record.At(12).Read<uint32_t>();
    ByteReader header = record.At(32);
    lipSync->m_iFrames = header.Read<uint32_t>();
    auto flags = header.Read<uint32_t>();
    lipSync->m_iScale = header.Read<uint8_t>();
    lipSync->m_iAmplitude = header.Read<uint8_t>();
    // The header is all there is in such a record, but its number of frames still limits the time.
    if (flags & IsMadeUp) return lipSync;

    ByteReader track = record.At(RecordHeaderSize);
    auto openings = track.ReadBytes(lipSync->m_iFrames);
    lipSync->m_aiOpenings.assign(openings.begin(), openings.end());
    if (!(flags & HasVisemes)) return lipSync;
    // One entry per frame in each list that is filled, so a frame below the count is a valid index
    // into them.
    for (uint32_t frame = 0; frame < lipSync->m_iFrames; ++frame) {
        lipSync->m_aiVisemes.push_back(track.Read<uint8_t>());
        if (flags & HasWeights) std::ranges::copy(track.ReadBytes(8), lipSync->m_aaiWeights.emplace_back().begin());
    }
    return lipSync;
}

// Records without a track, the last of them named as the whole. Each becomes a resource of its own.
static std::unique_ptr<qkResource> qsLoadPackageLipSync(ByteReader data, const qkResourceOrigin& origin) {
    for (;;) {
        ByteReader record(data.ReadBytes(RecordHeaderSize));
        auto name = record.At(12).Read<uint32_t>();
        // This record only marks the end and is not loaded.
        if (name == origin.m_iNameHash) return std::make_unique<qkResource>();
        qkAddResourceNode(ReadRecord(record), qkResourceKind::LipSync, {origin.m_pxPackage, name});
    }
}

std::unique_ptr<qkResource> qsLoadLipSync(ByteReader data, const qkResourceOrigin& origin) {
    if (origin.m_iNameHash == qkLipSyncArray) return qsLoadPackageLipSync(data, origin);
    return ReadRecord(data);
}
