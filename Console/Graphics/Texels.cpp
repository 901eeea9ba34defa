/*
 * Counts the bytes that pictures take in the texel formats, and converts between those formats and
 * colours of 32 bits. DecodeTexels picks its way by format: indexed and four-bit texels are looked
 * up in a table of finished colours, sixteen-bit ones pass through Decode16, compressed ones
 * through DecodeBlock. Decoded rows follow one another without gaps, so the target must hold width
 * * height words.
 */
#include "Console/Graphics/Texels.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace Console {

// Rows are rounded up to whole bytes, so five I4 texels take 3. For Compressed a row is one of
// blocks, four texels high: a width of 5 needs two blocks, 16 bytes.
size_t GetRowBytes(TexelFormat format, int width) {
    switch (format) {
        case TexelFormat::I4:
        case TexelFormat::CI4:
            return size_t(width + 1) / 2;
        case TexelFormat::I8:
        case TexelFormat::CI8:
            return size_t(width);
        case TexelFormat::RGB565:
        case TexelFormat::RGB5A3:
            return size_t(width) * 2;
        case TexelFormat::RGBA8:
            return size_t(width) * 4;
        case TexelFormat::Compressed:
            return size_t(width + 3) / 4 * 8;
    }
    return 0;
}

size_t GetTexelBytes(TexelFormat format, int width, int height, int levels) {
    size_t bytes = 0;
    for (int level = 0; level < levels; ++level) {
        // Neither side falls below one texel. A compressed 8 x 8 picture with two levels takes 2 *
        // 16 + 8 = 40 bytes.
        int columns = std::max(1, width >> level), rows = std::max(1, height >> level);
        if (format == TexelFormat::Compressed) rows = (rows + 3) / 4;
        bytes += GetRowBytes(format, columns) * size_t(rows);
    }
    return bytes;
}

// Repeats the highest bits in the lowest, so that all ones stay all ones.
static uint8_t Widen(int value, int bits) {
    int wide = value << (8 - bits);
    // Two copies of three bits fill only six, hence the third: 5 becomes 160 | 20 | 2 = 182.
    return uint8_t(wide | wide >> bits | (bits == 3 ? wide >> 6 : 0));
}

static Colour DecodeRGB565(uint16_t texel) {
    return {Widen(texel >> 11, 5), Widen(texel >> 5 & 63, 6), Widen(texel & 31, 5), 255};
}

static Colour DecodeRGB5A3(uint16_t texel) {
    if (texel & 0x8000) return {Widen(texel >> 10 & 31, 5), Widen(texel >> 5 & 31, 5), Widen(texel & 31, 5), 255};
    return {Widen(texel >> 8 & 15, 4), Widen(texel >> 4 & 15, 4), Widen(texel & 15, 4), Widen(texel >> 12, 3)};
}

static uint32_t Decode16(TexelFormat format, uint16_t texel) {
    return std::bit_cast<uint32_t>(format == TexelFormat::RGB565 ? DecodeRGB565(texel) : DecodeRGB5A3(texel));
}

uint16_t EncodeRGB565(const Colour& colour) {
    return uint16_t(colour.r >> 3 << 11 | colour.g >> 2 << 5 | colour.b >> 3);
}

uint16_t EncodeRGB5A3(const Colour& colour) {
    // Alpha from 0xe0 up would become 7 of 7 in three bits, which decodes to 255 anyway. The
    // opaque form therefore loses nothing more and gives each colour a fifth bit.
    if (colour.a >= 0xe0) return uint16_t(0x8000 | colour.r >> 3 << 10 | colour.g >> 3 << 5 | colour.b >> 3);
    return uint16_t(colour.a >> 5 << 12 | colour.r >> 4 << 8 | colour.g >> 4 << 4 | colour.b >> 4);
}

static uint16_t LoadWord(const uint8_t* bytes) {
    uint16_t word;
    std::memcpy(&word, bytes, sizeof word);
    return word;
}

