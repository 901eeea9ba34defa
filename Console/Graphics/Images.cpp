/*
 * Unpacks textures to 32-bit colours and shares the results between draws. GetImage looks among
 * the images kept for the same texel address, and unpacks anew only when none fits. Each use notes
 * the current frame number, which AgeImages advances and compares to drop what went unused. The
 * texels themselves are never compared, so TexelsChange has to be called when they change. No lock
 * guards the map, so calls must not overlap.
 */
#include "Console/Graphics/Images.h"

#include <algorithm>
#include <map>
#include <span>

#include "Console/Graphics/Texels.h"

namespace Console {

struct KeptImage {
    TextureBinding m_xTexture;
    std::vector<uint16_t> m_aiPalette;
    std::shared_ptr<const Image> m_pxImage;
    uint32_t m_iLastFrame = 0;
};

// By the place of their texels. The same ones can be there with several palettes.
static std::multimap<const uint8_t*, KeptImage> s_axImages;
static uint32_t s_iFrame = 0;
constexpr uint32_t KeptFrames = 300;

static std::span<const uint16_t> GetPalette(const TextureBinding& texture) {
    if (texture.m_eFormat == TexelFormat::CI4) return {texture.m_pxPalette, 16};
    if (texture.m_eFormat == TexelFormat::CI8) return {texture.m_pxPalette, 256};
    return {};
}

// The formats are compared before the palettes, so both palettes have the same length when
// std::equal runs. Without a palette its format doesn't matter.
static bool Fits(const KeptImage& kept, const TextureBinding& texture, std::span<const uint16_t> palette) {
    const TextureBinding& old = kept.m_xTexture;
    return old.m_eFormat == texture.m_eFormat && old.m_iWidth == texture.m_iWidth &&
           old.m_iHeight == texture.m_iHeight && old.m_iLevels == texture.m_iLevels &&
           (palette.empty() || (old.m_ePaletteFormat == texture.m_ePaletteFormat &&
                                std::equal(palette.begin(), palette.end(), kept.m_aiPalette.begin())));
}

// The remainder leads the extra row back to the first: a b / c d becomes a b a / c d c / a b a.
static void AddNeighbours(const uint32_t* colours, int width, int height, uint32_t* out) {
    for (int y = 0; y <= height; ++y) {
        const uint32_t* row = colours + y % height * width;
        out = std::copy_n(row, width, out);
        *out++ = row[0];
    }
}

static std::shared_ptr<const Image> Unpack(const TextureBinding& texture) {
    auto image = std::make_shared<Image>();
    std::vector<uint32_t> colours(size_t(texture.m_iWidth * texture.m_iHeight));
    const uint8_t* texels = texture.m_pxTexels;
    size_t size = 0;
    for (int level = 0; level < texture.m_iLevels; ++level) {
        // No side shrinks below 1: 8 x 2 goes on with 4 x 1, 2 x 1 and 1 x 1.
        int width = std::max(1, texture.m_iWidth >> level), height = std::max(1, texture.m_iHeight >> level);
        image->m_axLevels.push_back({width, height, nullptr});
        size += size_t((width + 1) * (height + 1));
    }
    // Sized once before the levels point into it, as a later resize could move the texels away
    // from under them.
    image->m_aiTexels.resize(size);
    uint32_t* unpacked = image->m_aiTexels.data();
    for (Image::Level& level : image->m_axLevels) {
        DecodeTexels(texture, texels, level.m_iWidth, level.m_iHeight, colours.data());
        AddNeighbours(colours.data(), level.m_iWidth, level.m_iHeight, unpacked);
        level.m_aiTexels = unpacked;
        unpacked += (level.m_iWidth + 1) * (level.m_iHeight + 1);
        texels += GetTexelBytes(texture.m_eFormat, level.m_iWidth, level.m_iHeight);
    }
    return image;
}

// For a slot that is read although nothing was bound to it.
static std::shared_ptr<const Image> MakeWhite() {
    auto image = std::make_shared<Image>();
    // One texel with its repeats to the right and below: (1 + 1) * (1 + 1) = 4.
    image->m_aiTexels.assign(4, 0xffffffff);
    image->m_axLevels = {{1, 1, image->m_aiTexels.data()}};
    return image;
}

std::shared_ptr<const Image> GetImage(const TextureBinding& texture) {
    static const std::shared_ptr<const Image> white = MakeWhite();
    if (!texture.m_pxTexels || texture.m_iWidth <= 0 || texture.m_iHeight <= 0 || texture.m_iLevels == 0) return white;

    std::span<const uint16_t> palette = GetPalette(texture);
    auto [first, last] = s_axImages.equal_range(texture.m_pxTexels);
    auto found = std::find_if(first, last, [&](const auto& entry) { return Fits(entry.second, texture, palette); });
    if (found == last) {
        // The palette is copied, so that Fits notices when the caller's memory holds other colours
        // later.
        KeptImage kept{texture, {palette.begin(), palette.end()}, Unpack(texture)};
        found = s_axImages.emplace(texture.m_pxTexels, std::move(kept));
    }
    found->second.m_iLastFrame = s_iFrame;
    return found->second.m_pxImage;
}

void AgeImages() {
    ++s_iFrame;
    // Used last in frame 10, an image stays through frame 310 and goes in 311. The unsigned
    // difference stays right when the counter wraps.
    std::erase_if(s_axImages, [](const auto& entry) { return s_iFrame - entry.second.m_iLastFrame > KeptFrames; });
}

// Recorded draws share ownership of their images, so they still paint with the old texels after
// this.
void TexelsChange(std::span<const uint8_t> texels) {
    s_axImages.erase(s_axImages.lower_bound(texels.data()), s_axImages.lower_bound(texels.data() + texels.size()));
}

}  // namespace Console
