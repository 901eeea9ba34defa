/*
 * Gives modes their common ground: contexts for cameras, display, lights and sound, a list of
 * controllers, and the services they ask for. The passes and the service callbacks are called by
 * the mode manager, and they skip contexts that are absent. Requests and blocks set here only ask
 * the manager for a refresh; what the mode really holds is worked out there and comes back through
 * OnServicesGained and OnServicesLost, which switch controllers and sound.
 */
#include "Veltra/Modes/Mode.h"

#include <algorithm>

#include "Veltra/Core/ClassRegistry.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/Sound/SoundContext.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/View/LightingContext.h"

CVMode::CVMode(std::string_view className) : CVNamedObject(className) {}

CVMode::~CVMode() {
    ReleaseResources();
    CVPackageManager::Get().ReleaseOwner(*this);
}

// ---- Passes

void CVMode::UpdateInput(bool) {
    if (m_pxCameraContext) m_pxCameraContext->UpdateCameras();
    for (const Ref<CVController>& controller : m_apxControllers) controller->Update();
}

void CVMode::Update() {
    m_fClock += g_fFrameStep;
    if (m_pxCameraContext) {
        m_pxCameraContext->Apply();
        m_pxCameraContext->Update();
    }
    if (m_pxDisplayContext) m_pxDisplayContext->Update(g_fFrameStep);
    if (m_pxLightingContext) m_pxLightingContext->Update(g_fFrameStep);
    if (m_pxSoundContext) m_pxSoundContext->Update();
}

void CVMode::Render() {
    // The camera is applied again although Update did so: the passes of other modes run in between
    // and may have applied their own.
    if (m_pxCameraContext) m_pxCameraContext->Apply();
    if (m_pxDisplayContext) m_pxDisplayContext->Apply();
    if (m_pxLightingContext) m_pxLightingContext->Apply();
}

// ---- Services

void CVMode::OnServicesGained(uint32_t services) {
    // An override that leaves out this base version gets no active controllers and no resumed
    // sound.
    if (services & CVServiceInput) {
        for (const Ref<CVController>& controller : m_apxControllers) controller->SetActive(true);
    }
    if (services & CVServiceSound && m_pxSoundContext) m_pxSoundContext->Resume();
}

void CVMode::OnServicesLost(uint32_t services) {
    if (services & CVServiceInput) {
        for (const Ref<CVController>& controller : m_apxControllers) controller->SetActive(false);
    }
    if (services & CVServiceSound && m_pxSoundContext) m_pxSoundContext->Pause();
}

void CVMode::SetRequestedServices(uint32_t services, uint32_t mask) {
    // With input and update requested (0xC0000000), services 0 and the mask 0x80000000 leave
    // 0x40000000: only the masked bit changes.
    m_iRequested = (services & mask) | (m_iRequested & ~mask);
    CVModeManager::Get().RequestRefresh();
}

void CVMode::SetBlockedServices(uint32_t services, uint32_t mask) {
    m_iBlocked = (services & mask) | (m_iBlocked & ~mask);
    CVModeManager::Get().RequestRefresh();
}

void CVMode::QueueExit() {
    CVModeManager::Get().QueueRemove(*this);
}

// ---- Contexts and controllers

Ref<CVCameraContext> CVMode::CreateCameraContext() {
    return CVClassRegistry::Get().Create<CVCameraContext>("CVCameraContext");
}
Ref<CVDisplayContext> CVMode::CreateDisplayContext() {
    return CVClassRegistry::Get().Create<CVDisplayContext>("CVDisplayContext");
}
Ref<CVLightingContext> CVMode::CreateLightingContext() {
    return CVClassRegistry::Get().Create<CVLightingContext>("CVLightingContext");
}
Ref<CVSoundContext> CVMode::CreateSoundContext() {
    return CVClassRegistry::Get().Create<CVSoundContext>("CVSoundContext");
}

void CVMode::CreateContexts() {
    // A context that exists is kept, so a mode can set its own before the call. The Create
    // functions are virtual: called from a base class's constructor, this would miss the overrides
    // of the derived class.
    if (!m_pxCameraContext) m_pxCameraContext = CreateCameraContext();
    if (!m_pxDisplayContext) m_pxDisplayContext = CreateDisplayContext();
    if (!m_pxLightingContext) m_pxLightingContext = CreateLightingContext();
    if (!m_pxSoundContext) m_pxSoundContext = CreateSoundContext();
    m_pxSoundContext->m_pxOwner = this;
}

CVController& CVMode::AddController(int port, std::span<const CVControllerChannelDesc> channels,
                                    std::span<const CVControllerBinding> bindings) {
    CVController& controller = CreateController();
    controller.Setup(port, channels, bindings);
    return controller;
}

CVController& CVMode::CreateController() {
    m_apxControllers.push_back(CVClassRegistry::Get().Create<CVController>("CVController"));
    // Until Refresh gives the mode its input service, m_iServices lacks the bit; a controller made
    // in the constructor or in Activate therefore starts inactive, and OnServicesGained turns it
    // on.
    if (!(m_iServices & CVServiceInput)) m_apxControllers.back()->SetActive(false);
    return *m_apxControllers.back();
}

void CVMode::RemoveController(const CVController& controller) {
    // A controller that isn't in the list is ignored. The caller's reference may be dead
    // afterwards, if the list held the last Ref.
    std::erase(m_apxControllers, &controller);
}

void CVMode::RemoveAllControllers() {
    m_apxControllers.clear();
}

void CVMode::ResetControllers() {
    for (const Ref<CVController>& controller : m_apxControllers) controller->ResetChannels();
}

// ---- Resources

CVResource* CVMode::FindResource(Name name, Name package, std::optional<CVResourceType> type) const {
    const int first = type ? int(*type) : 0, last = int(type.value_or(CVResourceType::Custom));
    // Without a type, the loop runs from 0 to Custom and the first match wins, so Custom must stay
    // the last value of the enumeration. With a type, first and last are equal and one is tried.
    for (int each = first; each <= last; ++each) {
        CVResource* found =
            CVResourceManager::Get().Find(*this, CVResourceType(each), package ? package : CVAnyPackage, name);
        if (found) return found;
    }
    return nullptr;
}

void CVMode::ReleaseResources(std::optional<CVResourceType> type) {
    CVResourceManager::Get().RemoveOwner(*this, type);
}
