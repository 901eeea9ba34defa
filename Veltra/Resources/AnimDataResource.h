// The pieces of animation of an actor resource. Other animation data can be linked to it as children.
#pragma once

#include "Quessa/Actor/ActorData.h"
#include "Veltra/Resources/Resource.h"

class CVAnimDataResource : public CVResource {
public:
    CVAnimDataResource(Name package, Name name) : CVResource(CVResourceType::AnimData, package, name) {}
    Ref<CVAnimDataResource> Clone() const { return new CVAnimDataResource(GetPackage(), GetId()); }

    const qaActorData* GetActorData() const { return m_pxData; }

    // The segment from this data, else from that of its children, else null.
    const qaAnimSegment* FindAnimation(Name segment) const;

    // A variant of that group, or the segment of that name. A negative index takes a variant at random.
    const qaAnimSegment* FindAnimationFor(Name group, int index) const;

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override { m_pxData = nullptr; }

private:
    const qaActorData* m_pxData = nullptr;
};
