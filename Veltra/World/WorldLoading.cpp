// How a world comes and goes: its template, its sectors, its packages.
#include "Quessa/Kernel/Log.h"
#include "Quessa/Sound/Listener.h"
#include "Veltra/Core/Options.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/DataResource.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldLoader.h"
#include "Veltra/World/WorldMode.h"

void CVMode_World::SetWorldName(std::string_view name, std::string_view folder) {
    m_sWorldName = name;
    SetPackagePath(folder);
    SetSectorPackageName(name);
    // A world "Harbour" gets the group "Harbourworld". AddSlotGroups may replace the name later.
    m_sGlobalSlotGroup = m_sWorldName + "world";
}

void CVMode_World::SetPackagePath(std::string_view folder) {
    m_sPackagePath = folder;
    // "levels" becomes "levels\", while an empty folder stays empty and gets no separator.
    if (!folder.empty() && folder.back() != '\\') m_sPackagePath += '\\';
    // Sectors that exist already have names made with the old path.
    for (const Ref<CVSector>& sector : m_apxSectors) sector->BuildPackageName();
}

// ---- The template

void CVMode_World::CheckTemplateLoaded() {
    if (m_pxTemplate->IsMissing()) return Fail("it isn't on the disc");
    // Not there yet: the state stays as it is, and a later call asks again.
    if (!m_pxTemplate->IsLoaded()) return;
    // The loader counts this up but doesn't reset it, so a world that is loaded again would
    // otherwise begin behind the last pass.
    m_iResolvePass = 0;
    m_pxLoader = std::make_unique<CVWorldLoader>(*this, m_pxTemplate->GetBytes());
    m_eLoadState = CVLoadState::Loading;
}

void CVMode_World::LoadStep() {
    // The option is a percentage of a frame: 50 at 60 frames a second gives 50 * 10 / 60, about
    // 8.3 of 16.7 milliseconds.
    float budget =
        float(CVOptions::Get().GetInt("fixuptime", "ft", 50)) * 10 / CVEngineObject::Get().m_fHighestFrameRate;
    try {
        if (!m_pxLoader->Work(budget)) return;
    } catch (const qkDamagedData& damage) {
        return Fail(damage.what());
    }
    // Has to be read before the loader goes. Unreadable records don't stop the world; they make
    // CheckPackagesLoaded choose RunningWithErrors in the end.
    m_bHasErrors = m_pxLoader->GetErrorCount() > 0;
    if (m_bHasErrors) {
        qkPrintf("World \"%s\": %d records can't be read\n", m_sWorldName.c_str(), m_pxLoader->GetErrorCount());
    }
    // A negative number would turn into a huge size in the cast, so it counts as 0.
    m_xLighting.SetCapacity(size_t(std::max(m_xSettings.m_iLights, 0)));
    m_pxLoader = nullptr;
    StartLoading();
    ReleaseTemplatePackage();
    m_eLoadState = CVLoadState::WaitingForPackages;
}

// Sectors that were built before the failure stay in the world until CloseWorld removes them.
void CVMode_World::Fail(const std::string& why) {
    qkAlert("The world \"" + m_sWorldName + "\" can't be loaded: " + why + "\n");
    m_pxLoader = nullptr;
    m_eLoadState = CVLoadState::Failed;
}

// ---- Its sectors

Ref<CVSector> CVMode_World::CreateSector(std::string_view name, const Ref<CECEntityClass>& entityClass) {
    return new CVSector(*this, name, entityClass);
}

CVSector& CVMode_World::AddSector(const CVSectorRecord& record) {
    Ref<CVSector> sector = CreateSector(record.m_sName, record.m_xEntityClass.Take(this));
    m_apxSectors.push_back(sector);
    sector->Configure(record);
    if (record.m_sName == "World") {
        m_pxGlobalSector = sector.Get();
        // Set after Configure, so that both hold whatever the record says.
        sector->m_bAlwaysStreamed = sector->m_bEverywhere = true;
    }
    return *sector;
}

// ---- Its packages

Name CVMode_World::GetGlobalPackage() const {
    return m_pxGlobalSector ? m_pxGlobalSector->GetOwnPackage() : Name();
}

// Those that the template names belong to another world, which makes the group.
Name CVMode_World::GetSlotGroup(bool global) const {
    int32_t mode = global ? m_xSettings.m_iGlobalPackageMode : m_xSettings.m_iSectorPackageMode;
    if (mode < 2) return {};
    return global ? m_sGlobalSlotGroup : m_sSectorSlotGroup;
}

// Modes 2 and 4 make a group of this world's own. Mode 3 uses a group by its name without adding
// it, and below 2 there is none.
static bool MakesSlots(int32_t packageMode) {
    return packageMode == 2 || packageMode == 4;
}

