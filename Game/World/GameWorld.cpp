/*
 * Runs one game world: decides when it may be drawn or searched, draws its simulation objects with
 * their shadows, and hands service changes on to them. Update takes the pause state from the world
 * host. DrawRenderList prepares the objects before the engine draws its list, while
 * DrawSortedNodes is hooked in as a callback to add the stencil shadows. m_bGaveUpPackages ties
 * RequestSectorPackages to BindSectorPackages: between the two calls the world counts as not
 * ready.
 */
#include "Game/World/GameWorld.h"

#include <set>

#include "Game/World/Queries.h"
#include "Game/World/SectorRecords.h"
#include "Game/World/Simulation.h"
#include "Game/World/SimulationObject.h"
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Quessa/Display/RenderState.h"
#include "Veltra/Core/Missing.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/ScriptCall.h"

CGameMode_World::CGameMode_World(std::string_view className) : CVMode_World(className) {
    SetRequestedServices(CVServiceUpdate | CVServicePreRender | CVServiceRender | CVServiceWorld, ~0u);
    SetBlockedServices(0, ~0u);
}

// Without a world host the answer rests on the world's own state. While the packages are given up
// this is false, so Render draws nothing and the searches in Queries.cpp come back empty.
bool CGameMode_World::IsWorldReady() const {
    if (!IsRunning() || m_bGaveUpPackages) return false;
    const CWorldHost* host = CWorldHost::Find();
    return !host || host->IsReady();
}

// What is needed everywhere stays beside the slots in which other sectors take turns.
void CGameMode_World::ResolveSector(int pass, size_t index) {
    CVSector& sector = *GetSectors()[index];
    const CECEntityClass* kind = sector.GetEntityClass();
    if (dynamic_cast<const CECCommonAssetSector*>(kind) || dynamic_cast<const CECSeasonAssetSector*>(kind) ||
        dynamic_cast<const CECEffectSector*>(kind)) {
        // Cleared before the base class resolves the sector, so that it already finds the flag
        // changed. A sector without an entity class fails all three casts and keeps its flag.
        sector.m_bUsesSlots = false;
    }
    CVMode_World::ResolveSector(pass, index);
}

void CGameMode_World::StartLoading() {
    CVMode_World::StartLoading();
    CVCameraContext& cameras = *m_pxCameraContext;
    // A camera that is already set stays. Otherwise the first of the list serves, and an empty
    // list leaves the world without one.
    if (!cameras.GetCamera() && !cameras.GetCameras().empty()) cameras.SetCamera(cameras.GetCameras().front());
}

// What the whole world needs stays when another package has no room.
void CGameMode_World::OnPackagesLoaded() {
    const CVSector* global = GetGlobalSector();
    if (global && global->m_pxPackage) global->m_pxPackage->m_bKept = true;
}

// ---- A frame

void CGameMode_World::Update() {
    const CWorldHost* host = CWorldHost::Find();
    // Worked out anew before each update of the base class, so a value set elsewhere does not
    // outlast the next frame.
    m_bPaused = host && host->IsFrozen(*this);
    CVMode_World::Update();
}

void CGameMode_World::SimulationPass(const std::vector<Ref<CVSector>>& active) {
    if (m_pxCameras) m_pxCameras->OnSimulation();
    CVMode_World::SimulationPass(active);
}

void CGameMode_World::Render() {
    const CWorldHost* host = CWorldHost::Find();
    // m_bDrawnWhileFrozen lifts only the cover: a world that is not ready stays undrawn even then.
    bool isCovered = host && host->IsCovered(*this) && !m_bDrawnWhileFrozen;
    if (isCovered || !IsWorldReady()) return;
    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 4);
    CVMode_World::Render();
}

static CSimulationObject* AsObject(const CVRenderEntry& entry) {
    return entry.m_pxNode->GetType() == CVNodeType::SimObject ? dynamic_cast<CSimulationObject*>(entry.m_pxNode)
                                                              : nullptr;
}

void CGameMode_World::DrawRenderList() {
    // The callback sits just before the entries of ShadowPriority, so objects raised to that
    // priority by DrawOverShadows come after the shadows. The test keeps later frames from adding
    // it again.
    if (!HasDrawCallback()) {
        m_iShadowCallback = m_xRenderCallbacks.AddRenderCallback(
            CSimulationObject::ShadowPriority, CVRenderCallbacks::Place::Before, [this] { DrawSortedNodes(); });
    }
    // An object may stand in several entries. The set lets PrepareDraw run once for it, and the
    // loop is through before the base class starts to draw.
    std::set<CSimulationObject*> prepared;
    for (const CVRenderEntry& entry : GetRenderList().GetEntries()) {
        CSimulationObject* object = AsObject(entry);
        if (object && prepared.insert(object).second) object->PrepareDraw();
    }
    CVMode_World::DrawRenderList();
    for (const Ref<CVSector>& sector : GetSectors()) {
        sector->ForEach(CVNodeType::Simulation, [](CVWorldNode& node) {
            if (auto* simulation = dynamic_cast<CGameSimulationNode*>(&node)) simulation->DrawBodies();
        });
    }
}

