// Reads textures for a batch of pixels.
#pragma once

#include "Console/Graphics/Batch.h"
#include "Console/Graphics/Images.h"

namespace Console {

struct TexturePlaces {
    Lane<float> m_afS, m_afT;
    Lane<float> m_afLevel;  // how many times the picture is to be halved; only read when it has smaller levels
};

void SampleImage(const TextureBinding& texture, const Image& image, const TexturePlaces& places, int count,
                 ColourPlanes& out);

}  // namespace Console
