// How actors are drawn: each mesh once for each render mode of its instance, and in each of them pass by pass.
#include "Quessa/Actor/Drawing/MeshPose.h"
#include "Quessa/Actor/Drawing/ModeSetup.h"
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Quessa/Display/Display.h"

// The union of the primitives' passes, so that a mesh with nothing in the wanted passes is neither
// posed nor set up.
static uint32_t GetPasses(const qaMeshBlock& mesh) {
    uint32_t passes = 0;
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) passes |= primitive.m_ePass;
    return passes;
}

static void DrawPatches(const qaActorInstance& instance, const qaMeshBlock& mesh) {
    for (const qaPatch& patch : mesh.m_axPatches) {
        qaPosePatch(patch, instance);
        qdDrawPatchMesh(*patch.m_pxSurface);
    }
}

static void qaDrawNodeMesh(const qaActorInstance& instance, const qaNodeInstance& node, const qaMeshBlock& mesh,
                           std::vector<qdVertex>& posed, uint32_t passes) {
    // Patches stand outside the primitives and render modes, so they are drawn before the passes
    // are narrowed to those of the primitives.
    if (passes & qaPassSolid) DrawPatches(instance, mesh);
    passes &= GetPasses(mesh);
    if (!passes) return;
    // A filled buffer is a pose made earlier and is used again until qaForgetPosedMeshes empties
    // it.
    std::span<const qdVertex> vertices = posed.empty() ? qaPoseMesh(mesh, instance, node, posed) : posed;
    if (qaRenderShadowVolume(mesh, vertices)) return;
    bool isSkin = !mesh.m_axBones.empty();
    for (int slot = 0; slot < qaRenderModeSlots; ++slot) {
        // Slot 0 tests the flag itself, slot 1 the next bit up. A skin ignores these flags, as its
        // node is merely the first one.
        bool isHidden = !isSkin && node.m_iFlags & qaHiddenInFirstSlot << slot;
        if (isHidden || instance.m_axRenderModes[size_t(slot)].m_iMode == qaRenderUntextured) continue;
        // Lives for one turn of the loop, so its destructor puts the pipe back before the next
        // slot begins.
        qaModeSetup mode(instance, slot);
        for (qaPass pass : {qaPassSolid, qaPassColourKeyed, qaPassAlpha}) {
            if (passes & pass) mode.qaDrawMeshBatches(mesh, vertices, pass);
        }
    }
}

static void qaDrawSkinnedActor(const qaActorInstance& instance, uint32_t passes) {
    qdSetObjectMatrix(instance.m_xWorldMatrix);
    qaDrawNodeMesh(instance, instance.m_axNodes[0], *instance.m_pxActor->m_pxSkin, instance.m_axPosedSkin, passes);
}

void qaDrawActorInstance(const qaActorInstance& instance, uint32_t passes) {
    if (!qdIsSeen()) return;
    qmMatrix objectMatrix = qdGetView().m_xObjectMatrix;
    if (instance.m_pxActor->m_pxSkin) {
        qaDrawSkinnedActor(instance, passes);
    } else {
        for (const qaNodeInstance& node : instance.m_axNodes) {
            const qaMeshBlock* mesh = node.m_pxNode->m_pxMesh.get();
            // Skipped only when the full mask is set; qaDrawNodeMesh deals with single slots.
            if (!mesh || (node.m_iFlags & qaHidden) == qaHidden) continue;
            qdSetObjectMatrix(qaGetNodeWorldMatrix(instance, node));
            qaDrawNodeMesh(instance, node, *mesh, node.m_axPosedMesh, passes);
        }
    }
    // The object matrix was changed for each mesh, so the caller's is put back.
    qdSetObjectMatrix(objectMatrix);
}
