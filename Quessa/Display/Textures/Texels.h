// Single texels and palette colours, as a program reads and writes them.
#pragma once

#include "Quessa/Display/Textures/Texture.h"

// A colour of 0 to 255 as the 16-bit word of a format without a palette, or of the palette of one that has it. Bits
// that a word has no room for are lost: they read as zeroes.
uint16_t qdPackColour(qdTextureFormat format, const qColour& colour);
qColour qdUnpackColour(qdTextureFormat format, uint16_t word);

// This view knows every format and never leaves the picture. What was drawn with the texture before it stays as it was.
class qdTexels {
public:
    explicit qdTexels(qdTexture& texture, int frame = 0);
    ~qdTexels();
    qdTexels(const qdTexels&) = delete;
    qdTexels& operator=(const qdTexels&) = delete;

    int Width() const { return m_xTexture.m_iWidth; }
    int Height() const { return m_xTexture.m_iHeight; }

    // Outside the picture: clear black, and nothing is stored. Storing into an indexed texture takes the nearest colour
    // of its palette. Formats of one channel give it as all four, and take red, or alpha for I8Alpha. Compressed
    // textures are only read.
    qColour Load(int x, int y) const;
    void Store(int x, int y, const qColour& colour);

    // For textures with a palette; others have index 0 everywhere and no colours.
    int LoadIndex(int x, int y) const;
    void StoreIndex(int x, int y, int index);
    qColour GetPaletteEntry(int index) const;
    void SetPaletteEntry(int index, const qColour& colour);

private:
    // The bytes of the cell that holds a texel; none outside the picture.
    std::span<uint8_t> GetCell(int x, int y) const;
    bool IsInPalette(int index) const;
    int FindNearest(const qColour& colour) const;

    qdTexture& m_xTexture;
    std::span<uint8_t> m_aiTexels;
    bool m_bChanged = false;
};
