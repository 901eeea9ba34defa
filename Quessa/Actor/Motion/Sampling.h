// What channels and motion layers share: keys at a time, and the movement of the root.
#pragma once

#include "Quessa/Actor/Motion/Animation.h"

// The node of the animation whose keys move this one, or null.
inline const qaActorNode* qaFindAnimationNode(const qaActorData& animation, const qaNodeInstance& node) {
    auto index = size_t(node.m_iAnimation);  // -1 is beyond every end
    return index < animation.m_axNodes.size() ? &animation.m_axNodes[index] : nullptr;
}

// The pose that a node begins with: the first keys of the animation, or else its own.
qaPose qaGetStartPose(const qaActorNode& node, const qaActorNode* animation = nullptr);

// What the keys say of the pose at a frame. All takes in positions of nodes that are not marked for it.
void qaSampleKeys(const qaActorNode& keys, int frame, bool all, qaPose& pose);

// Blends "part" of the other pose into this one.
void qaBlend(qaPose& pose, const qaPose& other, float part);
void qaBlendPose(qaActorInstance& instance, const qaActorData& animation, int frame, float part);

// How the node "motion" moves along its keys. Its children stay where they are: the actor's owner moves the actor.
class qaRootMover {
public:
    explicit qaRootMover(qaRootMotion motion) : m_eMotion(motion) {}

    // Without keys nothing moves.
    void Begin(const qaActorNode* keys, int frame);
    void JumpTo(int frame);
    void MoveTo(int frame);

    qmVector m_xStep;
    qmQuat m_xTurn;

private:
    qaRootMotion m_eMotion;
    const qaActorNode* m_pxKeys = nullptr;
    qmVector m_xPosition;
    qmQuat m_xOrientation;
};

// Takes a step from the actor's space to the world.
qmVector qaStepInWorld(const qaActorInstance& instance, const qmVector& step);

// False when a callback has destroyed the instance.
bool qaStands(const qaActorInstance& instance);

// For data that is about to go: stops its animations wherever they play.
void qaForgetAnimation(const qaActorData& animation);
void qaForgetAnimation(const qaActorData& animation, qaActorInstance& instance);

// A segment of the same group, drawn at random.
const qaAnimSegment* qaPickNextVariant(const qaAnimSegment& segment, bool neverTheSame);
