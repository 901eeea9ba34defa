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

inline Vector4 ReadVector3(const uint8_t* bytes) {
    float values[3];
    std::memcpy(values, bytes, sizeof values);
    return Vector4{values[0], values[1], values[2], 1};
}

class VertexShader {
public:
    VertexShader(const PipeState& state, const VertexLayout& layout);

    // In clip space.
    Vector4 GetPosition(const uint8_t* vertex) const { return m_xProjection.Transform(GetViewPosition(vertex)); }

    // The vectors that follow the position. Colours are 0 to 255, coordinates s, t and their divisor q.
    void Shade(const uint8_t* vertex, Vector4* out) const;

private:
    struct ViewMatrices {
        Columns m_xPosition, m_xNormal;
    };

    const ViewMatrices& GetMatrices(const uint8_t* vertex) const {
        return m_axMatrices[m_xLayout.m_iMatrix < 0 ? m_xConstants.m_iMatrix
                                                    : vertex[m_xLayout.m_iMatrix] % MatrixLimit];
    }
    Vector4 GetViewPosition(const uint8_t* vertex) const {
        return GetMatrices(vertex).m_xPosition.TransformPoint(ReadVector3(vertex + m_xLayout.m_iPosition));
    }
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
