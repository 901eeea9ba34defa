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
    world->SetWorldName(path.substr(end), path.substr(0, end));
}

CVMode_World::~CVMode_World() {
    CloseWorld();
}

// ---- From the stack

void CVMode_World::Activate() {
    if (m_bRenders) CreateContexts();
    constexpr size_t MostLights = 8;
    while (m_pxLightingContext && m_apxLights.size() < MostLights) {
        m_apxLights.push_back(new CVLight);
        m_pxLightingContext->AddLight(m_apxLights.back(), false);
    }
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
    if (services & CVServiceUpdate && m_eLoadState == CVLoadState::NoTemplate) {
        CVPackageManager::Get().Request(GetTemplateName(), 4, this);
    }
}

void CVMode_World::OnServicesLost(uint32_t services) {
    if (services & CVServiceUpdate) ReleaseTemplatePackage();
    CVMode::OnServicesLost(services);
}

void CVMode_World::ReleaseTemplatePackage() {
    CVPackage* package = CVPackageManager::Get().Find(Name(GetTemplateName()));
    if (package) CVPackageManager::Get().Request(*package, 0, this, true);
}

// ---- A frame

void CVMode_World::Update() {
    m_fClock += g_fFrameStep;
    if (m_pxCameraContext) {
        m_pxCameraContext->Update();
        const CVCamera* ears = m_bHears ? m_pxCameraContext->GetCamera() : nullptr;
        if (ears) {
            qmMatrix view = ears->GetView().GetInverseMatrix();
            qsSetListenerMatrix(&view);
        }
        m_pxCameraContext->Apply();
    }
    if (m_pxSoundContext) m_pxSoundContext->Update();
    if (m_pxDisplayContext) m_pxDisplayContext->Update(g_fFrameStep);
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
            break;
    }
    if (m_pxLightingContext) m_pxLightingContext->Update(g_fFrameStep);
    DeleteDestroyed();
}

// The end of one may be that of others.
void CVMode_World::DeleteDestroyed() {
    while (!m_apxDestroyed.empty()) std::exchange(m_apxDestroyed, {}).clear();
}

void CVMode_World::RunPasses() {
    ++m_iFrame;
    std::vector<Ref<CVSector>> active;
    for (const Ref<CVSector>& sector : m_apxSectors) {
        if (sector->m_bActive && (!sector->m_bUpdatedWhileLoaded || sector->IsLoaded())) active.push_back(sector);
    }
    for (const Ref<CVSector>& sector : active) sector->UpdateNodes();
    for (const auto& work : std::exchange(m_afnAfterUpdates, {})) work();
    for (const Ref<CVSector>& sector : active) {
        sector->CheckConditions(1);
        if (sector->IsLoaded()) sector->CheckConditions(0);
    }
    for (const View& view : m_axViews) {
        // The first view may have the mode's own, which has had its time already.
        if (view.m_pxDisplayContext && view.m_pxDisplayContext != m_pxDisplayContext)
            view.m_pxDisplayContext->Update(g_fFrameStep);
    }
    for (const Ref<CVSector>& sector : active) sector->ApplyVelocities();
    SimulationPass(active);
    TrackCamera();
}

void CVMode_World::SimulationPass(const std::vector<Ref<CVSector>>& active) {
    for (const Ref<CVSector>& sector : active) sector->UpdateSimulation();
}

void CVMode_World::TrackCamera() {
    CVCamera* camera = CVCamera::GetCurrent();
    if (!m_bRooms || !camera || camera->IsBlending()) return;
    qmVector eye = camera->GetTransform()->m_xPosition;
    if (GetCurrentRoom() && m_xLastEye) {
        auto [portal, room] = GetCurrentRoom()->FindCrossedPortal(*m_xLastEye, eye);
        if (portal) PassCameraThroughPortal(*camera, *portal, *room);
    }
    m_xLastEye = camera->GetTransform()->m_xPosition;
}

