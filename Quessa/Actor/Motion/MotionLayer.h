// Motion layers: a tree of movements that are blended by weight, bone by bone.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Quessa/Actor/Actor.h"

struct qaMotionLayer;

enum class qaLayerMessage {
    Ended = 0,        // its last turn
    TakesOver = 2,    // it begins, as the successor of a layer that has ended
    Wrapped = 3,      // to a further turn
    Update = 4,       // before it plays
    Evaluated = 5,    // after it has played, with all below it
    FadeReached = 6,  // its weight has reached the target
    FadingOut = 7     // it has ended, and begins to fade out
};
constexpr uint32_t qaLayerMessageBit(qaLayerMessage message) {
    return 1u << int(message);
}

// True evaluates the whole tree once more in the same update. Layers may be added and removed meanwhile.
using qaLayerCallback = std::function<bool(qaLayerMessage, qaActorInstance&, qaMotionLayer&)>;

enum qaLayerFlag : uint32_t {
    qaLayerRemoveWhenSilent = 0x4,
    qaLayerRandomVariant = 0x10,  // another variant at each turn
    qaLayerNeverTheSame = 0x20,   // but not the one before
    qaLayerKeepWeights = 0x40,    // a group weighs each bone as its children do together
    qaLayerOverlay = 0x80,        // over the blend of its ordinary siblings
    qaLayerWrapped = 0x100,       // in the last update
    qaLayerUniform = 0x200,       // no bone has a weight of its own
    qaLayerAdditive = 0x400,      // a difference: as an overlay it is added
    qaLayerSubtract = 0x800,      // of an additive one: the other way round
};

enum class qaLayerState { Holding, Playing, Group };

struct qaMotionLayer {
    struct Bone {
        qaPose m_xPose;
        float m_fWeight = -1;  // below 0: that of the bone above it
    };

    qaLayerState m_eState = qaLayerState::Holding;
    uint32_t m_iFlags = qaLayerUniform;
    int m_iPriority = 0;  // of the children of one layer the highest comes first
    qaMotionLayer* m_pxParent = nullptr;
    std::vector<std::unique_ptr<qaMotionLayer>> m_apxChildren;

    float m_fWeight = 1, m_fTargetWeight = 1;
    float m_fFadeRate = 0;                       // for each sixtieth of a second
    float m_fFadeOutSeconds = 0;                 // after its end; 0: it goes at once
    const qaAnimSegment* m_pxSegment = nullptr;  // null: it waits for one
    uint32_t m_iTag = 0;                         // the name of a group, or of the segment that is waited for
    float m_fPosition = 0, m_fStep = 0;          // fractions of the segment, and for each sixtieth of a second
    int m_iLoops = 0;                            // still to come; below 0: for ever
    std::unique_ptr<qaMotionLayer> m_pxSuccessor;

    std::vector<Bone> m_axBones;  // one for each node
    qaPose m_xRootMotion;         // of the last update: a step and a turn

    qaLayerCallback m_fnCallback;
    uint32_t m_iMessages = 0;
};

struct qaMotionLayers {
    std::unique_ptr<qaMotionLayer> m_pxRoot;
    int m_iCount = 1, m_iLimit = 0;
    std::vector<std::unique_ptr<qaMotionLayer>> m_apxRemoved;  // kept until no update can visit them any more
};

// Calls it for the layer, for what waits for its end, and for all below them.
template <class Use>
void qaForEachMotionLayer(qaMotionLayer& layer, const Use& use) {
    use(layer);
    if (layer.m_pxSuccessor) qaForEachMotionLayer(*layer.m_pxSuccessor, use);
    for (const auto& child : layer.m_apxChildren) qaForEachMotionLayer(*child, use);
}

// The layer waits for its segment, which is about to go, to come again.
void qaForgetSegment(qaMotionLayer& layer);

// Null when the actor has as many layers as it can have. No parent stands for the root.
qaMotionLayer* qaAddMotionLayer(qaActorInstance& instance, qaMotionLayer* parent = nullptr);
qaMotionLayer* qaFindMotionLayer(qaActorInstance& instance, Name segmentOrTag, qaMotionLayer* start = nullptr);

// The successor takes the layer's place when that ends or is removed. When the successor's weight fades in, the
// movements run into each other. Null when there are too many layers.
qaMotionLayer* qaAddSuccessorLayer(qaActorInstance& instance, qaMotionLayer& layer);

// Removes a layer with all below it; of the root only what is below. A successor takes its place and what is below, and
// is answered; else null.
qaMotionLayer* qaRemoveMotionLayer(qaActorInstance& instance, qaMotionLayer& layer);

struct qaLayerPlay {
    const qaAnimSegment* m_pxSegment = nullptr;
    uint32_t m_iFlags = 0;  // qaLayerFlag
    int m_iLoops = 1;       // below 0: for ever
    float m_fPlayTime = 1;
    bool m_bPlayTimeInSeconds = false;  // else a multiple of the segment's own
    float m_fStart = 0;
    bool m_bStartInSeconds = false;  // else a fraction
};
void qaPlayLayerAnimation(qaMotionLayer& layer, const qaLayerPlay& play);
void qaSetLayerGroup(qaMotionLayer& layer, Name tag, uint32_t flags);
void qaSetMotionLayerCallback(qaMotionLayer& layer, qaLayerCallback callback, uint32_t messages);
void qaSetMotionLayerPriority(qaMotionLayer& layer, int priority);

// A layer's own weight, or those of all below it. A negative start keeps the present weight.
enum class qaWeighed { Layer, AllBelow };
void qaSetMotionLayerWeight(qaMotionLayer& layer, float target, float fadeSeconds, float start = -1,
                            qaWeighed weighed = qaWeighed::Layer);
void qaSetLayerBoneWeight(qaMotionLayer& layer, const qaNodeInstance& node, float weight,
                          qaWeighed weighed = qaWeighed::Layer);
