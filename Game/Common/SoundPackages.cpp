#include "Game/Common/SoundPackages.h"

#include "Game/Common/Sounds.h"
#include "Veltra/Resources/PackageManager.h"

constexpr Name Sounds = "audio", Ringtones = "audio_ring";

void CAddSoundPackage(std::string_view package) {
    if (CSoundPackages* packages = CSoundPackages::Find()) packages->Add(package);
}
void CRemoveSoundPackage(std::string_view package) {
    if (CSoundPackages* packages = CSoundPackages::Find()) packages->Remove(package);
}

CSoundPackages::CSoundPackages() {
    CVPackageManager& packages = CVPackageManager::Get();
    packages.AddSlotGroup(Sounds, 16, 768000);
    packages.AddSlotGroup(Ringtones, 1, 212992);
}

CSoundPackages::~CSoundPackages() {
    SetRingtone("");
    CVPackageManager& packages = CVPackageManager::Get();
    for (const auto& [package, holders] : m_aiHolders) packages.Request(*package, 0, nullptr);
    packages.ReleaseSlotGroup(Sounds);
    packages.ReleaseSlotGroup(Ringtones);
}

static CVPackage& Request(std::string_view name, Name group) {
    CVPackage& package = CVPackageManager::Get().FindOrAdd(name);
    package.m_xSlotGroup = group;
    package.m_bKept = true;
    CVPackageManager::Get().Request(package, 4, nullptr);
    return package;
}

void CSoundPackages::Add(std::string_view name) {
    ++m_aiHolders[&Request(name, Sounds)];
}

void CSoundPackages::Remove(std::string_view name) {
    auto place = m_aiHolders.find(&CVPackageManager::Get().FindOrAdd(name));
    if (place == m_aiHolders.end() || --place->second > 0) return;
    CVPackageManager::Get().Request(*place->first, 0, nullptr);
    m_aiHolders.erase(place);
}

void CSoundPackages::SetRingtone(std::string_view name) {
    if (m_pxRingtone) CVPackageManager::Get().Request(*m_pxRingtone, 0, nullptr, true);
    m_pxRingtone = name.empty() ? nullptr : &Request(name, Ringtones);
}

bool CSoundPackages::HasRingtone() const {
    return m_pxRingtone && m_pxRingtone->IsLoaded();
}

bool CSoundPackages::IsRingtoneMissing() const {
    return !m_pxRingtone || m_pxRingtone->CannotLoad();
}
