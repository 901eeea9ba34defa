/*
 * Makes textures, loads them from resources and selects the frame of an animation. qdCreateTexture
 * and qdLoadTexture both go through qdMakeTexture, which sets size, format, counts and buffers
 * together so that they agree; the loader then fills the palette, the frame times and the texels.
 * Frames lie one after another, each with its levels from the largest down. Sizes in bytes come
 * from the format's cell, so that single texels, pairs of half bytes and blocks share one formula.
 */
#include "Quessa/Display/Textures/Texture.h"

#include <algorithm>
#include <numeric>

#include "Console/Graphics.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Display/Textures/Tiles.h"
#include "Quessa/Kernel/Log.h"

// Eleven levels take the largest side down to one texel: 1,024 >> 10 = 1.
constexpr int LargestSide = 1024, LevelLimit = 11;

static bool IsFormat(int number) {
    // Numbers between RGB565 and I8 have no format, so a single range would let them through.
    return (number >= int(qdTextureFormat::RGBA8) && number <= int(qdTextureFormat::RGB565)) ||
           number == int(qdTextureFormat::I8) || number == int(qdTextureFormat::I8Alpha);
}

bool qdHasRGB565(qdTextureFormat format) {
    return format == qdTextureFormat::RGB565 || format == qdTextureFormat::CI8_RGB565 ||
           format == qdTextureFormat::CI4_RGB565;
}

int qdGetPaletteSize(qdTextureFormat format) {
    switch (format) {
        case qdTextureFormat::CI8_RGB565:
        case qdTextureFormat::CI8_RGB5A3:
            return 512;
        case qdTextureFormat::CI4_RGB565:
        case qdTextureFormat::CI4_RGB5A3:
            return 32;
        default:
            return 0;
    }
}

qdTextureCell qdGetTextureCell(qdTextureFormat format) {
    switch (format) {
        case qdTextureFormat::RGBA8:
            return {1, 1, 4};
        case qdTextureFormat::RGB5A3:
        case qdTextureFormat::RGB565:
            return {1, 1, 2};
        case qdTextureFormat::CI4_RGB565:
        case qdTextureFormat::CI4_RGB5A3:
        case qdTextureFormat::I4:
            return {2, 1, 1};
        case qdTextureFormat::Compressed:
            return {4, 4, 8};
        default:
            return {1, 1, 1};
    }
}

int qdGetPictureBytes(qdTextureFormat format, int width, int height) {
    qdTextureCell cell = qdGetTextureCell(format);
    // Cells at the edge count in full: a compressed picture of 5 x 5 texels has 2 x 2 blocks, 32
    // bytes.
    return cell.GetColumns(width) * cell.GetRows(height) * cell.m_iBytes;
}

int qdGetSideOfLevel(int side, int level) {
    // A side that has reached one texel stays there while the other still shrinks: 8 x 2, 4 x 1, 2
    // x 1, 1 x 1.
    return std::max(side >> level, 1);
}

qdTexture::~qdTexture() {
    qdForgetTexture(*this);
    qdForgetScreenGrab(*this);
    // The buffer still exists here, as members are destroyed only after this body.
    Console::TexelsChange(m_aiTexels);
}

static bool IsSize(int side) {
    return side > 0 && side <= LargestSide;
}

bool qdMakeTexture(qdTexture& texture, int width, int height, qdTextureFormat format, int frames, int levels) {
    // All checks come before the first assignment, so a refused call leaves the texture as it was.
    if (!IsSize(width) || !IsSize(height) || !IsFormat(int(format))) return false;
    if (frames <= 0 || levels <= 0 || levels > LevelLimit) return false;
    texture.m_iWidth = width;
    texture.m_iHeight = height;
    texture.m_eFormat = format;
    texture.m_iLevels = uint8_t(levels);
    texture.m_iFrameCount = frames;
    texture.m_iFrameBytes = 0;
    for (int level = 0; level < levels; ++level) {
        // The step from one frame to the next includes every level: RGBA8 of 8 x 8 with two levels
        // takes 256 + 64 = 320 bytes.
        texture.m_iFrameBytes +=
            qdGetPictureBytes(format, qdGetSideOfLevel(width, level), qdGetSideOfLevel(height, level));
    }
    texture.m_aiTexels.resize(size_t(texture.m_iFrameBytes) * size_t(frames));
    // The size is in bytes, two for each colour, which makes 256 or 16 entries; qdTexels tells the
    // width of an index by that count.
    texture.m_aiPalette.resize(size_t(qdGetPaletteSize(format)) / 2);
    return true;
}

std::unique_ptr<qdTexture> qdCreateTexture(int width, int height, qdTextureFormat format, int frames) {
    auto texture = std::make_unique<qdTexture>();
    return qdMakeTexture(*texture, width, height, format, frames) ? std::move(texture) : nullptr;
}

static int Wrap(int value, int count) {
    int rest = value % count;
    // The remainder takes the sign of the value: -1 of 4 frames gives -1, which becomes 3. The
    // count must not be 0.
    return rest < 0 ? rest + count : rest;
}

