/*
 * Holds the stack of modes, runs their passes in each frame and decides who has which service.
 * Requests to push, remove or move a mode wait in a queue that is worked off after the passes,
 * while PopTo, InsertMode and PopAll change the stack at once. Frame walks a list of passes sorted
 * by priority, across the modes. After a change, Refresh hands out focus, then services, and then
 * builds that list again; the end of the stack vector is the top.
 */
#include "Veltra/Modes/ModeManager.h"

#include <algorithm>
#include <ranges>

#include "Quessa/Actor/CameraRecord.h"
#include "Quessa/Display/Display.h"
#include "Veltra/Core/ClassRegistry.h"
#include "Veltra/Modes/EngineObject.h"

// Passes of these priorities draw.
constexpr int SceneBegin = 0, SceneEnd = 80;

// ---- Asking for changes

Ref<CVMode> CVModeManager::PushMode(Name className) {
    // Null when the name gives no mode or the mode has failed. The returned mode is only queued:
    // Activate runs later, in ProcessQueue.
    auto mode = RefCast<CVMode>(CVClassRegistry::Get().Create(className));
    if (!mode || mode->m_bFailed) return nullptr;
    QueuePush(mode);
    return mode;
}

void CVModeManager::QueuePush(const Ref<CVMode>& mode) {
    if (mode && !mode->m_bFailed) m_axQueue.push_back({CVModeOp::Push, mode});
}

void CVModeManager::QueueRemove(CVMode& mode) {
    if (!IsLeaving(mode)) m_axQueue.push_back({CVModeOp::Remove, &mode});
}

bool CVModeManager::IsLeaving(const CVMode& mode) const {
    return std::ranges::any_of(
        m_axQueue, [&](const CVModeOp& op) { return op.m_eCode == CVModeOp::Remove && op.m_pxMode == &mode; });
}

void CVModeManager::QueueRemoveByName(Name className) {
    m_axQueue.push_back({CVModeOp::Remove, nullptr, className});
}

void CVModeManager::QueueMove(CVModeMove direction, CVMode& mode) {
    m_axQueue.push_back({CVModeOp::Move, &mode, {}, direction});
}

// ---- Making them

void CVModeManager::ProcessQueue() {
    while (!m_axQueue.empty()) {
        CVModeOp op = m_axQueue.front();
        // A removal by name is resolved only now, so it can hit a mode whose push stood earlier in
        // the queue. Null, when there is none, passes through IsHeld and RemoveMode without
        // effect.
        if (!op.m_pxMode) op.m_pxMode = FindByName(op.m_xClassName);
        // The request stays at the front and blocks those behind it, which keeps their order; the
        // next frame tries again.
        if (op.m_eCode == CVModeOp::Remove && IsHeld(op.m_pxMode.Get())) break;
        m_axQueue.pop_front();
        Apply(op);
    }
    Refresh();
}

void CVModeManager::Apply(const CVModeOp& op) {
    switch (op.m_eCode) {
        case CVModeOp::Push:
            m_apxStack.push_back(op.m_pxMode);
            return op.m_pxMode->Activate();
        case CVModeOp::Remove:
            return RemoveMode(op.m_pxMode);
        case CVModeOp::Move:
            return MoveMode(op.m_eDirection, op.m_pxMode);
    }
}

void CVModeManager::RemoveMode(const Ref<CVMode>& mode) {
    if (!IsOnStack(mode.Get())) return;
    if (mode->m_iFocus) mode->OnFocusLost(mode->m_iFocus);
    mode->m_iFocus = 0;
    if (mode->m_iServices) mode->OnServicesLost(mode->m_iServices);
    mode->m_iServices = 0;
    mode->Deactivate();
    // The parameter must not be a reference into m_apxStack, as erasing shifts the elements under
    // it. PopTo and PopAll therefore pass a Ref of their own, which also keeps the mode alive for
    // OnRemoved.
    std::erase(m_apxStack, mode);
    mode->OnRemoved();
}

