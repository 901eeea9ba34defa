/*
 * Works out where vertices are by adding morph offsets to the rest shape and then carrying the
 * result with the bones. qaPoseMesh writes to a buffer that the caller owns and may keep between
 * draws; an empty buffer means that no pose is stored. Patches take the same path through
 * qaSkinVertices, but their control points are moved inside the surface itself.
 */
#include "Quessa/Actor/Drawing/MeshPose.h"

#include "Console/Graphics/Vector.h"

using Console::Vector4;

// ---- Morph targets

static void SetNormal(qdVertex& vertex, const qmVector& normal) {
    vertex.nx = normal.x, vertex.ny = normal.y, vertex.nz = normal.z;
}

// Targets hold offsets from the rest shape, so several add up in any order. They share the mesh's
// one list of vertices, and entry i of a target belongs to entry i of that list.
static void qaBlendMorphVertices(const qaMorphs& morphs, const qaMorphTarget& target, float weight,
                                 std::span<qdVertex> vertices) {
    for (size_t i = 0; i < morphs.m_aiVertices.size(); ++i) {
        qdVertex& vertex = vertices[morphs.m_aiVertices[i]];
        qmVector moved = qmVector{vertex.x, vertex.y, vertex.z} + target.m_axPositions[i] * weight;
        vertex.x = moved.x, vertex.y = moved.y, vertex.z = moved.z;
        SetNormal(vertex, qmVector{vertex.nx, vertex.ny, vertex.nz} + target.m_axNormals[i] * weight);
    }
}

// Target numbers count from 1, and 0 means none. With three targets, 1 to 3 are valid and a 4 is
// ignored.
static bool IsMorphed(const qaMeshBlock& mesh, const qaNodeInstance& node, size_t slot) {
    size_t target = node.m_aiMorphTargets[slot];
    return target > 0 && target <= mesh.m_xMorphs.m_axTargets.size() && node.m_afMorphWeights[slot] != 0;
}

static void qaApplyMorphTargets(const qaMeshBlock& mesh, const qaNodeInstance& node, std::span<qdVertex> vertices) {
    for (size_t slot = 0; slot < node.m_aiMorphTargets.size(); ++slot) {
        if (!IsMorphed(mesh, node, slot)) continue;
        const qaMorphTarget& target = mesh.m_xMorphs.m_axTargets[node.m_aiMorphTargets[slot] - 1u];
        qaBlendMorphVertices(mesh.m_xMorphs, target, node.m_afMorphWeights[slot], vertices);
    }
    // Done once after all targets, because normalising between them would change the share of
    // each.
    for (uint16_t index : mesh.m_xMorphs.m_aiVertices) {
        qdVertex& vertex = vertices[index];
        SetNormal(vertex, qmVectorNormalise({vertex.nx, vertex.ny, vertex.nz}));
    }
}

// ---- Bones

namespace {

// Rows of a matrix as vectors: a vertex on several bones is moved by their weighted mean.
struct Rows {
    Rows(const qmMatrix& matrix, float weight) {
        for (size_t i = 0; i < 4; ++i) {
            std::memcpy(&m_axRows[i], matrix.m[i], sizeof(Vector4));
            m_axRows[i] *= weight;
        }
    }
    void Add(const qmMatrix& matrix, float weight) {
        Rows more(matrix, weight);
        for (size_t i = 0; i < 4; ++i) m_axRows[i] += more.m_axRows[i];
    }

    Vector4 m_axRows[4];
};

}  // namespace

// Needs an entry in "hanging" for each vertex, and bone numbers that lie within "bones".
static void qaSkinVertices(std::span<const qaVertexBones> hanging, std::span<const qmMatrix> bones,
                           std::span<qdVertex> vertices) {
    for (size_t i = 0; i < vertices.size(); ++i) {
        const auto& [weights, numbers] = hanging[i];
        // The first bone counts whatever its weight; the other two are skipped at 0. Weights are
        // not divided by their sum, so they should add up to 1: two bones at 0.5, one shifted by
        // 10 and one at rest, move a vertex by 5.
        Rows matrix(bones[numbers[0]], weights[0]);
        for (size_t bone = 1; bone < 3; ++bone) {
            if (weights[bone] != 0) matrix.Add(bones[numbers[bone]], weights[bone]);
        }
        const auto& [x, y, z, w] = matrix.m_axRows;
        qdVertex& vertex = vertices[i];
        Vector4 position = x * vertex.x + y * vertex.y + z * vertex.z + w;
        // The fourth row is left out because a shift must not affect a direction. A mean of
        // rotations can shorten the normal, hence the normalising.
        Vector4 normal = Console::Normalise3(x * vertex.nx + y * vertex.ny + z * vertex.nz);
        vertex.x = position[0], vertex.y = position[1], vertex.z = position[2];
        vertex.nx = normal[0], vertex.ny = normal[1], vertex.nz = normal[2];
    }
}

std::span<const qdVertex> qaPoseMesh(const qaMeshBlock& mesh, const qaActorInstance& instance,
                                     const qaNodeInstance& node, std::vector<qdVertex>& moved) {
    bool morphed = false;
    for (size_t slot = 0; slot < node.m_aiMorphTargets.size(); ++slot) morphed |= IsMorphed(mesh, node, slot);
    morphed &= (instance.m_pxActor->m_iFlags & qaMorphed) != 0;
    // "moved" stays as it was, so for a still mesh the caller's buffer remains empty.
    if (!morphed && mesh.m_axBones.empty()) return mesh.m_axVertices;

    // Starts from the rest shape each time, so that poses don't pile up.
    moved.assign(mesh.m_axVertices.begin(), mesh.m_axVertices.end());
    // Morphing comes first, since the offsets are meant for the rest shape and not for one already
    // carried by bones.
    if (morphed) qaApplyMorphTargets(mesh, node, moved);
    if (!mesh.m_axBones.empty()) qaSkinVertices(mesh.m_axBones, instance.m_axBones, moved);
    // The result looks into "moved" and holds only until that buffer changes.
    return moved;
}

// Needed after a change of bones or morph weights, or else qaDrawNodeMesh goes on with the old
// vertices. Clearing is enough, as it poses again when it finds an empty buffer.
void qaForgetPosedMeshes(qaActorInstance& instance) {
    instance.m_axPosedSkin.clear();
    for (qaNodeInstance& node : instance.m_axNodes) node.m_axPosedMesh.clear();
}

void qaPosePatch(const qaPatch& patch, const qaActorInstance& instance) {
    if (patch.m_axBones.empty()) return;
    // The surface hangs on the mesh, which instances can share, so a pose lasts only until the
    // next instance is posed and has to be drawn before that.
    patch.m_pxSurface->m_axControlPoints = patch.m_axRestPoints;
    qaSkinVertices(patch.m_axBones, instance.m_axBones, patch.m_pxSurface->m_axControlPoints);
    patch.m_pxSurface->m_bDirty = true;
}
