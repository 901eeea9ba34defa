// Runs the modes on its stack: their passes in every frame, and then the changes that were asked for meanwhile.
#pragma once

#include <deque>
#include <vector>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Modes/Mode.h"

enum class CVModeMove { ToTop, Up, Down, ToBottom };

// How a mode holds a service: as long as no mode above it blocks it, or always.
enum class CVServiceHold { Normal, Always, Any };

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
    void QueueMove(CVModeMove direction, CVMode& mode);
    bool IsLeaving(const CVMode& mode) const;  // its removal is in the queue

    // ---- The stack

    // The uppermost mode of that class, or null.
    CVMode* FindByName(Name className) const;

    // The modes on the stack, and those that still wait to come onto it.
    std::vector<Ref<CVMode>> ListPresent() const;
    bool IsPresent(Name className) const;

    // The lowest mode that holds the service in this way, or the uppermost one.
    CVMode* FindModeWithService(CVModeService service, CVServiceHold hold = CVServiceHold::Normal,
                                bool fromTop = false) const;

    const std::vector<Ref<CVMode>>& GetStack() const { return m_apxStack; }  // from the bottom

    void ResetAllControllers();
    void BroadcastPackageEvent(CVPackageEvent event, CVPackage& package);

    // ---- Changes that are made at once, between two frames. Services follow at the end of the next one.

    void PopTo(const CVMode& mode);                                        // removes all modes above it
    void InsertMode(const CVMode& reference, const Ref<CVMode>& newMode);  // just below the first
    void PopAll(bool all = true);                                          // else only those above one that stays

    // ---- For the engine

    void Frame(bool padsChanged);
    void ProcessQueue();
    void RequestRefresh() { m_bRefresh = true; }

private:
    struct CVModeOp {
        enum Code { Push, Remove, Move };
        Code m_eCode;
        Ref<CVMode> m_pxMode;
        Name m_xClassName = {};  // when m_pxMode is null: the uppermost mode of this class when the change is made
        CVModeMove m_eDirection = CVModeMove::ToTop;
    };
    struct Pass {
        CVMode* m_pxMode;
        int m_iPass, m_iPriority;
    };

    bool IsOnStack(const CVMode* mode) const;
    bool IsHeld(const CVMode* mode) const;
    void Apply(const CVModeOp& op);
    void RemoveMode(const Ref<CVMode>& mode);
    void MoveMode(CVModeMove direction, const Ref<CVMode>& mode);
    void RunPass(const Pass& pass, bool padsChanged);

    void Refresh();
    void UpdateFocus();
    void UpdateServices();
    std::vector<uint32_t> FindServices() const;
    void RebuildPassList();

    std::vector<Ref<CVMode>> m_apxStack;
    std::deque<CVModeOp> m_axQueue;
    std::vector<Pass> m_axPasses;  // in the order of a frame
    bool m_bRefresh = false;
    std::vector<const CVMode*> m_apxRunning;  // are in one of their passes, which may run whole frames
};
