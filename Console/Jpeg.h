// JPEG pictures: those that movies are made of.
#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <span>
#include <vector>

#include "Console/Png.h"

namespace Console {

// None when it is damaged or of another size.
std::optional<Picture> ReadJpeg(std::span<const uint8_t> bytes, int width, int height);

// The same beside the program, for pictures that will be needed soon.
std::future<std::optional<Picture>> ReadJpegAhead(std::vector<uint8_t> bytes, int width, int height);

std::vector<uint8_t> WriteJpeg(const Picture& picture, int quality);

}  // namespace Console
