// Decides which packages are in memory. Modes claim them by priority; one at a time is read while the game goes on, and
// what nobody claims makes room for others.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Package.h"
#include "Quessa/Kernel/Timer.h"
#include "Quessa/Sound/AudioMemory.h"
#include "Veltra/Core/Singleton.h"

class CVMode;

// What every mode on the stack hears of a package, in the order of its life.
enum class CVPackageEvent {
    Arrived,  // its file is in memory, its resources are about to be loaded
    Loaded,   // the engine's resources have their data
    Failed,   // or it was no longer wanted
    UnloadBegins,
    Freeing,  // its data is about to go
    Unloaded
};

enum class CVPackageState { NotLoaded, Loading, Loaded, Unloading };

// Packages that share a number of places: when all are taken, the next one waits.
struct CVPackageSlotGroup {
    Name m_xName;
    int m_iSlots;
    uint32_t m_iAudioBytes;     // audio memory for the sounds of each; 0: they lie with all others
    bool m_bReleasing = false;  // the group goes when its packages are unloaded
};

// There is one for each name that was ever asked for. It is never moved or deleted, so pointers to it stay good.
class CVPackage {
public:
    explicit CVPackage(std::string_view name);

    const std::string& GetName() const { return m_sName; }
    Name GetId() const { return m_xId; }
    CVPackageState GetState() const { return m_eState; }
    bool IsLoaded() const { return m_eState == CVPackageState::Loaded; }
    bool CannotLoad() const { return m_bMissing || m_bFailed; }  // there is no use in waiting for it
    int GetPriority() const;                                     // the highest of its claims; 0 without one
    const qkPackage& GetPlatformPackage() const { return *m_pxPackage; }

    Name m_xSlotGroup;          // or none
    bool m_bLocalised = false;  // its file lies in a folder named after the player's language
    bool m_bKept = false;       // stays when all others must go

private:
    friend class CVPackageManager;

    struct Claim {
        const CVMode* m_pxOwner;
        int m_iPriority;
    };

    std::string m_sName;  // in lower case
    Name m_xId;
    CVPackageState m_eState = CVPackageState::NotLoaded;
    std::vector<Claim> m_axClaims;
    std::unique_ptr<qkPackage> m_pxPackage;
    uint32_t m_iSize = 0;  // bytes of m_iMemory that the package takes; 0 in a slot
    CVPackageSlotGroup* m_pxSlot = nullptr;
    std::unique_ptr<qARAMHeap> m_pxAudioHeap;
    qkTicks m_iLoadStart = 0;
    float m_fLoadTime = 0;    // seconds that the last load took, or will take as it seems; 0: nobody knows
    int m_iFramesLeft = 0;    // until it has unloaded
    bool m_bDropped = false;  // it unloads to the end, even when somebody claims it again
    bool m_bMissing = false, m_bFailed = false;
};

// The highest priority of a claim: what would be in the way is unloaded, and screens show how far the package is.
constexpr int CVAwaited = 4;

// How far the packages are that are awaited, for screens that show it. All is 0 when there are none.
struct CVLoadProgress {
    float m_fPart = 0;                         // of the way, up to 1; never goes back
    float m_fSeconds = 0, m_fSecondsLeft = 0;  // the second one is a guess
    int m_iLoaded = 0, m_iAwaited = 0;         // packages
};

class CVPackageManager : public CVSingleton<CVPackageManager> {
public:
    CVPackageManager();
    ~CVPackageManager();

    // Is told what becomes of every package.
    std::function<void(CVPackageEvent, CVPackage&)> m_fnTell;

    // Opens the package that all others lie in. Without one they are files of the disc.
    bool OpenMainPackage(std::string_view name);

    // ---- Claims: priorities from 1 to CVAwaited; 0 gives the owner's claim up, and the package with it when "unload"
    // says so and nobody else claims it. Without an owner a claim is the engine's own.

    CVPackage& RequestByName(std::string_view name, int priority, const CVMode* owner, bool unload = false);
    CVPackage* RequestByHash(Name name, int priority, const CVMode* owner, bool unload = false);  // as FindByHash
    void Request(CVPackage& package, int priority, const CVMode* owner, bool unload = false);
    void ReleaseOwner(const CVMode& owner);

    CVPackage& FindOrAddPackage(std::string_view name);
    CVPackage* FindByHash(Name name);  // null when nobody asked for it yet
    bool IsLoaded(Name name);
    bool IsBusy() const { return m_pxLoading; }   // a package is being read
    std::vector<CVPackage*> ListClaimed() const;  // lower priorities first
    const CVLoadProgress& GetProgress() const { return m_xProgress; }

    // ---- Slots

    CVPackageSlotGroup& AddSlotGroup(Name name, int slots, uint32_t audioBytes = 0);

    // Removes the group once nobody claims its packages and they are unloaded. Nothing else loads before that.
    void ReleaseSlotGroup(CVPackageSlotGroup& group);
    CVPackageSlotGroup* FindSlotGroup(Name name);

    // ---- For the engine

    void Update();
    void UnloadPackages(bool keptToo, bool localisedOnly);
    void UnloadAll();  // at once: waits until all are gone

    size_t m_iMemory = size_t(256) << 20;  // bytes for packages outside of slots
    int m_iUnloadDelay = 2;                // frames in which the display may still draw from a package that goes

private:
    void MoveToQueue(CVPackage& package, int queue);
    void MoveToFront(CVPackage& package);  // of its queue
    size_t GetFreeMemory() const;
    bool IsUnloading() const;
    void Tell(CVPackageEvent event, CVPackage& package);

    void StartNextLoad();
    bool BeginLoad(CVPackage& package);
    bool TakeRoom(CVPackage& package);
    void OnPackageLoaded(const qkEvent& event);
    void Fail(CVPackage& package, qkLoadStatus status);
    void FinishLoad(CVPackage& package);
    void UpdateProgress();

    bool UnloadOne(int priorityBelow, Name slotGroup);
    void BeginUnload(CVPackage& package, bool dropped);
    void FinishUnload(CVPackage& package);
    void Close(CVPackage& package);
    void TakeBack(CVPackage& package);
    int CountPackages(const CVPackageSlotGroup& group) const;

    std::unique_ptr<qkPackage> m_pxMainPackage;
    std::list<CVPackage> m_axPackages;                               // modes add some while these are walked
    std::array<std::vector<CVPackage*>, CVAwaited + 1> m_apxQueues;  // by priority; missing ones stand in the first
    std::list<CVPackageSlotGroup> m_axSlotGroups;
    CVPackage* m_pxLoading = nullptr;
    bool m_bArrived = false;  // the file of the package that loads is in memory
    bool m_bRescan = false;   // something may be loaded now that could not be before
    CVLoadProgress m_xProgress;
    qkTicks m_iProgressStart = 0;
};
