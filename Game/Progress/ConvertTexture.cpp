/*
 * Copies pictures between textures and packs them for saves. Textures of equal format and size are
 * copied as bytes; for other pairs CanCopy decides, and Shrunk then gives one mean colour for each
 * destination texel, which is stored directly or compressed in blocks of 4 by 4. Saving writes a
 * header and the texels in tile order, with one bit of each 16-bit texel left out. Loading needs a
 * texture that already has the right format and size: it compares the header with that texture's
 * own, then undoes the packing.
 */
#include "Game/Progress/ConvertTexture.h"

#include <array>

#include "Console/Graphics.h"
#include "Quessa/Display/Textures/CompressedBlock.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/Tiles.h"

using Format = qdTextureFormat;

namespace {

// Reads a picture as if it had the size of another one.
class Shrunk {
public:
    Shrunk(const qdTexture& source, const qdTexture& destination)
        : m_xTexels(const_cast<qdTexture&>(source)),  // nothing is stored
          m_iColumns(source.m_iWidth / destination.m_iWidth),
          m_iRows(source.m_iHeight / destination.m_iHeight),
          // True colour loses its alpha in 16 bits, and 16 bits theirs in a compressed picture.
          m_bIgnoresAlpha(source.m_eFormat != destination.m_eFormat &&
                          !(source.m_eFormat == Format::RGBA8 && destination.m_eFormat == Format::Compressed)),
          m_iLeastAlpha(source.m_eFormat == Format::RGBA8 ? 193 : 255) {}

    // The mean of those that are opaque; clear when they are not the greater part.
    qColour Load(int x, int y) const {
        int count = 0, red = 0, green = 0, blue = 0;
        // Goes through the block row by row. With 2 columns and 2 rows, the texel at (3, 1) is
        // made of columns 6 and 7 in rows 2 and 3.
        for (int i = 0; i < m_iColumns * m_iRows; ++i) {
            qColour texel = m_xTexels.Load(x * m_iColumns + i % m_iColumns, y * m_iRows + i / m_iColumns);
            if (!m_bIgnoresAlpha && texel.a < m_iLeastAlpha) continue;
            ++count;
            red += texel.r, green += texel.g, blue += texel.b;
        }
        // Of 4 texels, 3 must be opaque; of a single one, that one, since 1 / 2 is 0. A count of 0
        // ends here too, so the divisions below have a divisor.
        if (count <= m_iColumns * m_iRows / 2) return {0, 0, 0, 0};
        return {uint8_t(red / count), uint8_t(green / count), uint8_t(blue / count), 255};
    }

private:
    qdTexels m_xTexels;
    // Source texels for each destination texel: 128 wide into 64 makes 2, and equal sizes make 1.
    int m_iColumns, m_iRows;
    // When set, each texel counts and the result is opaque. Alpha is looked at when the format
    // stays the same, or when true colour is compressed.
    bool m_bIgnoresAlpha;
    int m_iLeastAlpha;  // of an opaque texel
};

}  // namespace

static void Compress(qdTexture& destination, const Shrunk& source) {
    // One iterator runs through the whole destination, since the compressed blocks lie one behind
    // the other, a row of blocks at a time.
    auto bytes = destination.m_aiTexels.begin();
    for (int y = 0; y < destination.m_iHeight; y += 4) {
        for (int x = 0; x < destination.m_iWidth; x += 4) {
            qdBlockColours colours;
            for (int i = 0; i < 16; ++i) colours[size_t(i)] = source.Load(x + i % 4, y + i / 4);
            bytes = std::ranges::copy(qdCompressBlock(colours), bytes).out;
        }
    }
    Console::TexelsChange(destination.m_aiTexels);
}

// Asked after pictures of equal format and size were dealt with.
static bool CanCopy(const qdTexture& destination, const qdTexture& source) {
    bool isSmaller = destination.m_iWidth <= source.m_iWidth && destination.m_iHeight <= source.m_iHeight;
    bool isSame = destination.m_iWidth == source.m_iWidth && destination.m_iHeight == source.m_iHeight;
    if (source.m_eFormat != Format::RGBA8 && source.m_eFormat != Format::RGB5A3) return false;
    switch (destination.m_eFormat) {
        case Format::RGBA8:
            // A true-colour source of the same size was copied before, so what passes here is a
            // 16-bit one.
            return isSame;
        case Format::RGB5A3:
            return source.m_eFormat == Format::RGB5A3 ? isSmaller : isSame;
        case Format::Compressed:
            // The sides must divide, because Shrunk works with whole ratios: 512 into 128 passes,
            // 100 into 64 does not.
            return isSmaller && source.m_iWidth % destination.m_iWidth == 0 &&
                   source.m_iHeight % destination.m_iHeight == 0;
        default:
            return false;
    }
}

