// Textures as the pipe reads them: unpacked to colours once, and kept until their texels change.
#pragma once

#include <memory>
#include <vector>

#include "Console/Graphics.h"

namespace Console {

struct Image {
    // Rows have one more texel than the width says, and there is one more row: the first ones once more, so that the
    // neighbours to the right and below always follow.
    struct Level {
        int m_iWidth, m_iHeight;
        const uint32_t* m_aiTexels;
    };
    std::vector<Level> m_axLevels;
    std::vector<uint32_t> m_aiTexels;  // the bytes of a Colour
};

std::shared_ptr<const Image> GetImage(const TextureBinding& texture);

// Called after each shown frame: forgets what has not been drawn for a while.
void AgeImages();

}  // namespace Console
