/*
 * Reads and writes single texels and palette colours of one frame, whatever the format. GetCell
 * turns a position into the bytes that hold it, or into an empty span outside the picture, and the
 * texel methods build on that. Formats with a palette take the default branches, which go on
 * through an index. Storing texels sets a flag, and the destructor then reports the frame's bytes,
 * so the texture and its buffer must outlive the view.
 */
#include "Quessa/Display/Textures/Texels.h"

#include <algorithm>
#include <cstring>

#include "Console/Graphics/Texels.h"

uint16_t qdPackColour(qdTextureFormat format, const qColour& colour) {
    if (qdHasRGB565(format)) return uint16_t(colour.r >> 3 << 11 | colour.g >> 2 << 5 | colour.b >> 3);
    // The highest bit tells the two layouts apart: set, it leaves five bits for each colour;
    // clear, three for alpha and four for each colour. Alpha 254 already takes the second one and
    // reads back as 224.
    if (colour.a == 255) return uint16_t(0x8000 | colour.r >> 3 << 10 | colour.g >> 3 << 5 | colour.b >> 3);
    return uint16_t(colour.a >> 5 << 12 | colour.r >> 4 << 8 | colour.g >> 4 << 4 | colour.b >> 4);
}

qColour qdUnpackColour(qdTextureFormat format, uint16_t word) {
    // The bits go to the top of the byte and the rest stay zero, so a full five-bit channel reads
    // as 31 << 3 = 248, not 255.
    auto bits = [&](int shift, int count) { return uint8_t((word >> shift & ((1 << count) - 1)) << (8 - count)); };
    if (qdHasRGB565(format)) return {bits(11, 5), bits(5, 6), bits(0, 5), 255};
    if (word & 0x8000) return {bits(10, 5), bits(5, 5), bits(0, 5), 255};
    return {bits(8, 4), bits(4, 4), bits(0, 4), bits(12, 3)};
}

qdTexels::qdTexels(qdTexture& texture, int frame) : m_xTexture(texture) {
    // For a frame that there is not, the span stays empty: texels then read as clear and storing
    // them does nothing.
    if (frame < 0 || frame >= texture.m_iFrameCount) return;
    // The span holds all levels of the frame, but GetCell checks against the full size, so only
    // the first level is reached.
    m_aiTexels = std::span(texture.m_aiTexels)
                     .subspan(size_t(frame) * size_t(texture.m_iFrameBytes), size_t(texture.m_iFrameBytes));
}

qdTexels::~qdTexels() {
    if (m_bChanged) Console::TexelsChange(m_aiTexels);
}

std::span<uint8_t> qdTexels::GetCell(int x, int y) const {
    if (x < 0 || y < 0 || x >= Width() || y >= Height() || m_aiTexels.empty()) return {};
    qdTextureCell cell = qdGetTextureCell(m_xTexture.m_eFormat);
    // Columns are rounded up, so an odd row of half bytes ends in a whole byte. In a compressed
    // picture 8 texels wide, texel (5, 6) lies in block 1 x 2 + 1 = 3, at byte 24.
    int place = (y / cell.m_iHeight * cell.GetColumns(Width()) + x / cell.m_iWidth) * cell.m_iBytes;
    return m_aiTexels.subspan(size_t(place), size_t(cell.m_iBytes));
}

// The left one of two texels in a byte is its high half.
static int LoadHalf(uint8_t cell, int x) {
    return x % 2 ? cell & 15 : cell >> 4;
}
static uint8_t StoreHalf(uint8_t cell, int x, int value) {
    return uint8_t(x % 2 ? (cell & 0xf0) | value : (cell & 0x0f) | value << 4);
}

static uint16_t LoadWord(std::span<const uint8_t> cell) {
    uint16_t word = 0;
    // Copied, since a span of bytes need not be aligned for a word.
    std::memcpy(&word, cell.data(), sizeof word);
    return word;
}