void CVMode_World::PassCameraThroughPortal(CVCamera& camera, CVWorldNodePortal& portal, CVWorldNodeRoom& room) {
    if (portal.GetTransfer()) {
        CVTransform& transform = *camera.GetTransform();
        transform.SetFromMatrix(transform.GetMatrix() * *portal.GetTransfer());
    }
    SetCurrentRoom(&room);
}

// ---- Drawing

void CVMode_World::Render() {
    CVMode::Render();
    if (!m_bRenders || !IsRunning()) return;
    if (!HasViews()) return RenderView();
    for (; m_iCurrentView < ViewCount; ++m_iCurrentView) {
        const View& view = m_axViews[m_iCurrentView];
        if (view.m_bShown) RenderThrough(view);
    }
    m_iCurrentView = 0;
}

bool CVMode_World::HasViews() const {
    return std::ranges::any_of(m_axViews, &View::m_bShown);
}

// While it draws, the world is where that camera stands.
void CVMode_World::RenderThrough(const View& view) {
    view.m_pxDisplayContext->Apply();
    CVSector* sector = m_pxCurrentSector;
    ECNodeRef room = m_xCurrentRoom;
    if (const auto* node = view.m_xCamera.As<CVWorldNodeCamera>()) {
        m_pxCurrentSector = node->GetSector();
        m_xCurrentRoom = node->GetRoom() ? node->GetRoom()->GetRef() : ECNodeRef();
        if (node->GetCamera()) node->GetCamera()->MakeCurrent();
    }
    if (const CVCamera* camera = CVCamera::GetCurrent()) camera->Apply();
    RenderView();
    m_pxCurrentSector = sector;
    m_xCurrentRoom = room;
}

void CVMode_World::RenderView() {
    // A screen made of overlays needs none.
    const CVCamera* camera = CVCamera::GetCurrent();
    qdSetIdentityObjectMatrix();
    m_xRenderList.Begin(camera ? CVViewVolume(*camera) : CVViewVolume(),
                        camera ? camera->GetView().m_xPosition : qmVector());
    FillRenderList(camera);
    m_xRenderList.Sort();

    constexpr uint32_t ViewLights = 0xfff;
    m_xViewLights.Select(*this, nullptr, ViewLights);
    m_bViewLightsShine = false;
    ApplyViewLights();
    qaSetAmbientColour(GetAmbientColour(nullptr));
    DrawRenderList();
}

void CVMode_World::FillRenderList(const CVCamera* camera) {
    std::vector<CVSector*> drawn;
    for (const Ref<CVSector>& sector : m_apxSectors) {
        if (sector->m_bShown && (!sector->m_bDrawnWhileLoaded || sector->IsLoaded())) drawn.push_back(sector.Get());
    }
    CVWorldNodeRoom* here = GetCurrentRoom();
    const bool hasRooms = m_bRooms && here && camera;
    for (const Ref<CVSector>& sector : m_apxSectors) sector->m_bDrawn = !hasRooms;
    if (!hasRooms) {
        for (CVSector* sector : drawn) sector->FillRenderList(m_xRenderList);
        return;
    }
    for (CVSector* sector : drawn) {
        sector->ForEach(CVNodeType::Room, [](CVWorldNode& node) {
            auto& room = static_cast<CVWorldNodeRoom&>(node);
            room.m_bShown = false;
            room.m_apxViews.clear();
        });
    }
    m_xPortalWalk.Begin(*here, *camera, m_xRenderList.GetVolume());
    const std::vector<CVSector*>& seen = m_xPortalWalk.GetSectors();
    for (CVSector* sector : drawn) {
        sector->m_bDrawn = sector->m_bEverywhere || std::ranges::find(seen, sector) != seen.end();
        if (sector->m_bDrawn) sector->FillRenderList(m_xRenderList, &m_xPortalWalk.GetViews());
    }
}

void CVMode_World::DrawRenderList() {
    m_xRenderCallbacks.Begin();
    for (const CVRenderEntry& entry : m_xRenderList.GetEntries()) {
        m_xRenderCallbacks.RunBefore(entry.m_iPriority);
        entry.m_pxNode->Render(entry.m_iPass, entry.m_pxView);
    }
    m_xRenderCallbacks.RunRest();
}

