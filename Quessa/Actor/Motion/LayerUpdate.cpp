/*
 * Moves the tree of motion layers on by one update and gives the resulting pose and root motion to
 * the actor instance. Evaluate goes down from the root: it fades a layer, then either plays its
 * segment and samples it, or evaluates its children and blends them. Callbacks and events run in
 * the middle of this and may change the tree, so layers taken out stay allocated until the update
 * is over, and a null or different m_pxParent tells that they have left.
 */
#include "Quessa/Actor/Motion/LayerUpdate.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Quessa/Actor/Motion/AnimEvents.h"
#include "Quessa/Actor/Motion/LayerBlend.h"
#include "Quessa/Actor/Motion/Sampling.h"

namespace {

class LayerPlayer {
public:
    LayerPlayer(qaActorInstance& instance, float ticks, qaRootMotion motion)
        : m_xInstance(instance), m_fTicks(ticks), m_eMotion(motion) {}

    // Answers what stands in the layer's place afterwards; null when it is gone.
    qaMotionLayer* Evaluate(qaMotionLayer& layer);

    bool m_bAgain = false;  // a callback wants the tree to be evaluated once more

private:
    void Send(qaMotionLayer& layer, qaLayerMessage message);
    void Fade(qaMotionLayer& layer);
    void Play(qaMotionLayer& layer);
    float PlayToEnd(qaMotionLayer& layer, float ticks, qaRootMover& root);
    void MoveTo(const qaAnimSegment& segment, int from, int to, bool withLast, qaRootMover& root);
    void End(qaMotionLayer& layer);
    qaMotionLayer* HandOver(qaMotionLayer& layer);
    void PlayChildren(qaMotionLayer& group);

