/*
 * Reads and writes PNG files through libpng's simplified interface, with pixels as RGBA in rows
 * without gaps.
 */
#include "Console/Png.h"

#include <png.h>

namespace Console {

std::optional<Picture> ReadPng(const std::filesystem::path& path) {
    png_image png{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_file(&png, path.c_str())) return std::nullopt;
    // Set between the two calls: the header has given the size by now, and the second call
    // converts to this format, whose four bytes must match the layout of Colour.
    png.format = PNG_FORMAT_RGBA;
    Picture picture{int(png.width), int(png.height), std::vector<Colour>(size_t(png.width) * png.height)};
    if (!png_image_finish_read(&png, nullptr, picture.m_axPixels.data(), 0, nullptr)) return std::nullopt;
    return picture;
}

bool WritePng(const std::filesystem::path& path, std::span<const Colour> pixels, int width, int height) {
    png_image png{
        .version = PNG_IMAGE_VERSION, .width = uint32_t(width), .height = uint32_t(height), .format = PNG_FORMAT_RGBA};
    return png_image_write_to_file(&png, path.c_str(), 0, pixels.data(), 0, nullptr);
}

}  // namespace Console