void CVMode_World::AddSlotGroups() {
    const CVWorldRecord& settings = m_xSettings;
    // The names have to be final before the groups are added below and before GetSlotGroup hands
    // them out.
    if (settings.m_iGlobalPackageMode == 3) m_sGlobalSlotGroup = settings.m_sGlobalPackage;
    if (settings.m_iSectorPackageMode == 3) SetSectorPackageName(settings.m_sSectorPackage);
    CVPackageManager& packages = CVPackageManager::Get();
    auto add = [&](const std::string& name, int slots) {
        m_apxSlotGroups.push_back(&packages.AddSlotGroup(name, slots));
    };
    if (MakesSlots(settings.m_iGlobalPackageMode)) add(m_sGlobalSlotGroup, 1);
    if (MakesSlots(settings.m_iSectorPackageMode)) add(m_sSectorSlotGroup, settings.m_iSectorSlots);
}

void CVMode_World::AddRenderCallbacks() {
    for (const CVRenderCallbackRecord& record : m_xSettings.m_axRenderCallbacks) {
        record.m_xActions.LinkNodes(this);
        record.m_xActions.AcquireResources(this, GetGlobalPackage(), {});
        auto place = record.m_iBehind ? CVRenderCallbacks::Place::Behind : CVRenderCallbacks::Place::Before;
        // The callback keeps a reference to the record, so the list in m_xSettings mustn't change
        // while callbacks exist. CloseWorld drops the callbacks before it resets the settings.
        m_xRenderCallbacks.AddRenderCallback(int8_t(record.m_iPriority), place, [this, &record] {
            CVScriptCall call(*this);
            record.m_xActions.ExecuteAll();
        });
    }
}

// The slot groups come first, since packages that are requested further down may take places in
// them.
void CVMode_World::StartLoading() {
    AddSlotGroups();
    AddRenderCallbacks();
    if (m_xSettings.m_bStreams) {
        for (const Ref<CVSector>& sector : m_apxSectors) {
            // The flag holds the wish from the template; the call acts on it.
            if (sector->m_bStreamedIn) sector->SetStreamedIn(true);
        }
    } else if (m_pxGlobalSector) {
        m_pxGlobalSector->RequestPackage();
    }
    // A sector that became current during loading is kept.
    if (!m_pxCurrentSector) SetCurrentSector(m_pxGlobalSector);
}

void CVMode_World::CheckPackagesLoaded() {
    // No package, or one that can't be loaded, isn't waited for. A world therefore starts even if
    // a package fails.
    auto isLate = [](const CVPackage* package) { return package && !package->IsLoaded() && !package->CannotLoad(); };
    if (isLate(m_pxExtraPackage)) return;
    for (const Ref<CVSector>& sector : m_apxSectors) {
        if (isLate(sector->m_pxPackage)) return;
    }
    OnPackagesLoaded();
    // Reached when no package is late any more. The world hears of it before its sectors, and the
    // state changes last.
    for (const Ref<CVSector>& sector : m_apxSectors) sector->OnWorldLoaded();
    m_eLoadState = m_bHasErrors ? CVLoadState::RunningWithErrors : CVLoadState::Running;
}

// ---- Its end

void CVMode_World::CloseWorld() {
    m_pxLoader = nullptr;
    for (const Ref<CVSector>& sector : m_apxSectors) sector->Deactivate();
    OnCloseBegin();
    // Every sector finishes a pass before any begins the next, as in resolving.
    for (int pass = 0; pass < CVUnresolvePasses; ++pass) {
        for (const Ref<CVSector>& sector : m_apxSectors) sector->UnresolveNodes(pass);
        OnCloseEnd(pass);
    }
    m_afnAfterUpdates.clear();
    DeleteDestroyed();
    // All nodes go now, so none need be destroyed together with another.
    for (const Ref<CVSector>& sector : m_apxSectors) {
        for (CVWorldNode* node : sector->ListNodes()) node->m_bDestroyed = true;
    }
    m_axViews = {};
    if (m_bHears) qsSetListenerMatrix(nullptr);
    m_xRenderCallbacks = {};
    m_pxExtraPackage = nullptr;
    // The global sector is held by a plain pointer, which would dangle once m_apxSectors is
    // cleared.
    m_pxCurrentSector = m_pxGlobalSector = nullptr;
    m_xCurrentRoom = {};
    m_xLastEye = {};
    m_bRooms = false;
    m_xLighting.ResetLightTable();
    m_xNodes.Clear();
    m_axNodesOfClass.clear();
    m_apxSectors.clear();
    CECEntityClassRegistry::Get().ForgetWorld(*this);
    // The exchange empties the member before the first group is released. The groups go after the
    // sectors, whose packages may have places in them.
    for (CVPackageSlotGroup* group : std::exchange(m_apxSlotGroups, {}))
        CVPackageManager::Get().ReleaseSlotGroup(*group);
    m_xSettings = {};
}
