/*
 * Reads WAV files through SDL as 16-bit samples and writes such files. WavWriter begins with a
 * header for no samples, counts the bytes as they are appended, and at its end goes back to write
 * the header again with the true sizes.
 */
#include "Console/Wav.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace Console {

std::optional<Wave> ReadWav(const std::filesystem::path& path) {
    SDL_AudioSpec format;
    uint8_t* bytes = nullptr;
    uint32_t size = 0;
    if (!SDL_LoadWAV(path.c_str(), &format, &bytes, &size)) return std::nullopt;
    std::unique_ptr<uint8_t, decltype(&SDL_FreeWAV)> owner(bytes, SDL_FreeWAV);

    SDL_AudioCVT conversion;
    if (SDL_BuildAudioCVT(&conversion, format.format, format.channels, format.freq, AUDIO_S16SYS, format.channels,
                          format.freq) < 0) {
        return std::nullopt;
    }
    conversion.len = int(size);
    // SDL converts in place, so the buffer needs room for the largest stage. 1000 bytes of 8-bit
    // sound become 2000, which are 1000 samples.
    std::vector<uint8_t> buffer(size_t(size) * size_t(conversion.len_mult));
    std::copy_n(bytes, size, buffer.begin());
    conversion.buf = buffer.data();
    // Stands when no conversion is needed; otherwise SDL_ConvertAudio sets it anew.
    conversion.len_cvt = conversion.len;
    if (conversion.needed && SDL_ConvertAudio(&conversion) != 0) return std::nullopt;

    Wave wave{format.freq, format.channels, std::vector<int16_t>(size_t(conversion.len_cvt) / 2)};
    if (size > 0) std::memcpy(wave.m_aiSamples.data(), buffer.data(), wave.m_aiSamples.size() * 2);
    return wave;
}

WavWriter::WavWriter(const std::filesystem::path& path, int rate, int channels)
    : m_xFile(path, std::ios::binary), m_iRate(uint32_t(rate)), m_iChannels(uint32_t(channels)) {
    WriteHeader();
}

WavWriter::~WavWriter() {
    // The header has the same 44 bytes each time, so the samples behind it stay whole.
    m_xFile.seekp(0);
    WriteHeader();
}

void WavWriter::Write(std::span<const int16_t> samples) {
    m_xFile.write(reinterpret_cast<const char*>(samples.data()), std::streamsize(samples.size_bytes()));
    m_iBytes += uint32_t(samples.size_bytes());
}

void WavWriter::WriteHeader() {
    auto text = [&](const char(&name)[5]) { m_xFile.write(name, 4); };
    auto number = [&](uint32_t value, int bytes) { m_xFile.write(reinterpret_cast<const char*>(&value), bytes); };
    // 36 is the header's 44 bytes without the first 8, which the RIFF size leaves out.
    text("RIFF"), number(36 + m_iBytes, 4), text("WAVE");
    text("fmt "), number(16, 4), number(1, 2), number(m_iChannels, 2), number(m_iRate, 4);
    number(m_iRate * m_iChannels * 2, 4), number(m_iChannels * 2, 2), number(16, 2);
    text("data"), number(m_iBytes, 4);
}

}  // namespace Console
