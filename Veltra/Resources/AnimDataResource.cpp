/*
 * Finds segments of animation in an actor's data and, where that has none, in the animation data
 * linked to it as children. Each child searches in the same way, so the search goes down through
 * all levels until something is found.
 */
#include "Veltra/Resources/AnimDataResource.h"

#include <ranges>

bool CVAnimDataResource::Load(const qkPackage& package) {
    m_pxData = qkFindResource<qaActorData>(qkResourceKind::Actor, GetId(), &package, qkAnyUserTag, true);
    return m_pxData;
}

template <class Find>
static const qaAnimSegment* FindInChildren(const CVAnimDataResource& data, Find find) {
    // The last child in the list is asked first and so goes before the earlier ones. Children of
    // other types are passed over.
    for (const Ref<CVResource>& child : data.GetChildren() | std::views::reverse) {
        auto* animations = dynamic_cast<const CVAnimDataResource*>(child.Get());
        if (const qaAnimSegment* segment = animations ? find(*animations) : nullptr) return segment;
    }
    return nullptr;
}

const qaAnimSegment* CVAnimDataResource::FindAnimation(Name segment) const {
    if (!m_pxData) return nullptr;
    if (const qaAnimSegment* own = qaFindSegment(m_pxData, segment)) return own;
    return FindInChildren(*this, [&](const auto& child) { return child.FindAnimation(segment); });
}

const qaAnimSegment* CVAnimDataResource::FindAnimationFor(Name group, int index) const {
    if (!m_pxData) return nullptr;
    // A variant of the group goes before a segment of the same name, and both go before the
    // children.
    if (const qaAnimSegment* variant = qaPickSegmentVariant(m_pxData, group, index)) return variant;
    if (const qaAnimSegment* own = qaFindSegment(m_pxData, group)) return own;
    return FindInChildren(*this, [&](const auto& child) { return child.FindAnimationFor(group, index); });
}
