/*
 * Finds pieces of animation by name or by group, switches animated textures, and cleans up when
 * actor data goes. Variants of one movement lie side by side and each carries their count, which
 * lets a search step from group to group.
 */
#include "Quessa/Actor/ActorData.h"

#include "Quessa/Actor/Motion/AnimEvents.h"
#include "Quessa/Actor/Motion/Sampling.h"
#include "Quessa/Kernel/Random.h"

qaActorData::~qaActorData() {
    // Instances let go of the animation first, so that none can still fire an event whose client
    // data is being unloaded.
    qaForgetAnimation(*this);
    for (qaActorNode& node : m_axNodes) {
        for (qaAnimEvent& event : node.m_axEvents) qaUnloadEvent(*this, node, event);
    }
}

const qaAnimSegment* qaFindSegment(const qaActorData* actor, Name name) {
    if (!actor) return nullptr;
    for (const qaAnimSegment& segment : actor->m_axSegments) {
        if (segment.m_iId == name) return &segment;
    }
    return nullptr;
}

const qaAnimSegment* qaPickSegmentVariant(const qaActorData* actor, uint32_t group, int index) {
    if (!actor) return nullptr;
    const std::vector<qaAnimSegment>& segments = actor->m_axSegments;
    // Jumps over whole groups: with 3 and 2 variants it looks at 0 and 3. A count of 0 would never
    // end.
    for (size_t first = 0; first < segments.size(); first += segments[first].m_iVariantCount) {
        if (segments[first].m_iGroup != group) continue;
        int count = segments[first].m_iVariantCount;
        if (index < 0) index = qkRandom() % count;
        return index < count ? &segments[first + size_t(index)] : nullptr;
    }
    return nullptr;
}

const qaAnimSegment* qaPickNextVariant(const qaAnimSegment& segment, bool neverTheSame) {
    const qaAnimSegment* next = qaPickSegmentVariant(segment.m_pxActor, segment.m_iGroup, -1);
    if (next == &segment && neverTheSame) {
        // Takes the following variant, or the first after the last: of three, variant 2 asks for
        // 3, gets null and takes 0. A lone variant comes back to itself.
        next = qaPickSegmentVariant(segment.m_pxActor, segment.m_iGroup, segment.m_iVariant + 1);
        if (!next) next = qaPickSegmentVariant(segment.m_pxActor, segment.m_iGroup, 0);
    }
    return next ? next : &segment;
}

// ---- Animated textures

template <class Set>
static bool SetAnimatedTextures(qaActorData& actor, Set set) {
    bool any = false;
    auto setAll = [&](const qaMeshBlock* mesh) {
        if (!mesh) return;
        for (const qaMaterial& material : mesh->m_axMaterials) {
            for (qdTexture* texture : material.m_apxTextures) {
                // A texture used by several materials is set once for each use.
                if (!texture || texture->m_iFrameCount <= 1) continue;
                set(*texture);
                any = true;
            }
        }
    };
    setAll(actor.m_pxSkin.get());
    for (const qaActorNode& node : actor.m_axNodes) setAll(node.m_pxMesh.get());
    return any;
}

bool qaSetAnimatedTextureFrame(qaActorData& actor, int frame) {
    return SetAnimatedTextures(actor, [&](qdTexture& texture) { qdSetTextureFrame(texture, frame); });
}

bool qaSetAnimatedTextureTime(qaActorData& actor, int milliseconds) {
    return SetAnimatedTextures(actor, [&](qdTexture& texture) { qdSetTextureTime(texture, milliseconds); });
}
