// The graphics pipe: it takes triangles, lines and points with the state of their draw and paints them into the frame
// buffer. A draw is recorded and the caller goes on; the painting is done when somebody needs its result. The frame
// buffer is FrameWidth x FrameHeight pixels, its origin at the top left.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "Console/Colour.h"

namespace Console {

// ---- What is drawn

constexpr int FrameWidth = 640, FrameHeight = 576;

// Points and lines are one pixel wide. The corners of a quad go around its edge.
enum class Primitive : uint8_t { Points, Lines, LineStrip, Triangles, TriangleStrip, TriangleFan, Quads };

// Where the parts of a vertex lie in it, in bytes. Positions and normals are three floats, texture coordinates two, a
// colour is four bytes; matrix is one byte, the slot of position and normal matrix. -1 stands for a part that it does
// not have: then its normal is (0, 0, -1) and its colour white.
struct VertexLayout {
    int16_t m_iStride = 0;
    int8_t m_iPosition = 0;
    int8_t m_iNormal = -1;
    int8_t m_iColour = -1;
    int8_t m_aiTexCoords[2] = {-1, -1};
    int8_t m_iMatrix = -1;
};

// ---- How it is drawn: the key says which steps its pixels go through, the constants with which numbers.

enum class ColourInput : uint8_t {
    Previous,
    PreviousAlpha,
    Register0,
    Register0Alpha,
    Register1,
    Register1Alpha,
    Register2,
    Register2Alpha,
    Texture,
    TextureAlpha,
    Raster,
    RasterAlpha,
    One,
    Half,
    Constant,
    Zero
};
enum class AlphaInput : uint8_t { Previous, Register0, Register1, Register2, Texture, Raster, Constant, Zero };

// The last four give d, and add c where a is greater than b, or equal to it: by their red, or channel by channel.
enum class CombinerOperation : uint8_t { Add, Subtract, IfRedGreater, IfRedEqual, IfGreater, IfEqual };

// (d +- ((1 - c) a + c b) + bias / 2) x scale. The result is the next stage's Previous (the first one's is black and
// clear), and the last one's is drawn.
template <class Input>
struct Combination {
    Input a = Input::Zero, b = Input::Zero, c = Input::Zero, d = Input::Zero;
    CombinerOperation m_eOperation = CombinerOperation::Add;
    int8_t m_iBias = 0;         // -1, 0 or 1
    uint8_t m_iScaleShift = 0;  // 0, 1 or 2; 3 halves
    bool m_bClamp = true;
};

constexpr int StageLimit = 16, TextureLimit = 8, CoordinateLimit = 8, LightLimit = 8, MatrixLimit = 10;

struct CombinerStage {
    int8_t m_iTexture = -1;     // slot of the texture, or none
    int8_t m_iCoordinate = -1;  // the generated coordinate that it is read at
    int8_t m_iChannel = -1;     // colour channel 0 or 1, or none
    Combination<ColourInput> m_xColour{.d = ColourInput::Previous};
    Combination<AlphaInput> m_xAlpha{.d = AlphaInput::Previous};
};

enum class Diffuse : uint8_t { None, Signed, Clamped };
enum class Attenuation : uint8_t { None, Specular, Spot };

struct ColourChannel {
    bool m_bLit = false;
    bool m_bVertexAmbient = false, m_bVertexMaterial = true;  // else their registers
    Diffuse m_eDiffuse = Diffuse::None;
    Attenuation m_eAttenuation = Attenuation::None;
    uint8_t m_iLights = 0;  // a bit for each light

    bool operator==(const ColourChannel&) const = default;
};

enum class CoordinateSource : uint8_t { TexCoord0, TexCoord1, Position, Normal, RasterRedGreen };

struct CoordinateGeneration {
    CoordinateSource m_eSource = CoordinateSource::TexCoord0;
    bool m_bMatrix = false;     // the coordinate's texture matrix, else as it is
    bool m_bNormalise = false;  // then made unit length
    bool m_bPostMatrix = false;
};

enum class Compare : uint8_t { Never, Less, Equal, LessOrEqual, Greater, NotEqual, GreaterOrEqual, Always };
enum class Cull : uint8_t { None, Front, Back };                     // the front's corners go clockwise on the screen
enum class BlendKind : uint8_t { None, Blend, Subtract, LogicAnd };  // subtract: destination - source, no factors
enum class BlendFactor : uint8_t {
    Zero,
    One,
    SourceColour,
    OneMinusSourceColour,
    SourceAlpha,
    OneMinusSourceAlpha,
    DestinationAlpha,
    OneMinusDestinationAlpha,
    DestinationColour,
    OneMinusDestinationColour
};

struct PipeKey {
    uint8_t m_iStages = 1, m_iChannels = 1, m_iCoordinates = 0;
    std::array<CombinerStage, StageLimit> m_axStages{};
    std::array<ColourChannel, 2> m_axColourChannels{}, m_axAlphaChannels{};
    std::array<CoordinateGeneration, CoordinateLimit> m_axCoordinates{};

