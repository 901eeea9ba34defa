/*
 * Requests and lets go the resources that a record names, by walking its fields with one visitor
 * for each task. A record keeps a list of holders in the order in which they came, each with a
 * count, and the resources are requested on behalf of the one in front. Only a change of that
 * front holder, or a call of RenewResources, makes the walks run again.
 */
#include <algorithm>

#include "Veltra/Records/DeepWalk.h"
#include "Veltra/Records/Record.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"

namespace {

class ResourceAcquirer : public CVDeepWalk {
public:
    ResourceAcquirer(CVMode* owner, Name worldPackage, Name sectorPackage)
        : m_pxOwner(owner), m_xWorldPackage(worldPackage), m_xSectorPackage(sectorPackage) {}

protected:
    void Resource(ECResourceRef& reference) override {
        if (reference.m_iName == 0 || reference.m_eKind == ECResourceKind::Name) return;
        // The two kinds named Own differ from their plain counterparts only in this flag: Make
        // gives the same type of resource for both.
        bool share = reference.m_eKind != ECResourceKind::OwnTexture && reference.m_eKind != ECResourceKind::OwnActor;
        reference.m_pxResource =
            CVResourceManager::Get().Request(Make(reference.m_eKind, reference.m_iName), m_pxOwner, reference.m_eSource,
                                             m_xWorldPackage, m_xSectorPackage, share);
    }

private:
    static Ref<CVResource> Make(ECResourceKind kind, Name name) {
        switch (kind) {
            case ECResourceKind::Actor:
            case ECResourceKind::OwnActor:
                return new CVActorResource({}, name);
            case ECResourceKind::ActorData:
                return new CVGenericResource<qaActorData>(CVResourceType::Actor, Name(), name);
            case ECResourceKind::StringTable:
                return new CVStringTableResource({}, name);
            default:
                return new CVTextureResource({}, name);
        }
    }

    CVMode* m_pxOwner;
    Name m_xWorldPackage, m_xSectorPackage;
};

class ResourceReleaser : public CVDeepWalk {
protected:
    void Resource(ECResourceRef& reference) override { reference.m_pxResource = nullptr; }
};

}  // namespace

void CVRecord::AcquireResources(CVMode* owner, Name worldPackage, Name sectorPackage) {
    auto holder = std::ranges::find(m_axHolders, owner, &Holder::m_pxOwner);
    if (holder != m_axHolders.end()) {
        // The same owner again is only counted: after two acquires, the first release leaves the
        // count at 1 and changes nothing. The packages given this time are ignored.
        ++holder->m_iCount;
        return;
    }
    m_axHolders.push_back({owner, worldPackage, sectorPackage, 1});
    if (m_axHolders.size() == 1) RenewResources();
}

void CVRecord::ReleaseResources(const CVMode* owner) {
    auto holder = std::ranges::find(m_axHolders, owner, &Holder::m_pxOwner);
    if (holder == m_axHolders.end() || --holder->m_iCount > 0) return;
    // Asked before the erase, which makes the iterator invalid.
    bool isFirst = holder == m_axHolders.begin();
    m_axHolders.erase(holder);
    if (isFirst) RenewResources();
}

void CVRecord::RenewResources() {
    // Everything is let go first, because the acquirer passes over a reference without a name and
    // would leave its former resource in place.
    ResourceReleaser releaser;
    Fields(releaser);
    if (m_axHolders.empty()) return;
    const Holder& first = m_axHolders.front();
    ResourceAcquirer acquirer(first.m_pxOwner, first.m_xWorldPackage, first.m_xSectorPackage);
    Fields(acquirer);
}
