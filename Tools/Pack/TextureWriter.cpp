/*
 * Converts a picture into a texture file: header, palette if the format has one, texels and, if
 * given, frame times. The frames are cut out of the picture side by side, and each is written with
 * all its levels, every level half the size of the one before. All of them share one palette,
 * chosen from the whole picture. Colours are averaged and spread at full depth and rounded to the
 * format only when they are stored.
 */
#include "Tools/Pack/TextureWriter.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <stdexcept>

#include "Quessa/Display/Textures/CompressedBlock.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/Tiles.h"
#include "Tools/Pack/Palette.h"

using Console::Picture;

static const Words<qdTextureFormat> s_axFormats = {
    {"rgba8", qdTextureFormat::RGBA8},
    {"rgb5a3", qdTextureFormat::RGB5A3},
    {"rgb565", qdTextureFormat::RGB565},
    {"ci8-rgb565", qdTextureFormat::CI8_RGB565},
    {"ci8-rgb5a3", qdTextureFormat::CI8_RGB5A3},
    {"ci4-rgb565", qdTextureFormat::CI4_RGB565},
    {"ci4-rgb5a3", qdTextureFormat::CI4_RGB5A3},
    {"compressed", qdTextureFormat::Compressed},
    {"i4", qdTextureFormat::I4},
    {"i8", qdTextureFormat::I8},
    {"i8-alpha", qdTextureFormat::I8Alpha},
};

TextureSettings ReadTextureSettings(Settings& settings) {
    TextureSettings texture;
    texture.m_eFormat = settings.Choose("format", s_axFormats, "rgba8");
    texture.m_iFrames = settings.Get("frames", 1);
    texture.m_aiFrameTimes = settings.Get("times", std::vector<int>());
    texture.m_iLevels = settings.Get("levels", 1);
    texture.m_iBlendMode = uint8_t(settings.Get("blend", 255));
    // WriteTexture divides by the number of frames, both for the width and for the bytes of a
    // frame.
    if (texture.m_iFrames < 1 || texture.m_iLevels < 1) throw std::runtime_error("at least one frame and one level");
    if (!texture.m_aiFrameTimes.empty() && int(texture.m_aiFrameTimes.size()) != texture.m_iFrames) {
        throw std::runtime_error("a time for each frame");
    }
    return texture;
}

static Picture CutFrame(const Picture& picture, int frame, int frames) {
    Picture cut{picture.m_iWidth / frames, picture.m_iHeight, {}};
    for (int y = 0; y < cut.m_iHeight; ++y) {
        // The rows of all frames lie one behind the other, so each row starts at the picture's
        // full width times y, moved on by the frames to the left.
        auto row = picture.m_axPixels.begin() + y * picture.m_iWidth + frame * cut.m_iWidth;
        cut.m_axPixels.insert(cut.m_axPixels.end(), row, row + cut.m_iWidth);
    }
    return cut;
}

// The colour of several pixels together. Clear ones have none.
static qColour GetMean(std::span<const qColour> pixels) {
    int red = 0, green = 0, blue = 0, alpha = 0, count = int(pixels.size());
    for (const qColour& pixel : pixels) {
        red += pixel.r * pixel.a;
        green += pixel.g * pixel.a;
        blue += pixel.b * pixel.a;
        alpha += pixel.a;
    }
    // Also catches an empty list, and keeps divide from dividing by 0.
    if (alpha == 0) return {0, 0, 0, 0};
    auto divide = [&](int sum, int by) { return uint8_t((sum + by / 2) / by); };
    return {divide(red, alpha), divide(green, alpha), divide(blue, alpha), divide(alpha, count)};
}

// The pixels of a square, as far as they are in the picture.
static std::vector<qColour> GetSquare(const Picture& picture, int left, int top, int side) {
    std::vector<qColour> pixels;
    for (int y = std::max(top, 0); y < std::min(top + side, picture.m_iHeight); ++y) {
        for (int x = std::max(left, 0); x < std::min(left + side, picture.m_iWidth); ++x) {
            pixels.push_back(picture.m_axPixels[size_t(y * picture.m_iWidth + x)]);
        }
    }
    return pixels;
}