void CVModeManager::MoveMode(CVModeMove direction, const Ref<CVMode>& mode) {
    auto place = std::ranges::find(m_apxStack, mode), begin = m_apxStack.begin(), end = m_apxStack.end();
    if (place == end) return;
    switch (direction) {
        case CVModeMove::ToTop:
            // With the top at the right, moving B in A B C D gives A C D B.
            std::rotate(place, place + 1, end);
            break;
        case CVModeMove::Up:
            if (place + 1 != end) std::swap(place[0], place[1]);
            break;
        case CVModeMove::Down:
            if (place != begin) std::swap(place[0], place[-1]);
            break;
        case CVModeMove::ToBottom:
            std::rotate(begin, place, place + 1);
            break;
    }
}

void CVModeManager::PopTo(const CVMode& mode) {
    while (IsOnStack(&mode) && m_apxStack.back() != &mode) RemoveMode(Ref(m_apxStack.back()));
    RequestRefresh();
}

void CVModeManager::InsertMode(const CVMode& reference, const Ref<CVMode>& newMode) {
    auto place = std::ranges::find(m_apxStack, &reference, &Ref<CVMode>::Get);
    if (place == m_apxStack.end()) return;
    m_apxStack.insert(place, newMode);
    newMode->Activate();
    RequestRefresh();
}

// Without all, it stops at the first staying mode from the top, so whatever lies below that stays
// too.
void CVModeManager::PopAll(bool all) {
    while (!m_apxStack.empty() && (all || !m_apxStack.back()->m_bStays)) RemoveMode(Ref(m_apxStack.back()));
    RequestRefresh();
}

// ---- Questions

bool CVModeManager::IsOnStack(const CVMode* mode) const {
    return std::ranges::find(m_apxStack, mode, &Ref<CVMode>::Get) != m_apxStack.end();
}

bool CVModeManager::IsHeld(const CVMode* mode) const {
    // A mode in the midst of a pass is held as well: a movie's inner frames could otherwise remove
    // the mode whose function is still running.
    return IsOnStack(mode) && (mode->m_bBusy || std::ranges::find(m_apxRunning, mode) != m_apxRunning.end());
}

std::vector<Ref<CVMode>> CVModeManager::ListPresent() const {
    std::vector<Ref<CVMode>> modes = m_apxStack;
    for (const CVModeOp& op : m_axQueue) {
        if (op.m_eCode == CVModeOp::Push) modes.push_back(op.m_pxMode);
    }
    return modes;
}

bool CVModeManager::IsPresent(Name className) const {
    return std::ranges::any_of(ListPresent(), [&](const auto& mode) { return mode->GetId() == className; });
}

CVMode* CVModeManager::FindByName(Name className) const {
    for (const Ref<CVMode>& mode : m_apxStack | std::views::reverse) {
        if (mode->GetId() == className) return mode.Get();
    }
    return nullptr;
}

CVMode* CVModeManager::FindModeWithService(CVModeService service, CVServiceHold hold, bool fromTop) const {
    CVMode* found = nullptr;
    for (const Ref<CVMode>& mode : m_apxStack) {
        const bool isAlways = mode->m_iAlways & service;
        const bool isWanted = hold == CVServiceHold::Any || (hold == CVServiceHold::Always) == isAlways;
        // From the bottom up: fromTop lets each match replace the last, so the highest remains;
        // otherwise the first match stays, the lowest.
        if ((mode->m_iServices & service) && isWanted && (fromTop || !found)) found = mode.Get();
    }
    return found;
}

void CVModeManager::ResetAllControllers() {
    for (const Ref<CVMode>& mode : m_apxStack) mode->ResetControllers();
}

void CVModeManager::BroadcastPackageEvent(CVPackageEvent event, CVPackage& package) {
    // Handlers must queue their changes; PopTo or InsertMode would alter the vector during this
    // loop.
    for (const Ref<CVMode>& mode : m_apxStack) mode->OnPackageEvent(event, package);
}

// ---- A frame

void CVModeManager::Frame(bool padsChanged) {
    bool isInScene = false;
    auto setScene = [&](bool on) {
        if (on == isInScene) return;
        isInScene = on;
        if (!on) return qdEndScene();
        qdBeginScene();
        qdApplyCamera();
        CVEngineObject::Get().m_xDisplayContext.Apply();
    };

    // A pass that plays a movie runs whole frames of its own meanwhile, after which the stack may be another one.
    for (const Pass& pass : std::vector(m_axPasses)) {
        if (!IsOnStack(pass.m_pxMode)) continue;
        // By default the priorities are -60, -20, 20, 60 and 100, so pre-render and render fall
        // into the scene, input and update come before it, and post-render after it.
        setScene(pass.m_iPriority >= SceneBegin && pass.m_iPriority < SceneEnd);
        m_apxRunning.push_back(pass.m_pxMode);
        RunPass(pass, padsChanged);
        m_apxRunning.pop_back();
    }
    setScene(false);

    if (!m_axQueue.empty()) {
        ProcessQueue();
    } else if (m_bRefresh) {
        Refresh();
    }
}

