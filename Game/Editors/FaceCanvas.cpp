#include "Game/Editors/FaceCanvas.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "Console/Graphics.h"
#include "Quessa/Display/Textures/Texels.h"

static constexpr int Tolerance = 12;

static uint8_t Mix(int colour, int other, int alpha) {
    return uint8_t((colour * alpha + other * (255 - alpha)) / 255);
}

CFaceCanvas::CFaceCanvas(const qdTexture& bare, const qdTexture* worn, const qdTexture* mask)
    : m_pxPicture(qdCreateTexture(Size, Size, qdTextureFormat::RGBA8)),
      m_axBare(Read(bare)),
      m_axFirst(worn ? Read(*worn) : m_axBare),
      m_aiRegions(size_t(Size * Size), 255) {
    const Picture regions = mask ? Read(*mask) : Picture();
    for (size_t i = 0; i < regions.size(); ++i) {
        m_aiRegions[i] = regions[i].r & 0xf8;
        if (regions[i].g > 0) m_axLine.emplace_back(i, regions[i].g);
    }
    Show(m_axFirst);
    BeginCoat();
}

CFaceCanvas::Picture CFaceCanvas::Read(const qdTexture& texture) {
    const qdTexels texels(const_cast<qdTexture&>(texture));  // nothing is stored
    Picture picture;
    for (int i = 0; i < Size * Size; ++i) {
        qColour colour = texels.Load(i % Size * texture.m_iWidth / Size, i / Size * texture.m_iHeight / Size);
        picture.push_back({colour.r, colour.g, colour.b, 255});
    }
    return picture;
}

void CFaceCanvas::Replace(const Picture& face) {
    Show(face);
    BeginCoat();
}

void CFaceCanvas::Show(const Picture& face) {
    m_axFace = face;
    Show();
}

void CFaceCanvas::Show() {
    Picture shown = m_axFace;
    for (const auto& [texel, alpha] : m_axLine) {
        for (uint8_t qColour::*part : {&qColour::r, &qColour::g, &qColour::b})
            shown[texel].*part = Mix(m_axBare[texel].*part, shown[texel].*part, alpha);
    }
    std::memcpy(m_pxPicture->m_aiTexels.data(), shown.data(), shown.size() * sizeof(qColour));
    Console::TexelsChange(m_pxPicture->m_aiTexels);
}

// ---- Single texels

bool CFaceCanvas::Covers(int region, size_t texel) const {
    int own = m_aiRegions[texel];
    if (own == 0 || region == CFaceAnywhere) return own != 0;
    if (region == CFaceWhole) return own > CFaceEyes + Tolerance;
    return std::abs(own - region) <= Tolerance;
}

// Paint fades towards the edge of its region: that of lips only so far that the edge shows no steps, blush far.
void CFaceCanvas::Soften(int region) {
    if (m_iSoftRegion == region) return;
    m_iSoftRegion = region;
    m_aiSoftness.clear();
    const int reach = region == CFaceLips ? 1 : region == CFaceCheeks ? 7 : 3, side = 2 * reach + 1, all = side * side;
    for (int place = 0; place < Size * Size; ++place) {
        int count = 0;
        for (int i = 0; i < all; ++i) {
            int x = place % Size + i % side - reach, y = place / Size + i / side - reach;
            count += Covers(region, At(std::clamp(x, 0, Size - 1), std::clamp(y, 0, Size - 1)));
        }
        m_aiSoftness.push_back(uint8_t(std::max(2 * count - all, 0) * 255 / all));
    }
}

// Paint that comes twice neither darkens nor lightens more than once.
static uint8_t MixOnce(uint8_t colour, uint8_t now, uint8_t before, int alpha) {
    uint8_t painted = Mix(colour, before, alpha);
    if (painted == before) return now;
    return painted < before ? std::min(now, painted) : std::max(now, painted);
}

void CFaceCanvas::Blend(size_t texel, const qColour& colour, bool once) {
    qColour& face = m_axFace[texel];
    const qColour& before = m_axBelowCoat[texel];
    for (uint8_t qColour::*part : {&qColour::r, &qColour::g, &qColour::b}) {
        face.*part =
            once ? MixOnce(colour.*part, face.*part, before.*part, colour.a) : Mix(colour.*part, face.*part, colour.a);
    }
}

qColour CFaceCanvas::MixNeighbours(int x, int y, int region) const {
    int count = 0, red = 0, green = 0, blue = 0;
    for (int v = std::max(y - 1, 0); v <= std::min(y + 1, Size - 1); ++v) {
        for (int u = std::max(x - 1, 0); u <= std::min(x + 1, Size - 1); ++u) {
            if ((u == x && v == y) || !Covers(region, At(u, v))) continue;
            const qColour& texel = m_axFace[At(u, v)];
            ++count;
            red += texel.r, green += texel.g, blue += texel.b;
        }
    }
    if (count == 0) return {0, 0, 0, 0};
    return {uint8_t(red / count), uint8_t(green / count), uint8_t(blue / count), 128};
}

// ---- Brushes

