// Textures: plain rows of texels in native words, with the frames of an animation one after another.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "Quessa/Display/Colour.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/Watched.h"

// The numbers stand in files.
enum class qdTextureFormat : uint8_t {
    RGBA8 = 15,
    RGB5A3 = 16,
    CI8_RGB565 = 17,
    CI8_RGB5A3 = 18,
    CI4_RGB565 = 19,
    CI4_RGB5A3 = 20,
    Compressed = 21,
    I4 = 22,
    RGB565 = 23,
    I8 = 29,
    I8Alpha = 30,  // as I8; a render target fills it from alpha instead of red
};

bool qdHasRGB565(qdTextureFormat format);      // in its palette or its texels: no alpha
int qdGetPaletteSize(qdTextureFormat format);  // bytes, two for each colour; 0 without a palette

// The smallest piece of a picture that has bytes of its own: a texel, two of four bits, or a compressed block.
struct qdTextureCell {
    int m_iWidth, m_iHeight;  // texels
    int m_iBytes;

    int GetColumns(int width) const { return (width + m_iWidth - 1) / m_iWidth; }
    int GetRows(int height) const { return (height + m_iHeight - 1) / m_iHeight; }
};
qdTextureCell qdGetTextureCell(qdTextureFormat format);
int qdGetPictureBytes(qdTextureFormat format, int width, int height);
int qdGetSideOfLevel(int side, int level);

struct qdTexture;
using qdTextureCallback = std::function<bool(qdTexture&, int stage)>;

struct qdTexture : qkResource, qkHeapObject<qkModule::qDisplay>, qkWatched<qdTexture> {
    ~qdTexture() override;

    int m_iWidth = 0, m_iHeight = 0;
    qdTextureFormat m_eFormat = qdTextureFormat::RGBA8;
    uint8_t m_iLevels = 1;       // smaller pictures of each frame, the frame itself counted
    uint8_t m_iBlendMode = 255;  // qdBlendMode for those who draw actors and sets
    std::vector<uint16_t> m_aiPalette;

    int m_iFrameBytes = 0;
    int m_iFrameCount = 1, m_iFrame = 0;
    std::vector<int> m_aiFrameTimes;  // none: not timed
    std::vector<uint8_t> m_aiTexels;

    float m_fScrollU = 0, m_fScrollV = 0;  // added to the coordinates while it is bound

    // Called whenever the texture is bound; false when the callback has bound something itself. And when another one
    // takes its place.
    qdTextureCallback m_fnBind, m_fnUnbind;
};

// Null again when the texture has gone: it may have come from another package, which leaves earlier.
class qdTextureLink {
public:
    qdTextureLink(qdTexture* texture = nullptr) {
        if (texture) m_pxTexture = texture->Watch();
    }
    operator qdTexture*() const { return m_pxTexture.lock().get(); }
    qdTexture* operator->() const { return *this; }

private:
    std::weak_ptr<qdTexture> m_pxTexture;
};

// Gives a texture clear texels for every frame and level, and a palette where the format has one. False for a size or
// format that there is not.
bool qdMakeTexture(qdTexture& texture, int width, int height, qdTextureFormat format, int frames = 1, int levels = 1);
std::unique_ptr<qdTexture> qdCreateTexture(int width, int height, qdTextureFormat format, int frames = 1);

// Selects a frame; negative ones count from the end, and beyond it they begin anew. The one that it took is returned.
int qdSetTextureFrame(qdTexture& texture, int frame);

// The frame that is shown at a time, in the unit of the texture's frame times.
int qdGetTextureFrameForTime(const qdTexture& texture, int time);
void qdSetTextureTime(qdTexture& texture, int time);

std::unique_ptr<qkResource> qdLoadTexture(ByteReader data, const qkResourceOrigin& origin);