static Picture Halve(const Picture& picture) {
    // A side of 1 stays 1, and GetSquare then gives fewer than four pixels. Of an odd side the
    // last row or column is left out: 5 becomes 2.
    Picture half{std::max(picture.m_iWidth / 2, 1), std::max(picture.m_iHeight / 2, 1), {}};
    for (int y = 0; y < half.m_iHeight; ++y) {
        for (int x = 0; x < half.m_iWidth; ++x) {
            half.m_axPixels.push_back(GetMean(GetSquare(picture, x * 2, y * 2, 2)));
        }
    }
    return half;
}

// Clear pixels take the colour of their neighbours, else the edge of what is drawn gets a dark seam when it is
// enlarged.
static Picture SpreadColours(const Picture& picture) {
    Picture spread = picture;
    for (int y = 0; y < picture.m_iHeight; ++y) {
        for (int x = 0; x < picture.m_iWidth; ++x) {
            qColour& pixel = spread.m_axPixels[size_t(y * picture.m_iWidth + x)];
            if (pixel.a > 0) continue;
            // Reads the picture but writes the copy, so a colour spreads by one pixel and no
            // further. The mean brings an alpha of its own, which has to go back to 0. Where all
            // neighbours are clear too, the pixel becomes black.
            pixel = GetMean(GetSquare(picture, x - 1, y - 1, 3));
            pixel.a = 0;
        }
    }
    return spread;
}

// A texture stores the upper bits of each channel; this makes them the nearest ones.
static qColour RoundColour(qdTextureFormat format, const qColour& colour) {
    auto round = [](int value, int bits) {
        int greatest = (1 << bits) - 1;
        // Scales to the range of the bits, rounds and moves the result to the upper bits. With 5
        // bits 200 becomes 24, which stands for 197; merely cutting it would give 25, which stands
        // for 206.
        return uint8_t((value * greatest + 127) / 255 << (8 - bits));
    };
    switch (format) {
        case qdTextureFormat::RGB565:
        case qdTextureFormat::CI8_RGB565:
        case qdTextureFormat::CI4_RGB565:
            return {round(colour.r, 5), round(colour.g, 6), round(colour.b, 5), 255};
        case qdTextureFormat::RGB5A3:
        case qdTextureFormat::CI8_RGB5A3:
        case qdTextureFormat::CI4_RGB5A3: {
            uint8_t alpha = round(colour.a, 3);
            // The format keeps either 5 bits a channel without alpha, or 4 bits with 3 of alpha.
            // Whatever rounds to the greatest alpha, from 237 up, takes the first form.
            if (alpha == 7 << 5) return {round(colour.r, 5), round(colour.g, 5), round(colour.b, 5), 255};
            return {round(colour.r, 4), round(colour.g, 4), round(colour.b, 4), alpha};
        }
        case qdTextureFormat::I4:
        case qdTextureFormat::I8:
        case qdTextureFormat::I8Alpha: {
            // The weights add up to 256, so full white at full alpha gives exactly 255. Alpha is
            // multiplied in, which makes clear pixels 0 whatever their colour.
            int brightness = (colour.r * 77 + colour.g * 150 + colour.b * 29) * colour.a / (255 * 256);
            uint8_t value = format == qdTextureFormat::I4 ? round(brightness, 4) : uint8_t(brightness);
            return {value, value, value, value};
        }
        default:
            return colour;
    }
}

static void CompressPicture(const Picture& picture, qdTexture& texture) {
    auto texels = texture.m_aiTexels.begin();
    for (int top = 0; top < picture.m_iHeight; top += 4) {
        for (int left = 0; left < picture.m_iWidth; left += 4) {
            qdBlockColours colours;
            for (int i = 0; i < 16; ++i) {
                // Blocks at the right and lower border repeat the last column or row. In a picture
                // 6 wide, the second block takes column 5 for columns 6 and 7 as well.
                int x = std::min(left + i % 4, picture.m_iWidth - 1), y = std::min(top + i / 4, picture.m_iHeight - 1);
                colours[size_t(i)] = picture.m_axPixels[size_t(y * picture.m_iWidth + x)];
            }
            texels = std::ranges::copy(qdCompressBlock(colours), texels).out;
        }
    }
}

