/*
 * Runs a world from its activation to its removal. Activation asks for the template; after that
 * Update does one step of the current load state in each frame, and once the world runs that step
 * is a series of passes over the active sectors. The passes share one list of sectors, made at the
 * start of the frame, and nodes destroyed on the way are deleted only at the very end. The current
 * room and sector decide which atmosphere is applied, and a room may also decide which sectors are
 * streamed in.
 */
#include "Veltra/World/WorldMode.h"

#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Sound/Listener.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Resources/DataResource.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/View/LightingContext.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/LightMatrix.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldLoader.h"

CVMode_World::CVMode_World(std::string_view className, bool renders) : CVMode(className), m_bRenders(renders) {
    // A world that doesn't render neither asks for the render service nor blocks it.
    uint32_t seen = renders ? uint32_t(CVServiceRender) : 0;
    SetRequestedServices(CVServiceInput | CVServiceUpdate | CVServiceWorld | seen, ~0u);
    SetBlockedServices(CVServiceInput | seen, ~0u);
}

void CVMode_World::Start(std::string path) {
    std::ranges::replace(path, '/', '\\');
    if (path.starts_with('\\')) path.erase(0, 1);
    auto world = RefCast<CVMode_World>(CVModeManager::Get().PushMode("CVMode_World"));
    if (!world) return;
    size_t end = path.rfind('\\') + 1;  // 0 when there is none
    // "/Levels/Cave" has become "Levels\Cave" here: end is 7, so the name is "Cave" and the folder
    // "Levels\". The folder keeps its backslash because GetTemplateName joins folder and name as
    // they are.
    world->SetWorldName(path.substr(end), path.substr(0, end));
}

CVMode_World::~CVMode_World() {
    // OnRemoved may have closed the world already, so CloseWorld must bear a second call. Virtual
    // calls made from here no longer reach the overrides of a derived mode.
    CloseWorld();
}

// ---- From the stack

void CVMode_World::Activate() {
    if (m_bRenders) CreateContexts();
    m_xLighting.Begin(m_pxLightingContext);
    if (!m_sExtraPackage.empty()) {
        m_pxExtraPackage = &CVPackageManager::Get().RequestByName(m_sExtraPackage, CVAwaited, this);
    }
    // A mode that is activated again keeps the template it has already asked for.
    if (m_pxTemplate) return;
    m_pxTemplate = new CVDataResource(Name(GetTemplateName()), Name(m_sWorldName + ".vetm"));
    CVResourceManager::Get().Request(m_pxTemplate, this, false);
}

void CVMode_World::OnRemoved() {
    m_eLoadState = CVLoadState::NoTemplate;  // whoever hears of something meanwhile begins nothing new
    CloseWorld();
}

void CVMode_World::OnServicesGained(uint32_t services) {
    CVMode::OnServicesGained(services);
    // In any later state the template has been dealt with, and its package isn't wanted again.
    if (services & CVServiceUpdate && m_eLoadState == CVLoadState::NoTemplate) {
        CVPackageManager::Get().RequestByName(GetTemplateName(), CVAwaited, this);
    }
}

void CVMode_World::OnServicesLost(uint32_t services) {
    if (services & CVServiceUpdate) ReleaseTemplatePackage();
    CVMode::OnServicesLost(services);
}

void CVMode_World::ReleaseTemplatePackage() {
    CVPackage* package = CVPackageManager::Get().FindByHash(Name(GetTemplateName()));
    // Passes 0 where the request for the package passed CVAwaited, which takes back this mode's
    // demand.
    if (package) CVPackageManager::Get().Request(*package, 0, this, true);
}

// ---- A frame

void CVMode_World::Update() {
    // The clock also runs while the world loads or is paused, since m_bPaused holds back only the
    // passes.
    m_fClock += g_fFrameStep;
    if (m_pxCameraContext) {
        m_pxCameraContext->Update();
        // The listener is placed before the passes, so a camera that a node moves in this frame is
        // heard from its new place in the next.
        const CVCamera* ears = m_bHears ? m_pxCameraContext->GetCamera() : nullptr;
        if (ears) {
            qmMatrix view = ears->GetView().GetInverseMatrix();
            qsSetListenerMatrix(&view);
        }
        m_pxCameraContext->Apply();
    }
    if (m_pxSoundContext) m_pxSoundContext->Update();
    if (m_pxDisplayContext) m_pxDisplayContext->Update(g_fFrameStep);
    // The state is looked at once per frame: a step that changes it has the new state's work done
    // in the next frame.
    switch (m_eLoadState) {
        case CVLoadState::NoTemplate:
            CheckTemplateLoaded();
            break;
        case CVLoadState::Loading:
            LoadStep();
            break;
        case CVLoadState::WaitingForPackages:
            CheckPackagesLoaded();
            break;
        case CVLoadState::Running:
        case CVLoadState::RunningWithErrors:
            if (!m_bPaused) RunPasses();
            break;
        case CVLoadState::Failed:
            OnLoadFailed();
            break;
    }
    if (m_pxLightingContext) m_pxLightingContext->Update(g_fFrameStep);
    // Comes last, when no pass walks over the nodes any more. The list is swapped out before it is
    // cleared, since a dying node may add others to it.
    DeleteDestroyed();
}

