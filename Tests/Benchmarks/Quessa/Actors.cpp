/*
 * Measures the animation of a crowd whose members share one actor. MakeChain gives the actor its
 * bones and motions, MakeSkin a mesh that hangs on them, and each iteration then moves, prepares
 * and poses every instance in turn. MakeSkin needs the bone count, so MakeChain has to run first.
 */
#include <benchmark/benchmark.h>

#include "Quessa/Actor/Drawing/MeshPose.h"
#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"

// A chain of bones whose every joint turns in every frame.
static void MakeChain(qaActorData& actor, int bones, int frames) {
    actor.m_iBoneCount = bones;
    for (int i = 0; i < bones; ++i) {
        qaActorNode& node = actor.m_axNodes.emplace_back();
        node.m_iId = uint32_t(i);
        node.m_eType = qaNodeType::Bone;
        node.m_iBone = i;
        node.m_iParent = i - 1;
        // Counts the node itself: in a chain of 40 bones the first has 40 and the last 1.
        node.m_iSubtreeSize = bones - i;
        node.m_xPositions = {{0}, {{0, 1, 0}}};
        // The end is included, so 60 frames give 21 keys, the last on frame 60.
        for (int frame = 0; frame <= frames; frame += 3) {
            node.m_xOrientations.m_aiFrames.push_back(uint16_t(frame));
            node.m_xOrientations.m_axValues.push_back(qmQuatRotationY(float(i + frame) * 0.2f));
        }
    }
    // One segment for each motion layer of an instance. They differ only in their number.
    for (uint32_t i = 0; i < 3; ++i) {
        qaAnimSegment segment;
        segment.m_iId = i;
        segment.m_iEnd = frames * qaFrameUnits;
        segment.m_pxActor = &actor;
        actor.m_axSegments.push_back(segment);
    }
}

// A tube over all bones, of two triangles for each vertex, whose corners hang on three bones each.
static void MakeSkin(qaActorData& actor, size_t triangles) {
    constexpr size_t Sides = 10;
    actor.m_pxSkin = std::make_unique<qaMeshBlock>();
    qaMeshBlock& skin = *actor.m_pxSkin;
    skin.m_iInfluences = 3;
    // 2,000 triangles give 1,010 vertices. The triangles themselves aren't listed, as only
    // vertices are posed.
    skin.m_axVertices.resize(triangles / 2 + Sides);
    auto last = actor.m_iBoneCount - 1;
    for (size_t i = 0; i < skin.m_axVertices.size(); ++i) {
        skin.m_axVertices[i] = {qmCos(float(i)), float(i / Sides), qmSin(float(i)), qmCos(float(i)), 0,
                                qmSin(float(i))};
        // Ten vertices in a row share a bone, and those past the end of the chain stay with the
        // last. Vertex 395 hangs on bones 39, 39 and 38, vertex 0 on 0, 1 and 0. The weights add
        // up to 1.
        int bone = std::min(int(i / Sides), last);
        skin.m_axBones.push_back(
            {{0.5f, 0.3f, 0.2f}, {uint8_t(bone), uint8_t(std::min(bone + 1, last)), uint8_t(std::max(bone - 1, 0))}});
    }
}

// A crowd of 24 with 40 bones, three motion layers and 2,000 triangles each.
static void Actors_AnimateCrowd(benchmark::State& state) {
    qaActorData actor;
    MakeChain(actor, 40, 60);
    MakeSkin(actor, 2000);
    std::vector<std::unique_ptr<qaActorInstance>> crowd;
    for (int i = 0; i < 24; ++i) {
        auto& instance = crowd.emplace_back(qaCreateActorInstance(actor, qaAnimationKind::MotionLayers, 4));
        // The layers are given pointers into this vector, so no segment may be added from here on.
        for (const qaAnimSegment& segment : actor.m_axSegments) {
            qaPlayLayerAnimation(*qaAddMotionLayer(*instance), {.m_pxSegment = &segment, .m_iLoops = -1});
        }
    }
    // Kept outside the loop, so that one buffer serves all instances and frames.
    std::vector<qdVertex> moved;
    for (auto _ : state) {
        for (auto& instance : crowd) {
            qaUpdateActorAnimation(*instance, 1, qaRootMotion::Step);
            qaPrepActorInstance(*instance, true);
            benchmark::DoNotOptimize(qaPoseMesh(*actor.m_pxSkin, *instance, instance->m_axNodes[0], moved).data());
        }
    }
}
BENCHMARK(Actors_AnimateCrowd)->Unit(benchmark::kMillisecond);
