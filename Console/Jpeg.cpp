/*
 * Converts between JPEG bytes and pictures with TurboJPEG, decoding either at once or on another
 * thread.
 */
#include "Console/Jpeg.h"

#include <turbojpeg.h>

#include <memory>

namespace Console {

using Handle = std::unique_ptr<void, decltype(&tjDestroy)>;

std::optional<Picture> ReadJpeg(std::span<const uint8_t> bytes, int width, int height) {
    Handle decoder(tjInitDecompress(), tjDestroy);
    int ownWidth, ownHeight, sampling, space;
    // The size is checked before decoding, because the pixel buffer is made for the expected width
    // and height.
    if (tjDecompressHeader3(decoder.get(), bytes.data(), bytes.size(), &ownWidth, &ownHeight, &sampling, &space) != 0 ||
        ownWidth != width || ownHeight != height) {
        return std::nullopt;
    }
    Picture picture{width, height, std::vector<Colour>(size_t(width) * size_t(height))};
    auto* pixels = reinterpret_cast<uint8_t*>(picture.m_axPixels.data());
    // Stopping on warnings rejects damaged data that might otherwise yield a partly broken
    // picture.
    if (tjDecompress2(decoder.get(), bytes.data(), bytes.size(), pixels, width, 0, height, TJPF_RGBA,
                      TJFLAG_STOPONWARNING) != 0) {
        return std::nullopt;
    }
    return picture;
}

std::future<std::optional<Picture>> ReadJpegAhead(std::vector<uint8_t> bytes, int width, int height) {
    // The task owns the moved bytes, so the caller need not keep them. Destroying the future waits
    // for the decoding to end.
    return std::async(std::launch::async,
                      [bytes = std::move(bytes), width, height] { return ReadJpeg(bytes, width, height); });
}

std::vector<uint8_t> WriteJpeg(const Picture& picture, int quality) {
    Handle encoder(tjInitCompress(), tjDestroy);
    auto* pixels = reinterpret_cast<const uint8_t*>(picture.m_axPixels.data());
    uint8_t* bytes = nullptr;
    unsigned long size = 0;
    tjCompress2(encoder.get(), pixels, picture.m_iWidth, 0, picture.m_iHeight, TJPF_RGBA, &bytes, &size, TJSAMP_420,
                quality, 0);
    // The library allocated this buffer, so it is copied and then given back with tjFree.
    std::vector<uint8_t> jpeg(bytes, bytes + size);
    tjFree(bytes);
    return jpeg;
}

}  // namespace Console
