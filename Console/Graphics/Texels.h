// Pictures in the texel formats: how large they are, and how they become colours and back.
#pragma once

#include <array>

#include "Console/Graphics.h"

namespace Console {

// Unpacks one picture without its smaller levels. A word holds the bytes of a Colour.
void DecodeTexels(const TextureBinding& texture, const uint8_t* texels, int width, int height, uint32_t* colours);

// A compressed block: two colours, and for each of 4 x 4 texels which mixture of them it has. When the first colour is
// not the greater number, there is one mixture less and clear texels in its place.
std::array<Colour, 4> MixBlockColours(uint16_t first, uint16_t second);
std::array<Colour, 16> DecodeBlock(const uint8_t* block);

uint16_t EncodeRGB565(const Colour& colour);
uint16_t EncodeRGB5A3(const Colour& colour);

}  // namespace Console
