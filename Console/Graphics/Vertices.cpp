/*
 * Turns the raw bytes of a vertex into lit colours and texture coordinates. The constructor lays
 * out the matrices of a draw once, as columns, and notes whether a channel is lit; Shade then only
 * reads this state, vertex by vertex. Colours are made first, from material, ambient and lights,
 * and handed on to the coordinates. Key and constants are held by reference, so they have to
 * outlive the shader.
 */
#include "Console/Graphics/Vertices.h"

namespace Console {

static Vector4 ReadVector2(const uint8_t* bytes) {
    float values[2];
    std::memcpy(values, bytes, sizeof values);
    return Vector4{values[0], values[1], 1, 1};
}

VertexShader::VertexShader(const PipeState& state, const VertexLayout& layout)
    : m_xKey(state.m_xKey),
      m_xConstants(state.m_xConstants),
      m_xLayout(layout),
      m_xProjection(state.m_xConstants.m_xProjection) {
    auto prepare = [&](size_t slot) {
        m_axMatrices[slot] = {Columns(m_xConstants.m_axPositionMatrices[slot]),
                              Columns(m_xConstants.m_axNormalMatrices[slot])};
        // The projection multiplies its last column by this component; left at 0, that column
        // would be lost.
        m_axMatrices[slot].m_xPosition.w[3] = 1;  // the fourth row that the matrix leaves out
    };
    // Without a matrix index all vertices share one slot; with one, a vertex byte may pick any
    // slot.
    if (layout.m_iMatrix < 0) {
        prepare(m_xConstants.m_iMatrix);
    } else {
        for (size_t slot = 0; slot < MatrixLimit; ++slot) prepare(slot);
    }
    for (size_t i = 0; i < m_xKey.m_iCoordinates; ++i) {
        if (m_xKey.m_axCoordinates[i].m_bMatrix) m_axTextureMatrices[i] = Columns(m_xConstants.m_axTextureMatrices[i]);
        if (m_xKey.m_axCoordinates[i].m_bPostMatrix) m_axPostMatrices[i] = Columns(m_xConstants.m_axPostMatrices[i]);
    }
    for (size_t i = 0; i < m_xKey.m_iChannels; ++i) {
        m_bLit |= m_xKey.m_axColourChannels[i].m_bLit || m_xKey.m_axAlphaChannels[i].m_bLit;
    }
}

void VertexShader::Shade(const uint8_t* vertex, Vector4* out) const {
    Vector4 position{}, normal{};  // in view space; only light asks for them
    if (m_bLit) {
        position = GetViewPosition(vertex);
        normal = Normalise3(GetMatrices(vertex).m_xNormal.TransformDirection(ReadNormal(vertex)));
    }
    // Channels must come before coordinates, since Generate may take the first finished colour as
    // its source.
    const Vector4* colours = out;
    for (int i = 0; i < m_xKey.m_iChannels; ++i) *out++ = ShadeChannel(size_t(i), ReadColour(vertex), position, normal);
    for (int i = 0; i < m_xKey.m_iCoordinates; ++i) *out++ = Generate(size_t(i), vertex, colours[0]);
}

Vector4 VertexShader::ReadNormal(const uint8_t* vertex) const {
    return m_xLayout.m_iNormal < 0 ? Vector4{0, 0, -1, 1} : ReadVector3(vertex + m_xLayout.m_iNormal);
}

Vector4 VertexShader::ReadColour(const uint8_t* vertex) const {
    if (m_xLayout.m_iColour < 0) return Vector4{255, 255, 255, 255};
    Colour colour;
    std::memcpy(&colour, vertex + m_xLayout.m_iColour, sizeof colour);
    return ToVector(colour);
}

Vector4 VertexShader::ShadeChannel(size_t index, Vector4 vertexColour, Vector4 position, Vector4 normal) const {
    // Light scales the material: with a material of 200, a sum of 51 gives 200 * 51 / 255 = 40,
    // while a sum of 300 is cut to 255 and leaves 200.
    auto light = [&](const ColourChannel& channel) {
        Vector4 material = channel.m_bVertexMaterial ? vertexColour : ToVector(m_xConstants.m_axMaterial[index]);
        if (!channel.m_bLit) return material;
        Vector4 ambient = channel.m_bVertexAmbient ? vertexColour : ToVector(m_xConstants.m_axAmbient[index]);
        return material * Clamp(AddLights(channel, ambient, position, normal), 0, 255) / 255;
    };
    const ColourChannel& colourChannel = m_xKey.m_axColourChannels[index];
    const ColourChannel& alphaChannel = m_xKey.m_axAlphaChannels[index];
    Vector4 colour = light(colourChannel);
    // The first call has computed alpha with the colour's settings, so a second is needed only
    // where they differ.
    if (alphaChannel != colourChannel) colour[3] = light(alphaChannel)[3];
    return colour;
}

static float Fall(const std::array<float, 3>& factors, float x) {
    return factors[0] + factors[1] * x + factors[2] * x * x;
}

// The quadratic of the angle's cosine, divided by that of the distance. With distance factors 1,
// 0, 0.01 and a distance of 10 the divisor is 2, which halves the light. A divisor of zero or less
// gives no light instead of a division.
static float GetAttenuation(Attenuation kind, const Light& light, Vector4 toLight, float distance, Vector4 normal) {
    float angle = 0;
    switch (kind) {
        case Attenuation::None:
            return 1;
        case Attenuation::Specular: {
            if (Dot3(normal, toLight) <= 0) return 0;
            Vector4 towardsEye{0, 0, 1, 0};
            // The cosine between the normal and the vector halfway from light to eye replaces the
            // distance too, so both quadratics get it.
            angle = distance = std::max(0.0f, Dot3(normal, Normalise3(toLight + towardsEye)));
            break;
        }
        case Attenuation::Spot:
            // toLight points back at the light, hence the minus.
            angle = std::max(0.0f, -Dot3(toLight, ToVector(light.m_afDirection)));
            break;
    }
    float divisor = Fall(light.m_afDistance, distance);
    return divisor > 0 ? std::max(0.0f, Fall(light.m_afAngle, angle)) / divisor : 0;
}

Vector4 VertexShader::AddLights(const ColourChannel& channel, Vector4 sum, Vector4 position, Vector4 normal) const {
    for (size_t i = 0; i < LightLimit; ++i) {
        // One bit for each light: a mask of 5 picks lights 0 and 2.
        if (!(channel.m_iLights >> i & 1)) continue;
        const Light& light = m_xConstants.m_axLights[i];
        Vector4 toLight = channel.m_eAttenuation == Attenuation::Specular ? -ToVector(light.m_afDirection)
                                                                          : ToVector(light.m_afPosition) - position;
        float distance = std::sqrt(Dot3(toLight, toLight));
        if (distance > 0) toLight /= distance;
        float strength = GetAttenuation(channel.m_eAttenuation, light, toLight, distance, normal);
        float facing = Dot3(normal, toLight);
        // Signed light may take away from the sum, which is clamped only after the last light, in
        // ShadeChannel.
        if (channel.m_eDiffuse == Diffuse::Signed) strength *= facing;
        if (channel.m_eDiffuse == Diffuse::Clamped) strength *= std::max(0.0f, facing);
        sum += ToVector(light.m_xColour) * strength;
    }
    return sum;
}

Vector4 VertexShader::ReadSource(CoordinateSource source, const uint8_t* vertex, Vector4 colour) const {
    auto readTexCoord = [&](int part) { return part < 0 ? Vector4{0, 0, 1, 1} : ReadVector2(vertex + part); };
    switch (source) {
        case CoordinateSource::TexCoord0:
            return readTexCoord(m_xLayout.m_aiTexCoords[0]);
        case CoordinateSource::TexCoord1:
            return readTexCoord(m_xLayout.m_aiTexCoords[1]);
        case CoordinateSource::Position:
            return ReadVector3(vertex + m_xLayout.m_iPosition);
        case CoordinateSource::Normal:
            return ReadNormal(vertex);
        case CoordinateSource::RasterRedGreen:
            break;
    }
    // Red and green become s and t from 0 to 1: 51 gives 0.2.
    return Vector4{colour[0] / 255, colour[1] / 255, 1, 1};
}

// The order counts: the post matrix comes after normalising, so its scale and offset survive.
Vector4 VertexShader::Generate(size_t index, const uint8_t* vertex, Vector4 colour) const {
    const CoordinateGeneration& generation = m_xKey.m_axCoordinates[index];
    Vector4 coordinate = ReadSource(generation.m_eSource, vertex, colour);
    if (generation.m_bMatrix) coordinate = m_axTextureMatrices[index].TransformPoint(coordinate);
    if (generation.m_bNormalise) coordinate = Normalise3(coordinate);
    if (generation.m_bPostMatrix) coordinate = m_axPostMatrices[index].TransformPoint(coordinate);
    return coordinate;
}

}  // namespace Console