// Deleting a node may destroy others.
void CVMode_World::DeleteDestroyed() {
    while (!m_apxDestroyed.empty()) std::exchange(m_apxDestroyed, {}).clear();
}

void CVMode_World::RunPasses() {
    ++m_iFrame;
    // The references keep these sectors alive through all passes. A sector that is switched on or
    // off by a node in the meantime joins or leaves in the next frame.
    std::vector<Ref<CVSector>> active;
    for (const Ref<CVSector>& sector : m_apxSectors) {
        // Without m_bUpdatedWhileLoaded a sector is updated even if its packages are not there.
        if (sector->m_bActive && (!sector->m_bUpdatedWhileLoaded || sector->IsLoaded())) active.push_back(sector);
    }
    UpdateNodesPass(active);
    ConditionPass(active);
    VelocityPass(active);
    SimulationPass(active);
    TrackCameraThroughPortals();
}

void CVMode_World::UpdateNodesPass(const std::vector<Ref<CVSector>>& active) {
    for (const Ref<CVSector>& sector : active) sector->UpdateNodes();
    // Work that is added by other work lands in the emptied member and runs in the next frame, so
    // this loop always ends.
    for (const auto& work : std::exchange(m_afnAfterUpdates, {})) work();
    for (const View& view : m_axViews) {
        // The first view may have the mode's own, which has had its time already.
        if (view.m_bShown && view.m_pxDisplayContext != m_pxDisplayContext)
            view.m_pxDisplayContext->Update(g_fFrameStep);
    }
}

void CVMode_World::ConditionPass(const std::vector<Ref<CVSector>>& active) {
    // Sectors without packages of their own share that of the world.
    const CVPackage* shared = !m_xSettings.m_bStreams && m_pxGlobalSector ? m_pxGlobalSector->m_pxPackage : nullptr;
    // A shared package that can't load at all doesn't count as away, or its sectors would wait for
    // it forever. With streaming, shared is null and each sector's own IsLoaded decides.
    const bool isAway = shared && !shared->IsLoaded() && !shared->CannotLoad();
    for (const Ref<CVSector>& sector : active) {
        sector->EvaluateConditions(1);
        if (!isAway && sector->IsLoaded()) sector->EvaluateConditions(0);
    }
}

void CVMode_World::VelocityPass(const std::vector<Ref<CVSector>>& active) {
    for (const Ref<CVSector>& sector : active) sector->ApplyVelocities();
}

void CVMode_World::SimulationPass(const std::vector<Ref<CVSector>>& active) {
    for (const Ref<CVSector>& sector : active) sector->UpdateSimulation();
}

void CVMode_World::TrackCameraThroughPortals() {
    CVCamera* camera = CVCamera::GetCurrent();
    if (!m_bRooms || !camera) return;
    qmVector eye = camera->GetView().m_xPosition;  // also while it takes over from another camera
    // In the first frame there is no earlier position to compare with, so it is only stored.
    if (GetCurrentRoom() && m_xLastEye) {
        auto [portal, room] = GetCurrentRoom()->FindCrossedPortal(*m_xLastEye, eye);
        if (portal) CameraPassThroughPortal(*camera, *portal, *room);
    }
    // Read again instead of taking eye, as the portal may have moved the camera. If it steps from
    // x = 9 to 11 and the transfer adds 100, the next test must start at 111; from 11 it would
    // cross everything in between.
    m_xLastEye = camera->GetView().m_xPosition;
}

void CVMode_World::CameraPassThroughPortal(CVCamera& camera, CVWorldNodePortal& portal, CVWorldNodeRoom& room) {
    // A portal without a transfer joins rooms that really lie side by side, so only the room
    // changes.
    if (portal.GetTransfer()) {
        CVTransform& transform = *camera.GetTransform();
        transform.SetFromMatrix(transform.GetMatrix() * *portal.GetTransfer());
    }
    SetCurrentRoom(&room);
}

