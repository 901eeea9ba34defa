// Runs the modes on its stack: their passes in every frame, and then the changes that were asked for meanwhile.
#pragma once

#include <deque>
#include <vector>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Modes/Mode.h"

class CVModeManager : public CVSingleton<CVModeManager> {
public:
    // ---- Changes of the stack, made after the passes of the present frame

    // Answers the new mode, which is on the stack after this frame's passes. Null when no class has that name, or the
    // mode cannot run.
    Ref<CVMode> PushMode(Name className);
    void QueuePush(const Ref<CVMode>& mode);

    // A class name means the uppermost mode of that class. While the mode is busy, or in one of its passes, this change
    // waits, and so do all that were asked for later.
    void QueueRemove(CVMode& mode);
    void QueueRemoveByName(Name className);
    void QueueMoveToTop(CVMode& mode);
    bool IsLeaving(const CVMode& mode) const;  // its removal is in the queue

    // ---- The stack

    // The uppermost mode of that class, or null.
    CVMode* FindByName(Name className) const;

    // The modes on the stack, and those that still wait to come onto it.
    std::vector<Ref<CVMode>> ListPresent() const;
    bool IsPresent(Name className) const;

    // The lowest mode that has the service, not counting modes that always have it.
    CVMode* FindModeWithService(CVModeService service) const;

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
        Name m_xClassName;  // when m_pxMode is null: the uppermost mode of this class when the change is made
    };
    struct Pass {
        CVMode* m_pxMode;
        int m_iPass, m_iPriority;
    };

    bool IsOnStack(const CVMode* mode) const;
    bool IsHeld(const CVMode* mode) const;
    void Apply(const Change& change);
    void RemoveMode(const Ref<CVMode>& mode);
    void RunPass(const Pass& pass, bool padsChanged);

    void Refresh();
    void UpdateFocus();
    void UpdateServices();
    std::vector<uint32_t> FindServices() const;
    void RebuildPassList();

    std::vector<Ref<CVMode>> m_apxStack;
    std::deque<Change> m_axQueue;
    std::vector<Pass> m_axPasses;  // in the order of a frame
    bool m_bRefresh = false;
    std::vector<const CVMode*> m_apxRunning;  // are in one of their passes, which may run whole frames
};
