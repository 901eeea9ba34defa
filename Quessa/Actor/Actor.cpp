/*
 * Makes instances of shared actor data, binds them to animations, and tells where their nodes and
 * triangles are in the world. An instance borrows its data through bare pointers, so the data has
 * to stay until the instance goes or is given other data. A list holds the instances from creation
 * to destruction, which is how an animation that goes away is taken from them. The queries read
 * matrices as they were last worked out, so they lag behind a pose that has changed since.
 */
#include "Quessa/Actor/Actor.h"

#include <algorithm>

#include "Quessa/Actor/CameraRecord.h"
#include "Quessa/Actor/Drawing/EnvironmentMap.h"
#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Actor/Drawing/MeshPose.h"
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Quessa/Actor/Motion/LayerUpdate.h"
#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Actor/SetGrid.h"
#include "Quessa/Kernel/NameHash.h"

// Comes before the first actor or set is loaded, since the loaders are registered here. It also
// clears the three event callbacks, so a client sets its own afterwards.
bool qaInit() {
    qkSetResourceLoader(qkResourceKind::Actor, qaLoadActorResource);
    qkSetResourceLoader(qkResourceKind::Set, qaLoadSetGrid);
    qaSetCallbacks(nullptr, nullptr, nullptr);
    qaSetAmbientColour({30, 30, 30, 127});
    qaDisableStencilShadows();
    qaInitTextureProjection();
    return true;
}

void qaShutdown() {
    qaSetCurrentCamera(nullptr);
}

// ---- Making an instance

// All instances, so that an animation that is unloaded can be taken from them.
static std::vector<qaActorInstance*> s_apxInstances;

// Without this the list would keep a pointer to freed memory, which qaForgetAnimation would
// follow.
qaActorInstance::~qaActorInstance() {
    std::erase(s_apxInstances, this);
}

// Only the address is looked up; nothing is read from the instance.
bool qaStands(const qaActorInstance& instance) {
    return std::ranges::count(s_apxInstances, &instance) > 0;
}

void qaForgetAnimation(const qaActorData& animation) {
    // The walk goes over a copy, because the list changes when an instance is made or destroyed on
    // the way. The test then skips those that have gone since the copy was made.
    for (qaActorInstance* instance : std::vector(s_apxInstances)) {
        if (qaStands(*instance)) qaForgetAnimation(animation, *instance);
    }
}

// Relies on the nodes' order, each before its children and each subtree in one piece. With subtree
// sizes 4, 2, 1, 1, where node 2 hangs on node 1, node 1 looks at 1 + 2 = 3 and finds a sibling.
// Node 2 also looks at 3, but the parents differ, so it has none.
static void LinkNodes(qaActorInstance& instance) {
    std::vector<qaNodeInstance>& nodes = instance.m_axNodes;
    for (size_t i = 0; i < nodes.size(); ++i) {
        const qaActorNode& node = *nodes[i].m_pxNode;
        if (node.m_iParent >= 0) nodes[i].m_pxParent = &nodes[size_t(node.m_iParent)];
        if (node.m_iSubtreeSize > 1) nodes[i].m_pxFirstChild = &nodes[i + 1];
        size_t next = i + size_t(node.m_iSubtreeSize);
        bool isSibling = next < nodes.size() && nodes[next].m_pxNode->m_iParent == node.m_iParent;
        if (isSibling) nodes[i].m_pxNextSibling = &nodes[next];
    }
}

std::unique_ptr<qaActorInstance> qaCreateActorInstance(const qaActorData& actor, qaAnimationKind kind, int count,
                                                       bool orientationOnly) {
    auto instance = std::make_unique<qaActorInstance>();
    s_apxInstances.push_back(instance.get());
    instance->m_pxActor = &actor;
    instance->m_bOrientationOnly = orientationOnly;
    instance->m_xMinimum = actor.m_xMinimum;
    instance->m_xMaximum = actor.m_xMaximum;
    instance->m_axBones.resize(size_t(actor.m_iBoneCount));
    for (const qaActorNode& node : actor.m_axNodes) {
        qaNodeInstance& added = instance->m_axNodes.emplace_back();
        added.m_pxNode = &node;
        added.m_iFlags = node.m_iFlags;
        // The node is already in the list, hence the minus one. Until another animation is bound,
        // each node is moved by its own keys in the actor.
        added.m_iIndex = added.m_iAnimation = int(instance->m_axNodes.size()) - 1;
        static_cast<qaPose&>(added) = qaGetStartPose(node);
    }
    // The links point into the node list, so they wait until it has its full length; growing it
    // would move the nodes.
    LinkNodes(*instance);
    instance->m_pxMotionNode = qaFindNodeById(*instance, "motion");
    if (kind == qaAnimationKind::Channels) {
        instance->m_pxChannels = std::make_unique<qaChannels>();
        instance->m_pxChannels->m_iLimit = size_t(count);
    } else {
        instance->m_pxLayers = qaCreateMotionLayers(*instance, count);
    }
    return instance;
}

