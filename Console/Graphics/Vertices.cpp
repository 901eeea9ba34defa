#include "Console/Graphics/Vertices.h"

namespace Console {

static Vector4 ReadVector3(const uint8_t* bytes) {
    float values[3];
    std::memcpy(values, bytes, sizeof values);
    return Vector4{values[0], values[1], values[2], 1};
}

static Vector4 ReadVector2(const uint8_t* bytes) {
    float values[2];
    std::memcpy(values, bytes, sizeof values);
    return Vector4{values[0], values[1], 1, 1};
}

static Vector4 ReadColour(const uint8_t* bytes) {
    return Vector4{float(bytes[0]), float(bytes[1]), float(bytes[2]), float(bytes[3])};
}

static Vector4 ToVector(const std::array<float, 3>& values) {
    return Vector4{values[0], values[1], values[2], 0};
}

VertexShader::VertexShader(const PipeState& state, const VertexLayout& layout)
    : m_xKey(state.m_xKey),
      m_xConstants(state.m_xConstants),
      m_xLayout(layout),
      m_xProjection(state.m_xConstants.m_xProjection) {
    auto prepare = [&](size_t slot) {
        m_axMatrices[slot] = {Columns(m_xConstants.m_axPositionMatrices[slot]),
                              Columns(m_xConstants.m_axNormalMatrices[slot])};
        m_axMatrices[slot].m_xPosition.w[3] = 1;
    };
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
    size_t slot = m_xLayout.m_iMatrix < 0 ? m_xConstants.m_iMatrix : vertex[m_xLayout.m_iMatrix] % MatrixLimit;
    const ViewMatrices& matrices = m_axMatrices[slot];
    Vector4 position = matrices.m_xPosition.TransformPoint(ReadVector3(vertex + m_xLayout.m_iPosition));
    *out++ = m_xProjection.Transform(position);

    Vector4 vertexColour =
        m_xLayout.m_iColour < 0 ? Vector4{255, 255, 255, 255} : ReadColour(vertex + m_xLayout.m_iColour);
    Vector4 normal = m_xLayout.m_iNormal < 0 ? Vector4{0, 0, -1, 0} : ReadVector3(vertex + m_xLayout.m_iNormal);
    if (m_bLit) normal = Normalise3(matrices.m_xNormal.TransformDirection(normal));
    const Vector4* colours = out;
    for (int i = 0; i < m_xKey.m_iChannels; ++i) *out++ = Light(i, vertexColour, position, normal);
    for (int i = 0; i < m_xKey.m_iCoordinates; ++i) *out++ = Generate(i, vertex, colours[0]);
}

Vector4 VertexShader::Light(int index, Vector4 vertexColour, Vector4 position, Vector4 normal) const {
    Vector4 registerAmbient = Console::ToVector(m_xConstants.m_axAmbient[size_t(index)]);
    Vector4 registerMaterial = Console::ToVector(m_xConstants.m_axMaterial[size_t(index)]);
    auto light = [&](const ColourChannel& channel) {
        Vector4 material = channel.m_bVertexMaterial ? vertexColour : registerMaterial;
        if (!channel.m_bLit) return material;
        Vector4 ambient = channel.m_bVertexAmbient ? vertexColour : registerAmbient;
        return material * Clamp(AddLights(channel, ambient, position, normal), 0, 255) / 255;
    };
    const ColourChannel& colourChannel = m_xKey.m_axColourChannels[size_t(index)];
    const ColourChannel& alphaChannel = m_xKey.m_axAlphaChannels[size_t(index)];
    Vector4 colour = light(colourChannel);
    if (alphaChannel != colourChannel) colour[3] = light(alphaChannel)[3];
    return colour;
}

static float Fall(const std::array<float, 3>& factors, float x) {
    return factors[0] + factors[1] * x + factors[2] * x * x;
}

static float GetAttenuation(Attenuation kind, const Light& light, Vector4 toLight, float distance, Vector4 normal) {
    float angle = 0;
    switch (kind) {
        case Attenuation::None:
            return 1;
        case Attenuation::Specular: {
            if (Dot3(normal, toLight) <= 0) return 0;
            Vector4 towardsEye{0, 0, 1, 0};
            angle = distance = std::max(0.0f, Dot3(normal, Normalise3(toLight + towardsEye)));
            break;
        }
        case Attenuation::Spot:
            angle = std::max(0.0f, -Dot3(toLight, ToVector(light.m_afDirection)));
            break;
    }
    float divisor = Fall(light.m_afDistance, distance);
    return divisor > 0 ? std::max(0.0f, Fall(light.m_afAngle, angle)) / divisor : 0;
}

Vector4 VertexShader::AddLights(const ColourChannel& channel, Vector4 sum, Vector4 position, Vector4 normal) const {
    for (size_t i = 0; i < LightLimit; ++i) {
        if (!(channel.m_iLights >> i & 1)) continue;
        const Console::Light& light = m_xConstants.m_axLights[i];
        Vector4 toLight = channel.m_eAttenuation == Attenuation::Specular ? -ToVector(light.m_afDirection)
                                                                          : ToVector(light.m_afPosition) - position;
        float distance = std::sqrt(Dot3(toLight, toLight));
        if (distance > 0) toLight /= distance;
        float strength = GetAttenuation(channel.m_eAttenuation, light, toLight, distance, normal);
        float facing = Dot3(normal, toLight);
        if (channel.m_eDiffuse == Diffuse::Signed) strength *= facing;
        if (channel.m_eDiffuse == Diffuse::Clamped) strength *= std::max(0.0f, facing);
        sum += Console::ToVector(light.m_xColour) * strength;
    }
    return sum;
}

Vector4 VertexShader::Generate(int index, const uint8_t* vertex, Vector4 colour) const {
    const CoordinateGeneration& generation = m_xKey.m_axCoordinates[size_t(index)];
    Vector4 coordinate{0, 0, generation.m_eSource == CoordinateSource::Normal ? -1.0f : 1.0f, 1};
    int part = -1;
    switch (generation.m_eSource) {
        case CoordinateSource::TexCoord0:
            part = m_xLayout.m_aiTexCoords[0];
            break;
        case CoordinateSource::TexCoord1:
            part = m_xLayout.m_aiTexCoords[1];
            break;
        case CoordinateSource::Position:
            part = m_xLayout.m_iPosition;
            break;
        case CoordinateSource::Normal:
            part = m_xLayout.m_iNormal;
            break;
        case CoordinateSource::RasterRedGreen:
            coordinate = Vector4{colour[0] / 255, colour[1] / 255, 1, 1};
            break;
    }
    bool flat =
        generation.m_eSource == CoordinateSource::TexCoord0 || generation.m_eSource == CoordinateSource::TexCoord1;
    if (part >= 0) coordinate = flat ? ReadVector2(vertex + part) : ReadVector3(vertex + part);
    if (generation.m_bMatrix) coordinate = m_axTextureMatrices[size_t(index)].TransformPoint(coordinate);
    if (generation.m_bNormalise) coordinate = Normalise3(coordinate);
    if (generation.m_bPostMatrix) coordinate = m_axPostMatrices[size_t(index)].TransformPoint(coordinate);
    return coordinate;
}

}  // namespace Console
