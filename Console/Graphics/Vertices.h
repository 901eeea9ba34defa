// The first station of a draw: its vertices are moved, lit and given their texture coordinates.
#pragma once

#include <array>

#include "Console/Graphics/Vector.h"

namespace Console {

// A vertex is a row of vectors: its position, then the colour of each channel, then each generated coordinate.
constexpr int VertexVectorLimit = 1 + 2 + CoordinateLimit;

inline size_t CountVertexVectors(const PipeKey& key) {
    return 1u + key.m_iChannels + key.m_iCoordinates;
}

class VertexShader {
public:
    VertexShader(const PipeState& state, const VertexLayout& layout);

    // The position is in clip space. Colours are 0 to 255, coordinates s, t and their divisor q.
    void Shade(const uint8_t* vertex, Vector4* out) const;

private:
    struct ViewMatrices {
        Columns m_xPosition, m_xNormal;
    };

    Vector4 ReadNormal(const uint8_t* vertex) const;
    Vector4 ReadColour(const uint8_t* vertex) const;
    Vector4 ReadSource(CoordinateSource source, const uint8_t* vertex, Vector4 colour) const;

    Vector4 ShadeChannel(size_t channel, Vector4 vertexColour, Vector4 position, Vector4 normal) const;
    Vector4 AddLights(const ColourChannel& channel, Vector4 ambient, Vector4 position, Vector4 normal) const;
    Vector4 Generate(size_t coordinate, const uint8_t* vertex, Vector4 colour) const;

    const PipeKey& m_xKey;
    const PipeConstants& m_xConstants;
    const VertexLayout m_xLayout;
    Columns m_xProjection;
    std::array<ViewMatrices, MatrixLimit> m_axMatrices;  // of which only the used ones are filled
    std::array<Columns, CoordinateLimit> m_axTextureMatrices, m_axPostMatrices;
    bool m_bLit = false;
};

}  // namespace Console