    qaActorInstance& m_xInstance;
    float m_fTicks;
    // Set by End and cleared by Evaluate right after Play, before a successor is evaluated in a
    // nested call, which would otherwise look ended too.
    bool m_bEnded = false;  // the layer that plays now
    qaRootMotion m_eMotion;
};

// What weighs less keeps its pose.
constexpr float LeastWeight = 0.01f;

// A layer at weight 0 that is about to fade in has a target above 0 and so is not silent.
bool IsSilent(const qaMotionLayer& layer) {
    return layer.m_fWeight <= 0 && layer.m_fTargetWeight <= 0;
}

void LayerPlayer::Send(qaMotionLayer& layer, qaLayerMessage message) {
    if (!layer.m_fnCallback || !(layer.m_iMessages & qaLayerMessageBit(message))) return;
    qaLayerCallback callback = layer.m_fnCallback;  // it may set another one while it runs
    if (callback(message, m_xInstance, layer)) m_bAgain = true;
}

// The rate must have the sign that leads to the target. The last step lands exactly on it: from
// 0.9 to 1 at 0.05 a tick, three ticks would add 0.15, so the weight is set to 1. The message then
// comes once, as equal weights return early.
void LayerPlayer::Fade(qaMotionLayer& layer) {
    if (layer.m_fFadeRate == 0 || layer.m_fWeight == layer.m_fTargetWeight) return;
    float change = layer.m_fFadeRate * m_fTicks;
    if (std::fabs(change) < std::fabs(layer.m_fTargetWeight - layer.m_fWeight)) {
        layer.m_fWeight += change;
        return;
    }
    layer.m_fWeight = layer.m_fTargetWeight;
    Send(layer, qaLayerMessage::FadeReached);
}

qaMotionLayer* LayerPlayer::Evaluate(qaMotionLayer& layer) {
    Fade(layer);
    if (layer.m_iFlags & qaLayerRemoveWhenSilent && IsSilent(layer)) {
        qaMotionLayer* next = qaRemoveMotionLayer(m_xInstance, layer);
        return next ? Evaluate(*next) : nullptr;
    }
    Send(layer, qaLayerMessage::Update);
    layer.m_xRootMotion = {};
    if (layer.m_eState == qaLayerState::Playing) Play(layer);
    // Without a successor, End may have taken the layer out already. It is still returned, and
    // PlayChildren drops it because its parent is gone.
    if (std::exchange(m_bEnded, false)) return layer.m_pxSuccessor && layer.m_pxParent ? HandOver(layer) : &layer;
    if (layer.m_eState == qaLayerState::Group) PlayChildren(layer);

    qaMotionLayer* parent = layer.m_pxParent;
    // This dissolves the group made by qaBeginSuccessor: once the outgoing layer has been removed,
    // the successor is the only child and moves up into the group's place.
    bool makesRoom = parent && layer.m_iFlags & qaLayerRemoveWhenSilent && layer.m_apxChildren.size() == 1 &&
                     layer.m_fWeight == layer.m_fTargetWeight;
    if (makesRoom) {
        qaMotionLayer* child = layer.m_apxChildren.front().get();
        qaReplaceByOnlyChild(m_xInstance, layer);
        return child;
    }
    Send(layer, qaLayerMessage::Evaluated);
    return &layer;
}

// ---- Layers that play

void LayerPlayer::Play(qaMotionLayer& layer) {
    // The flag tells of a turn in this update only.
    layer.m_iFlags &= ~uint32_t(qaLayerWrapped);
    qaRootMover root(m_eMotion);
    // Whoever hears of a turn may let the layer play something else, which goes on with the rest of the time.
    auto plays = [&] { return layer.m_eState == qaLayerState::Playing && layer.m_pxSegment; };
    constexpr int MostTurns = 60;  // of a segment that is all but over when it begins
    bool timeIsLeft = true;
    float ticks = m_fTicks;
    for (int turn = 0; plays() && timeIsLeft && turn < MostTurns; ++turn) {
        ticks = PlayToEnd(layer, ticks, root);
        timeIsLeft = ticks > 0;
    }
    layer.m_xRootMotion.m_xPosition = root.m_xStep;
    layer.m_xRootMotion.m_xOrientation = root.m_xTurn;

    // Sampled once, after all turns. A layer that ended with a successor still counts as playing
    // here, so it takes the pose of its end and holds that while the successor fades in.
    if (plays() && layer.m_fWeight > LeastWeight) qaSampleLayer(m_xInstance, layer);
}

// Without the last, the upper frame is left for the next call, which begins there: 4 to 6 reports
// 4 and 5, then 6 to 8 reports 6 and 7. Only the end of a segment has no such next call.
void LayerPlayer::MoveTo(const qaAnimSegment& segment, int from, int to, bool withLast, qaRootMover& root) {
    root.MoveTo(to);
    if (!segment.m_bHasEvents) return;
    int first = qaNearestFrame(std::min(from, to)), last = qaNearestFrame(std::max(from, to));
    qaDispatchLayerEvents(m_xInstance, *segment.m_pxActor, first, withLast ? last : last - 1);
}

// Goes on until the time is over or the segment is. Answers what is left of the time.
float LayerPlayer::PlayToEnd(qaMotionLayer& layer, float ticks, qaRootMover& root) {
    const qaAnimSegment& segment = *layer.m_pxSegment;
    const qaNodeInstance* motionNode = m_xInstance.m_pxMotionNode;
    int frame = qaFractionToFrame(segment, layer.m_fPosition);
    root.Begin(motionNode ? qaFindAnimationNode(*segment.m_pxActor, *motionNode) : nullptr, frame);

    // Positions are fractions of the segment. From 0.9 with a step of 0.02, ten ticks lead to 1.1;
    // the 0.1 beyond gives back 5 ticks for the next turn. Exactly 1 is not over yet.
    float target = layer.m_fPosition + layer.m_fStep * ticks;
    if (target <= 1) {
        if (target < 0) {  // backwards and round
            MoveTo(segment, frame, segment.m_iStart, false, root);
            root.JumpTo(frame = segment.m_iEnd);
            target -= std::floor(target);
        }
        layer.m_fPosition = target;
        if (layer.m_fWeight > LeastWeight) MoveTo(segment, frame, qaFractionToFrame(segment, target), false, root);
        return 0;
    }

    MoveTo(segment, frame, segment.m_iEnd, true, root);
    if (layer.m_pxSegment != &segment) return 0;  // whoever heard of an event has changed it
    layer.m_fPosition = 1;
    // Negative loops go on forever. Both 0 and 1 play once, 3 plays three times.
    if (layer.m_iLoops >= 0 && --layer.m_iLoops <= 0) {
        End(layer);
        return 0;
    }
    if (layer.m_iFlags & qaLayerRandomVariant) {
        layer.m_pxSegment = qaPickNextVariant(segment, layer.m_iFlags & qaLayerNeverTheSame);
    }
    float left = (target - 1) / layer.m_fStep;
    layer.m_fPosition = 0;
    layer.m_iFlags |= qaLayerWrapped;
    Send(layer, qaLayerMessage::Wrapped);
    return left;
}

void LayerPlayer::End(qaMotionLayer& layer) {
    Send(layer, qaLayerMessage::Ended);
    m_bEnded = true;
    // Asked after the message, so a callback that hears of the end can still add a successor.
    if (layer.m_pxSuccessor) return;
    if (layer.m_fFadeOutSeconds == 0 || layer.m_fWeight == 0) {
        qaRemoveMotionLayer(m_xInstance, layer);
        return;
    }
    // As a group without children it keeps its pose while it fades.
    layer.m_eState = qaLayerState::Group;
    layer.m_pxSegment = nullptr;
    Send(layer, qaLayerMessage::FadingOut);
    layer.m_iFlags |= qaLayerRemoveWhenSilent;
    layer.m_fTargetWeight = 0;
    // Rates are per tick, at 60 ticks a second: weight 0.5 over 2 seconds gives -0.5 / 120.
    // Evaluate removes the layer when it reaches 0.
    layer.m_fFadeRate = -layer.m_fWeight / (layer.m_fFadeOutSeconds * 60);
}

// The successor plays on in this same update.
qaMotionLayer* LayerPlayer::HandOver(qaMotionLayer& layer) {
    // Taken before the handover, which moves the owning pointer away but leaves the object where
    // it is.
    qaMotionLayer& successor = *layer.m_pxSuccessor;
    qaMotionLayer& next = qaBeginSuccessor(m_xInstance, layer);
    Send(successor, qaLayerMessage::TakesOver);
    return Evaluate(next);
}

// ---- Groups

void LayerPlayer::PlayChildren(qaMotionLayer& group) {
    std::vector<qaMotionLayer*> children, played;
    // A copy of the pointers, because evaluating a child can add, remove or replace children. One
    // added meanwhile waits for the next pass.
    for (const auto& child : group.m_apxChildren) children.push_back(child.get());
    for (qaMotionLayer* child : children) {
        bool rests = child->m_eState == qaLayerState::Playing && IsSilent(*child) &&
                     !(child->m_iFlags & qaLayerRemoveWhenSilent);
        if (child->m_pxParent != &group || rests) continue;
        if (qaMotionLayer* heard = Evaluate(*child)) played.push_back(heard);
    }
    std::erase_if(played,
                  [&](const qaMotionLayer* layer) { return layer->m_pxParent != &group || layer->m_fWeight <= 0; });
    // Once the last one has gone it holds its pose.
    const bool counts = group.m_iFlags & qaLayerKeepWeights || group.m_fWeight > 0;
    if (counts && !group.m_apxChildren.empty()) qaBlendLayers(m_xInstance, group, played);
}

}  // namespace