// Made smaller it takes the mean of its texels, so that its edge stays soft.
const CFaceCanvas::Brush& CFaceCanvas::GetBrush(const qdTexture& texture, float scale) {
    if (m_xBrush.m_pxTexture == &texture && m_xBrush.m_fScale == scale) return m_xBrush;
    m_xBrush = {&texture, scale, int(float(texture.m_iWidth) * scale), int(float(texture.m_iHeight) * scale), {}};
    const qdTexels texels(const_cast<qdTexture&>(texture));  // nothing is stored
    const int across = std::max(int(1 / scale), 1);
    for (int i = 0; i < m_xBrush.m_iWidth * m_xBrush.m_iHeight; ++i) {
        int left = int(float(i % m_xBrush.m_iWidth) / scale), top = int(float(i / m_xBrush.m_iWidth) / scale);
        int red = 0, green = 0, blue = 0, alpha = 0;
        for (int j = 0; j < across * across; ++j) {
            qColour c = texels.Load(left + j % across, top + j / across);
            red += c.r * c.a, green += c.g * c.a, blue += c.b * c.a, alpha += c.a;
        }
        int sum = std::max(alpha, 1);
        m_xBrush.m_axTexels.push_back(
            {uint8_t(red / sum), uint8_t(green / sum), uint8_t(blue / sum), uint8_t(alpha / (across * across))});
    }
    return m_xBrush;
}

static qColour Tint(const qColour& texel, const qColour& paint) {
    return {uint8_t(texel.r * paint.r / 255), uint8_t(texel.g * paint.g / 255), uint8_t(texel.b * paint.b / 255),
            texel.a};
}

void CFaceCanvas::Stamp(const CFaceStroke& stroke, float u, float v) {
    if (!stroke.m_pxBrush) return;
    Soften(stroke.m_iRegion);
    const Brush& brush = GetBrush(*stroke.m_pxBrush, stroke.m_fScale);
    const bool takesPaint = stroke.m_pxBrush->m_eFormat == qdTextureFormat::RGBA8;
    const int left = int(u * Size) - brush.m_iWidth / 2, top = int(v * Size) - brush.m_iHeight / 2;
    for (int y = std::max(top, 0); y < std::min(top + brush.m_iHeight, Size); ++y) {
        for (int x = std::max(left, 0); x < std::min(left + brush.m_iWidth, Size); ++x) {
            qColour colour = brush.m_axTexels[size_t((y - top) * brush.m_iWidth + x - left)];
            if (colour.a == 0 || !Covers(stroke.m_iRegion, At(x, y))) continue;
            if (stroke.m_eKind == CFaceStroke::Smudge) {
                qColour mixed = MixNeighbours(x, y, stroke.m_iRegion);
                colour = {mixed.r, mixed.g, mixed.b, uint8_t(mixed.a * colour.a / 255)};
            } else if (stroke.m_eKind == CFaceStroke::Wipe) {
                const qColour& bare = m_axBare[At(x, y)];
                colour = {bare.r, bare.g, bare.b, colour.a};
            } else if (takesPaint) {
                colour = Tint(colour, stroke.m_xPaint);
            }
            if (stroke.m_eKind == CFaceStroke::Paint) {
                colour.a = uint8_t(colour.a * m_aiSoftness[At(x, y)] / 255);
            }
            Blend(At(x, y), colour, stroke.m_eKind != CFaceStroke::Smudge);
        }
    }
    Show();
}

// ---- Large surfaces

// All of a cheek or a lid at full strength would be a bruise.
static int GetStrength(int region) {
    return region == CFaceCheeks ? 130 : region == CFaceEyes ? 170 : 255;
}

void CFaceCanvas::Fill(float u, float v, int region, const qColour* colour) {
    size_t seed = At(std::clamp(int(u * Size), 0, Size - 1), std::clamp(int(v * Size), 0, Size - 1));
    if (!Covers(region, seed)) return;
    Soften(region);
    for (size_t i = 0; i < m_axFace.size(); ++i) {
        if (m_aiRegions[i] != m_aiRegions[seed]) continue;
        if (colour) {
            const auto alpha = uint8_t(m_aiSoftness[i] * GetStrength(region) / 255);
            Blend(i, {colour->r, colour->g, colour->b, alpha}, true);
        } else {
            m_axFace[i] = m_axBare[i];
        }
    }
    Show();
}

std::optional<std::pair<float, float>> CFaceCanvas::FindRegion(float u, float v, int region, float reach) const {
    std::optional<std::pair<float, float>> nearest;
    const auto getTexel = [](float at) { return std::clamp(int(at * Size), 0, Size - 1); };
    for (int row = getTexel(v - reach); row <= getTexel(v + reach); ++row) {
        for (int column = getTexel(u - reach); column <= getTexel(u + reach); ++column) {
            const float x = (float(column) + 0.5f) / Size, y = (float(row) + 0.5f) / Size;
            const float distance = std::hypot(x - u, y - v);
            if (distance < reach && Covers(region, At(column, row))) nearest = {x, y}, reach = distance;
        }
    }
    return nearest;
}

void CFaceCanvas::PrintDecal(const qdTexture& decal) {
    const bool hasKey = decal.m_eFormat != qdTextureFormat::RGBA8;  // magenta is clear
    const qdTexels texels(const_cast<qdTexture&>(decal));           // nothing is stored
    for (int i = 0; i < Size * Size; ++i) {
        qColour c = texels.Load(i % Size * decal.m_iWidth / Size, i / Size * decal.m_iHeight / Size);
        bool isKey = hasKey && c.r >= 248 && c.g < 8 && c.b >= 248;
        if (m_aiRegions[size_t(i)] != 0 && !isKey) Blend(size_t(i), c, false);
    }
    Show();
}

void CFaceCanvas::Mirror(bool toLeft) {
    for (int y = 0; y < Size; ++y) {
        for (int x = 0; x < Size / 2; ++x) {
            size_t left = At(x, y), right = At(Size - 1 - x, y);
            if (m_aiRegions[left] == 0 || m_aiRegions[right] == 0) continue;
            if (toLeft) std::swap(left, right);
            m_axFace[right] = m_axFace[left];
        }
    }
    Show();
}