int qdSetTextureFrame(qdTexture& texture, int frame) {
    texture.m_iFrame = Wrap(frame, texture.m_iFrameCount);
    return texture.m_iFrame;
}

int qdGetTextureFrameForTime(const qdTexture& texture, int time) {
    int total = std::accumulate(texture.m_aiFrameTimes.begin(), texture.m_aiFrameTimes.end(), 0);
    // Without frame times, or with nothing but zeroes, there is nothing to wrap around, and Wrap
    // would divide by 0.
    if (total == 0) return 0;
    time = Wrap(time, total);
    // The time is now below the total, so the walk stops before the list ends. With times 100, 0
    // and 50, 120 leaves 20 after frame 0, passes the empty frame 1 and stops at frame 2.
    int frame = 0;
    while (time >= texture.m_aiFrameTimes[size_t(frame)]) time -= texture.m_aiFrameTimes[size_t(frame++)];
    return frame;
}

void qdSetTextureTime(qdTexture& texture, int time) {
    qdSetTextureFrame(texture, qdGetTextureFrameForTime(texture, time));
}

static void ReadPalette(ByteReader file, qdTexture& texture) {
    for (uint16_t& colour : texture.m_aiPalette) colour = file.Read<uint16_t>();
}

static void ReadFrameTimes(ByteReader file, qdTexture& texture) {
    // Wider than the times, so that the sum cannot overflow before it is checked.
    // qdGetTextureFrameForTime adds them up in an int.
    int64_t total = 0;
    for (int frame = 0; frame < texture.m_iFrameCount; ++frame) {
        auto time = file.Read<int32_t>();
        total += time;
        ByteReader::Check(time >= 0 && total <= INT32_MAX, "impossible frame times");
        texture.m_aiFrameTimes.push_back(time);
    }
}

// Each level has tiles of its own.
static void ReadFrame(ByteReader file, qdTexture& texture, int frame) {
    std::span<uint8_t> room = std::span(texture.m_aiTexels).subspan(size_t(frame * texture.m_iFrameBytes));
    for (int level = 0; level < texture.m_iLevels; ++level) {
        int width = qdGetSideOfLevel(texture.m_iWidth, level), height = qdGetSideOfLevel(texture.m_iHeight, level);
        qdReadTiles(file, texture.m_eFormat, width, height, room);
        // Moves on by the size as plain rows, not as tiles, in step with the sum in qdMakeTexture.
        room = room.subspan(size_t(qdGetPictureBytes(texture.m_eFormat, width, height)));
    }
}

// 32: width, height and format. 46: levels and frames. 48: time of all frames, 0 when it is not timed. 52: blend mode.
// 56: texels from one frame to the next. 108: offsets of palette, texels and frame times; 0 without a palette.
std::unique_ptr<qkResource> qdLoadTexture(ByteReader data, const qkResourceOrigin&) {
    ByteReader header = data.At(32);
    // Declarators are evaluated from left to right, so the reads follow the order in the file. The
    // same holds for those below.
    auto width = header.Read<int32_t>(), height = header.Read<int32_t>(), number = header.Read<int32_t>();
    if (!IsFormat(number)) {
        qkPrintf("Unsupported Texture format: %d\n", number);
        return nullptr;
    }
    auto format = qdTextureFormat(number);
    header.Skip(2);
    auto levels = header.Read<uint8_t>(), frames = header.Read<uint8_t>();
    bool timed = header.Read<int32_t>() != 0;
    ByteReader::Check(IsSize(width) && IsSize(height), "impossible size");
    // Needs the checked size, and comes before qdMakeTexture sets aside room for that many frames.
    data.CheckCount(frames, size_t(qdGetTiledBytes(format, width, height)));
    auto texture = std::make_unique<qdTexture>();
    // Size and format have passed already, so only the counts can fail here.
    ByteReader::Check(qdMakeTexture(*texture, width, height, format, frames, levels), "no frames or too many levels");
    texture->m_iBlendMode = header.Read<uint8_t>();
    header.Skip(3);
    size_t texelsPerFrame = header.Read<uint32_t>();

    header = data.At(108);
    auto palette = header.Read<uint32_t>(), texels = header.Read<uint32_t>(), frameTimes = header.Read<uint32_t>();
    if (palette) ReadPalette(data.At(palette), *texture);
    // Otherwise the list stays empty, and qdGetTextureFrameForTime gives frame 0 for any time.
    if (timed && frameTimes) ReadFrameTimes(data.At(frameTimes), *texture);
    qdTextureCell cell = qdGetTextureCell(format);
    // Multiplied before it is divided, as a block has fewer bytes than texels: 4,096 compressed
    // texels are 4,096 x 8 / 16 = 2,048 bytes. This step is the file's own and need not equal
    // m_iFrameBytes.
    size_t bytesPerFrame = texelsPerFrame * size_t(cell.m_iBytes) / size_t(cell.m_iWidth * cell.m_iHeight);
    for (int frame = 0; frame < frames; ++frame) {
        ReadFrame(data.At(texels + size_t(frame) * bytesPerFrame), *texture, frame);
    }
    return texture;
}