static void TakePose(const qaMotionLayer& root, qaActorInstance& instance) {
    // Relies on the nodes of a subtree lying directly behind its top node, so that adding its size
    // skips them all.
    for (size_t i = 0; i < instance.m_axNodes.size();) {
        qaNodeInstance& node = instance.m_axNodes[i];
        if (node.m_iFlags & qaNoUpdate) {
            i += size_t(node.m_pxNode->m_iSubtreeSize);
            continue;
        }
        const qaPose& pose = root.m_axBones[i++].m_xPose;
        node.m_xPosition = pose.m_xPosition;
        node.m_xScale = node.m_iFlags & qaHidden ? qmVector{0, 0, 0} : pose.m_xScale;
        node.m_xOrientation = pose.m_xOrientation;
    }
}

void qaUpdateMotionLayers(qaActorInstance& instance, float ticks, qaRootMotion motion) {
    qaMotionLayer& root = *instance.m_pxLayers->m_pxRoot;
    LayerPlayer player(instance, ticks, motion);
    // A callback that answers true at every pass would keep this loop running forever.
    do {
        player.m_bAgain = false;
        player.Evaluate(root);
    } while (player.m_bAgain);
    instance.m_xRootStep = qaStepInWorld(instance, root.m_xRootMotion.m_xPosition);
    instance.m_xRootTurn = qmQuatNormalise(root.m_xRootMotion.m_xOrientation);
    TakePose(root, instance);
    // Last of all, since callers further up the evaluation may still hold references to these
    // layers.
    instance.m_pxLayers->m_apxRemoved.clear();
}
