// An actor as it comes from the disc: a tree of nodes with their keys, their meshes and named pieces of animation. Any
// number of instances share it.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Quessa/Display/PatchMesh.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/Watched.h"
#include "Quessa/Maths/Rotation.h"

struct qaActorData;
struct qaActorInstance;
struct qaNodeInstance;

// ---- Keys. Times are whole frames, 60 a second.

template <class T>
struct qaTrack {
    std::vector<uint16_t> m_aiFrames;  // ascending
    std::vector<T> m_axValues;

    bool IsEmpty() const { return m_aiFrames.empty(); }
    bool Moves() const { return m_aiFrames.size() > 1; }
};
using qaVectorTrack = qaTrack<qmVector>;
using qaQuatTrack = qaTrack<qmQuat>;

struct qaMorphKey {
    std::array<float, 3> m_afWeights;
    std::array<uint8_t, 3> m_aiTargets;  // 0: none
};

// Something that happens when the animation passes a frame: a named event, or what the client has made of its text.
struct qaAnimEvent {
    int m_iFrame = 0;
    bool m_bClient = false;
    std::string m_sName, m_sText;
    std::shared_ptr<void> m_pxClientData;
};

// A named part of the tracks. Times count in frame units, 1024 a frame.
constexpr int qaFrameUnits = 1024;

struct qaAnimSegment {
    int UnitsPerTick() const { return m_iRate > 0 ? qaFrameUnits * qaFrameUnits / m_iRate : qaFrameUnits; }

    uint32_t m_iId = 0;  // the name's hash
    int m_iStart = 0, m_iEnd = 0;
    int m_iRate = qaFrameUnits;  // how long a frame takes, in 1024ths of a sixtieth of a second
    const qaActorData* m_pxActor = nullptr;
    uint32_t m_iGroup = 0;  // variants of one movement follow each other and share it
    uint8_t m_iVariant = 0, m_iVariantCount = 1;
    bool m_bHasEvents = false;
    bool m_bAdditive = false;  // added to what lies below it on a motion layer
};

// ---- Meshes

enum qaPass : uint32_t {
    qaPassSolid = 1,
    qaPassColourKeyed = 2,
    qaPassOpaque = qaPassSolid | qaPassColourKeyed,
    qaPassAlpha = 4,
    qaPassAll = 7
};

struct qaMaterial {
    std::array<qdTextureLink, 2> m_apxTextures;
};

struct qaDrawState {
    qaPass m_ePass = qaPassSolid;
    int m_iMaterial = 0;
    bool m_bRepeatS = false, m_bRepeatT = false;  // the texture repeats; else its edge goes on
    bool m_bSkippable = false;                    // left out by the render modes that ask for it
    qdPrimitiveType m_eType = QPRIM_TRILIST;      // now and then lines or points

    bool operator==(const qaDrawState&) const = default;
};

// What is drawn in one go.
struct qaMeshPrimitive : qaDrawState {
    uint32_t m_iFirstIndex = 0, m_iIndexCount = 0;
};

// The bones that move a vertex. Those beyond the mesh's influences have no weight.
struct qaVertexBones {
    std::array<float, 3> m_afWeights{1, 0, 0};
    std::array<uint8_t, 3> m_aiBones{};
};

// How far each vertex in question moves when the target has its full weight.
struct qaMorphTarget {
    std::vector<qmVector> m_axPositions, m_axNormals;
};

struct qaMorphs {
    std::vector<uint16_t> m_aiVertices;  // the ones that move
    std::vector<qaMorphTarget> m_axTargets;
};

// A curved surface. With bones it hangs on them by its control points.
struct qaPatch {
    std::unique_ptr<qdPatchMesh> m_pxSurface;
    std::vector<qaVertexBones> m_axBones;
    std::vector<qdVertex> m_axRestPoints;
};

