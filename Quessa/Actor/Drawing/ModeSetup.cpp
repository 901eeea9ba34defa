/*
 * Wraps the drawing of a mesh in one render mode. The constructor saves the pipe values that a
 * mode may change and runs the mode's begin function; qaDrawMeshBatches can then be called once
 * for each pass, and the destructor puts the pipe back. State changes made by the begin function
 * last as long as the object, while those of a pass end with its call.
 */
#include "Quessa/Actor/Drawing/ModeSetup.h"

#include <algorithm>

// Static, because m_xParameters may refer to it for the whole life of a setup.
static const qaRenderModeParameters s_xNoParameters;
static constexpr int s_iMeshStages = 2;  // that a mesh has textures for

static const qaRenderModeParameters& GetParameters(const qaActorInstance::RenderMode& mode) {
    return mode.m_pxParameters ? *mode.m_pxParameters : s_xNoParameters;
}

// Members are initialised in the order of their declaration, so m_iMode must be declared before
// m_xKind. The pipe's values are copied before the body runs, since the begin function may
// overwrite them.
qaModeSetup::qaModeSetup(const qaActorInstance& instance, int slot)
    : m_iMode(instance.m_axRenderModes[size_t(slot)].m_iMode),
      m_xKind(qaGetModeKind(m_iMode)),
      m_xParameters(GetParameters(instance.m_axRenderModes[size_t(slot)])),
      m_axAmbient(qdGetPipe().m_xState.m_xConstants.m_axAmbient),
      m_axMaterial(qdGetPipe().m_xState.m_xConstants.m_axMaterial),
      m_eGeneration(qdGetPipe().m_axStages[0].m_eGeneration) {
    qaBeginRenderMode(instance);
}

qaModeSetup::~qaModeSetup() {
    qaEndRenderMode();
}

void qaModeSetup::qaBeginRenderMode(const qaActorInstance& instance) {
    if (m_xKind.m_fnBegin) m_xKind.m_fnBegin({instance, m_xParameters, m_axStates});
}

void qaModeSetup::qaEndRenderMode() {
    m_axStates.clear();  // opens the stages again
    qdPipe& pipe = qdGetPipe();
    // Covers the mesh's two stages even if the mode used fewer, and more if it used more: a
    // picture on stage 2 makes m_iStages 3, so stages 0 to 2 are reset. Stage 0 keeps its texture.
    for (int i = 0; i < std::max(pipe.m_iStages, s_iMeshStages); ++i) {
        if (i > 0) qdSetTexture(i, nullptr);
        qdStage& stage = pipe.m_axStages[size_t(i)];
        stage.m_xColour.reset();
        stage.m_xAlpha.reset();
        stage.m_iChannel.reset();
        stage.m_eGeneration = qdTexCoordGen::Plain;
        stage.m_bMirror = stage.m_bNearest = false;
        stage.m_bRepeatS = stage.m_bRepeatT = true;
    }
    // After the loop, which has just set this stage to Plain.
    pipe.m_axStages[0].m_eGeneration = m_eGeneration;
    pipe.m_iStages = 1;
    pipe.m_xShade.reset();
    pipe.m_xState.m_xConstants.m_axAmbient = m_axAmbient;
    pipe.m_xState.m_xConstants.m_axMaterial = m_axMaterial;
}

// Writes the indices out as a plain list, repeating shared vertices: 0, 1, 2, 2, 1, 3 gives six
// corners.
static std::vector<qdVertex> GetCorners(std::span<const qdVertex> vertices, std::span<const uint16_t> indices) {
    std::vector<qdVertex> corners;
    for (uint16_t index : indices) corners.push_back(vertices[index]);
    return corners;
}

void qaModeSetup::Draw(const qaMeshPrimitive& primitive, const qaMeshBlock& mesh,
                       std::span<const qdVertex> vertices) const {
    auto indices = std::span(mesh.m_aiIndices).subspan(primitive.m_iFirstIndex, primitive.m_iIndexCount);
    float width = m_xParameters.m_fWidth;
    switch (m_iMode) {
        case qaRenderOutline:
        case qaRenderOutlineVertexColour:
        case qaRenderShell:
            // The width acts as a scale, the same along all three axes.
            qDrawPrimitiveScaled(primitive.m_eType, vertices, indices, {width, width, width});
            break;
        case qaRenderWireframe:
            qDrawPrimitiveWireframe(primitive.m_eType, GetCorners(vertices, indices), m_xParameters.m_xColour);
            break;
        case qaRenderNormalVectors:
            qDrawPrimitiveNormalVector(GetCorners(vertices, indices), width);
            break;
        default:
            // qdVertex has no room for a second pair of coordinates, so such meshes are drawn from
            // written-out corners. The pairs are looked up with the vertex index, so there must be
            // one for each vertex.
            if (mesh.m_afSecondCoordinates.empty()) {
                qdDrawPrimitiveIndex(primitive.m_eType, vertices, indices);
                break;
            }
            std::vector<qdDualVertex> corners;
            for (uint16_t index : indices) {
                auto [u, v] = mesh.m_afSecondCoordinates[index];
                corners.push_back({vertices[index], u, v});
            }
            qdDrawPrimitive(primitive.m_eType, std::span<const qdDualVertex>(corners));
    }
}

void qaModeSetup::BindMaterial(const qaMaterial& material, bool blends) const {
    for (int stage = 0; stage < s_iMeshStages; ++stage) {
        // Stages beyond what the mode takes get null, so that no texture of the material before
        // stays bound.
        qdSetTexture(stage, stage < m_xKind.m_iTextures ? material.m_apxTextures[size_t(stage)] : nullptr);
    }
    const qdTexture* texture = material.m_apxTextures[0];
    // A texture's own blend mode counts only if the mode shows the mesh's textures; otherwise the
    // one set by the mode stands.
    if (blends && m_xKind.m_iTextures > 0 && texture && texture->m_iBlendMode != qdBlendNone) {
        qdSetRenderState(QRENDERSTATE_BLENDMODE, texture->m_iBlendMode);
    }
}

void qaModeSetup::qaDrawMeshBatches(const qaMeshBlock& mesh, std::span<const qdVertex> vertices, qaPass pass) const {
    bool alpha = pass == qaPassAlpha, isSkin = !mesh.m_axBones.empty();
    // A global alpha other than 127 fades the whole actor, so even solid primitives must blend
    // then.
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, alpha || qdGetPipe().m_iGlobalAlpha != 127);
    // Blended surfaces write no depth, so they don't cut off others that are drawn later behind
    // them.
    qdStateChange depth(QRENDERSTATE_ZWRITE, alpha ? 0 : qdGetRenderState(QRENDERSTATE_ZWRITE));
    // Sets the present value again, as does the next line, so that the loop may change both states
    // and they still return to it at the end.
    qdStateChange blendMode(QRENDERSTATE_BLENDMODE, qdGetRenderState(QRENDERSTATE_BLENDMODE));
    qdStateChange wrap(QRENDERSTATE_TEXTUREWRAP, qdGetRenderState(QRENDERSTATE_TEXTUREWRAP));
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        if (primitive.m_ePass != pass || (primitive.m_bSkippable && m_xKind.m_bLeavesOutSkippable)) continue;
        // A skin takes its textures' blend modes in the solid and colour-keyed passes too.
        BindMaterial(mesh.m_axMaterials[size_t(primitive.m_iMaterial)], isSkin || alpha);
        // Bit 0 is S and bit 1 is T: repeating only in T gives 2, in both 3.
        qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, primitive.m_bRepeatS | primitive.m_bRepeatT << 1);
        Draw(primitive, mesh, vertices);
    }
}
