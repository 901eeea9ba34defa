#include "Tools/Pack/TextureWriter.h"

#include <algorithm>

#include "Quessa/Display/Texture.h"
#include "Quessa/Kernel/ByteWriter.h"

// Tiles of 4 x 4 texels: sixteen pairs of alpha and red, then sixteen of green and blue. Beyond the edge the last
// texels are repeated.
static void WriteTiles(ByteWriter& file, const Console::Picture& picture) {
    for (int top = 0; top < picture.m_iHeight; top += 4) {
        for (int left = 0; left < picture.m_iWidth; left += 4) {
            uint8_t tile[64];
            for (int i = 0; i < 16; ++i) {
                int x = std::min(left + i % 4, picture.m_iWidth - 1), y = std::min(top + i / 4, picture.m_iHeight - 1);
                const qColour& pixel = picture.m_axPixels[size_t(y * picture.m_iWidth + x)];
                tile[i * 2] = pixel.a;
                tile[i * 2 + 1] = pixel.r;
                tile[i * 2 + 32] = pixel.g;
                tile[i * 2 + 33] = pixel.b;
            }
            file.WriteBytes(tile);
        }
    }
}

std::vector<uint8_t> WriteTexture(const Console::Picture& picture) {
    constexpr uint32_t HeaderSize = 160;
    ByteWriter file;
    file.Fill(HeaderSize);
    file.WriteAt(32, picture.m_iWidth);
    file.WriteAt(36, picture.m_iHeight);
    file.WriteAt(40, uint32_t(qdTextureFormat::RGBA8));
    file.WriteAt(46, uint8_t(1));    // levels
    file.WriteAt(47, uint8_t(1));    // frames
    file.WriteAt(52, uint8_t(255));  // no blend mode
    file.WriteAt(56, picture.m_iWidth * picture.m_iHeight);
    file.WriteAt(112, HeaderSize);
    WriteTiles(file, picture);
    return file.Bytes();
}