// ---- Finding things

Ref<CVNodeHandle> CVMode_World::FindNodeHandle(Name name) const {
    CVWorldNode* node = FindNode(name);
    return node ? node->GetRef().m_pxHandle : nullptr;
}

CVSector* CVMode_World::FindSector(Name name) const {
    auto place = std::ranges::find(m_apxSectors, name, [](const auto& sector) { return sector->GetId(); });
    return place == m_apxSectors.end() ? nullptr : place->Get();
}

// ---- Where it plays

bool CVMode_World::SetCurrentSector(CVSector* sector) {
    if (sector == m_pxCurrentSector) return false;
    m_pxCurrentSector = sector;
    // Without an atmosphere of its own a sector takes that of the global sector. If there is no
    // global sector its own must do, which also keeps the pointer below from being null.
    const bool hasOwn = sector && (sector->m_xAtmosphere.m_bOwnFogAndClearColour || !m_pxGlobalSector);
    if (sector && m_pxDisplayContext)
        (hasOwn ? sector : m_pxGlobalSector)->m_xAtmosphere.Apply(*m_pxDisplayContext, 127);
    return true;
}

bool CVMode_World::SetCurrentRoom(CVWorldNodeRoom* room) {
    const CVWorldNodeRoom* before = GetCurrentRoom();
    if (!m_bRooms || room == before) return false;
    // Leaving for no room at all runs no exit script and keeps the current sector and the
    // streaming as they are.
    if (room) {
        CVScriptCall call(*this);
        // The old room is still the current one while the scripts run. If B's enter script calls
        // for C on the way from A to B, the inner call makes C current, and the check below sees
        // that it is no longer A and leaves C in place.
        if (before) before->GetSettings().m_xExitScript.ExecuteAll();
        room->GetSettings().m_xEnterScript.ExecuteAll();
        if (GetCurrentRoom() != before) return true;  // the scripts led on to another room
        SetCurrentSector(room->GetSector());
        // A room that lists no sectors leaves the streaming alone.
        if (!room->GetSettings().m_apxSectors.empty()) {
            for (const Ref<CVSector>& sector : m_apxSectors) {
                sector->SetStreamedIn(sector->m_bAlwaysStreamed || room->Needs(*sector));
            }
        }
    }
    m_xCurrentRoom = room ? room->GetRef() : ECNodeRef();
    const bool hasOwn = room && room->GetSettings().m_xAtmosphere.m_bOwnFogAndClearColour;
    // Applied after SetCurrentSector, so that the room's own atmosphere comes on top of the
    // sector's.
    if (hasOwn && m_pxDisplayContext) room->GetSettings().m_xAtmosphere.Apply(*m_pxDisplayContext, 255);
    return true;
}

CVWorldNodeRoom* CVMode_World::GetCurrentRoom() const {
    // The cast is unchecked: nothing but rooms may be put into m_xCurrentRoom.
    return static_cast<CVWorldNodeRoom*>(m_xCurrentRoom.Get());
}

// ---- New nodes

CVWorldNode* CVMode_World::CreateNodeAtRuntime(CVSector& sector, CVWorldNode* parent, const NewNode& description) {
    CECEntityClassRegistry& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.Find(description.m_xEntityClass);
    Ref<CECEntityClass> entityClass;
    // Changes to a shared entity class show in all nodes that use it, so a caller who wants to
    // alter it asks for his own.
    if (type)
        entityClass = description.m_bOwnEntityClass ? registry.CreateDefault(*type) : registry.GetShared(*type, this);
    ClassName className = description.m_xNodeClass;
    if (!className && entityClass) className = entityClass->m_xNodeClass;
    const CVNodeClass* nodeClass = CVWorldNodeRegistry::Get().FindClass(className);
    // Nothing has been added to the sector yet, so a failure leaves it as it was.
    if (!nodeClass) return nullptr;

    std::unique_ptr<CVWorldNode> made = CVWorldNodeRegistry::CreateNode(*nodeClass);
    made->SetName(description.m_sName);
    made->SetEntityClass(entityClass);
    // The sector owns the node from here on and made is empty, so the rest works through the
    // reference.
    CVWorldNode& node = sector.AddNode(std::move(made), parent);
    node.SetCreationParams(description.m_pxRecord);
    if (!node.m_pxWorldTransform) node.CreateTransforms();
    // Comes last, as resolving needs the parameters and the transforms to be in place.
    if (description.m_bResolve) node.ResolveUpTo(CVResolveStep::Done);
    return &node;
}
