// What the next draw takes, for those parts of the platform layer that go beyond the display's own functions: the
// renderer of actors, and their lights.
//
// The key of a draw is worked out anew each time from what stands here and in the render states. So a mode that draws
// differently sets its members and empties them again; there is nothing to load and nothing to restore.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "Console/Graphics.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Textures/TextureStage.h"

using qdColourCombination = Console::Combination<Console::ColourInput>;
using qdAlphaCombination = Console::Combination<Console::AlphaInput>;

struct qdStage {
    qdTexture* m_pxTexture = nullptr;
    std::vector<uint16_t> m_aiPalette;  // in place of the texture's own
    qdTextureFormat m_ePaletteFormat{};
    bool m_bEnabled = true;  // takes textures
    bool m_bRepeatS = true, m_bRepeatT = true;
    qdTexCoordGen m_eGeneration = qdTexCoordGen::Plain;
    Console::Matrix3x4 m_xMatrix{}, m_xPostMatrix{};
    bool m_bMirror = false;   // in place of its matrix one that turns normals into view space
    bool m_bNearest = false;  // its texels keep their edges, whatever the texture filter is

    // In place of what the display combines by itself.
    std::optional<qdColourCombination> m_xColour;
    std::optional<qdAlphaCombination> m_xAlpha;
    std::optional<int8_t> m_iChannel;
};

struct qdColourChannels {
    uint8_t m_iCount = 1;
    uint8_t m_iLit = 0;        // 0 or 1: the colour that the texture stages take
    bool m_bSpecular = false;  // the second one is added to what the stages give
    std::array<Console::ColourChannel, 2> m_axColour{}, m_axAlpha{};
};

struct qdPipe {
    std::array<qdStage, qdStageCount> m_axStages;
    int m_iStages = 1;  // how many stages are drawn at least; one with a texture that is switched on is drawn anyway

    qdColourChannels m_xLighting;              // while lighting is on
    std::optional<qdColourChannels> m_xShade;  // in place of lighting, on or off

    // Registers, lights, ambient and material colours are set in its constants. Register 1 belongs to the global alpha.
    int m_iGlobalAlpha = 127;
    Console::PipeState m_xState;
};
qdPipe& qdGetPipe();

// Stages, states and camera as an opened display has them.
void qdResetPipe();
void qdResetCamera();

// The pipe multiplies columns where the platform multiplies rows.
Console::Matrix3x4 qdMakePipeMatrix(const qmMatrix& matrix);
Console::Matrix3x3 qdMakePipeNormalMatrix(const qmMatrix& matrix);

// Loads what the camera, the object matrix and the projection mean for the next draw.
void qdLoadCamera(Console::PipeConstants& constants);

// The whole state of the next draw, for those who hand vertices to the pipe themselves.
const Console::PipeState& qdPreparePipe(bool secondCoordinates = false);

// What the frame is cleared to when it is copied away: the colour of the last flip, as far as the mask says.
std::optional<Console::ClearValues> qdGetFrameClear(int mask);

// Draws with the caller's own state.
void qdDraw(const Console::PipeState& state, qdPrimitiveType type, std::span<const qdVertex2D> vertices);
