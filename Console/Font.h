// Characters as pictures: the console's built-in font, and any font file of the host.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string_view>
#include <vector>

namespace Console {

// All characters in one picture, each in a cell of its own with a clear texel around it.
struct FontPage {
    struct Cell {
        char16_t m_iCode;
        int m_iX, m_iY, m_iWidth;  // the width is also how far the next character stands away
    };

    int m_iWidth = 0, m_iHeight = 0;
    int m_iCellHeight = 0;
    std::vector<Cell> m_axCells;        // by code
    std::vector<uint8_t> m_aiCoverage;  // row by row from the top left
};

// The size is that of the letter M's square. For a character that it lacks a font has a sign of its own. None when the
// file is no font.
std::optional<FontPage> RenderFont(const std::filesystem::path& file, int size, std::u16string_view characters);

std::optional<FontPage> RenderBuiltInFont(int size, std::u16string_view characters);

}  // namespace Console
