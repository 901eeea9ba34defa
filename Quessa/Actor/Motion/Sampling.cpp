/*
 * Turns key tracks into poses. A frame is placed between two keys, the values there are
 * interpolated, and the result is blended into the pose that a node already has, so that several
 * calls in a row mix several animations. The root mover reads the same kind of tracks, but gathers
 * the differences between frames as a step and a turn instead of setting a node. The conversions
 * at the end lead between the seconds, fractions and frames of a segment.
 */
#include "Quessa/Actor/Motion/Sampling.h"

#include <algorithm>

// ---- Tracks

// Two neighbouring keys, and how far the time has gone from one to the other.
namespace {
struct Place {
    size_t m_iKey, m_iNext;
    float m_fPart;
};
}  // namespace

// Keys lie on whole frames, while the time has ten more bits for the part between. With 1024 units
// to a frame, keys at 0 and 10 and the time 2560, the shift gives 2, the keys are 0 and 1, and the
// part is 2560 / 10240 = 0.25. An empty track gives key 0 as well, so callers ask IsEmpty before
// they sample.
template <class T>
static Place FindPlace(const qaTrack<T>& track, int frame) {
    const std::vector<uint16_t>& frames = track.m_aiFrames;
    // The first key that lies later. The one before it is therefore at or before the time, and the
    // two differ, so the division below never has a zero under it.
    auto next = std::ranges::upper_bound(frames, frame >> 10);
    // Before the first key its value holds, as that of the last does after the end.
    if (next == frames.begin()) return {0, 0, 0};
    auto key = size_t(next - frames.begin()) - 1;
    if (next == frames.end()) return {key, key, 0};
    int start = frames[key] * qaFrameUnits, end = frames[key + 1] * qaFrameUnits;
    return {key, key + 1, float(frame - start) / float(end - start)};
}

qmVector qaSampleVectorTrack(const qaVectorTrack& track, int frame) {
    Place place = FindPlace(track, frame);
    const qmVector& key = track.m_axValues[place.m_iKey];
    if (place.m_fPart == 0) return key;
    return key + (track.m_axValues[place.m_iNext] - key) * place.m_fPart;
}

qmQuat qaSampleQuatTrack(const qaQuatTrack& track, int frame) {
    Place place = FindPlace(track, frame);
    const qmQuat& key = track.m_axValues[place.m_iKey];
    if (place.m_fPart == 0) return key;
    return qmQuatSlerp(key, track.m_axValues[place.m_iNext], place.m_fPart);
}

// Targets that only one of the two keys names fade from or to nothing.
static void qaSampleMorphTrack(const qaTrack<qaMorphKey>& track, int frame, qaNodeInstance& node) {
    Place place = FindPlace(track, frame);
    const qaMorphKey &from = track.m_axValues[place.m_iKey], &to = track.m_axValues[place.m_iNext];
    node.m_afMorphWeights = {};
    node.m_aiMorphTargets = {};
    size_t count = 0;
    // A target that both keys name shares one slot: with weights 0.8 and 0.4 and a part of 0.25 it
    // gets 0.8 * 0.75 + 0.4 * 0.25 = 0.7. Target 0 marks an unused entry.
    auto add = [&](uint8_t target, float weight) {
        if (target == 0) return;
        auto known = std::find(node.m_aiMorphTargets.begin(), node.m_aiMorphTargets.begin() + count, target);
        size_t slot = size_t(known - node.m_aiMorphTargets.begin());
        if (slot == count) node.m_aiMorphTargets[count++] = target;
        node.m_afMorphWeights[slot] += weight;
    };
    for (size_t i = 0; i < from.m_aiTargets.size(); ++i)
        add(from.m_aiTargets[i], from.m_afWeights[i] * (1 - place.m_fPart));
    // Otherwise the targets of the second key would take up slots with a weight of 0.
    if (place.m_fPart == 0) return;
    for (size_t i = 0; i < to.m_aiTargets.size(); ++i) add(to.m_aiTargets[i], to.m_afWeights[i] * place.m_fPart);
}

// ---- Poses

template <class T, class Sample>
static T FirstKey(const qaTrack<T>* animation, const qaTrack<T>& own, Sample sample, const T& otherwise) {
    // Frame 0 gives the first key even when that lies later, since the time before it is held.
    if (animation && !animation->IsEmpty()) return sample(*animation, 0);
    return own.IsEmpty() ? otherwise : sample(own, 0);
}

qaPose qaGetStartPose(const qaActorNode& node, const qaActorNode* animation) {
    // Positions that don't move are passed over, so that the node's own take their place.
    auto* positions = animation && animation->m_xPositions.Moves() ? &animation->m_xPositions : nullptr;
    auto* scales = animation ? &animation->m_xScales : nullptr;
    auto* orientations = animation ? &animation->m_xOrientations : nullptr;
    return {FirstKey(positions, node.m_xPositions, qaSampleVectorTrack, {}),
            FirstKey(scales, node.m_xScales, qaSampleVectorTrack, {1, 1, 1}),
            FirstKey(orientations, node.m_xOrientations, qaSampleQuatTrack, {})};
}

void qaSampleKeys(const qaActorNode& keys, int frame, bool all, qaPose& pose) {
    if (!keys.m_xPositions.IsEmpty() && (all || keys.m_iFlags & qaPositionKeys))
        pose.m_xPosition = qaSampleVectorTrack(keys.m_xPositions, frame);
    if (!keys.m_xScales.IsEmpty()) pose.m_xScale = qaSampleVectorTrack(keys.m_xScales, frame);
    if (!keys.m_xOrientations.IsEmpty()) pose.m_xOrientation = qaSampleQuatTrack(keys.m_xOrientations, frame);
}

