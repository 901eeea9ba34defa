/*
 * Builds and changes the tree of motion layers, which LayerUpdate.cpp evaluates. Each layer is
 * owned by its parent's list of children or, while it waits for its turn, by the layer it
 * succeeds. Layers leave the tree through Retire, which keeps them allocated until the end of an
 * update, so these functions can be called from callbacks during one. Setting a segment or group
 * resets flags and bone weights, so bone weights have to be set after it.
 */
#include "Quessa/Actor/Motion/MotionLayer.h"

#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/LayerUpdate.h"
#include "Quessa/Actor/Motion/Sampling.h"

using Children = std::vector<std::unique_ptr<qaMotionLayer>>;

// ---- The tree

// A new layer has the figure's pose at rest.
static std::unique_ptr<qaMotionLayer> MakeLayer(const qaActorInstance& instance) {
    auto layer = std::make_unique<qaMotionLayer>();
    // One bone for each node in the same order, so a node's index finds its bone in every layer.
    for (const qaNodeInstance& node : instance.m_axNodes) layer->m_axBones.push_back({qaGetStartPose(*node.m_pxNode)});
    return layer;
}

std::unique_ptr<qaMotionLayers> qaCreateMotionLayers(const qaActorInstance& instance, int limit) {
    auto layers = std::make_unique<qaMotionLayers>();
    layers->m_iLimit = limit;
    // The root is made without MakeNext and so takes nothing from the limit.
    layers->m_pxRoot = MakeLayer(instance);
    layers->m_pxRoot->m_eState = qaLayerState::Group;
    return layers;
}

// The layer must be among the children, as callers use the result without a check.
static Children::iterator PlaceIn(Children& children, const qaMotionLayer& layer) {
    return std::ranges::find(children, &layer, &std::unique_ptr<qaMotionLayer>::get);
}

// A new layer goes before those of the same priority.
static void Insert(qaMotionLayer& parent, std::unique_ptr<qaMotionLayer> layer) {
    Children& children = parent.m_apxChildren;
    layer->m_pxParent = &parent;
    // Into priorities 5, 3, 3, 1 a new 3 goes directly behind the 5.
    auto place = std::ranges::find_if(children, [&](const auto& c) { return c->m_iPriority <= layer->m_iPriority; });
    children.insert(place, std::move(layer));
}

static std::unique_ptr<qaMotionLayer> TakeOut(qaMotionLayer& layer) {
    Children& siblings = layer.m_pxParent->m_apxChildren;
    auto place = PlaceIn(siblings, layer);
    std::unique_ptr<qaMotionLayer> taken = std::move(*place);
    siblings.erase(place);
    taken->m_pxParent = nullptr;
    return taken;
}

static std::unique_ptr<qaMotionLayer> MakeNext(qaActorInstance& instance) {
    qaMotionLayers& layers = *instance.m_pxLayers;
    // Successors count from the moment they are made, even though they are not in the tree yet.
    if (layers.m_iCount >= layers.m_iLimit) return nullptr;
    ++layers.m_iCount;
    return MakeLayer(instance);
}

qaMotionLayer* qaAddMotionLayer(qaActorInstance& instance, qaMotionLayer* parent) {
    std::unique_ptr<qaMotionLayer> layer = MakeNext(instance);
    qaMotionLayer* added = layer.get();
    if (added) Insert(parent ? *parent : *instance.m_pxLayers->m_pxRoot, std::move(layer));
    return added;
}

// Takes a layer out of all updates, and deletes it after the present one, with those that wait for its end.
static void Retire(qaActorInstance& instance, std::unique_ptr<qaMotionLayer> layer) {
    qaMotionLayers& layers = *instance.m_pxLayers;
    layer->m_pxParent = nullptr;
    // The waiting successors are deleted along with the layer, so their places become free too.
    for (const qaMotionLayer* l = layer.get(); l; l = l->m_pxSuccessor.get()) --layers.m_iCount;
    layers.m_apxRemoved.push_back(std::move(layer));
}

// Puts another one where the layer was.
static std::unique_ptr<qaMotionLayer> Exchange(qaMotionLayer& layer, std::unique_ptr<qaMotionLayer> other) {
    other->m_pxParent = layer.m_pxParent;
    PlaceIn(layer.m_pxParent->m_apxChildren, layer)->swap(other);
    return other;
}

// Of the children of one layer the highest priority comes first.
static void qaSortRingByPriority(qaMotionLayer& parent) {
    std::ranges::stable_sort(parent.m_apxChildren, std::greater{},
                             [](const auto& child) { return child->m_iPriority; });
}

