// The pieces of animation of an actor resource. Other animation data can be linked to it as children.
#pragma once

#include "Quessa/Actor/ActorData.h"
#include "Veltra/Resources/Resource.h"

class CVAnimDataResource : public CVResource {
public:
    CVAnimDataResource(Name package, Name name) : CVResource(CVResourceType::AnimData, package, name) {}

    const qaActorData* GetActorData() const { return m_pxData; }

    // From its own data first, then from its children's. Null when nobody has it.
    const qaAnimSegment* FindAnimation(Name segment) const;

    // One of a group of variants, or the segment of that name. A negative index takes a variant at random.
    const qaAnimSegment* FindAnimationFor(Name group, int index) const;

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override { m_pxData = nullptr; }

private:
    const qaActorData* m_pxData = nullptr;
};