qColour qdTexels::Load(int x, int y) const {
    constexpr qColour clear{0, 0, 0, 0};
    std::span<const uint8_t> cell = GetCell(x, y);
    if (cell.empty()) return clear;
    switch (m_xTexture.m_eFormat) {
        case qdTextureFormat::RGBA8:
            return {cell[0], cell[1], cell[2], cell[3]};
        case qdTextureFormat::RGB5A3:
        case qdTextureFormat::RGB565:
            return qdUnpackColour(m_xTexture.m_eFormat, LoadWord(cell));
        case qdTextureFormat::Compressed:
            // The whole block is decoded for one texel; (5, 6) is its number 2 x 4 + 1 = 9.
            return Console::DecodeBlock(cell.data())[size_t(y % 4 * 4 + x % 4)];
        case qdTextureFormat::I4: {
            // Times 17 spreads 0 to 15 evenly over 0 to 255: 8 gives 136 and 15 gives 255.
            auto value = uint8_t(LoadHalf(cell[0], x) * 17);
            return {value, value, value, value};
        }
        case qdTextureFormat::I8:
        case qdTextureFormat::I8Alpha:
            return {cell[0], cell[0], cell[0], cell[0]};
        default:
            return GetPaletteEntry(LoadIndex(x, y));
    }
}

void qdTexels::Store(int x, int y, const qColour& colour) {
    std::span<uint8_t> cell = GetCell(x, y);
    if (cell.empty()) return;
    m_bChanged = true;
    switch (m_xTexture.m_eFormat) {
        case qdTextureFormat::RGBA8:
            // Relies on qColour being four bytes in the order red, green, blue, alpha, which is
            // how Load takes them apart.
            std::memcpy(cell.data(), &colour, sizeof colour);
            break;
        case qdTextureFormat::RGB5A3:
        case qdTextureFormat::RGB565: {
            uint16_t word = qdPackColour(m_xTexture.m_eFormat, colour);
            std::memcpy(cell.data(), &word, sizeof word);
            break;
        }
        case qdTextureFormat::Compressed:
            break;
        case qdTextureFormat::I4:
            cell[0] = StoreHalf(cell[0], x, colour.r >> 4);
            break;
        case qdTextureFormat::I8:
            cell[0] = colour.r;
            break;
        case qdTextureFormat::I8Alpha:
            cell[0] = colour.a;
            break;
        default:
            StoreIndex(x, y, FindNearest(colour));
            break;
    }
}

int qdTexels::LoadIndex(int x, int y) const {
    std::span<const uint8_t> cell = GetCell(x, y);
    // The palette's size tells how indices are packed: 16 colours need half a byte, more take a
    // whole one. No palette and no cell both give 0.
    switch (cell.empty() ? 0 : m_xTexture.m_aiPalette.size()) {
        case 0:
            return 0;
        case 16:
            return LoadHalf(cell[0], x);
        default:
            return cell[0];
    }
}

void qdTexels::StoreIndex(int x, int y, int index) {
    std::span<uint8_t> cell = GetCell(x, y);
    // The check also keeps an index within its half byte, so that StoreHalf cannot touch the
    // neighbouring texel.
    if (cell.empty() || !IsInPalette(index)) return;
    m_bChanged = true;
    cell[0] = m_xTexture.m_aiPalette.size() == 16 ? StoreHalf(cell[0], x, index) : uint8_t(index);
}

bool qdTexels::IsInPalette(int index) const {
    return index >= 0 && size_t(index) < m_xTexture.m_aiPalette.size();
}

qColour qdTexels::GetPaletteEntry(int index) const {
    if (!IsInPalette(index)) return {0, 0, 0, 0};
    return qdUnpackColour(m_xTexture.m_eFormat, m_xTexture.m_aiPalette[size_t(index)]);
}

void qdTexels::SetPaletteEntry(int index, const qColour& colour) {
    if (IsInPalette(index)) m_xTexture.m_aiPalette[size_t(index)] = qdPackColour(m_xTexture.m_eFormat, colour);
}

int qdTexels::FindNearest(const qColour& colour) const {
    auto distanceTo = [&](uint16_t word) {
        qColour other = qdUnpackColour(m_xTexture.m_eFormat, word);
        int red = colour.r - other.r, green = colour.g - other.g, blue = colour.b - other.b, alpha = colour.a - other.a;
        return red * red + green * green + blue * blue + alpha * alpha;
    };
    // Entries are compared as they read back, with alpha weighing as much as each colour. Of
    // equally near ones the first is taken.
    return int(std::ranges::min_element(m_xTexture.m_aiPalette, {}, distanceTo) - m_xTexture.m_aiPalette.begin());
}