// A part of 1 or more copies, so that nothing of the old pose is left. Parts below 0 are not
// caught.
void qaBlend(qaPose& pose, const qaPose& other, float part) {
    if (part >= 1) {
        pose = other;
        return;
    }
    pose.m_xPosition = qmVectorLerp(pose.m_xPosition, other.m_xPosition, part);
    pose.m_xScale = qmVectorLerp(pose.m_xScale, other.m_xScale, part);
    pose.m_xOrientation = qmQuatSlerpFast(pose.m_xOrientation, other.m_xOrientation, part);
}

static void BlendNode(const qaActorNode& keys, int frame, float part, bool allTracks, qaNodeInstance& node) {
    // Starting from the node's present pose, whatever has no keys is blended with itself and stays
    // as it is.
    qaPose pose = node;
    qaSampleKeys(keys, frame, allTracks, pose);
    qaBlend(node, pose, part);
    // Morph weights are not mixed: a partial blend leaves those of the node alone.
    if (!keys.m_xMorphs.IsEmpty() && part == 1) qaSampleMorphTrack(keys.m_xMorphs, frame, node);
}

static void BlendPose(qaActorInstance& instance, const qaActorData& animation, int frame, float part, bool allNodes,
                      bool allTracks) {
    for (qaNodeInstance& node : instance.m_axNodes) {
        if (node.m_iFlags & qaNoUpdate && !allNodes) continue;
        const qaActorNode* keys = qaFindAnimationNode(animation, node);
        if (keys) BlendNode(*keys, frame, part, allTracks, node);
    }
}

void qaBlendPose(qaActorInstance& instance, const qaActorData& animation, int frame, float part) {
    const bool allNodes = instance.m_bUpdateAllNodes && part >= 1;  // a cross-fade leaves out those that rest
    BlendPose(instance, animation, frame, part, allNodes, false);
}

void qaSampleAnimation(qaActorInstance& instance, const qaActorData& animation, int frame) {
    qaBlendPose(instance, animation, frame, 1);
}

void qaSampleAnimationAll(qaActorInstance& instance, const qaActorData& animation, int frame) {
    BlendPose(instance, animation, frame, 1, true, true);
}

void qaSampleSegment(qaActorInstance& instance, const qaAnimSegment& segment, float fraction) {
    qaSampleAnimation(instance, *segment.m_pxActor, qaFractionToFrame(segment, fraction));
}

// ---- The root

void qaRootMover::Begin(const qaActorNode* keys, int frame) {
    // Without keys JumpTo does nothing, so this alone switches the movement off.
    m_pxKeys = m_eMotion == qaRootMotion::None ? nullptr : keys;
    JumpTo(frame);
}

// Sets the place on the track without counting it as movement. At a wrap from 100 to 0,
// MoveTo(100), JumpTo(0) and MoveTo(10) add only the way forwards, not the way back.
void qaRootMover::JumpTo(int frame) {
    if (!m_pxKeys) return;
    if (!m_pxKeys->m_xPositions.IsEmpty()) m_xPosition = qaSampleVectorTrack(m_pxKeys->m_xPositions, frame);
    if (!m_pxKeys->m_xOrientations.IsEmpty()) m_xOrientation = qaSampleQuatTrack(m_pxKeys->m_xOrientations, frame);
}

// Where turns are taken the actor itself is turned, so that each step counts from where its root has faced.
void qaRootMover::MoveTo(int frame) {
    // The old place and facing have to be read before JumpTo overwrites them.
    qmVector before = m_xPosition;
    qmQuat back = qmQuatConjugate(m_xOrientation);
    JumpTo(frame);
    if (m_eMotion == qaRootMotion::Step) {
        m_xStep += m_xPosition - before;
        return;
    }
    // The step needs the turn gathered so far, so it comes before the turn is brought up to date.
    m_xStep += qmQuatRotateVector(qmQuatMultiply(back, m_xTurn), m_xPosition - before);
    m_xTurn = qmQuatMultiply(qmQuatMultiply(m_xOrientation, back), m_xTurn);
}

qmVector qaStepInWorld(const qaActorInstance& instance, const qmVector& step) {
    qmVector turned = qmQuatRotateVector(instance.m_xOrientation, step);
    const qmVector& scale = instance.m_xScale;
    return {turned.x * scale.x, turned.y * scale.y, turned.z * scale.z};
}

// ---- Parts of a segment

static float Seconds(const qaAnimSegment& segment) {
    // A tick is a sixtieth of a second: 30720 units at 512 for each tick last one second.
    return float(segment.m_iEnd - segment.m_iStart) / float(segment.UnitsPerTick() * 60);
}

float qaSecondsToFraction(const qaAnimSegment& segment, float seconds) {
    float duration = Seconds(segment);
    // A segment of a single frame has no duration, and stays at its start.
    return duration == 0 ? 0 : seconds / duration;
}

float qaFractionToSeconds(const qaAnimSegment& segment, float fraction) {
    return fraction * Seconds(segment);
}

int qaFractionToFrame(const qaAnimSegment& segment, float fraction) {
    // Units below one are cut off. From 1000 to 3000 a fraction of 0.25 gives 1500; fractions
    // outside 0 to 1 lead outside the segment.
    return segment.m_iStart + int(fraction * float(segment.m_iEnd - segment.m_iStart));
}

float qaFrameToFraction(const qaAnimSegment& segment, int frame) {
    int length = segment.m_iEnd - segment.m_iStart;
    return length == 0 ? 0 : float(frame - segment.m_iStart) / float(length);
}
