// The base of all nodes that are tasks: a place, a group or a table, with settings that hold those of every task. It is
// updated only while its task runs, and what it keeps is in the game's state.
#pragma once

#include "Game/Save/StateStore.h"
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
        this->m_bWantsUpdate = false;
        if (!CStateStore::Find()) return;
        m_pxKept = CStateStore::Get().Keep(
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
        this->m_bWantsUpdate = true;
        return true;
    }
    bool End() override {
        this->m_bWantsUpdate = false;
        return true;
    }

protected:
    const Settings* GetSettings() const { return this->template GetEntityClass<Settings>(); }

    // ---- What it has to keep beside whether it runs

    virtual void WriteState(ByteWriter& /*block*/) const {}
    virtual void ReadState(ByteReader& /*block*/) {}
    virtual void ResetState() {}  // as in a new game

    // For ReadState, when a task that runs can't go on where it was. False: what it needs is no longer there, and it is
    // cancelled.
    bool BeginAnew() {
        if (Start()) return true;
        this->m_bWantsUpdate = false;
        CancelSelf();
        Begin(*this, GetSettings()->m_xTask);
        TidyUp();
        return false;
    }

private:
    // The manager knows whether the task runs. When the block says otherwise it is not used: a task that runs begins
    // anew, and one that was given up while its city was away tidies up.
    void Restore(ByteReader* block) {
        this->m_bWantsUpdate = false;
        BlockPeople(IsActive());
        bool wasRunning = block && block->Read<uint8_t>();
        if (wasRunning && !IsActive()) TidyUp();
        if (block && wasRunning == IsActive()) {
            this->m_bWantsUpdate = block->Read<uint8_t>();
            ReadState(*block);
            return;
        }
        ResetState();
        if (IsActive()) BeginAnew();
    }

    // What it has changed in the city may not have been read yet.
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
