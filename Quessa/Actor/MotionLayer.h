// Motion layers: a tree of movements that are blended by weight, bone by bone.
#pragma once

#include <functional>
#include <list>

#include "Quessa/Actor/Actor.h"

enum class qaLayerMessage {
    Ended = 0,
    Started = 2,
    Wrapped = 3,
    Update = 4,
    Evaluated = 5,
    FadeReached = 6,
    FadingOut = 7
};
constexpr uint32_t qaLayerMessageBit(qaLayerMessage message) {
    return 1u << int(message);
}

// True evaluates the whole tree once more, without time passing.
using qaLayerCallback = std::function<bool(qaLayerMessage, qaActorInstance&, qaMotionLayer&)>;

enum qaLayerFlag : uint32_t {
    qaLayerRemoveWhenSilent = 0x4,
    qaLayerLocked = 0x8,
    qaLayerKeepWeights = 0x40,
    qaLayerOverlay = 0x80,  // over the blend of its ordinary siblings
    qaLayerWrapped = 0x100,
    qaLayerUniform = 0x200,
    qaLayerAdditive = 0x400,
    qaLayerSubtract = 0x800,
};

enum class qaLayerState { Holding, Playing, Group };

struct qaMotionLayer {
    struct Bone {
        qmVector m_xPosition, m_xScale{1, 1, 1};
        qmQuat m_xOrientation;
        float m_fWeight = -1;  // below 0: as its siblings leave it
    };

    qaLayerState m_eState = qaLayerState::Holding;
    uint32_t m_iFlags = 0;
    int m_iPriority = 0;  // of the children of one layer the highest comes first
    qaMotionLayer* m_pxParent = nullptr;
    std::list<std::unique_ptr<qaMotionLayer>> m_apxChildren;
    qaMotionLayer* m_pxSuccessor = nullptr;  // takes its place when it ends

    float m_fWeight = 1, m_fTargetWeight = 1, m_fFadeRate = 0, m_fFadeOutSeconds = 0;
    const qaAnimSegment* m_pxSegment = nullptr;
    uint32_t m_iTag = 0;  // of a group
    float m_fPosition = 0, m_fStep = 0;
    int m_iLoops = 0;  // below 0: for ever

    std::vector<Bone> m_axBones;
    qmVector m_xRootStep{0, 0, 0};
    qmQuat m_xRootTurn;

    qaLayerCallback m_fnCallback;
    uint32_t m_iMessages = 0;
};

struct qaLayerPlay {
    const qaAnimSegment* m_pxSegment = nullptr;
    uint32_t m_iFlags = 0;
    int m_iLoops = 1;
    float m_fPlayTime = 1;
    bool m_bPlayTimeInSeconds = false;  // else a multiple of the segment's own
    float m_fStart = 0;
    bool m_bStartInSeconds = false;  // else a fraction
};

// Null parents and starts are the root.
qaMotionLayer* qaAddMotionLayer(qaActorInstance& instance, qaMotionLayer* parent = nullptr);  // null: as many as agreed
qaMotionLayer* qaRemoveMotionLayer(qaActorInstance& instance, qaMotionLayer& layer);  // what takes its place, or null
bool qaDeleteMotionLayerTree(qaActorInstance& instance, qaMotionLayer* layer = nullptr);
qaMotionLayer* qaFindMotionLayer(qaActorInstance& instance, uint32_t segmentOrTag, qaMotionLayer* start = nullptr);

void qaPlayLayerAnimation(qaActorInstance& instance, qaMotionLayer& layer, const qaLayerPlay& play);
void qaSetLayerGroup(qaMotionLayer& layer, uint32_t tag, uint32_t flags);
void qaSetMotionLayerCallback(qaMotionLayer& layer, qaLayerCallback callback, uint32_t messages);
void qaSetMotionLayerPriority(qaMotionLayer& layer, int priority);

// A negative start keeps the present weight.
void qaSetMotionLayerWeight(qaMotionLayer& layer, float target, float fadeSeconds, float start = -1,
                            bool descendants = false);
void qaSetLayerBoneWeight(qaMotionLayer& layer, const qaNodeInstance& node, float weight, bool descendants = false);
