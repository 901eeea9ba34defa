/*
 * Counts who needs each sound package and remembers at most one ringtone package, passing changes
 * on to the package manager as requests. The two slot groups live as long as this object does and
 * go last, after the packages have been let go.
 */
#include "Game/Common/SoundPackages.h"

#include "Veltra/Resources/PackageManager.h"

CSoundPackages::CSoundPackages()
    : m_xSounds(CVPackageManager::Get().AddSlotGroup("audio", 16, 768000)),
      m_xRingtones(CVPackageManager::Get().AddSlotGroup("audio_ring", 1, 212992)) {}

CSoundPackages::~CSoundPackages() {
    SetRingtone("");
    CVPackageManager& packages = CVPackageManager::Get();
    for (const auto& [package, holders] : m_aiHolders) packages.Request(*package, 0, nullptr);
    packages.ReleaseSlotGroup(m_xSounds);
    packages.ReleaseSlotGroup(m_xRingtones);
}

static CVPackage& Request(std::string_view name, const CVPackageSlotGroup& group) {
    CVPackage& package = CVPackageManager::Get().FindOrAdd(name);
    package.m_xSlotGroup = group.m_xName;
    package.m_bKept = true;
    CVPackageManager::Get().Request(package, 4, nullptr);
    return package;
}

// Each call needs a Remove of its own: after two of them the first Remove leaves a count of 1, and
// the second lets the package go.
void CSoundPackages::Add(std::string_view name) {
    ++m_aiHolders[&Request(name, m_xSounds)];
}

void CSoundPackages::Remove(std::string_view name) {
    auto place = m_aiHolders.find(&CVPackageManager::Get().FindOrAdd(name));
    // The count is lowered within this condition, and only if there is an entry.
    if (place == m_aiHolders.end() || --place->second > 0) return;
    CVPackageManager::Get().Request(*place->first, 0, nullptr);
    m_aiHolders.erase(place);
}

void CSoundPackages::SetRingtone(std::string_view name) {
    // The ringtone until now goes first, even if the same name comes again.
    if (m_pxRingtone) CVPackageManager::Get().Request(*m_pxRingtone, 0, nullptr, true);
    m_pxRingtone = name.empty() ? nullptr : &Request(name, m_xRingtones);
}

std::string CSoundPackages::GetRingtone() const {
    return m_pxRingtone ? m_pxRingtone->GetName() : std::string();
}

bool CSoundPackages::HasRingtone() const {
    return m_pxRingtone && m_pxRingtone->IsLoaded();
}

bool CSoundPackages::IsRingtoneMissing() const {
    return !m_pxRingtone || m_pxRingtone->CannotLoad();
}
