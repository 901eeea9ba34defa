#include <benchmark/benchmark.h>

#include "Quessa/Actor/Animation.h"
#include "Quessa/Actor/MotionLayer.h"

// A chain of bones whose every joint turns in every frame.
static void MakeChain(qaActorData& actor, int bones, int frames) {
    actor.m_iBoneCount = bones;
    for (int i = 0; i < bones; ++i) {
        qaActorNode& node = actor.m_axNodes.emplace_back();
        node.m_iId = uint32_t(i);
        node.m_eType = qaNodeType::Bone;
        node.m_iBone = i;
        node.m_iParent = i - 1;
        node.m_iSubtreeSize = bones - i;
        node.m_xPositions = {{0}, {{0, 1, 0}}};
        for (int frame = 0; frame <= frames; frame += 3) {
            node.m_xOrientations.m_aiFrames.push_back(uint16_t(frame));
            node.m_xOrientations.m_axValues.push_back(qmQuatRotationY(float(i + frame) * 0.2f));
        }
    }
    for (uint32_t i = 0; i < 3; ++i) {
        qaAnimSegment segment;
        segment.m_iId = i;
        segment.m_iEnd = frames * qaFrameUnits;
        segment.m_pxActor = &actor;
        actor.m_axSegments.push_back(segment);
    }
}

// A crowd of 24 with 40 bones and three motion layers each.
static void Actors_AnimateCrowd(benchmark::State& state) {
    qaActorData actor;
    MakeChain(actor, 40, 60);
    std::vector<std::unique_ptr<qaActorInstance>> crowd;
    for (int i = 0; i < 24; ++i) {
        auto& instance = crowd.emplace_back(qaCreateActorInstance(actor, qaAnimationKind::MotionLayers, 4));
        for (const qaAnimSegment& segment : actor.m_axSegments) {
            qaPlayLayerAnimation(*qaAddMotionLayer(*instance), {.m_pxSegment = &segment, .m_iLoops = -1});
        }
    }
    for (auto _ : state) {
        for (auto& instance : crowd) {
            qaUpdateActorAnimation(*instance, 1, qaRootMotion::Step);
            qaPrepActorInstance(*instance, true);
        }
    }
}
BENCHMARK(Actors_AnimateCrowd)->Unit(benchmark::kMillisecond);
