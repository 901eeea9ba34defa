/*
 * Keeps sound packages requested for as long as somebody holds them, and beside them at most one
 * ringtone package. Holders are counted for each package, and the last release withdraws it.
 * Sounds and ringtones have slot groups of their own, which the destructor releases only after the
 * packages in them have been withdrawn.
 */
#include "Game/Common/SoundPackageManager.h"

#include <algorithm>
#include <ranges>

#include "Game/Progress/Unlockables.h"
#include "Veltra/Resources/PackageManager.h"

CSoundPackageManager::CSoundPackageManager()
    : m_xSounds(CVPackageManager::Get().AddSlotGroup("audio", 16, 768000)),
      m_xRingtones(CVPackageManager::Get().AddSlotGroup("audio_ring", 1, 212992)) {}

static void Withdraw(CVPackage& package) {
    package.m_bKept = false;
    CVPackageManager::Get().Request(package, 0, nullptr, true);
}

CSoundPackageManager::~CSoundPackageManager() {
    // The ringtone isn't counted in m_aiHolders, so the loop below wouldn't reach it.
    SetRingPackage("");
    CVPackageManager& packages = CVPackageManager::Get();
    for (const auto& [package, holders] : m_aiHolders) Withdraw(*package);
    packages.ReleaseSlotGroup(m_xSounds);
    packages.ReleaseSlotGroup(m_xRingtones);
}

static CVPackage& Request(std::string_view name, const CVPackageSlotGroup& group) {
    CVPackage& package = CVPackageManager::Get().FindOrAddPackage(name);
    package.m_xSlotGroup = group.m_xName;
    package.m_bKept = true;
    CVPackageManager::Get().Request(package, CVAwaited, nullptr);
    return package;
}

void CSoundPackageManager::AddPackage(std::string_view name) {
    // A new entry starts at 0, so its first holder makes it 1. Later holders request the package
    // again, too.
    ++m_aiHolders[&Request(name, m_xSounds)];
}

bool CSoundPackageManager::ReleasePackage(std::string_view name) {
    auto place = m_aiHolders.find(&CVPackageManager::Get().FindOrAddPackage(name));
    if (place == m_aiHolders.end()) return false;
    // With two holders the first release leaves 1 and the package stays; the second gets to 0 and
    // withdraws it.
    if (--place->second > 0) return true;
    Withdraw(*place->first);
    m_aiHolders.erase(place);
    return true;
}

bool CSoundPackageManager::IsIdle() const {
    // A package that can't load counts as done, or else whoever waits for idleness would wait
    // forever.
    const auto isIdle = [](const CVPackage* package) { return package->IsLoaded() || package->CannotLoad(); };
    return std::ranges::all_of(m_aiHolders | std::views::keys, isIdle) && (!m_pxRingtone || isIdle(m_pxRingtone));
}

void CSoundPackageManager::SetRingPackage(std::string_view name) {
    // The same ringtone set again isn't withdrawn in between, only requested once more.
    if (m_pxRingtone && m_pxRingtone->GetId() != Name(name)) Withdraw(*m_pxRingtone);
    m_pxRingtone = name.empty() ? nullptr : &Request(name, m_xRingtones);
}

void CSoundPackageManager::LoadRingPackage(int ringtone) {
    const CECRingtoneDTHeader* row = CFindRingtone(ringtone);
    // A number without a row clears the ringtone.
    SetRingPackage(row ? std::string_view(row->m_sPackage) : std::string_view());
}

std::string CSoundPackageManager::GetRingtone() const {
    return m_pxRingtone ? m_pxRingtone->GetName() : std::string();
}

bool CSoundPackageManager::IsRingtonePackageLoaded() const {
    return m_pxRingtone && m_pxRingtone->IsLoaded();
}

bool CSoundPackageManager::IsRingtoneMissing() const {
    // Having none counts as missing. One that is still loading is neither missing nor loaded.
    return !m_pxRingtone || m_pxRingtone->CannotLoad();
}
