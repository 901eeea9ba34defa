// The eight stages that textures are bound to, and where their coordinates come from.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Maths/Matrix.h"

constexpr int qdStageCount = 8;

// Binds a texture to a stage, or none with null. False when the stage is switched off.
bool qdSetTexture(int stage, qdTexture* texture);
qdTexture* qdGetTexture(int stage);

// Sets a texture's callback, or takes it off with null. The stages that have the texture bind it anew.
enum class qdTextureEvent { Bind, Unbind };
void qdSetTextureCallback(qdTexture& texture, qdTextureEvent event, qdTextureCallback callback);

// Takes a texture that is about to go from all stages, also from those that are switched off.
void qdForgetTexture(qdTexture& texture);

// Other colours for the texture that is bound to a stage, until another one is bound. They are written as in a texture
// of that format; without one, as the texture's own.
bool qdSetStagePalette(int stage, std::span<const uint16_t> palette, std::optional<qdTextureFormat> format = {});
void qdSetDisplayValue(int stage, bool repeatS, bool repeatT);

// The numbers stand in world templates. "Normalised" ones go through the post matrix too.
enum class qdTexCoordGen {
    Plain = 0,
    Position = 1,
    Normal = 2,
    PositionNormalised = 3,
    NormalNormalised = 4,
    Matrix = 5,
    MatrixNormalised = 6,
    Plain2 = 7,
    Colour = 9,  // red and green of the lit vertex
};
bool qdSetTexCoordGen(int stage, qdTexCoordGen generation);  // false for a number that there is not
inline void qdResetTexCoordGen(int stage) {
    qdSetTexCoordGen(stage, qdTexCoordGen::Plain);
}
void qdSetTextureMatrix(int stage, const qmMatrix& matrix, const qmMatrix* post = nullptr);
