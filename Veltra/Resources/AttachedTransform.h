// Follows an actor, or one of its nodes.
#pragma once

#include "Veltra/Resources/ActorResource.h"

class CVAttachedTransform : public CVTransform {
public:
    // 0: the actor itself.
    CVAttachedTransform(const Ref<CVActorResource>& actor, uint32_t node) : m_pxActor(actor), m_iNode(node) {}
    Ref<CVTransform> Clone() const override { return new CVAttachedTransform(*this); }

    void SetTarget(const Ref<CVActorResource>& actor, uint32_t node);
    void Update();

private:
    Ref<CVActorResource> m_pxActor;
    uint32_t m_iNode;
    const qaNodeInstance* m_pxNode = nullptr;  // as long as the actor has the stamp
    uint32_t m_iStamp = 0;
};
