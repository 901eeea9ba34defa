// Follows an actor, or one of its nodes.
#pragma once

#include "Veltra/Resources/ActorResource.h"

class CVAttachedTransform : public CVTransform {
public:
    // 0: the actor itself.
    CVAttachedTransform(const Ref<CVActorResource>& actor, Name node) : m_pxActor(actor), m_xNode(node) {}
    Ref<CVTransform> Clone() const override { return new CVAttachedTransform(*this); }

    void SetTarget(const Ref<CVActorResource>& actor, Name node);
    void Update();

private:
    Ref<CVActorResource> m_pxActor;
    Name m_xNode;
    const qaNodeInstance* m_pxNode = nullptr;  // as long as the actor has the stamp
    uint32_t m_iStamp = 0;
};