void CGameMode_World::DrawSortedNodes() {
    std::set<CSimulationObject*> drawn;
    qaEnableStencilShadows();
    for (const CVRenderEntry& entry : GetRenderList().GetEntries()) {
        CSimulationObject* object = AsObject(entry);
        if (object && drawn.insert(object).second) object->DrawShadow();
    }
    qaDisableStencilShadows();
}

// ---- What its objects hear

template <class Tell>
static void TellObjects(const CVMode_World& world, Tell tell) {
    // Walks a copy of the list, whose references keep the sectors alive, because what an object
    // does on being told may change the world's own list during the loop.
    for (const Ref<CVSector>& sector : std::vector(world.GetSectors())) {
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
            if (auto* object = dynamic_cast<CSimulationObject*>(&node)) tell(*object);
        });
    }
}

void CGameMode_World::OnServicesGained(uint32_t services) {
    // The world takes in the change first, so objects that ask it from their handlers find the new
    // state. OnServicesLost keeps the same order.
    CVMode_World::OnServicesGained(services);
    TellObjects(*this, [&](CSimulationObject& object) { object.OnServicesGained(services); });
}

void CGameMode_World::OnServicesLost(uint32_t services) {
    CVMode_World::OnServicesLost(services);
    TellObjects(*this, [&](CSimulationObject& object) { object.OnServicesLost(services); });
}

// The engine runs a room's exit script only on the way into another one.
bool CGameMode_World::SetCurrentRoom(CVWorldNodeRoom* room) {
    // Going from a room to none runs its exit script here; going from one room to another is left
    // to the engine, or the script would run twice. It must run before the base class is called,
    // while GetCurrentRoom still gives the room being left.
    if (const CVWorldNodeRoom* before = GetCurrentRoom(); before && !room) {
        CVScriptCall call(*this);
        before->GetSettings().m_xExitScript.ExecuteAll();
    }
    return CVMode_World::SetCurrentRoom(room);
}

void CGameMode_World::OnCloseEnd(int pass) {
    CVMode_World::OnCloseEnd(pass);
    // Both values belong to the run that ends. A flag left set would keep the world from being
    // ready in its next run.
    m_iShadowCallback = 0;
    m_bGaveUpPackages = false;
}

// ---- Its packages

void CGameMode_World::RequestSectorPackages() {
    // Sets the flag and leaves if it was set before, so repeated calls ask the package manager
    // once. Sectors without a package are passed over.
    if (std::exchange(m_bGaveUpPackages, true)) return;
    for (const Ref<CVSector>& sector : GetSectors()) {
        if (sector->m_pxPackage) CVPackageManager::Get().Request(*sector->m_pxPackage, 0, this);
    }
}

void CGameMode_World::BindSectorPackages() {
    // Does nothing unless RequestSectorPackages came before. The wait follows the loop, so that it
    // covers the requests of all sectors together.
    if (!std::exchange(m_bGaveUpPackages, false)) return;
    for (const Ref<CVSector>& sector : GetSectors()) {
        if (sector->m_pxPackage) sector->RequestPackage();
    }
    WaitForPackages();
}

// ---- Effects

CVWorldNode* CGameMode_World::CloneNode(Name effect, const CVTransform& place, CVSector& sector) {
    const CVSector* effects = FindSectorOfClass<CECEffectSector>();
    CVWorldNode* original = effects ? effects->FindNode(effect) : nullptr;
    if (!original || original->GetType() != CVNodeType::Effect) {
        CVTellMissing("effect", effect);
        return nullptr;
    }
    CVWorldNode* copy = original->Clone(sector, nullptr);
    // An original without transforms yields a copy without them, which would have nowhere to put
    // the place.
    if (!copy->m_pxLocalTransform) copy->CreateTransforms();
    copy->m_pxLocalTransform->TakePlace(place);
    copy->TransformChanged();
    // The original may be disabled or hidden in its sector, and the copy is to run and be seen
    // regardless.
    copy->SetEnabled(true);
    copy->SetVisible(true);
    static_cast<CVWorldNodeEffect*>(copy)->m_fnEvent = [](CVWorldNodeEffect& effect, CVEffectEvent event) {
        if (event == CVEffectEvent::Finished) effect.Destroy();
    };
    return copy;
}

Name CGameMode_World::GetSurfaceEffect(int64_t surface) {
    // Surface 7 gives the concrete effect; 6 is a valid surface but has no case, so it gives the
    // empty name.
    switch (CNormaliseSurfaceType(surface)) {
        case 5:
            return "wood effect";
        case 7:
            return "concrete effect";
        case 10:
            return "metal effect";
        default:
            return {};
    }
}
