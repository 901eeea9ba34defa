/*
 * Links and loads what a record refers to by visiting its fields: CVRecord passes a visitor to
 * Fields, and the visitor changes the references it meets. DeepWalk takes these visits on into
 * action lists and conditions, so that references in scripts are treated like the record's own.
 * Resources are counted per record, while nodes are looked up anew at each LinkNodes.
 */
#include "Veltra/World/Record.h"

#include "Veltra/Resources/ActorResource.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/Script/ActionList.h"
#include "Veltra/World/ResourceRef.h"

namespace {

// A walk that goes on into the scripts that a record holds.
class DeepWalk : public CVFieldList {
protected:
    void Actions(CVActionList& actions) override {
        for (const Ref<CVActionListEntry>& entry : actions.m_apxEntries) entry->Fields(*this);
    }
    void Condition(Ref<CVConditionParms>& condition) override {
        if (condition) condition->Fields(*this);
    }
};

class NodeLinker : public DeepWalk {
public:
    explicit NodeLinker(const CVNodeFinder* world) : m_pxWorld(world) {}

protected:
    void Node(ECNodeRef& node) override {
        // Without a world the handle is cleared, so linking with null undoes an earlier link.
        node.m_pxHandle = m_pxWorld ? m_pxWorld->FindNodeHandle(node.m_iName) : nullptr;
    }
    void Sector(ECSectorRef& sector) override {
        sector.m_pxSector = m_pxWorld ? m_pxWorld->FindSectorByHash(sector.m_iName) : nullptr;
    }

private:
    const CVNodeFinder* m_pxWorld;
};

class ResourceAcquirer : public DeepWalk {
public:
    ResourceAcquirer(CVMode* owner, uint32_t worldPackage, uint32_t sectorPackage)
        : m_pxOwner(owner), m_iWorldPackage(worldPackage), m_iSectorPackage(sectorPackage) {}

protected:
    void Resource(ECResourceRef& reference) override {
        // A zero name and the kind Name get no request. Make relies on this, as its default would
        // turn a Name into a texture.
        if (reference.m_iName == 0 || reference.m_eKind == ECResourceKind::Name) return;
        bool share = reference.m_eKind != ECResourceKind::OwnTexture && reference.m_eKind != ECResourceKind::OwnActor;
        reference.m_pxResource =
            CVResourceManager::Get().Request(Make(reference.m_eKind, reference.m_iName), m_pxOwner, reference.m_eSource,
                                             m_iWorldPackage, m_iSectorPackage, share);
    }

private:
    static Ref<CVResource> Make(ECResourceKind kind, uint32_t name) {
        switch (kind) {
            case ECResourceKind::Actor:
            // OwnActor makes the same resource as Actor; the share flag that goes to Request is
            // what sets them apart.
            case ECResourceKind::OwnActor:
                return new CVActorResource(0, name);
            case ECResourceKind::ActorData:
                return new CVGenericResource<qaActorData>(CVResourceType::Actor, 0, name);
            case ECResourceKind::StringTable:
                return new CVStringTableResource(0, name);
            default:
                return new CVTextureResource(0, name);
        }
    }

    CVMode* m_pxOwner;
    uint32_t m_iWorldPackage, m_iSectorPackage;
};

class ResourceReleaser : public DeepWalk {
protected:
    void Resource(ECResourceRef& reference) override { reference.m_pxResource = nullptr; }
};

}  // namespace

void CVRecord::LinkNodes(const CVNodeFinder* world) {
    NodeLinker linker(world);
    Fields(linker);
}

void CVRecord::AcquireResources(CVMode* owner, uint32_t worldPackage, uint32_t sectorPackage) {
    // Only the first of several calls makes requests. Its owner and packages hold until the count
    // is back at 0.
    if (m_iAcquired++ > 0) return;
    ResourceAcquirer acquirer(owner, worldPackage, sectorPackage);
    Fields(acquirer);
}

void CVRecord::ReleaseResources() {
    // A release without an acquire is ignored. After two acquires the first release only lowers
    // the count to 1, and the second drops the resources.
    if (m_iAcquired == 0 || --m_iAcquired > 0) return;
    ResourceReleaser releaser;
    Fields(releaser);
}