std::array<Colour, 4> MixBlockColours(uint16_t first, uint16_t second) {
    Colour a = DecodeRGB565(first), b = DecodeRGB565(second);
    auto mix = [&](int partsOfA, int partsOfB) {
        auto channel = [&](int x, int y) { return uint8_t((x * partsOfA + y * partsOfB) / (partsOfA + partsOfB)); };
        return Colour{channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b), 255};
    };
    // Swapping the two words changes the choices, not just their order. Channels of 255 and 0 mix
    // to 170 and 85.
    if (first > second) return {a, b, mix(2, 1), mix(1, 2)};
    // Clear ones keep a colour, for filters that look at their neighbours.
    Colour middle = mix(1, 1);
    return {a, b, middle, {middle.r, middle.g, middle.b, 0}};
}

// Two bits for each texel, those of the top left one in front.
std::array<Colour, 16> DecodeBlock(const uint8_t* block) {
    // Put together with the high byte first, unlike LoadWord, which takes the machine's own order.
    auto choices = MixBlockColours(uint16_t(block[0] << 8 | block[1]), uint16_t(block[2] << 8 | block[3]));
    std::array<Colour, 16> colours;
    for (size_t i = 0; i < 16; ++i) colours[i] = choices[block[4 + i / 4] >> (6 - i % 4 * 2) & 3];
    return colours;
}

static void DecodeCompressed(const uint8_t* blocks, int width, int height, uint32_t* colours) {
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4, blocks += 8) {
            auto block = std::bit_cast<std::array<uint32_t, 16>>(DecodeBlock(blocks));
            // Blocks at the right and bottom edges are stored whole, but only the part inside the
            // picture is copied: at a width of 6 the second block gives two columns.
            int columns = std::min(4, width - left), rows = std::min(4, height - top);
            for (int y = 0; y < rows; ++y)
                std::copy_n(block.data() + y * 4, columns, colours + (top + y) * width + left);
        }
    }
}

void DecodeTexels(const TextureBinding& texture, const uint8_t* texels, int width, int height, uint32_t* colours) {
    int count = width * height;
    std::array<uint32_t, 256> palette;
    // Decodes every entry up front, so the palette must hold all 16 or 256 of them even when the
    // texels use fewer.
    auto readPalette = [&](size_t size) {
        for (size_t i = 0; i < size; ++i) palette[i] = Decode16(texture.m_ePaletteFormat, texture.m_pxPalette[i]);
    };
    auto decodeHalfBytes = [&] {
        int rowBytes = (width + 1) / 2;
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                *colours++ = palette[texels[y * rowBytes + x / 2] >> (x % 2 ? 0 : 4) & 15];
            }
        }
    };
    switch (texture.m_eFormat) {
        case TexelFormat::I4:
            // Puts the value into both halves of all four bytes, alpha included: 10 becomes
            // 0xaaaaaaaa.
            for (uint32_t i = 0; i < 16; ++i) palette[i] = i * 0x11111111;
            return decodeHalfBytes();
        case TexelFormat::CI4:
            readPalette(16);
            return decodeHalfBytes();
        case TexelFormat::I8:
            for (int i = 0; i < count; ++i) colours[i] = texels[i] * 0x01010101u;
            return;
        case TexelFormat::CI8:
            readPalette(256);
            for (int i = 0; i < count; ++i) colours[i] = palette[texels[i]];
            return;
        case TexelFormat::RGB565:
        case TexelFormat::RGB5A3:
            for (int i = 0; i < count; ++i) colours[i] = Decode16(texture.m_eFormat, LoadWord(texels + i * 2));
            return;
        case TexelFormat::RGBA8:
            std::memcpy(colours, texels, size_t(count) * 4);
            return;
        case TexelFormat::Compressed:
            return DecodeCompressed(texels, width, height, colours);
    }
}

}  // namespace Console