// ---- Light

void CVMode_World::ApplyLights(const CVLightTable* table) {
    m_bViewLightsShine = false;
    if (!m_pxLightingContext) return;
    m_pxLightingContext->DisableAllLights();
    if (!table) return;
    for (size_t i = 0; i < std::min(table->GetEntries().size(), m_apxLights.size()); ++i) {
        const auto& [node, weight] = table->GetEntries()[i];
        const auto* light = node.As<CVWorldNodeLight>();
        bool reaches = light && light->EvaluateLight(m_apxLights[i]->m_xLight, table->GetPosition(),
                                                     2 * table->GetRadius(), weight);
        if (reaches) m_pxLightingContext->EnableLight(*m_apxLights[i], true);
    }
}

void CVMode_World::ApplyViewLights() {
    if (m_bViewLightsShine) return;
    ApplyLights(&m_xViewLights);
    m_bViewLightsShine = true;
}

// Of a room or a sector, where it has one of its own.
static std::optional<qColour> GetOwnAmbientColour(const CVAtmosphere& atmosphere, const ECNodeRef& lightMatrix,
                                                  const qmVector& position) {
    if (const auto* matrix = lightMatrix.As<CVWorldNodeLightMatrix>()) {
        // Full light is twice as bright there.
        if (auto c = matrix->GetColourAt(position))
            return qColour{uint8_t(c->r / 2), uint8_t(c->g / 2), uint8_t(c->b / 2), 127};
    }
    if (!atmosphere.m_bOwnAmbientColour) return {};
    return atmosphere.GetAmbientColour();
}

qColour CVMode_World::GetAmbientColour(const CVWorldNode* node) const {
    const CVCamera* camera = CVCamera::GetCurrent();
    qmVector position = camera ? camera->GetView().m_xPosition : qmVector();
    if (node && node->m_pxWorldTransform) position = node->m_pxWorldTransform->m_xPosition;
    std::optional<qColour> colour;
    const CVWorldNodeRoom* room = node ? node->GetRoom() : GetCurrentRoom();
    if (room) colour = GetOwnAmbientColour(room->GetSettings().m_xAtmosphere, room->m_xLightMatrix, position);
    const CVSector* sector = node ? node->GetSector() : m_pxCurrentSector;
    if (!colour && sector) colour = GetOwnAmbientColour(sector->m_xAtmosphere, sector->m_xLightMatrix, position);
    if (colour) return *colour;
    return m_pxGlobalSector ? m_pxGlobalSector->m_xAtmosphere.GetAmbientColour() : qWhite;
}

// ---- Finding things

CVWorldNode* CVMode_World::FindNode(Name name) const {
    auto place = m_apxNodes.lower_bound(name);
    return place != m_apxNodes.end() && place->first == name ? place->second : nullptr;
}

Ref<CVNodeHandle> CVMode_World::FindNodeHandle(Name name) const {
    CVWorldNode* node = FindNode(name);
    return node ? node->GetRef().m_pxHandle : nullptr;
}

CVSector* CVMode_World::FindSector(Name name) const {
    auto place = std::ranges::find(m_apxSectors, name, [](const auto& sector) { return sector->GetId(); });
    return place == m_apxSectors.end() ? nullptr : place->Get();
}

void CVMode_World::LearnName(CVWorldNode& node) {
    if (!node.GetName().empty()) m_apxNodes.emplace(node.GetId(), &node);
}

void CVMode_World::ForgetName(const CVWorldNode& node) {
    auto [begin, end] = m_apxNodes.equal_range(node.GetId());
    auto place = std::find_if(begin, end, [&](const auto& entry) { return entry.second == &node; });
    if (place != end) m_apxNodes.erase(place);
}

// ---- Where it plays

