// A colour of four bytes, as pictures, textures and vertices hold it.
#pragma once

#include <cstdint>

namespace Console {

struct Colour {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    bool operator==(const Colour&) const = default;
};

}  // namespace Console