bool CConvertTexture(qdTexture& destination, const qdTexture& source) {
    if (destination.m_eFormat == source.m_eFormat && destination.m_iWidth == source.m_iWidth &&
        destination.m_iHeight == source.m_iHeight) {
        // The smaller count keeps the copy inside both textures.
        int bytes = std::min(source.m_iFrameBytes, destination.m_iFrameBytes);  // one may have more smaller levels
        std::copy_n(source.m_aiTexels.begin(), bytes, destination.m_aiTexels.begin());
        destination.m_aiPalette = source.m_aiPalette;
        Console::TexelsChange(destination.m_aiTexels);
        return true;
    }
    if (!CanCopy(destination, source)) return false;
    const Shrunk shrunk(source, destination);
    qdTexels texels(destination);
    if (destination.m_eFormat == Format::Compressed) {
        Compress(destination, shrunk);
        return true;
    }
    for (int y = 0; y < destination.m_iHeight; ++y) {
        for (int x = 0; x < destination.m_iWidth; ++x) texels.Store(x, y, shrunk.Load(x, y));
    }
    return true;
}

// ---- Saving. Of 16-bit texels, which are all opaque, each 16 lie in 15 words: one for each bit but the highest.

constexpr int Together = 16, KeptBits = 15;

// Both directions compute this header, and loading compares it word by word, so any change to it
// makes pictures saved before be refused.
static std::array<uint32_t, 5> GetHeader(const qdTexture& picture) {
    const int width = picture.m_iWidth, texels = width * picture.m_iHeight;
    const bool isCompressed = picture.m_eFormat == Format::Compressed;
    const int rowBytes = isCompressed ? width / 2 : width * 2;
    // The division comes first, to count full groups. A 16-bit picture of 64 by 64 has 4096 texels
    // in 256 groups of 30 bytes: 7680 instead of 8192. Compressed, the same size takes 2048.
    const int bytes = isCompressed ? texels / 2 : texels / Together * KeptBits * 2 + texels % Together * 2;
    return {uint32_t(picture.m_eFormat), uint32_t(width), uint32_t(picture.m_iHeight), uint32_t(rowBytes),
            uint32_t(bytes)};
}

// Turns rows of bits into columns.
static std::array<uint16_t, Together> Transpose(const std::array<uint16_t, Together>& words) {
    // Bit j of turned word i is bit i of word j. Doing it twice gives the first words back, so
    // saving and loading share this function.
    std::array<uint16_t, Together> turned{};
    for (size_t i = 0; i < Together; ++i) {
        for (size_t j = 0; j < Together; ++j) turned[i] |= uint16_t((words[j] >> i & 1) << j);
    }
    return turned;
}

bool CSerialiseTexture(ByteWriter& block, const qdTexture& picture) {
    if (picture.m_eFormat != Format::Compressed && picture.m_eFormat != Format::RGB5A3) return false;
    for (uint32_t word : GetHeader(picture)) block.Write(word);
    ByteWriter tiles;
    qdWriteTiles(tiles, picture.m_eFormat, picture.m_iWidth, picture.m_iHeight, picture.m_aiTexels);
    ByteReader texels(tiles.Bytes());
    // A group of 16 texels is 32 bytes. Once turned, its last word holds the highest bit of each
    // texel, and that word is not written. Compressed pictures skip the loop.
    while (picture.m_eFormat == Format::RGB5A3 && texels.Left() >= Together * 2) {
        std::array<uint16_t, Together> words;
        for (uint16_t& word : words) word = texels.Read<uint16_t>();
        const auto bits = Transpose(words);
        for (int i = 0; i < KeptBits; ++i) block.Write(bits[size_t(i)]);
    }
    // Fewer than 16 texels that are left over, or a whole compressed picture, go in as they are.
    block.WriteBytes(texels.ReadBytes(texels.Left()));
    return true;
}

bool CDeserialiseTexture(ByteReader& block, qdTexture& picture) {
    // On a difference the picture is untouched, but the reader stands behind the word that
    // differed and not behind the block.
    for (uint32_t word : GetHeader(picture)) {
        if (block.Read<uint32_t>() != word) return false;
    }
    ByteWriter tiles;
    const auto size = size_t(qdGetTiledBytes(picture.m_eFormat, picture.m_iWidth, picture.m_iHeight));
    // Position counts the bytes rebuilt so far. It grows by 32 while at least 32 are missing, so
    // the subtraction can't go below 0.
    while (picture.m_eFormat == Format::RGB5A3 && size - tiles.Position() >= Together * 2) {
        std::array<uint16_t, Together> bits{};
        for (int i = 0; i < KeptBits; ++i) bits[size_t(i)] = block.Read<uint16_t>();
        // Puts the dropped bit back as 1 in all 16 texels. In this format it marks a texel as
        // opaque with 5 bits a colour; with 0 the other bits would be read as alpha and 4-bit
        // colours.
        bits.back() = 0xffff;
        for (uint16_t word : Transpose(bits)) tiles.Write(word);
    }
    tiles.WriteBytes(block.ReadBytes(size - tiles.Position()));
    ByteReader texels(tiles.Bytes());
    qdReadTiles(texels, picture.m_eFormat, picture.m_iWidth, picture.m_iHeight, picture.m_aiTexels);
    Console::TexelsChange(picture.m_aiTexels);
    return true;
}
