// An actor that stands in the world: where it is, the pose of its nodes, and how it is drawn.
//
// In every frame its owner places it, animates it (Motion/Animation.h), calls qaPrepActorInstance and draws it.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "Quessa/Actor/ActorData.h"
#include "Quessa/Display/Camera.h"

struct qaChannels;
struct qaMotionLayers;

// Relative to the parent.
struct qaPose {
    qmVector m_xPosition, m_xScale{1, 1, 1};
    qmQuat m_xOrientation;
};

struct qaActorInstance;
struct qaNodeInstance;
using qaNodePostSampleCallback = std::function<void(qaActorInstance&, qaNodeInstance&)>;

struct qaNodeInstance : qaPose {
    const qaActorNode* m_pxNode = nullptr;
    uint32_t m_iFlags = 0;  // qaNodeFlag
    int m_iIndex = 0;
    qaNodeInstance* m_pxParent = nullptr;
    qaNodeInstance* m_pxFirstChild = nullptr;
    qaNodeInstance* m_pxNextSibling = nullptr;

    std::array<float, 6> m_afMorphWeights{};
    std::array<uint8_t, 6> m_aiMorphTargets{};  // 0: none

    qaNodePostSampleCallback m_fnPostSample;  // after its channels have posed the actor; it may change the node
    std::optional<qmMatrix> m_xPreMatrix;     // moves and turns the node, whatever is animated

    qmMatrix m_xMatrix;          // in the actor's space
    qmMatrix m_xUnscaledMatrix;  // without the node's own scale: what its children stand on

    // Of a node that swings: its own place in the world, and how far it moves on. Parts go from 0 to 1.
    struct Spring {
        qmVector m_xPosition, m_xLag;
        float m_fDamping = 0, m_fStiffness = 0;
        float m_fStretchLimit = 0;  // in lengths of the node's rest position
    } m_xSpring;

    // Its mesh with its morph targets, once it was drawn and until the nodes move again.
    mutable std::vector<qdVertex> m_axPosedMesh;

    // The number of the node whose keys move this one, in the data that the segment belongs to; -1: none.
    int m_iAnimation = -1;
};

constexpr int qaRenderModeSlots = 3;

struct qaRenderModeParameters;

struct qaActorInstance : qkHeapObject<qkModule::qActor> {
    ~qaActorInstance();

    const qaActorData* m_pxActor = nullptr;
    std::vector<qaNodeInstance> m_axNodes;     // as in the actor
    qaNodeInstance* m_pxMotionNode = nullptr;  // "motion", whose movement is the actor's own; may be null

    qmVector m_xPosition, m_xScale{1, 1, 1};
    qmQuat m_xOrientation;
    qmMatrix m_xWorldMatrix, m_xUnscaledWorldMatrix;
    qmVector m_xMinimum, m_xMaximum;
    qdVisibility m_eVisibility = qdVisibility::Outside;  // when it was prepared last

    bool m_bOrientationOnly = false;  // nodes carry no scale
    bool m_bUpdateAllNodes = false;   // also nodes with qaNoUpdate
    bool m_bSkipWhenUnseen = false;
    bool m_bSnapToRate = false;  // frames are multiples of the segment's rate

    struct RenderMode {
        int m_iMode = 0;
        const qaRenderModeParameters* m_pxParameters = nullptr;
    };
    std::array<RenderMode, qaRenderModeSlots> m_axRenderModes{{{1}, {0}, {0}}};

    // Only one of these is there: what the instance was made with.
    std::unique_ptr<qaChannels> m_pxChannels;
    std::unique_ptr<qaMotionLayers> m_pxLayers;

    float m_fTicks = 0;    // sixtieths of a second that the last update took
    qmVector m_xRootStep;  // how far the last update moved the actor
    qmQuat m_xRootTurn;

    std::vector<qmMatrix> m_axBones;  // from the bind pose to the actor's space
    mutable std::vector<qdVertex> m_axPosedSkin;
    void* m_pxOwner = nullptr;  // for whoever holds the instance; nothing here reads it
};

// "count" is how many channels, or motion layers, there can be at a time.
enum class qaAnimationKind { Channels, MotionLayers };
std::unique_ptr<qaActorInstance> qaCreateActorInstance(const qaActorData& actor, qaAnimationKind kind, int count,
                                                       bool orientationOnly = false);

// From now on the instance shows other data with the same tree of nodes, such as a coarser mesh. False, and nothing
// changes, when the tree differs.
bool qaAttachActorData(const qaActorData& actor, qaActorInstance& instance);

// Moves the nodes by the keys of the animation's nodes with the same names.
void qaBindAnimation(const qaActorData& animation, qaActorInstance& instance);

// Works the actor's matrix out from its position, scale and orientation, and with "nodes" those of its nodes.
void qaPrepActorInstance(qaActorInstance& instance, bool nodes);
void qaUpdateNodeMatrices(qaActorInstance& instance);

// Solid and colour-keyed primitives are blended only when the global alpha asks for it.
void qaDrawActorInstance(const qaActorInstance& instance, uint32_t passes);

// ---- Nodes

// Among all nodes, or only "first", its later siblings and what hangs on them.
qaNodeInstance* qaFindNodeById(qaActorInstance& instance, Name name, const qaNodeInstance* first = nullptr);

// Where a node is in the world, or a point at an offset in the node's space.
qmVector qaGetNodePosition(const qaActorInstance& instance, const qaNodeInstance& node, const qmVector& offset = {});
qmVector qaGetNodeLocalPosition(const qaNodeInstance& node);  // in the actor's space
qmMatrix qaGetNodeWorldMatrix(const qaActorInstance& instance, const qaNodeInstance& node);
struct qaNodeTransform {
    qmVector m_xPosition;
    qmQuat m_xOrientation;
};
qaNodeTransform qaGetNodeTransform(const qaActorInstance& instance, const qaNodeInstance& node);
qmQuat qaGetNodeOrientation(const qaActorInstance& instance, const qaNodeInstance& node);

// ---- Geometry for those who work on it themselves

struct qaMeshTriangle {
    std::array<uint32_t, 3> m_aiVertices;
    std::array<std::array<float, 2>, 3> m_afCoordinates;
    const qdTexture* m_pxTexture = nullptr;  // the first one of its material
};
struct qaMeshData {
    std::vector<qmVector> m_axPositions, m_axNormals;  // in the world, as the nodes stand and move the meshes
    std::vector<qaMeshTriangle> m_axTriangles;
};

// The triangles of a node and all below it, or, without a node, of the whole actor with its skin.
enum class qaGatheredNodes { All, Visible, Hidden };
qaMeshData qaGatherMeshData(const qaActorInstance& instance, const qaNodeInstance* node = nullptr,
                            qaGatheredNodes nodes = qaGatheredNodes::All);

bool qaInit();
void qaShutdown();