// ---- Other data for an instance

bool qaAttachActorData(const qaActorData& actor, qaActorInstance& instance) {
    auto parentOf = [](const qaNodeInstance& node) { return node.m_pxNode->m_iParent; };
    // In this order of nodes the parents alone determine the shape of the tree. Names and meshes
    // may differ. The test stands before the first change, so a refusal leaves the instance as it
    // was.
    if (!std::ranges::equal(actor.m_axNodes, instance.m_axNodes, {}, &qaActorNode::m_iParent, parentOf)) return false;
    // These were made from the old data's vertices and would otherwise still be drawn if the nodes
    // didn't move.
    qaForgetPosedMeshes(instance);
    instance.m_pxActor = &actor;
    instance.m_axBones.resize(size_t(actor.m_iBoneCount));
    for (size_t i = 0; i < actor.m_axNodes.size(); ++i) {
        qaNodeInstance& node = instance.m_axNodes[i];
        node.m_pxNode = &actor.m_axNodes[i];
        // Only these two flags are set anew; the others, such as the hidden ones, stay as the
        // instance has them.
        node.m_iFlags &= ~(qaNoUpdate | qaNoPrep);
        if (node.m_pxNode->m_iFlags & qaNoUpdate) node.m_iFlags |= qaNoUpdate | qaNoPrep;
        // The bound animation stays, so a node without keys in it goes on keeping its pose, though
        // its matrices are still worked out.
        if (node.m_iAnimation < 0) node.m_iFlags |= qaNoUpdate;
    }
    return true;
}

void qaBindAnimation(const qaActorData& animation, qaActorInstance& instance) {
    for (qaNodeInstance& node : instance.m_axNodes) {
        uint32_t own = node.m_pxNode->m_iFlags;
        auto keys = std::ranges::find(animation.m_axNodes, node.m_pxNode->m_iId, &qaActorNode::m_iId);
        bool found = keys != animation.m_axNodes.end();
        // An index into the animation's nodes, which may stand in another order than the actor's.
        node.m_iAnimation = found ? int(keys - animation.m_axNodes.begin()) : -1;
        node.m_iFlags &= ~(qaNoUpdate | qaNoPrep);
        node.m_iFlags |= found ? own | keys->m_iFlags : uint32_t(qaNoUpdate);
        // A node may keep its matrices only if its data says that it stands. One that is merely
        // missing from the animation gets qaNoUpdate without qaNoPrep, as its parent may still
        // carry it along.
        bool stands = found ? node.m_iFlags & qaNoUpdate : own & qaNoUpdate;
        if (stands) node.m_iFlags |= qaNoPrep;
        // Resets the pose, so that nothing of the last animation remains in a node that this one
        // doesn't move.
        static_cast<qaPose&>(node) = qaGetStartPose(*node.m_pxNode, found ? &*keys : nullptr);
    }
    instance.m_xMinimum = animation.m_xMinimum;
    instance.m_xMaximum = animation.m_xMaximum;
}

// ---- Nodes

qaNodeInstance* qaFindNodeById(qaActorInstance& instance, Name name, const qaNodeInstance* first) {
    const qaNodeInstance* parent = first ? first->m_pxParent : nullptr;
    const size_t begin = first ? size_t(first->m_iIndex) : 0;
    // The parent's subtree ends where its last child's does: with the parent at 2 and a subtree of
    // 5, the search stops before 7. A first node without a parent is searched from there to the
    // end of the list.
    const size_t end = parent ? size_t(parent->m_iIndex + parent->m_pxNode->m_iSubtreeSize) : instance.m_axNodes.size();
    for (size_t i = begin; i < end; ++i) {
        if (instance.m_axNodes[i].m_pxNode->m_iId == name) return &instance.m_axNodes[i];
    }
    return nullptr;
}

