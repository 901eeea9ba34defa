#include "Quessa/Actor/Motion/LayerBlend.h"

#include <algorithm>

#include "Quessa/Actor/Motion/Sampling.h"

namespace {

// What one layer gives to the blend.
struct Share {
    const qaMotionLayer* m_pxLayer;
    std::vector<float> m_afWeights;  // of each bone
};

// A bone without a weight has that of the bone above it.
std::vector<float> WeighBones(const qaActorInstance& instance, const qaMotionLayer& layer, float whole) {
    std::vector<float> weights(layer.m_axBones.size(), whole);
    bool alike = layer.m_iFlags & qaLayerUniform && !(layer.m_iFlags & qaLayerKeepWeights);
    if (alike) return weights;
    for (size_t i = 0; i < weights.size(); ++i) {
        float own = layer.m_axBones[i].m_fWeight;
        const qaNodeInstance* parent = instance.m_axNodes[i].m_pxParent;
        if (own >= 0) {
            weights[i] = own * whole;
        } else if (parent) {
            weights[i] = weights[size_t(parent->m_iIndex)];
        }
    }
    return weights;
}

// Calls back for every bone that animations may move.
template <class Use>
void ForEachBone(const qaActorInstance& instance, Use use) {
    for (size_t i = 0; i < instance.m_axNodes.size();) {
        const qaNodeInstance& node = instance.m_axNodes[i];
        if (node.m_iFlags & qaNoUpdate) {
            i += size_t(node.m_pxNode->m_iSubtreeSize);
        } else {
            use(i++);
        }
    }
}

void Add(qaPose& pose, const qaPose& other, float part) {
    pose.m_xPosition += other.m_xPosition * part;
    pose.m_xOrientation = qmQuatScaleAngle(pose.m_xOrientation, part, other.m_xOrientation);
}

// One pose of the group from those of its layers: the ordinary ones by their weights, then the others over them.
template <class PoseOf>
void BlendShares(qaPose& pose, std::span<const Share> ordinary, std::span<const Share> over, size_t bone,
                 PoseOf poseOf) {
    float sum = 0;
    for (const Share& share : ordinary) {
        float weight = share.m_afWeights[bone];
        if (weight > 0) qaBlend(pose, poseOf(*share.m_pxLayer), weight / (sum += weight));
    }
    for (const Share& share : over) {
        float weight = share.m_afWeights[bone];
        if (weight <= 0) continue;
        uint32_t flags = share.m_pxLayer->m_iFlags;
        if (flags & qaLayerAdditive) {
            Add(pose, poseOf(*share.m_pxLayer), flags & qaLayerSubtract ? -weight : weight);
        } else {
            qaBlend(pose, poseOf(*share.m_pxLayer), weight);
        }
    }
}

bool IsUnseen(const qaActorInstance& instance) {
    return instance.m_bSkipWhenUnseen && instance.m_eVisibility == qdVisibility::Outside;
}

}  // namespace

void qaSampleLayer(const qaActorInstance& instance, qaMotionLayer& layer) {
    if (IsUnseen(instance)) return;
    int frame = qaFractionToFrame(*layer.m_pxSegment, layer.m_fPosition);
    std::vector<float> weights = WeighBones(instance, layer, 1);
    ForEachBone(instance, [&](size_t i) {
        if (weights[i] == 0) return;
        qaPose& pose = layer.m_axBones[i].m_xPose;
        if (layer.m_iFlags & qaLayerAdditive) pose = {};  // a difference: a bone without keys adds nothing
        const qaActorNode* keys = qaFindAnimationNode(*layer.m_pxSegment->m_pxActor, instance.m_axNodes[i]);
        if (keys) qaSampleKeys(*keys, frame, true, pose);
    });
}

void qaBlendLayers(const qaActorInstance& instance, qaMotionLayer& group, std::span<qaMotionLayer* const> children) {
    std::vector<Share> ordinary, over;
    float whole = 0;  // weight of the ordinary layers
    for (const qaMotionLayer* layer : children) {
        // An overlay that is alone has nothing to lie over, unless it is a difference.
        bool liesOver = layer->m_iFlags & qaLayerOverlay && (children.size() > 1 || layer->m_iFlags & qaLayerAdditive);
        (liesOver ? over : ordinary).push_back({layer, WeighBones(instance, *layer, layer->m_fWeight)});
        if (!liesOver) whole += layer->m_fWeight;
    }
    if (const qaNodeInstance* motion = instance.m_pxMotionNode) {
        BlendShares(group.m_xRootMotion, ordinary, over, size_t(motion->m_iIndex),
                    [](const qaMotionLayer& layer) -> const qaPose& { return layer.m_xRootMotion; });
    }
    if (IsUnseen(instance)) return;
    ForEachBone(instance, [&](size_t i) {
        qaMotionLayer::Bone& bone = group.m_axBones[i];
        // What is added needs something that it is added to, else it would go on from the pose of the frame before.
        auto moves = [i](const Share& share) { return share.m_afWeights[i] > 0; };
        auto adds = [&](const Share& share) { return moves(share) && share.m_pxLayer->m_iFlags & qaLayerAdditive; };
        if (std::ranges::any_of(over, adds) && std::ranges::none_of(ordinary, moves)) {
            bool addsItself = group.m_iFlags & qaLayerAdditive;
            bone.m_xPose = addsItself ? qaPose() : qaGetStartPose(*instance.m_axNodes[i].m_pxNode);
        }
        BlendShares(bone.m_xPose, ordinary, over, i,
                    [&](const qaMotionLayer& layer) -> const qaPose& { return layer.m_axBones[i].m_xPose; });
        if (!(group.m_iFlags & qaLayerKeepWeights)) return;
        float sum = 0;
        for (const Share& share : ordinary) sum += share.m_afWeights[i];
        bone.m_fWeight = whole > 0 ? sum / whole : 0;
    });
}
