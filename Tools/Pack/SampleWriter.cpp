/*
 * Turns a wave into a sample file with one channel: a header of 32 bytes, then the sound as ADPCM
 * or as plain numbers of 16 or 8 bits. The channels are mixed first, so counts and places refer to
 * the mixed sound. ADPCM puts a further 96 bytes of decoder data before its blocks.
 */
#include "Tools/Pack/SampleWriter.h"

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Sound/Sample.h"
#include "Tools/Pack/AdpcmEncoder.h"

static std::vector<int16_t> MixChannels(const Console::Wave& wave) {
    auto channels = size_t(wave.m_iChannels);
    std::vector<int16_t> mixed(wave.m_aiSamples.size() / channels);
    for (size_t i = 0; i < mixed.size(); ++i) {
        int sum = 0;
        for (size_t channel = 0; channel < channels; ++channel) sum += wave.m_aiSamples[i * channels + channel];
        // The mean, unlike the sum, cannot leave the range of 16 bits.
        mixed[i] = int16_t(sum / wave.m_iChannels);
    }
    return mixed;
}

// Two more nibbles stand in front of each 14 samples.
static uint32_t NibbleOf(size_t sample) {
    // Sample 0 is nibble 2 and sample 13 nibble 15; sample 14 skips the next two and is nibble 18.
    return uint32_t(sample / 14 * 16 + sample % 14 + 2);
}

static void WriteAdpcm(ByteWriter& file, std::span<const int16_t> samples, bool loops) {
    AdpcmSound sound = EncodeAdpcm(samples, loops);
    // Matches what WriteSample has written by now: 24 bytes of fields, aligned to 32. The places
    // below are absolute, so a change there must be made here too.
    constexpr size_t Header = 32;
    file.Fill(96);
    file.WriteAt(Header + 16, NibbleOf(0));
    // Counts on at least one sample, which WriteSample ensures before it comes here.
    file.WriteAt(Header + 20, NibbleOf(samples.size() - 1));
    file.WriteAt(Header + 24, NibbleOf(0));
    for (size_t i = 0; i < sound.m_aiCoefficients.size(); ++i) {
        file.WriteAt(Header + 28 + 2 * i, sound.m_aiCoefficients[i]);
    }
    for (size_t place : {64, 70}) {  // at the start, and when it begins again
        file.WriteAt(Header + place, int16_t(sound.m_xHistory.m_iLast));
        file.WriteAt(Header + place + 2, int16_t(sound.m_xHistory.m_iSecondLast));
    }
    file.WriteBytes(sound.m_axBlocks);
}

std::vector<uint8_t> WriteSample(const Console::Wave& wave, const PackedSampleSettings& settings) {
    std::vector<int16_t> samples = MixChannels(wave);
    if (samples.empty()) throw std::runtime_error("a sound without a sample");
    ByteWriter file;
    file.Write(uint32_t(samples.size()));
    file.Write(uint32_t(wave.m_iRate));
    // ADPCM says 16 as well; the last field of the header tells it from plain 16-bit sound.
    file.Write(uint16_t(settings.m_eFormat == PackedSampleFormat::Pcm8 ? 8 : 16));
    file.Write(uint16_t(1));
    file.Write(settings.m_iFlags);
    file.Write(uint16_t(0));
    file.Write(settings.m_iGroup);
    file.Write(uint32_t(settings.m_eFormat == PackedSampleFormat::Adpcm));
    file.Align(32);
    switch (settings.m_eFormat) {
        case PackedSampleFormat::Adpcm:
            WriteAdpcm(file, samples, settings.m_iFlags & (qsLoop | qsForceLoop));
            break;
        case PackedSampleFormat::Pcm16:
            for (int16_t sample : samples) file.Write(sample);
            break;
        case PackedSampleFormat::Pcm8:
            // Adding 128 rounds to the nearest step instead of down. The loudest sample, 32767,
            // would become 128 and is held at 127.
            for (int16_t sample : samples) file.Write(int8_t(std::clamp((sample + 128) >> 8, -128, 127)));
            break;
    }
    return file.Bytes();
}
