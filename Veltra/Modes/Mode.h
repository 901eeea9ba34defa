// Every screen and every state of the game is a mode on the mode manager's stack.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/NamedObject.h"

class CVCameraContext;
class CVController;
class CVDisplayContext;
class CVLightingContext;
class CVPackage;
class CVResource;
class CVSoundContext;
struct CVControllerBinding;
struct CVControllerChannelDesc;
enum class CVPackageEvent;
enum class CVResourceType : uint8_t;

// What a mode may ask for. The first five are the passes of a frame, in their order; the game defines six more after
// them. The numbers stand in world templates.
enum CVModeService : uint32_t {
    CVServiceInput = 0x80000000,
    CVServiceUpdate = 0x40000000,
    CVServicePreRender = 0x20000000,
    CVServiceRender = 0x10000000,
    CVServicePostRender = 0x08000000,
    CVServiceSound = 0x04000000,
    CVServiceWorld = 0x01000000,
};
constexpr int CVModePassCount = 5;

class CVMode : public CVNamedObject {
public:
    explicit CVMode(std::string_view className);
    ~CVMode() override;

    // Called when the mode comes onto the stack, when it is about to leave it, and when it has left.
    virtual void Activate() {}
    virtual void Deactivate() {}
    virtual void OnRemoved() {}

    // The passes.
    virtual void UpdateInput(bool padsChanged);  // a controller came or went
    virtual void Update();
    virtual void PreRender() {}
    virtual void Render();
    virtual void PostRender() {}

    // Any number of modes can hold a service, but only the uppermost has its focus.
    virtual void OnFocusGained(uint32_t) {}
    virtual void OnFocusLost(uint32_t) {}
    virtual void OnServicesGained(uint32_t services);
    virtual void OnServicesLost(uint32_t services);

    virtual void OnPackageEvent(CVPackageEvent, CVPackage&) {}

    // Cameras, display, lights and sounds of the mode. It needs none of them; CreateContexts makes those that are
    // missing.
    void CreateContexts();
    Ref<CVCameraContext> m_pxCameraContext;
    Ref<CVDisplayContext> m_pxDisplayContext;
    Ref<CVLightingContext> m_pxLightingContext;
    Ref<CVSoundContext> m_pxSoundContext;

    // Change only the services in the mask. They hold from the end of this frame's passes on.
    void SetRequestedServices(uint32_t services, uint32_t mask);
    void SetBlockedServices(uint32_t services, uint32_t mask);  // for the modes below
    uint32_t GetServices() const { return m_iServices; }
    uint32_t GetFocus() const { return m_iFocus; }

    // Leaves the stack after this frame's passes.
    void QueueExit();

    // Listens to the pads while the mode has the input service.
    CVController& AddController(int port, std::span<const CVControllerChannelDesc> channels,
                                std::span<const CVControllerBinding> bindings);
    CVController& CreateController();  // without channels
    void RemoveController(const CVController& controller);
    void RemoveAllControllers();
    virtual void ResetControllers();

    // What was requested for the mode; package and type may be left out. Who still holds a released one keeps it
    // without its data.
    CVResource* FindResource(Name name, Name package = {}, std::optional<CVResourceType> type = {}) const;
    void ReleaseResources(std::optional<CVResourceType> type = {});

    float m_fClock = 0;  // sixtieths of a second for which the mode was updated so far

    // As long as the program runs: neither a script nor the end of a game removes it.
    bool m_bStays = false;

protected:
    // For modes that want contexts of their own kind.
    virtual Ref<CVCameraContext> CreateCameraContext();
    virtual Ref<CVDisplayContext> CreateDisplayContext();
    virtual Ref<CVLightingContext> CreateLightingContext();
    virtual Ref<CVSoundContext> CreateSoundContext();

    std::array<int8_t, CVModePassCount> m_aiPriorities{-60, -20, 20, 60, 100};  // lower ones run first
    uint32_t m_iAlways = 0;  // services that no mode above can take away
    uint32_t m_iNever = 0;   // services that the mode doesn't get, though it asks for them
    bool m_bBusy = false;    // the mode can't leave the stack until this is false
    bool m_bFailed = false;  // the mode can't run, and never comes onto the stack

private:
    friend class CVModeManager;

    uint32_t m_iRequested = 0, m_iBlocked = 0;
    uint32_t m_iServices = 0, m_iFocus = 0;
    std::vector<Ref<CVController>> m_apxControllers;
};