static void StorePicture(const Picture& picture, std::span<const qColour> palette, qdTexture& texture) {
    std::vector<size_t> places;
    // One place in the palette for each pixel, in the order of the pixels. Without a palette the
    // list stays empty and the colours themselves are stored.
    if (!palette.empty()) places = MatchPalette(palette, picture.m_axPixels);
    qdTexels texels(texture);
    for (int y = 0; y < picture.m_iHeight; ++y) {
        for (int x = 0; x < picture.m_iWidth; ++x) {
            auto i = size_t(y * picture.m_iWidth + x);
            if (palette.empty())
                texels.Store(x, y, RoundColour(texture.m_eFormat, picture.m_axPixels[i]));
            else
                texels.StoreIndex(x, y, int(places[i]));
        }
    }
}

static void WriteLevel(ByteWriter& file, const Picture& picture, std::span<const qColour> palette,
                       qdTextureFormat format) {
    auto texture = qdCreateTexture(picture.m_iWidth, picture.m_iHeight, format);
    if (!texture) throw std::runtime_error("too large for a texture");
    // A compressed picture goes in as it is; colours are spread for the other formats only.
    if (format == qdTextureFormat::Compressed)
        CompressPicture(picture, *texture);
    else
        StorePicture(SpreadColours(picture), palette, *texture);
    qdWriteTiles(file, format, picture.m_iWidth, picture.m_iHeight, texture->m_aiTexels);
}

std::vector<uint8_t> WriteTexture(Picture picture, const TextureSettings& settings) {
    constexpr uint32_t HeaderSize = 160;
    qdTextureFormat format = settings.m_eFormat;
    int frames = settings.m_iFrames, width = picture.m_iWidth / frames;
    // The division cuts off what is left over: 100 pixels in 3 frames give 33, and 99 is not 100.
    if (width * frames != picture.m_iWidth) throw std::runtime_error("the frames are not equally wide");

    if (qdHasRGB565(format)) {
        // These formats have no alpha, so every pixel shows. It must happen before anything is
        // averaged or spread, or clear pixels would lose their colours there.
        for (qColour& pixel : picture.m_axPixels) pixel.a = 255;
    }

    ByteWriter file;
    file.Fill(HeaderSize);
    file.WriteAt(32, width);
    file.WriteAt(36, picture.m_iHeight);
    file.WriteAt(40, uint32_t(format));
    file.WriteAt(46, uint8_t(settings.m_iLevels));
    file.WriteAt(47, uint8_t(frames));
    file.WriteAt(52, settings.m_iBlendMode);

    std::vector<qColour> palette;
    // The palette's size is in bytes, two for each colour; 0 means that the format has none.
    if (size_t colours = size_t(qdGetPaletteSize(format)) / 2) {
        palette = ChoosePalette(picture.m_axPixels, colours);
        // Filled up to the full number, so that the table always has the size its format asks for.
        palette.resize(colours);
        file.WriteAt(108, file.Position());
        for (const qColour& colour : palette) file.Write(qdPackColour(format, RoundColour(format, colour)));
    }

    file.Align(32);
    // Taken after the alignment: it is both the place in the header and the start from which the
    // frames' bytes are counted.
    uint32_t texels = file.Position();
    file.WriteAt(112, texels);
    for (int frame = 0; frame < frames; ++frame) {
        Picture level = CutFrame(picture, frame, frames);
        for (int i = 0; i < settings.m_iLevels; ++i) {
            WriteLevel(file, level, palette, format);
            // Each level is made from the one before, after that one is written, so the first has
            // full size.
            level = Halve(level);
        }
    }
    qdTextureCell cell = qdGetTextureCell(format);
    uint32_t frameBytes = (file.Position() - texels) / uint32_t(frames);
    // Turns bytes into pixels by way of the format's cell, for one frame with all its levels. It
    // multiplies first, since a pixel can take less than a byte: with cells of 8 by 8 pixels in 32
    // bytes, 64 bytes are 128 pixels.
    file.WriteAt(56, frameBytes * uint32_t(cell.m_iWidth * cell.m_iHeight) / uint32_t(cell.m_iBytes));

    if (!settings.m_aiFrameTimes.empty()) {
        // The sum of all times. Without times this word and the place of the list stay as Fill
        // left them.
        file.WriteAt(48, std::accumulate(settings.m_aiFrameTimes.begin(), settings.m_aiFrameTimes.end(), 0));
        file.WriteAt(116, file.Position());
        for (int time : settings.m_aiFrameTimes) file.Write(time);
    }
    return file.Bytes();
}
