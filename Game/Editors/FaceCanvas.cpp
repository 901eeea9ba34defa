/*
 * Paints in memory on 128 by 128 texels and copies the result into the shown texture after each
 * operation. The mask gives each texel a region number, which decides whether a brush, a fill or a
 * decal may touch it. Beside the present face there are three others to return to: the bare one,
 * the first one, and the one below the present coat. SaveUndo begins a new coat, and single-pass
 * painting is reckoned from the face that it saved.
 */
#include "Game/Editors/FaceCanvas.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Console/Graphics.h"
#include "Quessa/Display/Textures/Texels.h"

// Skin is what 255 becomes once its low three bits are dropped. It is 7 away from CFaceWhole, thus
// within the tolerance.
static constexpr int Tolerance = 12, Skin = 248;

// With alpha 255 only "colour" counts, with 0 only "other". 200 over 100 at alpha 128 is 38300 /
// 255 = 150.
static uint8_t Mix(int colour, int other, int alpha) {
    return uint8_t((colour * alpha + other * (255 - alpha)) / 255);
}

CFaceCanvas::CFaceCanvas(const qdTexture& bare, const qdTexture* worn, const qdTexture* mask)
    : m_pxPicture(qdCreateTexture(Size, Size, qdTextureFormat::RGBA8)),
      m_axBare(Read(bare)),
      m_axFirst(worn ? Read(*worn) : m_axBare),
      m_aiRegions(size_t(Size * Size), Skin) {
    const Picture regions = mask ? Read(*mask) : Picture();
    // Without the low bits, 50 becomes 48, 75 becomes 72 and 100 becomes 96, all still within the
    // tolerance. A red below 8 becomes 0 and is protected.
    for (size_t i = 0; i < regions.size(); ++i) m_aiRegions[i] = regions[i].r & 0xf8;
    Show(m_axFirst);
    SaveUndo();
}

CFaceCanvas::Picture CFaceCanvas::Read(const qdTexture& texture) {
    const qdTexels texels(const_cast<qdTexture&>(texture));  // nothing is stored
    Picture picture;
    for (int i = 0; i < Size * Size; ++i) {
        // Takes the nearest texel without smoothing: of a texture 256 wide, column 5 reads column
        // 10. Alpha becomes 255 everywhere, so IsBare compares nothing but colours.
        qColour colour = texels.Load(i % Size * texture.m_iWidth / Size, i / Size * texture.m_iHeight / Size);
        picture.push_back({colour.r, colour.g, colour.b, 255});
    }
    return picture;
}

void CFaceCanvas::Replace(const Picture& face) {
    Show(face);
    SaveUndo();
}

void CFaceCanvas::Show(const Picture& face) {
    m_axFace = face;
    Show();
}

void CFaceCanvas::Show() {
    std::memcpy(m_pxPicture->m_aiTexels.data(), m_axFace.data(), m_axFace.size() * sizeof(qColour));
    Console::TexelsChange(m_pxPicture->m_aiTexels);
}

// ---- Single texels

bool CFaceCanvas::Covers(int region, size_t texel) const {
    int own = m_aiRegions[texel];
    // A protected texel is refused even for CFaceAnywhere.
    if (own == 0 || region == CFaceAnywhere) return own != 0;
    return std::abs(own - region) <= Tolerance;
}

// Paint that comes twice neither darkens nor lightens more than once.
static uint8_t MixOnce(uint8_t colour, uint8_t now, uint8_t before, int alpha) {
    // Reckoned from the face below the coat, so a second pass gives the same value again. With 100
    // before, 200 at alpha 128 gives 150; a softer edge of alpha 64 gives 125 later, and the 150
    // stays.
    uint8_t painted = Mix(colour, before, alpha);
    if (painted == before) return now;
    return painted < before ? std::min(now, painted) : std::max(now, painted);
}

void CFaceCanvas::BlendTexel(size_t texel, const qColour& colour, bool once) {
    qColour& face = m_axFace[texel];
    const qColour& before = m_axBelowCoat[texel];
    for (uint8_t qColour::*part : {&qColour::r, &qColour::g, &qColour::b}) {
        face.*part =
            once ? MixOnce(colour.*part, face.*part, before.*part, colour.a) : Mix(colour.*part, face.*part, colour.a);
    }
}

// The mean of up to eight neighbours, without the texel itself and without those beyond the edge.
// Alpha 128 moves the texel about halfway towards it; alpha 0 says that no neighbour counted, and
// PaintStroke then leaves the texel alone.
qColour CFaceCanvas::MixNeighbours(int x, int y, int region) const {
    int count = 0, red = 0, green = 0, blue = 0;
    for (int v = std::max(y - 1, 0); v <= std::min(y + 1, Size - 1); ++v) {
        for (int u = std::max(x - 1, 0); u <= std::min(x + 1, Size - 1); ++u) {
            constexpr int Wider = 15;
            if ((u == x && v == y) || std::abs(m_aiRegions[At(u, v)] - region) >= Wider) continue;
            const qColour& texel = m_axFace[At(u, v)];
            ++count;
            red += texel.r, green += texel.g, blue += texel.b;
        }
    }
    if (count == 0) return {0, 0, 0, 0};
    return {uint8_t(red / count), uint8_t(green / count), uint8_t(blue / count), 128};
}

