/*
 * Finds the middle of a face from the head joint, or assumes a height when there is none.
 */
#include "Game/Common/Face.h"

#include "Quessa/Actor/Actor.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/World/NodeAdvanced.h"

qmVector CFindFace(const CVWorldNode& figure) {
    constexpr float AboveJoint = 16, Tall = 100;
    const auto* body = dynamic_cast<const CVWorldNodeAdvanced*>(&figure);
    const CVActorResource* actor = body ? body->GetActor() : nullptr;
    const qaNodeInstance* joint = actor && actor->GetInstance() ? actor->FindBone("j_spine_4_head") : nullptr;
    // Without an actor, its instance or the bone, the face is at 100 + 16 = 116.
    const qmVector neck = joint ? qaGetNodeLocalPosition(*joint) : qmVector{0, Tall, 0};
    return neck + qmVector{0, AboveJoint, 0};
}
