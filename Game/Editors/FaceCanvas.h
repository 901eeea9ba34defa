// The picture of a face while somebody paints it, and the way back. Teeth, mouth and neck share the picture: where the
// mask is 0 nothing ever changes.
#pragma once

#include <memory>
#include <vector>

#include "Quessa/Display/Textures/Texture.h"

// The red of the mask, give or take 12. The whole face is what isn't lips, eyes or cheeks.
enum CFaceRegion : int { CFaceAnywhere = -1, CFaceLips = 50, CFaceEyes = 75, CFaceCheeks = 100, CFaceWhole = 255 };

struct CFaceStroke {
    enum Kind { Paint, Wipe, Smudge } m_eKind = Paint;
    const qdTexture* m_pxBrush = nullptr;
    float m_fScale = 0.25f;
    qColour m_xPaint;
    int m_iRegion = CFaceAnywhere;
};

class CFaceCanvas {
public:
    static constexpr int Size = 128;

    // The bare face, the one that she has now (null: it is bare), and the mask (null: there is skin everywhere).
    CFaceCanvas(const qdTexture& bare, const qdTexture* worn, const qdTexture* mask);

    qdTexture& GetPicture() const { return *m_pxPicture; }
    bool IsBare() const { return m_axFace == m_axBare; }

    // ---- Places are parts of the picture, from its upper left corner

    // Within one coat the same paint covers a place only once.
    void PaintStroke(const CFaceStroke& stroke, float u, float v);

    // Fills the whole region at that place, provided that "region" covers it. Without a colour it becomes bare again.
    void FillRegion(float u, float v, int region, const qColour* colour);

    void ApplyDecal(const qdTexture& decal);  // onto the whole face
    void MirrorFace(bool toLeft);             // one half of the picture onto the other
    void WipeAll() { Replace(m_axBare); }

    void SaveUndo() { m_axBelowCoat = m_axFace; }
    void RestoreUndo() { Show(m_axBelowCoat); }  // takes the coat off
    void Reset() { Replace(m_axFirst); }         // as it was at the beginning

private:
    using Picture = std::vector<qColour>;

    static Picture Read(const qdTexture& texture);
    static size_t At(int x, int y) { return size_t(y * Size + x); }
    bool Covers(int region, size_t texel) const;
    void SetTexel(size_t texel, const qColour& colour) { m_axFace[texel] = {colour.r, colour.g, colour.b, 255}; }
    void BlendTexel(size_t texel, const qColour& colour, bool once);
    qColour MixNeighbours(int x, int y, int region) const;
    void Replace(const Picture& face);
    void Show(const Picture& face);
    void Show();

    std::unique_ptr<qdTexture> m_pxPicture;
    Picture m_axFace, m_axBare, m_axFirst;
    Picture m_axBelowCoat;  // as the face was when the present one began
    std::vector<uint8_t> m_aiRegions;
};
