// Knows every requested resource and tells them of the packages that come and go.
#pragma once

#include <map>
#include <optional>
#include <unordered_map>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Resources/Resource.h"

// Which packages a world's nodes and classes take a resource from. The numbers stand in world templates.
enum class CVResourceSource {
    None,  // the resource is not requested
    World,
    Sector,
    WorldWithSector,  // from the world's package, as long as the sector's is there too
    Any
};

class CVResourceManager : public CVSingleton<CVResourceManager> {
public:
    // From now on the resource loads and unloads by itself, until its last holder lets go or its owner ends. With
    // "share", an equal resource that the owner has already is returned in its place.
    template <class T>
    Ref<T> Request(const Ref<T>& resource, CVMode* owner, bool share) {
        return RefCast<T>(RequestAny(resource, owner, share));
    }
    template <class T>
    Ref<T> Request(const Ref<T>& resource, CVMode* owner, CVResourceSource source, Name worldPackage,
                   Name sectorPackage, bool share) {
        return PickResourceSource(*resource, source, worldPackage, sectorPackage) ? Request(resource, owner, share)
                                                                                  : resource;
    }

    // Unloads the resource, which is no longer told of packages.
    void Remove(CVResource& resource);
    void RemoveOwner(const CVMode& owner,
                     std::optional<CVResourceType> type = {});  // all of its resources, or of a type

    // The owner's newest resource of that name, from this package or from CVAnyPackage; or null.
    CVResource* Find(const CVMode& owner, CVResourceType type, Name package, Name name) const;

    // The parent keeps its children alive and is told when their data comes and goes.
    static void LinkResources(CVResource& parent, const Ref<CVResource>& child);
    static void UnlinkResources(CVResource& parent, const CVResource& child);

    void OnPackageLoaded(CVPackage& package);
    void OnPackageUnloading(CVPackage& package);

    // Loads all texts anew, in the player's new language.
    void ReloadStringTables();

private:
    Ref<CVResource> RequestAny(const Ref<CVResource>& resource, CVMode* owner, bool share);
    Ref<CVResource> FindShared(const CVResource& resource, const CVMode* owner) const;
    static bool PickResourceSource(CVResource& resource, CVResourceSource source, Name worldPackage,
                                   Name sectorPackage);

    template <class Use>
    void ForEach(Use use);

    uint64_t m_iRequests = 0;
    std::map<uint64_t, CVResource*> m_apxResources;  // by the number of their request
    std::unordered_multimap<Name, CVResource*> m_apxByName;
};