    Cull m_eCull = Cull::None;
    Compare m_eDepthCompare = Compare::LessOrEqual;
    bool m_bDepthWrite = true;
    Compare m_eAlphaCompare = Compare::Always;  // against the constant reference
    BlendKind m_eBlend = BlendKind::None;
    BlendFactor m_eSource = BlendFactor::One, m_eDestination = BlendFactor::Zero;
    bool m_bWriteRed = true, m_bWriteGreen = true, m_bWriteBlue = true, m_bWriteAlpha = true;
    bool m_bFixedAlpha = false;  // writes the constant alpha in place of the computed one
    bool m_bFog = false;
    bool m_bFrameHasAlpha = true;  // else destination alpha reads as 255
};

// Rows from left to right and top to bottom, in native words. Four-bit texels lie two in a byte, the left one in its
// high half, each row beginning a new byte. Compressed ones are rows of blocks of 4 x 4 texels, 8 bytes each: two
// colours in RGB565, their high bytes first, then a byte for each row, the left texel in its highest bits.
enum class TexelFormat : uint8_t { I4, I8, CI4, CI8, RGB565, RGB5A3, RGBA8, Compressed };

// Bytes of a row, and of a picture with its smaller levels. For compressed ones a row is a row of blocks.
size_t GetRowBytes(TexelFormat format, int width);
size_t GetTexelBytes(TexelFormat format, int width, int height, int levels = 1);

enum class Filter : uint8_t { Nearest, Linear };

struct TextureBinding {
    const uint8_t* m_pxTexels = nullptr;  // smaller levels follow the first one
    const uint16_t* m_pxPalette = nullptr;
    int16_t m_iWidth = 0, m_iHeight = 0;
    TexelFormat m_eFormat = TexelFormat::RGBA8, m_ePaletteFormat = TexelFormat::RGB5A3;
    uint8_t m_iLevels = 1;
    bool m_bRepeatS = true, m_bRepeatT = true;
    Filter m_eFilter = Filter::Linear, m_eBetweenLevels = Filter::Nearest;
};

// Column vectors, as the pipe multiplies them: out = rows x (x, y, z, 1).
using Matrix3x4 = std::array<std::array<float, 4>, 3>;
using Matrix3x3 = std::array<std::array<float, 3>, 3>;
using Matrix4x4 = std::array<std::array<float, 4>, 4>;

// In view space. Brightness falls with the angle by a0 + a1 x + a2 x^2 and with the distance by 1 / (k0 + k1 d + k2
// d^2). For specular channels it shines along its direction from far away, wherever it stands.
struct Light {
    Colour m_xColour;
    std::array<float, 3> m_afPosition{}, m_afDirection{};
    std::array<float, 3> m_afAngle{1, 0, 0}, m_afDistance{1, 0, 0};
};

struct Rectangle {
    int m_iX = 0, m_iY = 0, m_iWidth = 0, m_iHeight = 0;
};

struct PipeConstants {
    std::array<Matrix3x4, MatrixLimit> m_axPositionMatrices{};
    std::array<Matrix3x3, MatrixLimit> m_axNormalMatrices{};
    uint8_t m_iMatrix = 0;  // for vertices without a slot of their own
    std::array<Matrix3x4, CoordinateLimit> m_axTextureMatrices{}, m_axPostMatrices{};

    Matrix4x4 m_xProjection{};  // visible depth is -w to 0, both included
    Rectangle m_xScissor;
    float m_fViewportX = 0, m_fViewportY = 0, m_fViewportWidth = 0, m_fViewportHeight = 0;

    std::array<std::array<int16_t, 4>, 3> m_aiRegisters{};  // of the combiner: r, g, b, a, each -1024 to 1023
    std::array<Colour, StageLimit> m_axStageConstants{};
    std::array<Colour, 2> m_axAmbient{}, m_axMaterial{};
    std::array<Light, LightLimit> m_axLights{};
    std::array<TextureBinding, TextureLimit> m_axTextures{};

    uint8_t m_iAlphaReference = 0, m_iFixedAlpha = 0;
    Colour m_xFogColour;
    float m_fFogStart = 0, m_fFogEnd = 1;  // distances from the eye
    float m_fFogNear = 1, m_fFogFar = 2;   // what the nearest and the farthest depth mean to the fog
};

struct PipeState {
    PipeKey m_xKey;
    PipeConstants m_xConstants;
};

// Vertices, state, texels and palette are as they were at the call: the caller may change all of them straight
// afterwards.
void Draw(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices, int count);
void DrawIndexed(const PipeState& state, Primitive primitive, const VertexLayout& layout, const void* vertices,
                 std::span<const uint16_t> indices);

// The pipe keeps textures unpacked. Whoever has written or freed texels tells it, before the next draw that uses that
// memory. Palettes need no such call.
void TexelsChange(std::span<const uint8_t> texels);

// ---- What comes out

// Paints all that was recorded. The copies do it by themselves.
void FinishDrawing();

struct ClearValues {
    Colour m_xColour;
    bool m_bRed = true, m_bGreen = true, m_bBlue = true, m_bAlpha = true;
    bool m_bDepth = true;  // to the far end
};

enum class CopyFormat : uint8_t { RGBA8, RGB5A3, RGB565, Red4, Red8, Alpha8 };

// Both copies clear what they copied when they are told to. Pixels outside the frame are left out, and so are rows that
// the destination has no room for.
void CopyToTexture(const Rectangle& source, CopyFormat format, std::span<uint8_t> texels,
                   const std::optional<ClearValues>& clear = {});
void CopyToPicture(const Rectangle& source, std::span<Colour> picture, const std::optional<ClearValues>& clear = {});

// The frame from its top left corner is shown from the next retrace on.
void ShowFrame(int width, int height, const std::optional<ClearValues>& clear = {});

}  // namespace Console