qmMatrix qaGetNodeWorldMatrix(const qaActorInstance& instance, const qaNodeInstance& node) {
    // Points are multiplied from the left, so the node's matrix acts first and the actor's second.
    return node.m_xMatrix * instance.m_xWorldMatrix;
}

qmVector qaGetNodePosition(const qaActorInstance& instance, const qaNodeInstance& node, const qmVector& offset) {
    return qmMatrixTransformPoint(instance.m_xWorldMatrix, qmMatrixTransformPoint(node.m_xMatrix, offset));
}

qmVector qaGetNodeLocalPosition(const qaNodeInstance& node) {
    return node.m_xMatrix.Row(3);
}

qaNodeTransform qaGetNodeTransform(const qaActorInstance& instance, const qaNodeInstance& node) {
    return {qaGetNodePosition(instance, node), qaGetNodeOrientation(instance, node)};
}

qmQuat qaGetNodeOrientation(const qaActorInstance& instance, const qaNodeInstance& node) {
    // The product may also carry scale, so the rotation has to be separated from it.
    return qmMatrixDecompose(qaGetNodeWorldMatrix(instance, node)).m_xRotation;
}

// ---- Geometry

static void GatherMesh(const qaMeshBlock& mesh, const qaActorInstance& instance, const qaNodeInstance& node,
                       const qmMatrix& toWorld, qaMeshData& data) {
    // Indices count from the start of their own mesh. If 100 positions are already gathered, index
    // 5 becomes 105.
    size_t base = data.m_axPositions.size();
    std::vector<qdVertex> moved;
    for (const qdVertex& vertex : qaPoseMesh(mesh, instance, node, moved)) {
        data.m_axPositions.push_back(qmMatrixTransformPoint(toWorld, {vertex.x, vertex.y, vertex.z}));
        data.m_axNormals.push_back(qmMatrixRotateVector(toWorld, {vertex.nx, vertex.ny, vertex.nz}));
    }
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        if (primitive.m_eType != QPRIM_TRILIST) continue;
        // A number outside the list leaves the triangle without a texture; a negative one becomes
        // huge here and fails the same test.
        auto material = size_t(primitive.m_iMaterial);
        const qdTexture* texture =
            material < mesh.m_axMaterials.size() ? mesh.m_axMaterials[material].m_apxTextures[0] : nullptr;
        // Left-over indices are dropped: of 7, those from 0 and 3 make triangles, and 6 + 2 is no
        // longer below 7.
        for (uint32_t i = 0; i + 2 < primitive.m_iIndexCount; i += 3) {
            qaMeshTriangle& triangle = data.m_axTriangles.emplace_back();
            triangle.m_pxTexture = texture;
            for (size_t corner = 0; corner < 3; ++corner) {
                uint16_t index = mesh.m_aiIndices[primitive.m_iFirstIndex + i + corner];
                triangle.m_aiVertices[corner] = uint32_t(base + index);
                // Read from the mesh itself, so the index goes without the base.
                triangle.m_afCoordinates[corner] = {mesh.m_axVertices[index].u, mesh.m_axVertices[index].v};
            }
        }
    }
}

qaMeshData qaGatherMeshData(const qaActorInstance& instance, const qaNodeInstance* node, qaGatheredNodes nodes) {
    qaMeshData data;
    const qaMeshBlock* skin = instance.m_pxActor->m_pxSkin.get();
    // The skin belongs to no single node, so it comes only with the whole actor. The first node
    // stands in for it because that one holds the skin's morphs.
    if (skin && !node) GatherMesh(*skin, instance, instance.m_axNodes[0], instance.m_xWorldMatrix, data);
    size_t first = node ? size_t(node->m_iIndex) : 0;
    size_t end = node ? first + size_t(node->m_pxNode->m_iSubtreeSize) : instance.m_axNodes.size();
    for (size_t i = first; i < end; ++i) {
        const qaNodeInstance& gathered = instance.m_axNodes[i];
        // Hidden means in all three slots: 0x1000 alone still counts as visible.
        const bool isHidden = (gathered.m_iFlags & qaHidden) == qaHidden;
        // All equals neither side of the choice, so it leaves out only nodes without a mesh.
        if (!gathered.m_pxNode->m_pxMesh || nodes == (isHidden ? qaGatheredNodes::Visible : qaGatheredNodes::Hidden))
            continue;
        GatherMesh(*gathered.m_pxNode->m_pxMesh, instance, gathered, qaGetNodeWorldMatrix(instance, gathered), data);
    }
    return data;
}
