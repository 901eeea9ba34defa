// Pictures as files of the host: what the packer reads, and what runs and tests leave behind.
#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <vector>

#include "Console/Colour.h"

namespace Console {

struct Picture {
    int m_iWidth = 0, m_iHeight = 0;
    std::vector<Colour> m_axPixels;  // row by row from the top left
};

// None when it cannot be read.
std::optional<Picture> ReadPng(const std::filesystem::path& path);
bool WritePng(const std::filesystem::path& path, std::span<const Colour> pixels, int width, int height);

}  // namespace Console
