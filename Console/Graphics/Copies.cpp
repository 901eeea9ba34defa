// What comes out of the frame buffer: the shown picture, and textures.
#include <algorithm>
#include <bit>
#include <cstring>

#include "Console/Graphics/Frame.h"
#include "Console/Graphics/Images.h"
#include "Console/Graphics/Texels.h"

namespace Console {

// Used only to work out row sizes, so it has to match what CopyRow writes: Red8 and Alpha8 both
// store one byte for each pixel and share I8.
static TexelFormat GetTexelFormat(CopyFormat format) {
    switch (format) {
        case CopyFormat::RGBA8:
            return TexelFormat::RGBA8;
        case CopyFormat::RGB5A3:
            return TexelFormat::RGB5A3;
        case CopyFormat::RGB565:
            return TexelFormat::RGB565;
        case CopyFormat::Red4:
            return TexelFormat::I4;
        case CopyFormat::Red8:
        case CopyFormat::Alpha8:
            break;
    }
    return TexelFormat::I8;
}

// The texels need room for count pixels in the given format; nothing is checked here.
static void CopyRow(const uint32_t* colours, int count, CopyFormat format, uint8_t* texels) {
    auto colour = [&](int x) { return std::bit_cast<Colour>(colours[x]); };
    auto copyWords = [&](auto encode) {
        for (int x = 0; x < count; ++x) {
            uint16_t word = encode(x);
            // Copied as bytes because the target needn't be aligned for 16-bit words.
            std::memcpy(texels + x * 2, &word, sizeof word);
        }
    };
    switch (format) {
        case CopyFormat::RGBA8:
            std::memcpy(texels, colours, size_t(count) * sizeof(Colour));
            break;
        case CopyFormat::RGB5A3:
            copyWords([&](int x) { return EncodeRGB5A3(colour(x)); });
            break;
        case CopyFormat::RGB565:
            copyWords([&](int x) { return EncodeRGB565(colour(x)); });
            break;
        case CopyFormat::Red4:
            // Two pixels share a byte, the left one in the upper half: reds 0xab and 0xcd give
            // 0xac. With an odd count the last lower half is 0, and no colour past the row is
            // read.
            for (int x = 0; x < count; x += 2) {
                int right = x + 1 < count ? colour(x + 1).r >> 4 : 0;
                texels[x / 2] = uint8_t((colour(x).r & 0xf0) | right);
            }
            break;
        case CopyFormat::Red8:
            for (int x = 0; x < count; ++x) texels[x] = colour(x).r;
            break;
        case CopyFormat::Alpha8:
            for (int x = 0; x < count; ++x) texels[x] = colour(x).a;
            break;
    }
}

static void ClearRow(uint32_t* colours, uint32_t* depths, int count, const ClearValues& values) {
    auto cover = [](bool write) { return uint8_t(write ? 255 : 0); };
    // Building the mask as a Colour puts each 255 in the byte of its channel, whatever the order
    // of the bytes. Channels that aren't to be cleared keep their old bits.
    auto mask = std::bit_cast<uint32_t>(
        Colour{cover(values.m_bRed), cover(values.m_bGreen), cover(values.m_bBlue), cover(values.m_bAlpha)});
    uint32_t colour = std::bit_cast<uint32_t>(values.m_xColour) & mask;
    for (int x = 0; x < count; ++x) colours[x] = (colours[x] & ~mask) | colour;
    if (values.m_bDepth) std::fill_n(depths, count, FarthestDepth);
}

// The area isn't cut to the frame here, so it must already lie inside.
void ClearFrame(const Rectangle& area, const ClearValues& values) {
    Frame& frame = GetFrame();
    for (int y = area.m_iY; y < area.m_iY + area.m_iHeight; ++y) {
        size_t start = Frame::Place(area.m_iX, y);
        ClearRow(&frame.m_aiColours[start], &frame.m_aiDepths[start], area.m_iWidth, values);
    }
}

void CopyToTexture(const Rectangle& source, CopyFormat format, std::span<uint8_t> texels,
                   const std::optional<ClearValues>& clear) {
    // Both calls come before the frame is read and the texels are overwritten.
    FinishDrawing();
    TexelsChange(texels);
    Frame& frame = GetFrame();
    Rectangle inside = Intersect(source, WholeFrame);
    size_t rowBytes = GetRowBytes(GetTexelFormat(format), source.m_iWidth);
    // Where the source begins left of the frame, this many bytes of each row are passed over.
    // Texels for places outside the frame keep what they held.
    size_t skippedBytes = GetRowBytes(GetTexelFormat(format), inside.m_iX - source.m_iX);
    for (int y = inside.m_iY; y < inside.m_iY + inside.m_iHeight; ++y) {
        // Rows count from the top of the source, not of the part inside: a source starting at y =
        // -2 has its first copied row at row 2.
        size_t start = Frame::Place(inside.m_iX, y), row = size_t(y - source.m_iY) * rowBytes;
        // Only whole rows are written; once one doesn't fit, later ones can't either. The clearing
        // below still covers the full area.
        if (row + rowBytes > texels.size()) break;
        CopyRow(&frame.m_aiColours[start], inside.m_iWidth, format, texels.data() + row + skippedBytes);
    }
    // Must follow the copy, which reads the same pixels.
    if (clear) ClearFrame(inside, *clear);
}

void CopyToPicture(const Rectangle& source, std::span<Colour> picture, const std::optional<ClearValues>& clear) {
    // RGBA8 rows are plain copies of the frame's colours, so the picture can be filled as bytes.
    // Its rows are as wide as the source.
    CopyToTexture(source, CopyFormat::RGBA8, {reinterpret_cast<uint8_t*>(picture.data()), picture.size_bytes()}, clear);
}

}  // namespace Console
