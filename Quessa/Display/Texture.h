// Textures: plain rows of texels in native words, with the frames of an animation one after another.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "Quessa/Display/Colour.h"
#include "Quessa/Kernel/Resources.h"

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

// Colours in a palette, and how many bytes of a row so many texels take.
int qdGetPaletteSize(qdTextureFormat format);
int qdGetRowBytes(qdTextureFormat format, int width);

struct qdTexture : qkResource {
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

    // Called whenever the texture is bound. False when the callback has bound something itself.
    std::function<bool(qdTexture&, int stage)> m_fnBind;
    std::function<void(qdTexture&, int stage)> m_fnUnbind;
};

// Cleared, with pixels for every frame and a palette where the format has one. Null for a size or format that there is
// not.
std::unique_ptr<qdTexture> qdCreateTexture(int width, int height, qdTextureFormat format, int frames = 1);

// Selects a frame; negative ones count from the end, and beyond it they begin anew.
int qdSetTextureFrame(qdTexture& texture, int frame);
void qdSetTextureTime(qdTexture& texture, int milliseconds);
std::unique_ptr<qkResource> qdLoadTexture(ByteReader data, const qkResourceOrigin& origin);

// Whatever a program does with single texels and palette colours goes through this view: it knows every format and
// never leaves the picture. The display finishes drawing with the texture before the view opens, and takes the changes
// when it closes.
class qdTexels {
public:
    explicit qdTexels(qdTexture& texture, int frame = 0);
    ~qdTexels();
    qdTexels(const qdTexels&) = delete;
    qdTexels& operator=(const qdTexels&) = delete;

    int Width() const;
    int Height() const;

    // Colours of 0 to 255, as the texture holds them. Outside the picture: clear black, and nothing is stored. Storing
    // into an indexed texture takes the nearest colour of its palette; compressed ones are read only.
    qColour Load(int x, int y) const;
    void Store(int x, int y, const qColour& colour);

    int LoadIndex(int x, int y) const;
    void StoreIndex(int x, int y, int index);
    qColour LoadPalette(int index) const;
    void StorePalette(int index, const qColour& colour);

private:
    qdTexture& m_xTexture;
    std::span<uint8_t> m_aiTexels;
    bool m_bChanged = false;
};