struct qaMeshBlock {
    std::vector<qaMaterial> m_axMaterials;
    std::vector<qaMeshPrimitive> m_axPrimitives;  // in the order of their passes
    std::vector<qdVertex> m_axVertices;           // in their rest pose
    std::vector<uint16_t> m_aiIndices;
    std::vector<std::array<float, 2>> m_afSecondCoordinates;  // for the second texture; none: those of the first
    std::vector<qaVertexBones> m_axBones;                     // one for each vertex of a skin; none for a rigid mesh
    int m_iInfluences = 0;                                    // most bones that move one vertex
    bool m_bKeepsLight = false;                               // toon light and edges don't act on it
    qaMorphs m_xMorphs;
    std::vector<qaPatch> m_axPatches;  // drawn with what is solid
};

// ---- The tree

enum class qaNodeType : uint8_t { Empty = 0, Bone = 1, Mesh = 2, DisplayList = 4, Patches = 5, PatchesAndMesh = 6 };

enum qaNodeFlag : uint32_t {
    qaPositionKeys = 0x1,          // animations on channels place the node
    qaNoUpdate = 0x20,             // keeps its pose
    qaHiddenInFirstSlot = 0x1000,  // of the render modes; the next bits stand for the others
    qaHidden = 0x7000,
    qaNoPrep = 0x10000,  // keeps its matrices
    qaSpringy = 0x20000  // swings behind its actor
};

// Nodes stand in the order of a walk through the tree, each before its children; a subtree lies in one piece.
struct qaActorNode {
    uint32_t m_iId = 0;  // the name's hash, such as that of "motion"
    qaNodeType m_eType = qaNodeType::Empty;
    uint32_t m_iFlags = 0;  // qaNodeFlag
    int m_iParent = -1;
    int m_iSubtreeSize = 1;  // how many nodes the subtree has, this one among them

    qaVectorTrack m_xPositions, m_xScales;
    qaQuatTrack m_xOrientations;
    qaTrack<qaMorphKey> m_xMorphs;  // of its mesh; the first node's are those of the skin
    std::vector<qaAnimEvent> m_axEvents;

    qmMatrix m_xInverseBind;  // of a bone
    int m_iBone = -1;
    std::unique_ptr<qaMeshBlock> m_pxMesh;
};

enum qaActorFlag : uint32_t {
    qaSoftSkin = 0x1,  // one mesh over all bones, in place of one for each node
    qaSolidPrimitives = 0x20,
    qaColourKeyedPrimitives = 0x40,
    qaAlphaPrimitives = 0x80,
    qaMorphed = 0x40000  // morph targets act on its meshes
};

struct qaActorData : qkResource, qkHeapObject<qkModule::qActor>, qkWatched<qaActorData> {
    ~qaActorData() override;  // stops whatever plays its segments

    uint32_t m_iFlags = 0;  // qaActorFlag
    std::vector<qaActorNode> m_axNodes;
    int m_iBoneCount = 0;
    std::vector<qaAnimSegment> m_axSegments;
    std::unique_ptr<qaMeshBlock> m_pxSkin;
    qmVector m_xMinimum, m_xMaximum;
};

std::unique_ptr<qkResource> qaLoadActorResource(ByteReader data, const qkResourceOrigin& origin);

// Client events: read once when an actor loads, undone when it goes, fired when an animation passes them.
using qaEventLoadCallback = void (*)(qaActorData&, qaActorNode&, qaAnimEvent&);
using qaEventUnloadCallback = qaEventLoadCallback;
using qaEventFireCallback = void (*)(qaActorInstance&, qaNodeInstance&, const qaAnimEvent&);
void qaSetCallbacks(qaEventLoadCallback load, qaEventUnloadCallback unload, qaEventFireCallback fire);

// The segment of that name. Null when the actor is null or has none.
const qaAnimSegment* qaFindSegment(const qaActorData* actor, Name name);

// A segment of a group; a negative index takes one at random. Null when there is none.
const qaAnimSegment* qaPickSegmentVariant(const qaActorData* actor, uint32_t group, int index);

// Both are false when the actor has no animated textures.
bool qaSetAnimatedTextureFrame(qaActorData& actor, int frame);
bool qaSetAnimatedTextureTime(qaActorData& actor, int milliseconds);
