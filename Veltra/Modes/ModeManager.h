// Runs the modes on its stack: their passes in every frame, and then the changes that were asked for meanwhile.
#pragma once

#include <deque>
#include <vector>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Modes/Mode.h"

class CVModeManager : public CVSingleton<CVModeManager> {
public:
    // ---- Changes of the stack, made after the passes of the present frame

    // The mode itself is there at once. Null for an unknown class, or for a mode that cannot run.
    Ref<CVMode> PushMode(Name className);
    void QueuePush(const Ref<CVMode>& mode);

    // By name it is the uppermost of its class. A busy mode holds up this and all that was asked for later, and so does
    // one whose pass is under way.
    void QueueRemove(CVMode& mode);
    void QueueRemove(Name className);
    void QueueMoveToTop(CVMode& mode);

    // ---- The stack

    // The uppermost mode of that class, or null.
    CVMode* Find(Name className) const;

    // Also those that still wait to be pushed.
    std::vector<Ref<CVMode>> ListPresent() const;
    bool IsPresent(Name className) const;

    // The lowest mode that has the service, those left out that always have it.
    CVMode* FindLowestWithService(CVModeService service) const;

    const std::vector<Ref<CVMode>>& GetStack() const { return m_apxStack; }  // from the bottom

    void ResetAllControllers();
    void BroadcastPackageEvent(CVPackageEvent event, CVPackage& package);

    // ---- For the engine

    void Frame(bool padsChanged);
    void ProcessQueue();
    void PopAll();  // at once
    void RequestRefresh() { m_bRefresh = true; }

private:
    enum class ChangeKind { Push, Remove, MoveToTop };
    struct Change {
        ChangeKind m_eKind;
        Ref<CVMode> m_pxMode;
        Name m_xClassName;  // without a mode: the uppermost one of this class when its turn comes
    };
    struct Pass {
        CVMode* m_pxMode;
        int m_iPass, m_iPriority;
    };

    bool IsOnStack(const CVMode* mode) const;
    bool IsHeld(const CVMode* mode) const;
    void Apply(const Change& change);
    void Remove(const Ref<CVMode>& mode);
    void RunPass(const Pass& pass, bool padsChanged);

    void Refresh();
    void ShareFocus();
    void ShareServices();
    std::vector<uint32_t> FindServices() const;
    void ListPasses();

    std::vector<Ref<CVMode>> m_apxStack;
    std::deque<Change> m_axQueue;
    std::vector<Pass> m_axPasses;  // in the order of a frame
    bool m_bRefresh = false;
    std::vector<const CVMode*> m_apxRunning;  // whose pass is under way; it may run whole frames meanwhile
};