static void qaDeleteMotionLayerTree(qaActorInstance& instance, qaMotionLayer& layer) {
    while (!layer.m_apxChildren.empty()) qaDeleteMotionLayerTree(instance, *layer.m_apxChildren.back());
    // Taking itself out of the parent's list is what ends the caller's loop. The root has no
    // parent and is only emptied.
    if (layer.m_pxParent) Retire(instance, TakeOut(layer));
}

// Answers the successor that now stands in the layer's place, or null if the layer went with
// everything below it. With a successor the layer must have a parent, and its children pass to the
// successor.
qaMotionLayer* qaRemoveMotionLayer(qaActorInstance& instance, qaMotionLayer& layer) {
    if (!layer.m_pxSuccessor) {
        qaDeleteMotionLayerTree(instance, layer);
        return nullptr;
    }
    qaMotionLayer& successor = *layer.m_pxSuccessor;
    for (auto& child : layer.m_apxChildren) {
        child->m_pxParent = &successor;
        successor.m_apxChildren.push_back(std::move(child));
    }
    layer.m_apxChildren.clear();
    // Moving the successor out first leaves the chain empty, so Retire counts and later deletes
    // just this one layer.
    Retire(instance, Exchange(layer, std::move(layer.m_pxSuccessor)));
    qaSortRingByPriority(*successor.m_pxParent);
    return &successor;
}

void qaReplaceByOnlyChild(qaActorInstance& instance, qaMotionLayer& layer) {
    // The child is taken out before its parent retires, so it is not deleted along with it.
    Retire(instance, Exchange(layer, TakeOut(*layer.m_apxChildren.front())));
}

// ---- One after another

qaMotionLayer* qaAddSuccessorLayer(qaActorInstance& instance, qaMotionLayer& layer) {
    // Asking again gives the same successor; null means that the limit is reached.
    if (!layer.m_pxSuccessor) layer.m_pxSuccessor = MakeNext(instance);
    return layer.m_pxSuccessor.get();
}

qaMotionLayer& qaBeginSuccessor(qaActorInstance& instance, qaMotionLayer& layer) {
    const float rate = layer.m_pxSuccessor->m_fFadeRate;
    std::unique_ptr<qaMotionLayer> both = rate != 0 ? MakeNext(instance) : nullptr;
    // Without a fade, or without room for a group, the successor takes the place at once.
    if (!both) return *qaRemoveMotionLayer(instance, layer);
    // In a group of both this one goes out while the other comes up.
    qaMotionLayer &group = *both, &parent = *layer.m_pxParent;
    qaSetLayerGroup(group, {}, qaLayerRemoveWhenSilent);
    layer.m_fTargetWeight = 0;
    // Both move at the same pace: at a rate of 0.05 the successor rises from 0 to 1 in 20 ticks
    // while this one falls from 1 to 0. As a group without children it keeps its last pose
    // meanwhile.
    layer.m_fFadeRate = -rate;
    layer.m_eState = qaLayerState::Group;
    layer.m_pxSegment = nullptr;
    layer.m_iFlags |= qaLayerRemoveWhenSilent;
    Insert(group, std::move(layer.m_pxSuccessor));
    Insert(group, TakeOut(layer));
    Insert(parent, std::move(both));
    return group;
}

// A layer goes by the id of its segment while it has one to play, otherwise by its tag. Holding
// layers never match, but their children are searched. Parents are tried before children.
static qaMotionLayer* Find(qaMotionLayer& layer, uint32_t segmentOrTag) {
    bool plays = layer.m_eState == qaLayerState::Playing && layer.m_pxSegment;
    if (layer.m_eState != qaLayerState::Holding && (plays ? layer.m_pxSegment->m_iId : layer.m_iTag) == segmentOrTag) {
        return &layer;
    }
    for (const auto& child : layer.m_apxChildren) {
        if (qaMotionLayer* found = Find(*child, segmentOrTag)) return found;
    }
    return nullptr;
}

qaMotionLayer* qaFindMotionLayer(qaActorInstance& instance, Name segmentOrTag, qaMotionLayer* start) {
    return Find(start ? *start : *instance.m_pxLayers->m_pxRoot, segmentOrTag);
}

void qaSetMotionLayerPriority(qaMotionLayer& layer, int priority) {
    layer.m_iPriority = priority;
    if (layer.m_pxParent) qaSortRingByPriority(*layer.m_pxParent);
}

// ---- What a layer does

