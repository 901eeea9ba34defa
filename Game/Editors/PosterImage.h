// A picture of up to 32 layers over a plain ground. Later ones cover earlier ones.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "Quessa/Display/Textures/Texture.h"

struct CPosterLayer {
    qdTexture* m_pxPicture = nullptr;  // null: it is free
    bool m_bWhole = false;             // it covers everything
    // Its middle, from the middle of the picture, to the right and downwards; and its size. 1 is the whole picture.
    float m_fX = 0, m_fY = 0, m_fWidth = 0, m_fHeight = 0;

    bool Covers(float x, float y) const;
    bool operator==(const CPosterLayer&) const = default;
};

class CPosterImage {
public:
    static constexpr int LayerCount = 32;
    static constexpr int PrintedLayer = 1;  // what stamps have printed

    std::array<CPosterLayer, LayerCount> m_axLayers;
    int m_iHidden = -1;  // a layer that is left out; -1: none

    // Null for a number that no layer has.
    CPosterLayer* Find(int layer) { return layer >= 0 && layer < LayerCount ? &m_axLayers[size_t(layer)] : nullptr; }

    // Only their solid texels count. A chosen layer stands alone over those that cover everything; -1: all are there.
    void Compose(qdTexture& target, const qColour& ground, int chosen = -1);

    // Prints the form of a layer into the print layer, or takes it away there. Without a print layer nothing happens.
    void PrintLayer(int layer, const qColour* colour);

private:
    struct Picture {
        int m_iWidth = 0, m_iHeight = 0;
        std::vector<qColour> m_axTexels;  // with an alpha of 0 or 255
    };
    const Picture* Read(const CPosterLayer& layer);
    void BurnLayer(const CPosterLayer& layer, std::vector<qColour>& texels, int width, int height);
    template <class Set>
    void Visit(const CPosterLayer& layer, const Picture& picture, int width, int height, Set set) const;

    std::map<const qdTexture*, Picture> m_axPictures;  // that were read
};