void CVModeManager::RunPass(const Pass& pass, bool padsChanged) {
    CVMode& mode = *pass.m_pxMode;
    switch (pass.m_iPass) {
        case 0:
            return mode.UpdateInput(padsChanged);
        case 1:
            return mode.Update();
        case 2:
            return mode.PreRender();
        case 3:
            return mode.Render();
        case 4:
            return mode.PostRender();
    }
}

// ---- Who has which service

void CVModeManager::Refresh() {
    // Cleared first, so that a request made by the callbacks below survives until the next frame.
    m_bRefresh = false;
    UpdateFocus();
    UpdateServices();
    RebuildPassList();
}

void CVModeManager::UpdateFocus() {
    std::vector<uint32_t> before;
    for (const Ref<CVMode>& mode : m_apxStack) before.push_back(mode->m_iFocus);
    uint32_t taken = 0;
    for (const Ref<CVMode>& mode : m_apxStack | std::views::reverse) {
        // If the upper mode asks for 0x80000000 and the lower for 0xC0000000, the lower gets the
        // focus of 0x40000000 alone. What a mode blocks counts as taken for those below.
        mode->m_iFocus = mode->m_iRequested & ~mode->m_iNever & ~taken;
        taken |= mode->m_iFocus | mode->m_iBlocked;
    }
    // Losses are told before gains. The index ties before to the stack, so the callbacks must
    // leave the stack itself alone.
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        if (uint32_t lost = before[i] & ~m_apxStack[i]->m_iFocus) m_apxStack[i]->OnFocusLost(lost);
    }
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        if (uint32_t gained = m_apxStack[i]->m_iFocus & ~before[i]) m_apxStack[i]->OnFocusGained(gained);
    }
}

// The services of each mode: what it asks for, less what modes above it block.
std::vector<uint32_t> CVModeManager::FindServices() const {
    std::vector<uint32_t> services(m_apxStack.size());
    uint32_t blocked = 0;
    for (size_t i = m_apxStack.size(); i-- > 0;) {
        const CVMode& mode = *m_apxStack[i];
        // A blocked bit still passes if it is in m_iAlways, while m_iNever wins over both. The
        // mode's own blocks are added only afterwards, so it doesn't block itself.
        services[i] = mode.m_iRequested & ~mode.m_iNever & (mode.m_iAlways | ~blocked);
        blocked |= mode.m_iBlocked;
    }
    return services;
}

void CVModeManager::UpdateServices() {
    std::vector<uint32_t> services = FindServices(), before;
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        before.push_back(std::exchange(m_apxStack[i]->m_iServices, services[i]));
    }
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        if (uint32_t lost = before[i] & ~services[i]) m_apxStack[i]->OnServicesLost(lost);
    }
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        if (uint32_t gained = services[i] & ~before[i]) m_apxStack[i]->OnServicesGained(gained);
    }
}

void CVModeManager::RebuildPassList() {
    // Asked anew: a mode may have changed its requests when it heard of its services.
    std::vector<uint32_t> services = FindServices();
    m_axPasses.clear();
    for (size_t i = 0; i < m_apxStack.size(); ++i) {
        for (int pass = 0; pass < CVModePassCount; ++pass) {
            // The pass number shifts the input bit: 0x80000000 >> 3 is 0x10000000,
            // CVServiceRender.
            if (services[i] & uint32_t(CVServiceInput) >> pass)
                m_axPasses.push_back({m_apxStack[i].Get(), pass, m_apxStack[i]->m_aiPriorities[size_t(pass)]});
        }
    }
    // Stable, so at equal priority the lower mode comes first and the upper one draws over it. Two
    // modes with default priorities run both inputs, then both updates, and so on.
    std::ranges::stable_sort(m_axPasses, {}, &Pass::m_iPriority);
}
