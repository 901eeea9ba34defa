// Other ways to draw an actor. Each instance has three slots, drawn one after another.
#pragma once

#include "Quessa/Actor/Actor.h"
#include "Quessa/Actor/Light.h"
#include "Quessa/Display/TextureStage.h"

// The numbers stand in world templates.
enum qaRenderModeKind {
    qaRenderUntextured = 0,
    qaRenderNormal = 1,
    qaRenderToon = 2,
    qaRenderDepthOnly = 3,
    qaRenderOutline = 4,
    qaRenderOutlineVertexColour = 5,
    qaRenderShell = 6,
    qaRenderEnvironment = 7,
    qaRenderNormalWithNormals = 8,
    qaRenderFlat = 9,
    qaRenderEdges = 10,
    qaRenderWireframe = 11,
    qaRenderNormalVectors = 12,
    qaRenderVertexAlpha = 13,
    qaRenderOpaque = 14,
    qaRenderTextureOnly = 15,
    qaRenderLitAlpha = 16
};

// Each mode reads the members it needs. The record must live as long as the slot uses it.
struct qaRenderModeParameters {
    qColour m_xColour = qWhite;
    float m_fWidth = 0;  // of an outline; the length of normals
    int m_iThreshold = 0;
    int m_iMinimumAlpha = 0, m_iMaximumAlpha = 127;
    int m_iLightKind = 0;
    qmVector m_xVector;

    qdTexture* m_pxTexture = nullptr;  // the toon ramp, or what is mirrored
    int m_iRampRow = 0;
    qaLight* m_pxLight = nullptr;
    uint32_t m_iFlags = 0;
    float m_fBlend = 0;
};

void qaSetRenderMode(qaActorInstance& instance, int slot, int mode, const qaRenderModeParameters* parameters = nullptr);

// Where the mirrored surroundings are seen from.
void qaAimEnvironmentMap(const qmVector& direction, const qmVector* point, float blend);
