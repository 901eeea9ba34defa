/*
 * Lays layers over a ground colour and lets stamps print into one of them. Read copies the texels
 * of a texture once and keeps them by its address; Visit then scales such a copy to a target and
 * hands over the solid texels. Compose and PrintLayer both work this way. As a kept copy is not
 * read again, a change to a texture must be made in the copy as well.
 */
#include "Game/Editors/PosterImage.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Kernel/Log.h"

// The edges don't count: a width of 0.5 around 0.25 covers what lies between 0 and 0.5, and a
// layer without size covers nothing.
bool CPosterLayer::Covers(float x, float y) const {
    return std::abs(x - m_fX) < m_fWidth / 2 && std::abs(y - m_fY) < m_fHeight / 2;
}

const CPosterImage::Picture* CPosterImage::Read(const CPosterLayer& layer) {
    if (!layer.m_pxPicture) return nullptr;
    auto [place, isNew] = m_axPictures.try_emplace(layer.m_pxPicture);
    Picture& picture = place->second;
    if (!isNew) return &picture;
    const qdTexels texels(*layer.m_pxPicture);
    picture.m_iWidth = texels.Width();
    picture.m_iHeight = texels.Height();
    // There is no blending. In RGBA8 an alpha of 128 is solid already; other formats need the full
    // 255.
    const int solid = layer.m_pxPicture->m_eFormat == qdTextureFormat::RGBA8 ? 128 : 255;
    for (int i = 0; i < picture.m_iWidth * picture.m_iHeight; ++i) {
        qColour texel = texels.Load(i % picture.m_iWidth, i / picture.m_iWidth);
        picture.m_axTexels.push_back({texel.r, texel.g, texel.b, uint8_t(texel.a >= solid ? 255 : 0)});
    }
    return &picture;
}

// Tells each texel of a target of that size that the layer covers, with its own texel there.
template <class Set>
void CPosterImage::Visit(const CPosterLayer& layer, const Picture& picture, int width, int height, Set set) const {
    int left = 0, top = 0, across = width, down = height;
    if (!layer.m_bWhole) {
        // The middle becomes a left edge in texels: with m_fX 0, m_fWidth 0.5 and a target 128
        // wide, left is 32 and across is 64, so columns 32 to 95 are filled.
        left = int((layer.m_fX + 0.5f - layer.m_fWidth / 2) * float(width));
        top = int((layer.m_fY + 0.5f - layer.m_fHeight / 2) * float(height));
        across = int(layer.m_fWidth * float(width));
        down = int(layer.m_fHeight * float(height));
    }
    // Only the loop is cut to the target; y - top still counts from the layer's own edge, so a
    // layer that sticks out is cropped, not squeezed. If down or across is 0 the loop body doesn't
    // run, and nothing is divided by it.
    for (int y = std::max(top, 0); y < std::min(top + down, height); ++y) {
        const qColour* row = &picture.m_axTexels[size_t((y - top) * picture.m_iHeight / down * picture.m_iWidth)];
        for (int x = std::max(left, 0); x < std::min(left + across, width); ++x) {
            const qColour& texel = row[(x - left) * picture.m_iWidth / across];
            if (texel.a) set(size_t(y * width + x), texel);
        }
    }
}

void CPosterImage::BurnLayer(const CPosterLayer& layer, std::vector<qColour>& texels, int width, int height) {
    const Picture* picture = Read(layer);
    if (picture) Visit(layer, *picture, width, height, [&](size_t at, const qColour& texel) { texels[at] = texel; });
}

void CPosterImage::Compose(qdTexture& target, const qColour& ground, int chosen) {
    const int width = target.m_iWidth, height = target.m_iHeight;
    std::vector<qColour> texels(size_t(width * height), qColour{ground.r, ground.g, ground.b, 255});
    for (int i = 0; i < LayerCount; ++i) {
        const CPosterLayer& layer = m_axLayers[size_t(i)];
        // m_iHidden wins over the rest, even for a layer that is chosen or covers everything.
        const bool isSeen = i != m_iHidden && (chosen < 0 || i == chosen || layer.m_bWhole);
        if (isSeen) BurnLayer(layer, texels, width, height);
    }
    qdTexels result(target);
    for (int i = 0; i < width * height; ++i) result.Store(i % width, i / width, texels[size_t(i)]);
}

void CPosterImage::PrintLayer(int layer, const qColour* colour) {
    const CPosterLayer *form = Find(layer), &paper = m_axLayers[PrintedLayer];
    // Reading the paper here also makes sure that its copy exists with all its texels before one
    // of them is written below.
    if (!form || form->m_bWhole || !Read(*form) || !Read(paper)) return;
    qdTexture& target = *paper.m_pxPicture;
    if (target.m_eFormat != qdTextureFormat::RGB5A3 && target.m_eFormat != qdTextureFormat::RGBA8) {
        qkPrintf("  BAD TEXT FORMAT\n");
        return;
    }
    Picture& printed = m_axPictures[&target];
    // Taking away writes an alpha of 0, which Visit skips, so what lies below the print layer is
    // seen again.
    const qColour ink = colour ? qColour{colour->r, colour->g, colour->b, 255} : qColour{0, 0, 0, 0};
    qdTexels texels(target);
    Visit(*form, *Read(*form), target.m_iWidth, target.m_iHeight, [&](size_t at, const qColour&) {
        printed.m_axTexels[at] = ink;
        texels.Store(int(at) % target.m_iWidth, int(at) / target.m_iWidth, ink);
    });
}
