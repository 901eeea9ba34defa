/*
 * Keeps all requested resources in two indexes, by request number and by name, and passes package
 * events on to them. RequestAny enters a resource in both and Remove takes it out of both. The
 * indexes hold plain pointers, so a resource must be removed before it is deleted, which
 * CVResource::Destroy sees to. Events go through ForEach, the oldest request first, and their
 * handlers may request and remove resources on the way.
 */
#include "Veltra/Resources/ResourceManager.h"

#include <algorithm>
#include <typeinfo>
#include <vector>

Ref<CVResource> CVResourceManager::RequestAny(const Ref<CVResource>& resource, CVMode* owner, bool share) {
    // A second request changes nothing, not even the owner.
    if (resource->m_bRequested) return resource;
    if (share) {
        // The caller has to go on with the returned resource, as the one it passed in stays
        // unrequested.
        if (Ref<CVResource> shared = FindShared(*resource, owner)) return shared;
    }
    resource->m_bShareable = share;
    resource->m_bRequested = true;
    resource->m_pxOwner = owner;
    resource->m_iRequestNumber = ++m_iRequests;
    m_apxResources.emplace(resource->m_iRequestNumber, resource.Get());
    m_apxByName.emplace(resource->m_xName, resource.Get());
    // Comes last because it may load at once and run listeners, which must find the resource in
    // both indexes.
    resource->Locate();
    return resource;
}

// Looks only among the owner's resources: those that go with one mode must not be used by another.
Ref<CVResource> CVResourceManager::FindShared(const CVResource& resource, const CVMode* owner) const {
    auto [begin, end] = m_apxByName.equal_range(resource.m_xName);
    for (auto place = begin; place != end; ++place) {
        CVResource& other = *place->second;
        bool isSamePackage = resource.m_bAnyPackage || other.m_xPackage == resource.m_xPackage;
        bool isSameSecond = !resource.m_xSecondPackage || other.m_xSecondPackage == resource.m_xSecondPackage;
        // The exact class must match, since Request casts the result to the caller's type. A
        // request for any package accepts one from whichever package, and a request without a
        // second package also accepts one that has it.
        if (other.m_bShareable && other.m_pxOwner == owner && typeid(other) == typeid(resource) &&
            other.m_eType == resource.m_eType && isSamePackage && isSameSecond)
            return &other;
    }
    return nullptr;
}

bool CVResourceManager::PickResourceSource(CVResource& resource, CVResourceSource source, Name worldPackage,
                                           Name sectorPackage) {
    // A resource in use keeps its packages; true lets Request go on and return it as it is.
    if (resource.m_bRequested) return true;
    switch (source) {
        case CVResourceSource::World:
            resource.SetPackage(worldPackage);
            return true;
        case CVResourceSource::Sector:
            resource.SetPackage(sectorPackage);
            return true;
        case CVResourceSource::WorldWithSector:
            resource.SetPackage(worldPackage);
            resource.SetSecondPackage(sectorPackage);
            return true;
        case CVResourceSource::Any:
            resource.SetPackage(CVAnyPackage);
            return true;
        default:
            return false;
    }
}

void CVResourceManager::Remove(CVResource& resource) {
    if (!resource.m_bRequested) return;
    // Drop tells parents and children, but the resource's own listener gets no Unloading event.
    if (resource.m_bLoaded) resource.Drop();
    resource.m_bRequested = false;
    resource.m_pxOwner = nullptr;
    m_apxResources.erase(resource.m_iRequestNumber);
    auto [begin, end] = m_apxByName.equal_range(resource.m_xName);
    for (auto place = begin; place != end; ++place) {
        // Several resources may share a name, so the entry is found by its pointer. Erasing ends
        // the walk, as the iterator is no longer valid.
        if (place->second != &resource) continue;
        m_apxByName.erase(place);
        return;
    }
}

void CVResourceManager::RemoveOwner(const CVMode& owner, std::optional<CVResourceType> type) {
    ForEach([&](CVResource& resource) {
        // Without a type, the resource's type is compared with itself, so all of the owner's
        // resources match.
        if (resource.m_pxOwner == &owner && resource.m_eType == type.value_or(resource.m_eType)) Remove(resource);
    });
}

CVResource* CVResourceManager::Find(const CVMode& owner, CVResourceType type, Name package, Name name) const {
    CVResource* found = nullptr;
    auto [begin, end] = m_apxByName.equal_range(name);
    for (auto place = begin; place != end; ++place) {
        CVResource& resource = *place->second;
        bool isWanted = resource.m_pxOwner == &owner && resource.m_eType == type &&
                        (package == CVAnyPackage || resource.m_xPackage == package);
        // The map keeps no order among equal names, so the request number tells which one is the
        // newest.
        if (isWanted && (!found || resource.m_iRequestNumber > found->m_iRequestNumber)) found = &resource;
    }
    return found;
}

// The oldest first. Resources may come and go meanwhile, so each step looks for the next number.
template <class Use>
void CVResourceManager::ForEach(Use use) {
    for (auto place = m_apxResources.begin(); place != m_apxResources.end();) {
        uint64_t number = place->first;
        // Keeps the resource alive while it is in use, even when the callback lets go of its last
        // other holder.
        Ref<CVResource> resource = place->second;
        use(*resource);
        // No iterator is kept across the callback, since that may erase its entry. With requests
        // 3, 5 and 8, a callback at 5 that removes 5 and 8 and adds 9 leads on to 9.
        place = m_apxResources.upper_bound(number);
    }
}

void CVResourceManager::LinkResources(CVResource& parent, const Ref<CVResource>& child) {
    parent.m_apxChildren.push_back(child);
    child->m_apxParents.push_back(&parent);
    // Two that are loaded already would otherwise not hear of each other, as LoadFrom tells only
    // those linked at that time.
    if (parent.m_bLoaded && child->m_bLoaded) parent.TellOfChild(*child, true);
}

void CVResourceManager::UnlinkResources(CVResource& parent, const CVResource& child) {
    auto place = std::ranges::find(parent.m_apxChildren, &child, &Ref<CVResource>::Get);
    if (place == parent.m_apxChildren.end()) return;
    // The parent's list may hold the last reference, and the child's list of parents is still
    // needed after that is erased.
    Ref<CVResource> leaving = *place;
    if (parent.m_bLoaded && leaving->m_bLoaded) parent.TellOfChild(*leaving, false);
    std::erase(parent.m_apxChildren, leaving);
    std::erase(leaving->m_apxParents, &parent);
}

void CVResourceManager::OnPackageLoaded(CVPackage& package) {
    // Two full walks, so that late resources find the data of all others in place, whatever the
    // order of the requests.
    for (bool late : {false, true}) {
        ForEach([&](CVResource& resource) {
            if (resource.m_bLate == late) resource.LoadFromPackage(package);
        });
    }
}

void CVResourceManager::OnPackageUnloading(CVPackage& package) {
    ForEach([&](CVResource& resource) { resource.OnPackageUnloading(package); });
}

void CVResourceManager::ReloadStringTables() {
    ForEach([](CVResource& resource) {
        // Relocate drops the table and loads it again, and Load then asks for the language anew.
        if (resource.m_eType == CVResourceType::StringTable) resource.Relocate();
    });
}
