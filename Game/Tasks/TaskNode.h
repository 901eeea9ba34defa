// The base of all nodes that are tasks: a place, a group or a table, with settings that hold those of every task. It is
// updated while its task runs, some also at other times, and what it keeps is in the game's state.
#pragma once

#include "Game/Save/StateStore.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/TaskManager.h"
#include "Veltra/World/WorldMode.h"

template <class Base, class Settings>
class CTaskNode : public Base, public CTask {
public:
    void Prepare() override {
        Base::Prepare();
        if (const Settings* settings = GetSettings()) Begin(*this, settings->m_xTask);
    }
    void Join() override {
        Base::Join();
        WantUpdates(false);
        m_pxKept = CRegisterProvider(
            {CGetBlockName(*this), 1},
            [this](ByteWriter& block) {
                block.Write(IsActive());
                block.Write(this->m_bWantsUpdate);
                WriteState(block);
            },
            [this](ByteReader* block) { Restore(block); });
    }
    void Leave() override {
        m_pxKept = nullptr;
        CancelSelf();
        Base::Leave();
    }

    // Those that override them call these too.
    bool Start() override {
        WantUpdates(true);
        return true;
    }
    bool End() override {
        WantUpdates(false);
        return true;
    }

protected:
    const Settings* GetSettings() const { return this->template GetEntityClass<Settings>(); }

    bool m_bAlwaysUpdated = false;  // for the constructor of who also has something to do without its task

    // ---- What it has to keep beside whether it runs

    virtual void WriteState(ByteWriter& /*block*/) const {}
    virtual void ReadState(ByteReader& /*block*/) {}
    virtual void ResetState() {}  // as in a new game

    // For ReadState, when a task that runs can't go on where it was. False: what it needs is no longer there, and it is
    // cancelled.
    bool BeginAnew() {
        if (Start()) return true;
        WantUpdates(false);
        CancelSelf();
        Begin(*this, GetSettings()->m_xTask);
        TidyUp();
        return false;
    }

private:
    void WantUpdates(bool on) { this->m_bWantsUpdate = on || m_bAlwaysUpdated; }

    // The manager knows whether the task runs. When the block says otherwise it is not used: a task that runs begins
    // anew, and one that was given up while its city was away tidies up.
    void Restore(ByteReader* block) {
        WantUpdates(false);
        BlockPeople(IsActive());
        bool wasRunning = block && block->Read<uint8_t>();
        if (wasRunning && !IsActive()) TidyUp();
        if (block && wasRunning == IsActive()) {
            WantUpdates(block->Read<uint8_t>());
            ReadState(*block);
            return;
        }
        ResetState();
        if (IsActive()) BeginAnew();
    }

    // Waits, since other nodes that the task has changed may not have read their state yet.
    void TidyUp() {
        this->GetWorld().RunAfterUpdates([node = this->GetRef()] {
            auto* task = node.template As<CTaskNode>();
            if (!task) return;
            if (!task->IsActive()) task->Cancel();
            task->AdjustMarkerCount(false);
        });
    }

    CStateStore::Kept m_pxKept;
};
