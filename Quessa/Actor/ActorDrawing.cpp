// How actors are drawn: each mesh once for each render mode of its instance, and in each of them pass by pass.
#include "Quessa/Actor/MeshPose.h"
#include "Quessa/Actor/ModeSetup.h"
#include "Quessa/Actor/Shadow.h"

void qaSetActorAlpha(int alpha) {
    qdSetGlobalAlpha(alpha);
}
int qaGetActorAlpha() {
    return qdGetPipe().m_iGlobalAlpha;
}

static void BindMaterial(const qaModeSetup& mode, const qaMaterial& material, bool blends) {
    for (int stage = 0; stage < 2; ++stage) {
        // Both stages are set each time, with null where the mode takes none, so that no texture
        // of the last primitive stays bound.
        qdSetTexture(stage, mode.TakesTexture(stage) ? material.m_apxTextures[size_t(stage)] : nullptr);
    }
    const qdTexture* texture = material.m_apxTextures[0];
    if (blends && mode.TakesTexture(0) && texture && texture->m_iBlendMode != qdBlendNone) {
        qdSetRenderState(QRENDERSTATE_BLENDMODE, texture->m_iBlendMode);
    }
}

static void DrawPass(const qaModeSetup& mode, const qaMesh& mesh, std::span<const qdVertex> vertices, qaPass pass) {
    bool alpha = pass == qaPassAlpha;
    // Solid and colour-keyed primitives blend only while the global alpha differs from 127.
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, alpha || qaGetActorAlpha() != 127);
    // Alpha primitives leave the depth alone, so they don't hide what is drawn behind them later.
    qdStateChange depth(QRENDERSTATE_ZWRITE, alpha ? 0 : qdGetRenderState(QRENDERSTATE_ZWRITE));
    bool isSkin = !mesh.m_axBones.empty();
    for (const qaPrimitive& primitive : mesh.m_axPrimitives) {
        if (primitive.m_ePass != pass || !mode.Draws(primitive)) continue;
        // A skin uses its textures' blend modes in every pass, a rigid mesh only in the alpha
        // pass.
        BindMaterial(mode, mesh.m_axMaterials[size_t(primitive.m_iMaterial)], isSkin || alpha);
        // The shift binds first: S gives 1, T gives 2, both give 3.
        qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, primitive.m_bRepeatS | primitive.m_bRepeatT << 1);
        mode.Draw(primitive, mesh, vertices);
    }
}

static uint32_t GetPasses(const qaMesh& mesh) {
    uint32_t passes = 0;
    for (const qaPrimitive& primitive : mesh.m_axPrimitives) passes |= primitive.m_ePass;
    return passes;
}

static void DrawMesh(const qaActorInstance& instance, const qaNodeInstance& node, const qaMesh& mesh, uint32_t passes) {
    // A mesh with solid and alpha primitives has 1 | 4 = 5; asked for colour-keyed ones, 2, it
    // leaves nothing and isn't even posed.
    passes &= GetPasses(mesh);
    if (!passes) return;
    // Shared by all calls to save allocations, so the vertices hold only until the next mesh is
    // posed.
    static std::vector<qdVertex> s_axMoved;
    std::span<const qdVertex> vertices = qaPoseMesh(mesh, instance, node, s_axMoved);
    bool isSkin = !mesh.m_axBones.empty();
    if (!isSkin && qaDrawShadowVolume(mesh, vertices)) return;
    for (int slot = 0; slot < qaRenderModeSlots; ++slot) {
        // Slot 2 tests 0x1000 << 2 = 0x4000. A skin ignores these flags, since the node passed
        // with it is merely the first one.
        bool isHidden = !isSkin && node.m_iFlags & qaHiddenInFirstSlot << slot;
        if (isHidden || instance.m_axRenderModes[size_t(slot)].m_iMode == qaRenderUntextured) continue;
        qaModeSetup mode(instance, slot);
        // Alpha comes last, over the depth that the opaque passes have written. This order holds
        // within one mesh and slot only.
        for (qaPass pass : {qaPassSolid, qaPassColourKeyed, qaPassAlpha}) {
            if (passes & pass) DrawPass(mode, mesh, vertices, pass);
        }
    }
}

void qaDrawActorInstance(const qaActorInstance& instance, uint32_t passes) {
    qmMatrix objectMatrix = qdGetView().m_xObjectMatrix;
    qdStateChange wrap(QRENDERSTATE_TEXTUREWRAP, qdGetRenderState(QRENDERSTATE_TEXTUREWRAP));
    qdStateChange blendMode(QRENDERSTATE_BLENDMODE, qdGetRenderState(QRENDERSTATE_BLENDMODE));
    if (const qaMesh* skin = instance.m_pxActor->m_pxSkin.get()) {
        // The bones already bring a skin into the actor's space, so no node's matrix is applied.
        qdSetObjectMatrix(instance.m_xWorldMatrix);
        DrawMesh(instance, instance.m_axNodes[0], *skin, passes);
    }
    for (const qaNodeInstance& node : instance.m_axNodes) {
        const qaMesh* mesh = node.m_pxNode->m_pxMesh.get();
        if (!mesh) continue;
        qdSetObjectMatrix(qaGetNodeWorldMatrix(instance, node));
        DrawMesh(instance, node, *mesh, passes);
    }
    qdSetObjectMatrix(objectMatrix);
}