bool CVMode_World::SetCurrentSector(CVSector* sector) {
    if (sector == m_pxCurrentSector) return false;
    m_pxCurrentSector = sector;
    if (!m_pxDisplayContext || !sector) return true;
    bool hasOwn = sector->m_xAtmosphere.m_bOwnFogAndClearColour || !m_pxGlobalSector;
    (hasOwn ? sector : m_pxGlobalSector)->m_xAtmosphere.Apply(*m_pxDisplayContext);
    return true;
}

bool CVMode_World::SetCurrentRoom(CVWorldNodeRoom* room) {
    const CVWorldNodeRoom* before = GetCurrentRoom();
    if (!m_bRooms || room == before) return false;
    m_xCurrentRoom = room ? room->GetRef() : ECNodeRef();
    if (room) {
        CVScriptCall call(*this);
        if (before) before->GetSettings().m_xExitScript.ExecuteAll();
        room->GetSettings().m_xEnterScript.ExecuteAll();
        if (GetCurrentRoom() != room) return true;  // they led on to another one
        SetCurrentSector(room->GetSector());
        if (!room->GetSettings().m_apxSectors.empty()) {
            for (const Ref<CVSector>& sector : m_apxSectors) {
                sector->SetStreamedIn(sector->m_bAlwaysStreamed || room->Needs(*sector));
            }
        }
    }
    if (room && m_pxDisplayContext && room->GetSettings().m_xAtmosphere.m_bOwnFogAndClearColour) {
        room->GetSettings().m_xAtmosphere.Apply(*m_pxDisplayContext);
    }
    return true;
}

CVWorldNodeRoom* CVMode_World::GetCurrentRoom() const {
    return static_cast<CVWorldNodeRoom*>(m_xCurrentRoom.Get());
}

// ---- Views

CVDisplayContext& CVMode_World::GetViewDisplayContext(size_t view) {
    Ref<CVDisplayContext>& context = m_axViews[view].m_pxDisplayContext;
    if (!context) context = view == 0 && m_pxDisplayContext ? m_pxDisplayContext : CreateDisplayContext();
    m_axViews[view].m_bShown = true;
    return *context;
}

void CVMode_World::ShowView(size_t view, bool show) {
    if (show) GetViewDisplayContext(view);
    m_axViews[view].m_bShown = show;
}

void CVMode_World::SetViewCamera(CVWorldNodeCamera* node, size_t view) {
    ECNodeRef& current = m_axViews[view].m_xCamera;
    auto* before = current.As<CVWorldNodeCamera>();
    if (before && before->GetCamera()) before->GetCamera()->RemoveUser();
    current = node ? node->GetRef() : ECNodeRef();
    if (!node || !node->GetCamera()) return;

    if (!HasViews() && m_pxCameraContext) m_pxCameraContext->SetCamera(node->GetCamera());
    m_xViewLights.Reset();
    node->GetCamera()->AddUser();
    if (view != 0) return;
    if (node->GetRoom()) {
        SetCurrentRoom(node->GetRoom());
    } else {
        SetCurrentSector(node->GetSector());
    }
}

// ---- New nodes

CVWorldNode* CVMode_World::CreateNodeAtRuntime(CVSector& sector, CVWorldNode* parent, const NewNode& description) {
    CECEntityClassRegistry& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.Find(description.m_xEntityClass);
    Ref<CECEntityClass> entityClass;
    if (type) entityClass = description.m_bOwnEntityClass ? registry.Create(*type) : registry.GetShared(*type);
    ClassName className = description.m_xNodeClass;
    if (!className && entityClass) className = entityClass->m_xNodeClass;
    const CVNodeClass* nodeClass = CVNodeRegistry::Get().FindClass(className);
    if (!nodeClass) return nullptr;

    std::unique_ptr<CVWorldNode> made = CVNodeRegistry::MakeNode(*nodeClass);
    made->SetName(description.m_sName);
    made->SetEntityClass(entityClass);
    CVWorldNode& node = sector.AddNode(std::move(made), parent);
    node.SetCreationParams(description.m_pxParams);
    if (description.m_bResolve) {
        node.CreateTransforms();
        node.TakeSteps(CVJoinStep::Done);
    }
    return &node;
}
