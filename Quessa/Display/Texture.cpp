/*
 * Loads a texture whose texels stand in tiles of 4 x 4 and lays them out as plain rows, four bytes
 * for each texel. Size and format are checked first, because the buffer is made from them and
 * ReadTiles finds the place of each texel by the width and height already set in the texture.
 */
#include "Quessa/Display/Texture.h"

qdTexture::~qdTexture() = default;

// The disc holds RGBA8 in tiles of 4 x 4 texels: sixteen pairs of alpha and red, then sixteen of green and blue.
static void ReadTiles(ByteReader tiles, qdTexture& texture) {
    for (int top = 0; top < texture.m_iHeight; top += 4) {
        for (int left = 0; left < texture.m_iWidth; left += 4) {
            std::span<const uint8_t> alphaRed = tiles.ReadBytes(32), greenBlue = tiles.ReadBytes(32);
            for (int i = 0; i < 16; ++i) {
                int x = left + i % 4, y = top + i / 4;
                // Tiles are whole even where the picture ends inside them, so surplus texels are
                // read but not kept: 6 x 6 texels take four tiles, 256 bytes.
                if (x >= texture.m_iWidth || y >= texture.m_iHeight) continue;
                uint8_t* texel = &texture.m_aiTexels[size_t(y * texture.m_iWidth + x) * 4];
                texel[0] = alphaRed[i * 2 + 1];
                texel[1] = greenBlue[i * 2];
                texel[2] = greenBlue[i * 2 + 1];
                texel[3] = alphaRed[i * 2];
            }
        }
    }
}

// 32: width, height and format. 112: the offset of the texels.
std::unique_ptr<qkResource> qdLoadTexture(ByteReader data, const qkResourceOrigin&) {
    constexpr int LargestSide = 1024;
    auto texture = std::make_unique<qdTexture>();
    ByteReader header = data.At(32);
    texture->m_iWidth = header.Read<int32_t>();
    texture->m_iHeight = header.Read<int32_t>();
    texture->m_eFormat = qdTextureFormat(header.Read<int32_t>());
    ByteReader::Check(texture->m_iWidth > 0 && texture->m_iWidth <= LargestSide, "impossible width");
    ByteReader::Check(texture->m_iHeight > 0 && texture->m_iHeight <= LargestSide, "impossible height");
    ByteReader::Check(texture->m_eFormat == qdTextureFormat::RGBA8, "unknown format");
    // With both sides at most 1,024 this is at most 4,194,304, so the product fits an int.
    texture->m_iFrameBytes = texture->m_iWidth * texture->m_iHeight * 4;
    texture->m_aiTexels.resize(size_t(texture->m_iFrameBytes));
    ReadTiles(data.At(data.At(112).Read<uint32_t>()), *texture);
    return texture;
}
