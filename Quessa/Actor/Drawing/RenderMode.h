// Other ways to draw an actor. Each instance has three slots, drawn one after another.
#pragma once

#include "Quessa/Actor/Actor.h"
#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Textures/TextureStage.h"

// The numbers stand in world templates.
enum qaRenderModeKind {
    qaRenderUntextured = 0,  // an empty slot
    qaRenderNormal = 1,
    qaRenderToon = 2,
    qaRenderDepthOnly = 3,
    qaRenderOutline = 4,  // the inside of a hull around the mesh, in one colour
    qaRenderOutlineVertexColour = 5,
    qaRenderShell = 6,  // a hull that shines where it faces the camera
    qaRenderEnvironment = 7,
    qaRenderNormalWithNormals = 8,
    qaRenderFlat = 9,
    qaRenderEdges = 10,  // black where the mesh turns away from the camera
    qaRenderWireframe = 11,
    qaRenderNormalVectors = 12,
    qaRenderVertexAlpha = 13,
    qaRenderOpaque = 14,
    qaRenderTextureOnly = 15,
    qaRenderLitAlpha = 16
};

enum class qaAlphaLight { None = 0, Ahead = 1, Direction = 2, Position = 3, Camera = 4 };

enum qaMixFlag : uint32_t {
    qaMixByAlpha = 0x1,     // of what is drawn, in place of the intensity
    qaMixKeepsAlpha = 0x2,  // likewise, and where that is 0 the result is opaque
    qaMixInOneDraw = 0x4,   // with the mesh's own texture; else over what the frame holds already
};

// Each mode reads the members it needs. The record must live as long as the slot uses it.
struct qaRenderModeParameters {
    qColour m_xColour{255, 255, 255, 255};  // of hulls, wires and flat meshes: 255 is full and opaque
    float m_fWidth = 0;                     // of a hull; the length of normals
    int m_iThreshold = 0;                   // of edges, 0 to 255: the higher, the wider

    // Lit alpha: from the minimum, away from the light, to the maximum, 0 to 255.
    int m_iMinimumAlpha = 0, m_iMaximumAlpha = 255;
    qaAlphaLight m_eAlphaLight = qaAlphaLight::None;
    qmVector m_xVector;  // its direction or position

    qdTexture* m_pxTexture = nullptr;  // the ramp of a toon, from dark to bright, or what is mirrored
    int m_iRampRow = 0;
    qaLight* m_pxLight = nullptr;  // that lights the toon; it need not be switched on

    int m_iMixType = 0;  // of what is mirrored, 0 to 6; over the frame a qdBlendMode
    int m_iIntensity = 127;
    int m_iStage = 0;  // the texture stage that it takes; those before it keep the mesh's textures
    uint32_t m_iMixFlags = 0;
};

void qaSetRenderMode(qaActorInstance& instance, int slot, int mode, const qaRenderModeParameters* parameters = nullptr);

// Turns what is mirrored, so that its middle shows where light from a direction is thrown back to the eye, seen at a
// point or else in the middle of the view. The blend draws it towards the view.
void qaAimEnvironmentMap(const qmVector& direction, const qmVector* point, float blend);