static void BeginAnew(qaMotionLayer& layer, qaLayerState state, uint32_t flags) {
    layer.m_eState = state;
    // Drops all earlier flags. A weight of -1 means none of its own, so the bone follows the one
    // above it.
    layer.m_iFlags = flags | qaLayerUniform;
    for (qaMotionLayer::Bone& bone : layer.m_axBones) bone.m_fWeight = -1;
    layer.m_xRootMotion = {};
}

void qaPlayLayerAnimation(qaMotionLayer& layer, const qaLayerPlay& play) {
    const qaAnimSegment& segment = *play.m_pxSegment;
    // Only the segment decides whether the layer is additive, whatever the caller passes.
    BeginAnew(layer, qaLayerState::Playing, play.m_iFlags & ~uint32_t(qaLayerAdditive));
    if (segment.m_bAdditive) layer.m_iFlags |= qaLayerAdditive;
    layer.m_pxSegment = &segment;
    layer.m_iLoops = play.m_iLoops;
    // Otherwise the play time is a factor of the natural length: 2 on a segment of 1.5 seconds
    // gives 3 seconds, a step of 1 / 180 per tick. A time of 0 stands still, a negative one runs
    // backwards.
    float seconds = play.m_bPlayTimeInSeconds ? play.m_fPlayTime : play.m_fPlayTime * qaFractionToSeconds(segment, 1);
    layer.m_fStep = seconds == 0 ? 0 : 1 / (seconds * 60);
    // A start of -0.25 becomes 0.75. In an endless loop 1.25 becomes 0.25, while with counted
    // loops it is cut to 1.
    float start = play.m_bStartInSeconds ? qaSecondsToFraction(segment, play.m_fStart) : play.m_fStart;
    // Before its start, or beyond the end of a loop, it is in another turn.
    if (start < 0 || (start > 1 && play.m_iLoops < 0)) start -= std::floor(start);
    layer.m_fPosition = std::min(start, 1.0f);
}

void qaSetLayerGroup(qaMotionLayer& layer, Name tag, uint32_t flags) {
    BeginAnew(layer, qaLayerState::Group, flags);
    layer.m_pxSegment = nullptr;
    layer.m_iTag = tag;
}

void qaForgetSegment(qaMotionLayer& layer) {
    // The id moves into the tag, so qaFindMotionLayer still finds the layer by it. Without a
    // segment the layer keeps its pose.
    if (layer.m_pxSegment) layer.m_iTag = std::exchange(layer.m_pxSegment, nullptr)->m_iId;
}

void qaSetMotionLayerCallback(qaMotionLayer& layer, qaLayerCallback callback, uint32_t messages) {
    layer.m_fnCallback = std::move(callback);
    layer.m_iMessages = messages;
}

template <class Set>
static void ForAllBelow(qaMotionLayer& layer, const Set& set) {
    // The layer itself is left out, and set must not add or remove children during the walk.
    for (const auto& child : layer.m_apxChildren) {
        set(*child);
        ForAllBelow(*child, set);
    }
}

void qaSetMotionLayerWeight(qaMotionLayer& layer, float target, float fadeSeconds, float start, qaWeighed weighed) {
    if (weighed == qaWeighed::AllBelow) {
        return ForAllBelow(layer,
                           [&](qaMotionLayer& below) { qaSetMotionLayerWeight(below, target, fadeSeconds, start); });
    }
    constexpr float SlowestRate = 0.005f;  // a fade comes to its end
    layer.m_fTargetWeight = target;
    layer.m_fFadeRate = 0;
    if (fadeSeconds <= 0) {
        layer.m_fWeight = target;
        return;
    }
    // A negative start means to fade from the present weight. It has no effect when there is no
    // fade.
    if (start >= 0) layer.m_fWeight = start;
    float rate = (target - layer.m_fWeight) / (fadeSeconds * 60);
    // From 0 to 1 over 10 seconds would be 1 / 600 a tick; it is raised to 0.005 and takes 200
    // ticks. The sign is kept, as Fade needs it to move towards the target.
    if (rate != 0) layer.m_fFadeRate = std::copysign(std::max(std::fabs(rate), SlowestRate), rate);
}

void qaSetLayerBoneWeight(qaMotionLayer& layer, const qaNodeInstance& node, float weight, qaWeighed weighed) {
    if (weighed == qaWeighed::AllBelow)
        return ForAllBelow(layer, [&](qaMotionLayer& below) { qaSetLayerBoneWeight(below, node, weight); });
    // While this flag is set, blending may ignore the weights of single bones.
    layer.m_iFlags &= ~uint32_t(qaLayerUniform);
    layer.m_axBones[size_t(node.m_iIndex)].m_fWeight = weight;
}
