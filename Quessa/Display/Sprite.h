// Pictures that face the viewer.
#pragma once

#include <array>
#include <optional>

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Maths/Vector.h"

struct qdSprite {
    qmVector m_xPosition;
    float m_fHalfWidth, m_fHalfHeight;
    float m_fRotation = 0;  // about the view axis
    float m_fDepth = 0;     // how much nearer to the viewer the sprite is drawn
    qColour m_xColour = qWhite;
    bool m_bFlipU = false, m_bFlipV = false;
};

// Half sizes in the world's units, or the screen's. Gives the vertices for a strip; none when it cannot be seen.
std::optional<std::array<qdVertex2D, 4>> qdMakeBillboard(const qdSprite& sprite);
std::optional<std::array<qdVertex2D, 4>> qdMakeScreenSprite(const qdSprite& sprite);

bool qdDrawBillboard(const qdSprite& sprite, qdTexture* texture);
bool qdDrawScreenSprite(const qdSprite& sprite, qdTexture* texture);
