/*
 * Measures how loud speech is in each sixtieth of a second, makes openings of the mouth from that,
 * and writes such data out as bytes.
 */
#include "Tools/Pack/LipSyncWriter.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Kernel/ByteWriter.h"

void FollowSpeech(qsLipSync& lipSync, const Console::Wave& speech) {
    size_t frame = size_t(speech.m_iRate) * size_t(speech.m_iChannels) / 60;
    std::vector<float> loudness;
    for (size_t place = 0; place < speech.m_aiSamples.size(); place += frame) {
        float sum = 0;
        size_t end = std::min(place + frame, speech.m_aiSamples.size());
        for (size_t i = place; i < end; ++i) sum += float(speech.m_aiSamples[i]) * float(speech.m_aiSamples[i]);
        // A last piece that is cut short is still divided by the full length, so it counts as
        // quieter.
        loudness.push_back(std::sqrt(sum / float(frame)));
    }
    // At least 1, so that silence doesn't divide by 0.
    float loudest = std::max(std::ranges::max(loudness), 1.f);
    lipSync.m_iFrames = uint32_t(loudness.size());
    // Between syllables a voice is still loud, but lips that don't meet there seem to say nothing.
    constexpr ptrdiff_t Near = 9;
    constexpr float Between = 0.4f;
    for (auto now = loudness.begin(); now != loudness.end(); ++now) {
        // The loudest of up to 19 frames: nine before, this one and nine after, fewer at the ends.
        const float syllable = *std::max_element(now - std::min(now - loudness.begin(), Near),
                                                 now + std::min(loudness.end() - now, Near + 1));
        // With a loudest of 10000 and a syllable of 5000, 1900 shuts the mouth and 2100 opens it
        // to 53.
        lipSync.m_aiOpenings.push_back(*now < Between * syllable ? 0 : uint8_t(255 * *now / loudest));
    }
}

std::vector<uint8_t> WriteLipSync(const qsLipSync& lipSync) {
    bool madeUp = lipSync.m_aiOpenings.empty(), visemes = !lipSync.m_aiVisemes.empty();
    bool weights = !lipSync.m_aaiWeights.empty();
    ByteWriter file;
    file.Fill(48);
    file.WriteAt(32, lipSync.m_iFrames);
    file.WriteAt(36, (madeUp ? 0x20u : 0u) | (visemes ? 0x4u : 0u) | (weights ? 0x8u : 0u));
    file.WriteAt(40, uint8_t(lipSync.m_iScale));
    file.WriteAt(41, uint8_t(lipSync.m_iAmplitude));
    file.WriteBytes(lipSync.m_aiOpenings);
    // The weights of a frame directly follow its viseme, so there must be as many of them as
    // visemes.
    for (size_t frame = 0; frame < lipSync.m_aiVisemes.size(); ++frame) {
        file.Write(lipSync.m_aiVisemes[frame]);
        if (weights) file.WriteBytes(lipSync.m_aaiWeights[frame]);
    }
    return file.Bytes();
}
