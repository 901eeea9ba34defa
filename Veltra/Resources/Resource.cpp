/*
 * Moves a resource between having its data and lacking it, as packages come and go. Locate
 * searches the packages already in memory, LoadFromPackage reacts to one that has just come, and
 * both end in LoadFrom, which calls the class's Load and then tells listeners and relatives. The
 * way back leads through LosePackage or, on removal, straight to Drop, which tells the relatives
 * while the data is still there and then calls Unload.
 */
#include "Veltra/Resources/Resource.h"

#include <algorithm>
#include <ranges>

#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"

// One counter serves all resources, so equal stamps mean the same data of the same resource, until
// the number wraps.
static uint32_t TakeStamp() {
    static uint32_t s_iStamp = 0;
    return ++s_iStamp;
}

CVResource::CVResource(CVResourceType type, Name package, Name name)
    : m_eType(type),
      m_xName(name),
      m_xPackage(package),
      m_bAnyPackage(package == CVAnyPackage),
      m_iStamp(TakeStamp()) {}

CVResource::~CVResource() {
    // Children may outlive their parent through other holders and keep plain pointers to it, which
    // must go now.
    for (const Ref<CVResource>& child : m_apxChildren) std::erase(child->m_apxParents, this);
}

void CVResource::Destroy() {
    // Not in the destructor: Remove calls Unload, which classes override.
    if (m_bRequested) CVResourceManager::Get().Remove(*this);
    delete this;
}

// ---- Packages

void CVResource::SetPackage(Name package) {
    m_xPackage = package;
    m_bAnyPackage = package == CVAnyPackage;
    if (!m_bRequested) return;
    if (m_bLoaded) LosePackage();
    Locate();
}

void CVResource::SetSecondPackage(Name package) {
    m_xSecondPackage = package;
    if (!m_bRequested) return;
    // A second package that isn't loaded takes the data away at once; one that is loaded leaves it
    // in place.
    if (m_bLoaded && package && !CVPackageManager::Get().IsLoaded(package)) LosePackage();
    if (!m_bLoaded) Locate();
}

bool CVResource::IsMissing() const {
    if (m_bLoaded) return false;
    const CVPackage* package = CVPackageManager::Get().FindByHash(m_xPackage);
    // A package that nobody asked for yet counts as missing too.
    return !package || package->CannotLoad() || package->IsLoaded();
}

void CVResource::Locate() {
    if (m_bAnyPackage) {
        for (CVPackage* package : CVPackageManager::Get().ListClaimed()) {
            // The first success sets m_bLoaded and ends the search, so among several packages with
            // the data the one with the lowest priority supplies it.
            if (!m_bLoaded && package->IsLoaded()) LoadFromPackage(*package);
        }
    } else if (CVPackage* package = CVPackageManager::Get().FindByHash(m_xPackage)) {
        if (package->IsLoaded()) LoadFromPackage(*package);
    }
}

void CVResource::LoadFromPackage(CVPackage& package) {
    if (m_bLoaded) return;
    if (m_bAnyPackage) {
        // Set before the load, so that listeners told by LoadFrom see the real package. A failure
        // puts CVAnyPackage back, and the next package gets its turn.
        m_xPackage = package.GetId();
        if (!LoadFrom(package)) m_xPackage = CVAnyPackage;
        return;
    }
    if (package.GetId() != m_xPackage && package.GetId() != m_xSecondPackage) return;
    CVPackageManager& packages = CVPackageManager::Get();
    if (m_xSecondPackage && !packages.IsLoaded(m_xSecondPackage)) return;
    // The package that came may be the second one, but the data is still taken from the first:
    // when a sector arrives after its world, LoadFrom gets the world.
    if (packages.IsLoaded(m_xPackage)) LoadFrom(*packages.FindByHash(m_xPackage));
}

void CVResource::OnPackageUnloading(CVPackage& package) {
    bool isOwn = package.GetId() == m_xPackage;
    if (!m_bLoaded || (!isOwn && package.GetId() != m_xSecondPackage)) return;
    LosePackage();
    // When only the second package goes, the resource waits for its return. One that takes any
    // package looks for another loaded one instead.
    if (!isOwn || !m_bAnyPackage) return;
    m_xPackage = CVAnyPackage;
    Locate();
}

bool CVResource::LoadFrom(const CVPackage& package) {
    // Taken before Load, so even a failed attempt changes the stamp.
    m_iStamp = TakeStamp();
    if (!Load(package.GetPlatformPackage())) return false;
    m_bLoaded = true;
    if (m_fnEvent) m_fnEvent(CVResourceEvent::Loaded, *this, nullptr);
    // Walks a copy, the newest first, because listeners may link or unlink resources meanwhile.
    for (const Ref<CVResource>& child : std::vector(m_apxChildren) | std::views::reverse) {
        if (child->m_bLoaded) TellOfChild(*child, true);
    }
    for (CVResource* parent : std::vector(m_apxParents) | std::views::reverse) {
        if (parent->m_bLoaded) parent->TellOfChild(*this, true);
    }
    return true;
}

// Who uses its data must let go of it. Who removes the resource itself knows that.
void CVResource::LosePackage() {
    if (m_fnEvent) m_fnEvent(CVResourceEvent::Unloading, *this, nullptr);
    Drop();
}

void CVResource::Drop() {
    for (CVResource* parent : std::vector(m_apxParents) | std::views::reverse) {
        if (parent->m_bLoaded) parent->TellOfChild(*this, false);
    }
    for (const Ref<CVResource>& child : std::vector(m_apxChildren) | std::views::reverse) {
        if (child->m_bLoaded) TellOfChild(*child, false);
    }
    Unload();
    m_bLoaded = false;
    m_iStamp = TakeStamp();
}

void CVResource::TellOfChild(CVResource& child, bool loaded) {
    // The class hears of a new child before the listener does, and of a leaving one after it, so
    // the listener finds the class's own work on the child in place both times.
    if (loaded) OnChildLoaded(child, true);
    if (m_fnEvent) m_fnEvent(loaded ? CVResourceEvent::ChildLoaded : CVResourceEvent::ChildUnloading, *this, &child);
    if (!loaded) OnChildLoaded(child, false);
}
