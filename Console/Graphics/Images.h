// Textures as the pipe reads them: unpacked to colours once, and kept until their texels change.
#pragma once

#include <memory>
#include <vector>

#include "Console/Graphics.h"

namespace Console {

struct Image {
    struct Level {
        int m_iWidth, m_iHeight;
        const Colour* m_pxColours;
    };
    std::vector<Level> m_axLevels;
    std::vector<Colour> m_axColours;
};

std::shared_ptr<const Image> GetImage(const TextureBinding& texture);

// Called after each shown frame: forgets what has not been drawn for a while.
void AgeImages();

}  // namespace Console