// ---- Brushes

// Paint has 32 steps in each of its colours.
static qColour Tint(const qColour& texel, const qColour& paint) {
    // Adding 16 rounds to the nearest: a white brush texel with paint 128 gives (255 * 16 + 16) /
    // 32 = 128.
    auto tint = [](int part, int of) { return uint8_t((part * (of / 8) + 16) / 32); };
    return {tint(texel.r, paint.r), tint(texel.g, paint.g), tint(texel.b, paint.b), texel.a};
}

// A soft brush is tinted with the paint, a hard one is printed as it is.
void CFaceCanvas::PaintStroke(const CFaceStroke& stroke, float u, float v) {
    if (!stroke.m_pxBrush) return;
    const qdTexels brush(const_cast<qdTexture&>(*stroke.m_pxBrush));  // nothing is stored
    const bool isSoft = stroke.m_pxBrush->m_eFormat == qdTextureFormat::RGBA8;
    const float scale = stroke.m_fScale, width = float(brush.Width()) * scale, height = float(brush.Height()) * scale;
    // The brush is centred on the place: 64 texels at scale 0.25 are 16 wide, and u = 0.5 puts
    // them on columns 56 to 71. The loops cut off what lies outside the picture.
    const int left = int(u * Size) - int(width / 2), top = int(v * Size) - int(height / 2);
    for (int y = std::max(top, 0); y < std::min(top + int(height), Size); ++y) {
        for (int x = std::max(left, 0); x < std::min(left + int(width), Size); ++x) {
            qColour colour = brush.Load(int(float(x - left) / scale), int(float(y - top) / scale));
            if (!Covers(stroke.m_iRegion, At(x, y))) continue;
            if (!isSoft) {
                if (colour.a == 255) SetTexel(At(x, y), colour);
                continue;
            }
            if (stroke.m_eKind == CFaceStroke::Smudge) {
                // This reads the face while it is being changed, so texels smudged a moment ago,
                // above and to the left, already count.
                colour = MixNeighbours(x, y, stroke.m_iRegion);
            } else if (stroke.m_eKind == CFaceStroke::Wipe) {
                const qColour& bare = m_axBare[At(x, y)];
                colour = {bare.r, bare.g, bare.b, colour.a};
            } else {
                colour = Tint(colour, stroke.m_xPaint);
            }
            // A smudge mixes with the face as it is now and therefore goes further with each pass;
            // paint and sponge keep to one pass per coat.
            if (colour.a > 0) BlendTexel(At(x, y), colour, stroke.m_eKind != CFaceStroke::Smudge);
        }
    }
    Show();
}

// ---- Large surfaces

void CFaceCanvas::FillRegion(float u, float v, int region, const qColour* colour) {
    // A place at the very edge, u = 1, would be column 128 and is held at 127.
    const size_t seed = At(std::clamp(int(u * Size), 0, Size - 1), std::clamp(int(v * Size), 0, Size - 1));
    if (!Covers(region, seed)) return;
    for (size_t i = 0; i < m_axFace.size(); ++i) {
        // The tolerance counts only for the seed. What is filled has exactly the same mask value
        // as the seed, wherever it lies.
        if (m_aiRegions[i] == m_aiRegions[seed]) SetTexel(i, colour ? *colour : m_axBare[i]);
    }
    Show();
}

void CFaceCanvas::ApplyDecal(const qdTexture& decal) {
    const bool isHard = decal.m_eFormat != qdTextureFormat::RGBA8;  // then magenta is clear, too
    const qdTexels texels(const_cast<qdTexture&>(decal));           // nothing is stored
    for (int i = 0; i < Size * Size; ++i) {
        qColour c = texels.Load(i % Size * decal.m_iWidth / Size, i / Size * decal.m_iHeight / Size);
        const bool isClear = isHard && (c.a < 255 || (c.r >= 248 && c.g < 8 && c.b >= 248));
        const int region = m_aiRegions[size_t(i)];
        // The range takes in lips, eyes and cheeks, which are 48, 72 and 96 in the mask. It is
        // mixed with the present face, so a half-clear decal gets stronger when it is applied
        // twice.
        if (!isClear && ((region >= 40 && region <= 112) || region == Skin)) BlendTexel(size_t(i), c, false);
    }
    Show();
}

void CFaceCanvas::MirrorFace(bool toLeft) {
    for (int y = 0; y < Size; ++y) {
        for (int x = 0; x < Size / 2; ++x) {
            size_t left = At(x, y), right = At(Size - 1 - x, y);
            // One protected texel keeps its counterpart unchanged as well, whichever way the copy
            // goes.
            if (m_aiRegions[left] == 0 || m_aiRegions[right] == 0) continue;
            if (toLeft) std::swap(left, right);
            m_axFace[right] = m_axFace[left];
        }
    }
    Show();
}
