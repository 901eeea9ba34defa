// References to resources: by name and kind of package in the template, to the resource itself while it is acquired.
#pragma once

#include "Veltra/Records/Members.h"
#include "Veltra/Resources/ResourceManager.h"

class CVActorResource;
class CVStringTableResource;
class CVTextureResource;
struct qaActorData;
template <class T>
class CVGenericResource;

enum class ECResourceKind : uint8_t {
    Texture,
    Actor,
    ActorData,  // for many small actors of the same data
    StringTable,
    OwnTexture,  // shared with nobody, since its holder changes it
    OwnActor,
    Name,  // only a name: whoever reads the record requests the resource himself
};

struct ECResourceRef {
    Name m_iName;
    CVResourceSource m_eSource;
    ECResourceKind m_eKind;
    Ref<CVResource> m_pxResource;
};

template <ECResourceKind Kind, class T>
struct ECResourceOf : ECResourceRef {
    ECResourceOf(Name name = {}, CVResourceSource source = CVResourceSource::Any)
        : ECResourceRef{name, source, Kind, nullptr} {}

    // Null while the resource is not requested.
    T* Get() const { return static_cast<T*>(m_pxResource.Get()); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return m_pxResource.Get(); }
};

using ECTextureRef = ECResourceOf<ECResourceKind::Texture, CVTextureResource>;
using ECActorRef = ECResourceOf<ECResourceKind::Actor, CVActorResource>;
using ECActorDataRef = ECResourceOf<ECResourceKind::ActorData, CVGenericResource<qaActorData>>;
using ECStringTableRef = ECResourceOf<ECResourceKind::StringTable, CVStringTableResource>;
using ECOwnTextureRef = ECResourceOf<ECResourceKind::OwnTexture, CVTextureResource>;
using ECOwnActorRef = ECResourceOf<ECResourceKind::OwnActor, CVActorResource>;
using ECUnusedRef = ECResourceOf<ECResourceKind::Name, CVResource>;
