// Pictures in the texel formats: how large they are, and how they become colours and back.
#pragma once

#include "Console/Graphics.h"

namespace Console {

// Unpacks one picture without its smaller levels. A word holds the bytes of a Colour.
void DecodeTexels(const TextureBinding& texture, const uint8_t* texels, int width, int height, uint32_t* colours);

uint16_t EncodeRGB565(const Colour& colour);
uint16_t EncodeRGB5A3(const Colour& colour);

}  // namespace Console
