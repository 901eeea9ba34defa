/*
 * Requests a record's resources on the first acquire and drops them on the last release. Both
 * methods send a visitor through the record's Fields, which sets or clears m_pxResource in the
 * resource references it meets, also in those that CVDeepWalk reaches. m_iAcquired counts the
 * holders in between.
 */
#include "Veltra/Resources/ActorResource.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/DeepWalk.h"
#include "Veltra/World/Record.h"
#include "Veltra/World/ResourceRef.h"

namespace {

class ResourceAcquirer : public CVDeepWalk {
public:
    ResourceAcquirer(CVMode* owner, uint32_t worldPackage, uint32_t sectorPackage)
        : m_pxOwner(owner), m_iWorldPackage(worldPackage), m_iSectorPackage(sectorPackage) {}

protected:
    void Resource(ECResourceRef& reference) override {
        if (reference.m_iName == 0 || reference.m_eKind == ECResourceKind::Name) return;
        // An OwnTexture or OwnActor is requested with share off, the other kinds with share on.
        bool share = reference.m_eKind != ECResourceKind::OwnTexture && reference.m_eKind != ECResourceKind::OwnActor;
        reference.m_pxResource =
            CVResourceManager::Get().Request(Make(reference.m_eKind, reference.m_iName), m_pxOwner, reference.m_eSource,
                                             m_iWorldPackage, m_iSectorPackage, share);
    }

private:
    static Ref<CVResource> Make(ECResourceKind kind, uint32_t name) {
        switch (kind) {
            case ECResourceKind::Actor:
            case ECResourceKind::OwnActor:
                return new CVActorResource(0, name);
            case ECResourceKind::ActorData:
                return new CVGenericResource<qaActorData>(CVResourceType::Actor, 0, name);
            case ECResourceKind::StringTable:
                return new CVStringTableResource(0, name);
            // OwnTexture ends up here, like every kind without a case.
            default:
                return new CVTextureResource(0, name);
        }
    }

    CVMode* m_pxOwner;
    uint32_t m_iWorldPackage, m_iSectorPackage;
};

class ResourceReleaser : public CVDeepWalk {
protected:
    void Resource(ECResourceRef& reference) override { reference.m_pxResource = nullptr; }
};

}  // namespace

void CVRecord::AcquireResources(CVMode* owner, uint32_t worldPackage, uint32_t sectorPackage) {
    // The count rises even when nothing is requested, so each call needs its own release.
    if (m_iAcquired++ > 0) return;
    ResourceAcquirer acquirer(owner, worldPackage, sectorPackage);
    Fields(acquirer);
}

void CVRecord::ReleaseResources() {
    // The first test keeps an extra release from taking the count below 0. From 2 a release stops
    // here at 1; from 1 it goes on and clears the references.
    if (m_iAcquired == 0 || --m_iAcquired > 0) return;
    ResourceReleaser releaser;
    Fields(releaser);
}
