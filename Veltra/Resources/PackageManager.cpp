/*
 * Loads and frees packages by priority, one load at a time. Owners claim packages, and the highest
 * claim decides a package's queue; queue 0 holds those that aren't to be loaded. Update finishes
 * an arrived load, counts down unloads and then, if m_bRescan is set, starts the next load from
 * the highest queue, unloading others when room is short. Listeners called through Tell may change
 * claims, so FinishLoad, BeginUnload and FinishUnload check the state again afterwards.
 * OpenMainPackage comes first, since files are looked up in the package it opens.
 */
#include "Veltra/Resources/PackageManager.h"

#include <algorithm>

#include "Quessa/Display/Display.h"
#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/Timer.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr const char* LoadedEvent = "PAKLOADED";

CVPackage::CVPackage(std::string_view name) : m_sName(name), m_xId(name) {
    std::ranges::transform(m_sName, m_sName.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
}

// The highest claim counts: claims of 1 and 3 give 3, and no claims give 0.
int CVPackage::GetPriority() const {
    int priority = 0;
    for (const Claim& claim : m_axClaims) priority = std::max(priority, claim.m_iPriority);
    return priority;
}

CVPackageManager::CVPackageManager() {
    qkCreateEvent(LoadedEvent);
    qkAddEventCallback(LoadedEvent, [this](const qkEvent& event) { OnPackageLoaded(event); });
}

CVPackageManager::~CVPackageManager() {
    qkDeleteEvent(LoadedEvent);
}

bool CVPackageManager::OpenMainPackage(std::string_view name) {
    m_pxMainPackage = qkOpenPackage(name);
    return bool(m_pxMainPackage);
}

// ---- Claims

CVPackage& CVPackageManager::RequestByName(std::string_view name, int priority, const CVMode* owner, bool unload) {
    CVPackage& package = FindOrAddPackage(name);
    Request(package, priority, owner, unload);
    return package;
}

CVPackage* CVPackageManager::RequestByHash(Name name, int priority, const CVMode* owner, bool unload) {
    CVPackage* package = FindByHash(name);
    if (package) Request(*package, priority, owner, unload);
    return package;
}

void CVPackageManager::Request(CVPackage& package, int priority, const CVMode* owner, bool unload) {
    int before = package.GetPriority();
    // An owner has at most one claim on a package: a new one replaces the old, and priority 0 just
    // withdraws it.
    bool claimed = std::erase_if(package.m_axClaims, [&](const auto& claim) { return claim.m_pxOwner == owner; }) > 0;
    if (priority > 0) package.m_axClaims.push_back({owner, priority});
    int now = package.GetPriority();
    // A renewed claim puts the package at the back of its queue even when the priority stays the
    // same. A missing one goes to queue 0, so that StartNextLoad doesn't try it again.
    if (claimed || now != before) MoveToQueue(package, package.m_bMissing ? 0 : now);
    if (now > before && package.m_eState == CVPackageState::Unloading && !package.m_bDropped) TakeBack(package);
    // Resources that were requested while nobody claimed the package have not been told of it yet.
    if (before == 0 && now > 0 && package.IsLoaded()) CVResourceManager::Get().OnPackageLoaded(package);

    // Without either reason an unclaimed package stays loaded in queue 0 until UnloadOne needs its
    // room, so claiming it again costs no load.
    bool goes = unload || (package.m_pxSlot && package.m_pxSlot->m_bReleasing);
    if (now == 0 && goes) BeginUnload(package, true);
}

void CVPackageManager::ReleaseOwner(const CVMode& owner) {
    for (CVPackage& package : m_axPackages) Request(package, 0, &owner);
}

// Taking it out of all queues first keeps a package in one queue at a time.
void CVPackageManager::MoveToQueue(CVPackage& package, int queue) {
    for (auto& others : m_apxQueues) std::erase(others, &package);
    m_apxQueues[size_t(queue)].push_back(&package);
    m_bRescan = true;
}

// The package must already be in the queue of its priority; otherwise it would end up in two. A
// missing package, which waits in queue 0 whatever its claims, must not be passed.
void CVPackageManager::MoveToFront(CVPackage& package) {
    auto& packages = m_apxQueues[size_t(package.GetPriority())];
    std::erase(packages, &package);
    packages.insert(packages.begin(), &package);
}

CVPackage& CVPackageManager::FindOrAddPackage(std::string_view name) {
    if (CVPackage* package = FindByHash(name)) return *package;
    // The queues and m_pxLoading keep pointers to packages, so the container must not move its
    // elements when it grows.
    CVPackage& package = m_axPackages.emplace_back(name);
    m_apxQueues[0].push_back(&package);
    return package;
}

CVPackage* CVPackageManager::FindByHash(Name name) {
    auto place = std::ranges::find(m_axPackages, name, &CVPackage::m_xId);
    return place == m_axPackages.end() ? nullptr : &*place;
}

bool CVPackageManager::IsLoaded(Name name) {
    const CVPackage* package = FindByHash(name);
    return package && package->IsLoaded();
}

// Goes from the lowest priority to the highest. Packages that are missing or failed to load sit in
// queue 0, so they are left out even when claimed.
std::vector<CVPackage*> CVPackageManager::ListClaimed() const {
    std::vector<CVPackage*> packages;
    for (size_t queue = 1; queue < m_apxQueues.size(); ++queue)
        packages.insert(packages.end(), m_apxQueues[queue].begin(), m_apxQueues[queue].end());
    return packages;
}

void CVPackageManager::Tell(CVPackageEvent event, CVPackage& package) {
    if (m_fnTell) m_fnTell(event, package);
}

// ---- The step of each frame

void CVPackageManager::Update() {
    if (m_bArrived) FinishLoad(*m_pxLoading);

    for (size_t queue = m_apxQueues.size(); queue-- > 0;) {
        // Walks a copy, since listeners told by FinishUnload may move packages between queues.
        // With a delay of 2 the test sees 2, 1 and 0, so the third Update frees the package.
        for (CVPackage* package : std::vector(m_apxQueues[queue])) {
            if (package->m_eState == CVPackageState::Unloading && package->m_iFramesLeft-- <= 0) FinishUnload(*package);
        }
    }
    // What is being unloaded still holds its memory or slot, so a load begun now could find no
    // room.
    if (IsUnloading()) return;

    m_axSlotGroups.remove_if([this](const auto& group) { return group.m_bReleasing && CountPackages(group) == 0; });
    // A group being released holds back all loads until its last package is gone.
    if (std::ranges::any_of(m_axSlotGroups, &CVPackageSlotGroup::m_bReleasing)) return;

    // The flag is cleared before the call, so that a change made during it asks for another scan
    // in the next Update. While something loads, the flag is left standing.
    if (!m_pxLoading && std::exchange(m_bRescan, false)) StartNextLoad();
    UpdateProgress();
}

bool CVPackageManager::IsUnloading() const {
    return std::ranges::find(m_axPackages, CVPackageState::Unloading, &CVPackage::m_eState) != m_axPackages.end();
}

size_t CVPackageManager::GetFreeMemory() const {
    size_t used = 0;
    for (const CVPackage& package : m_axPackages) {
        // Packages in slots aren't counted here. The min below keeps the unsigned subtraction from
        // wrapping: with more used than there is, 0 is free.
        if (package.m_pxPackage && !package.m_pxSlot) used += package.m_iSize;
    }
    return m_iMemory - std::min(used, m_iMemory);
}

// ---- Loading

static float GetSecondsSince(qkTicks start) {
    return float(qkGetTicks() - start) / float(qkTicksPerSecond);
}

void CVPackageManager::StartNextLoad() {
    for (int queue = CVAwaited; queue > 0; --queue) {
        // A copy again, since BeginLoad can fail and move the package to another queue.
        for (CVPackage* package : std::vector(m_apxQueues[size_t(queue)])) {
            if (package->m_eState != CVPackageState::NotLoaded) continue;
            if (BeginLoad(*package)) return;
            // Moving it sets m_bRescan, so the next Update goes on with the others.
            if (package->m_bMissing) return MoveToQueue(*package, 0);
            // The room comes free some frames later; Close then sets m_bRescan and this package is
            // tried again.
            if (UnloadOne(queue, package->m_xSlotGroup)) return;
            if (package->m_xSlotGroup) continue;  // packages outside of this slot group needn't wait for it
            // Nothing of lower priority is left to unload, so even awaited packages have to go,
            // except kept ones and those in slots. In front of its queue, this one loads before
            // they come back.
            if (queue == CVAwaited) {
                MoveToFront(*package);
                UnloadPackages(false, false);
            }
            // Packages further down don't overtake one that waits for memory, even if they would
            // fit.
            return;
        }
    }
}

// The language becomes the last folder: with the code "en", "data\stage" turns into
// "data\en\stage", and "stage" into "en\stage".
static std::string GetFileName(const CVPackage& package) {
    if (!package.m_bLocalised) return package.GetName();
    std::string name = package.GetName(), language(qkLanguageCode(qkGetLanguage()));
    size_t folder = name.rfind('\\');
    return folder == name.npos ? language + "\\" + name : name.insert(folder, "\\" + language);
}

// False when there is no such file, or no room for it.
bool CVPackageManager::BeginLoad(CVPackage& package) {
    std::string file = GetFileName(package);
    package.m_iSize = qkGetPackageFileSize(m_pxMainPackage.get(), file);
    package.m_bMissing = package.m_iSize == 0;
    if (package.m_bMissing) qkPrintf("Package \"%s\" isn't on the disc\n", file.c_str());
    if (package.m_bMissing || !TakeRoom(package)) return false;

    package.m_iLoadStart = qkGetTicks();
    // A first guess for the progress, 2 MiB a second: 4 MiB are taken to need 2 seconds.
    // FinishLoad replaces it with the measured time.
    constexpr float BytesPerSecond = 2 << 20;
    if (package.m_fLoadTime == 0) package.m_fLoadTime = float(package.m_iSize) / BytesPerSecond;
    package.m_eState = CVPackageState::Loading;
    package.m_bFailed = false;
    // Set before the load starts, since Fail and OnPackageLoaded go by it.
    m_pxLoading = &package;
    qkHeapName heapName(package.m_pxSlot ? "SLOTS" : "PACKAGES");
    package.m_pxPackage = qkLoadPackageAsync(m_pxMainPackage.get(), file, LoadedEvent);
    // Still returns true: Fail has moved the package to queue 0, and false would make
    // StartNextLoad unload others for it.
    if (!package.m_pxPackage) Fail(package, qkLoadStatus::NotStarted);
    return true;
}

bool CVPackageManager::TakeRoom(CVPackage& package) {
    if (!package.m_xSlotGroup || (qkGetInitFlags() & qkInitNoSlots)) return GetFreeMemory() >= package.m_iSize;
    CVPackageSlotGroup* group = FindSlotGroup(package.m_xSlotGroup);
    // A group that isn't there yet makes the package wait; AddSlotGroup asks for a new scan.
    if (!group || CountPackages(*group) >= group->m_iSlots) return false;
    package.m_pxSlot = group;
    return true;
}

// Only notes the arrival; the resources are made by FinishLoad in the next Update.
void CVPackageManager::OnPackageLoaded(const qkEvent& event) {
    const auto* result = event.Data<qkLoadResult>();
    if (!m_pxLoading || !result) return;
    if (result->m_eStatus == qkLoadStatus::Done) {
        m_bArrived = true;
    } else {
        Fail(*m_pxLoading, result->m_eStatus);
    }
}

void CVPackageManager::Fail(CVPackage& package, qkLoadStatus status) {
    Close(package);
    package.m_bFailed = status != qkLoadStatus::Cancelled;
    if (package.m_bFailed) {
        const bool isDamaged = status == qkLoadStatus::NotAPackage;
        qkPrintf("Package \"%s\" %s\n", package.GetName().c_str(), isDamaged ? "is damaged" : "can't be read");
        MoveToQueue(package, 0);
    }
    Tell(CVPackageEvent::Failed, package);
}

void CVPackageManager::FinishLoad(CVPackage& package) {
    Tell(CVPackageEvent::Arrived, package);
    if (&package != m_pxLoading) return;  // somebody has given it up
    // The heap is as big as the slot's audio or the whole file, whichever is more.
    if (package.m_pxSlot && package.m_pxSlot->m_iAudioBytes)
        package.m_pxAudioHeap = qARAMCreateSubHeap(std::max(package.m_pxSlot->m_iAudioBytes, package.m_iSize));
    // Current only while the resources are made, so that later audio doesn't land in this
    // package's heap.
    qARAMSetCurrentHeap(package.m_pxAudioHeap.get());
    qkLoadPackageResources(*package.m_pxPackage, qkAllKinds, qkNoUserTag);
    qARAMSetCurrentHeap(nullptr);
    qkDetachPackageHeader(*package.m_pxPackage);

    m_pxLoading = nullptr;
    m_bArrived = false;
    m_bRescan = true;
    package.m_eState = CVPackageState::Loaded;
    package.m_fLoadTime = GetSecondsSince(package.m_iLoadStart);
    ++m_xProgress.m_iLoaded;
    // Comes after the state is set, and before listeners hear of it, so that they find the
    // resources already told.
    CVResourceManager::Get().OnPackageLoaded(package);
    Tell(CVPackageEvent::Loaded, package);
}

void CVPackageManager::UpdateProgress() {
    float left = 0;
    int awaited = 0;
    for (const CVPackage* package : m_apxQueues[CVAwaited]) {
        if (package->IsLoaded()) continue;
        // A package never loaded counts 1.5 seconds. The top speed sets a floor: 3,072,000 bytes
        // count at least 0.5 seconds, however fast they came last time.
        constexpr float UnknownTime = 1.5f, MostBytesPerSecond = 6000 << 10;
        const float least = float(package->m_iSize) / MostBytesPerSecond;
        left += package->m_fLoadTime > 0 ? std::max(package->m_fLoadTime, least) : UnknownTime;
        ++awaited;
    }
    if (m_pxLoading) left = std::max(0.0f, left - GetSecondsSince(m_pxLoading->m_iLoadStart));
    // With nothing awaited the clock starts over, so the next wait begins at 0.
    if (awaited == 0) {
        m_xProgress = {};
        m_iProgressStart = qkGetTicks();
        return;
    }
    const float seconds = GetSecondsSince(m_iProgressStart), all = seconds + left;
    // After 3 seconds with 1 left, the part is 0.75. The max below keeps it from falling when more
    // packages join the wait.
    const float part = all > 0 ? seconds / all : 0;
    m_xProgress = {std::max(m_xProgress.m_fPart, part), seconds, left, m_xProgress.m_iLoaded, awaited};
}

// ---- Unloading

bool CVPackageManager::UnloadOne(int priorityBelow, Name slotGroup) {
    for (int queue = 0; queue < priorityBelow; ++queue) {
        for (CVPackage* package : m_apxQueues[size_t(queue)]) {
            bool makesRoom = slotGroup ? package->m_pxSlot && package->m_xSlotGroup == slotGroup : !package->m_pxSlot;
            if (!package->IsLoaded() || !makesRoom) continue;
            BeginUnload(*package, false);
            return true;
        }
    }
    return false;
}

// Claims are left alone, so what is still claimed is loaded again, localised packages then in the
// present language.
void CVPackageManager::UnloadPackages(bool keptToo, bool localisedOnly) {
    for (CVPackage& package : m_axPackages) {
        if (localisedOnly && !package.m_bLocalised) continue;
        if (package.m_bMissing) {
            // The file may exist in another language.
            package.m_bMissing = false;
            MoveToQueue(package, package.GetPriority());
        }
        if ((package.m_pxSlot && !localisedOnly) || (package.m_bKept && !keptToo)) continue;
        BeginUnload(package, true);
    }
    m_bRescan = true;
}

void CVPackageManager::BeginUnload(CVPackage& package, bool dropped) {
    if (&package == m_pxLoading) {
        if (m_bArrived) {
            Close(package);
        } else {
            // The package isn't closed yet: m_pxLoading stays set, and holds back other loads,
            // until OnPackageLoaded hears how the load ended.
            qkCancelLoad(*package.m_pxPackage);
        }
        return;
    }
    // One that is already unloading keeps its countdown and its m_bDropped.
    if (!package.IsLoaded()) return;
    // Set before anything else, so that no resource looks for its data here again.
    package.m_eState = CVPackageState::Unloading;
    package.m_iFramesLeft = m_iUnloadDelay;
    package.m_bDropped = dropped;
    Tell(CVPackageEvent::UnloadBegins, package);
    // A listener may just have taken the package back; its resources must then keep their data.
    if (!package.IsLoaded()) CVResourceManager::Get().OnPackageUnloading(package);
}

// The data is still in memory until Close, so nothing is read again; the resources just have to
// find it anew.
void CVPackageManager::TakeBack(CVPackage& package) {
    package.m_eState = CVPackageState::Loaded;
    CVResourceManager::Get().OnPackageLoaded(package);
    Tell(CVPackageEvent::Loaded, package);
}

// Freeing is the last moment at which a higher claim can take the package back, unless it was
// dropped.
void CVPackageManager::FinishUnload(CVPackage& package) {
    Tell(CVPackageEvent::Freeing, package);
    if (package.IsLoaded()) return;  // somebody has claimed it again
    Close(package);
    Tell(CVPackageEvent::Unloaded, package);
}

// Giving up the slot is what lets CountPackages see a free place, and the new scan lets waiting
// packages use the room.
void CVPackageManager::Close(CVPackage& package) {
    if (&package == m_pxLoading) {
        m_pxLoading = nullptr;
        m_bArrived = false;
    }
    package.m_eState = CVPackageState::NotLoaded;
    package.m_pxPackage = nullptr;
    package.m_pxAudioHeap = nullptr;
    package.m_pxSlot = nullptr;
    m_bRescan = true;
}

void CVPackageManager::UnloadAll() {
    for (CVPackage& package : m_axPackages) {
        package.m_axClaims.clear();
        MoveToQueue(package, 0);
        BeginUnload(package, true);
    }
    // Countdowns only run in Update, and a cancelled load ends by its event, so both are waited
    // for here. The main package is closed last, since loads read from it.
    while (m_pxLoading || IsUnloading()) {
        Update();
        qdFlip({0, 0, 0, 127});
        qkSleep(10);
    }
    m_pxMainPackage = nullptr;
}

// ---- Slots

CVPackageSlotGroup& CVPackageManager::AddSlotGroup(Name name, int slots, uint32_t audioBytes) {
    m_bRescan = true;
    return m_axSlotGroups.emplace_back(CVPackageSlotGroup{name, slots, audioBytes});
}

CVPackageSlotGroup* CVPackageManager::FindSlotGroup(Name name) {
    auto group = std::ranges::find(m_axSlotGroups, name, &CVPackageSlotGroup::m_xName);
    return group == m_axSlotGroups.end() ? nullptr : &*group;
}

// Loading and unloading packages count too, as they hold their slot until Close.
int CVPackageManager::CountPackages(const CVPackageSlotGroup& group) const {
    return int(std::ranges::count(m_axPackages, &group, &CVPackage::m_pxSlot));
}

void CVPackageManager::ReleaseSlotGroup(CVPackageSlotGroup& group) {
    // Set before the requests, which look at it to unload what is no longer claimed. Only claims
    // without an owner are withdrawn; packages claimed by a mode stay until it releases them.
    // Update removes the group once it is empty, after which the reference is no longer valid.
    group.m_bReleasing = true;
    for (CVPackage& package : m_axPackages) {
        if (package.m_pxSlot == &group) Request(package, 0, nullptr);
    }
}
