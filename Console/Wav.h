// Sounds as files of the host: what the packer reads, and what runs and tests leave behind.
#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <optional>
#include <span>
#include <vector>

namespace Console {

struct Wave {
    int m_iRate = 0;  // Hz
    int m_iChannels = 1;
    std::vector<int16_t> m_aiSamples;  // of all channels in turn
};

// None when it cannot be read.
std::optional<Wave> ReadWav(const std::filesystem::path& path);

// Grows as it is written to, and is complete when this goes.
class WavWriter {
public:
    WavWriter(const std::filesystem::path& path, int rate, int channels);
    ~WavWriter();
    void Write(std::span<const int16_t> samples);

private:
    void WriteHeader();

    std::ofstream m_xFile;
    uint32_t m_iRate, m_iChannels;
    uint32_t m_iBytes = 0;
};

}  // namespace Console
