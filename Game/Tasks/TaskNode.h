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
    void Resolve() override {
        Base::Resolve();
        m_pxKept = CRegisterProvider(
            {GetStateName(), GetStateVersion()}, [this](ByteWriter& block) { WriteState(block); },
            [this](ByteReader* block) { Restore(block); });
    }
    void Unresolve() override {
        m_pxKept = nullptr;
        CancelSelf();
        Base::Unresolve();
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

    void GetEvaluation(CTaskEvaluation& results) const override { results.Add(Name(), GetReward()); }

protected:
    const Settings* GetSettings() const { return this->template GetEntityClass<Settings>(); }

    bool m_bAlwaysUpdated = false;  // for the constructor of who also has something to do without its task

    // ---- In the game's state. Whether the task runs is known to the manager: what is read may say otherwise, and then
    // IsActive is right.

    virtual Name GetStateName() const { return CGetBlockName(*this); }
    virtual uint32_t GetStateVersion() const { return 1; }
    virtual void WriteState(ByteWriter& /*block*/) const {}
    virtual void ReadState(ByteReader& /*block*/) {}
    virtual void ResetState() {}  // nothing was saved: a task that runs starts anew after it

private:
    void WantUpdates(bool on) { this->m_bWantsUpdate = on || m_bAlwaysUpdated; }

    void Restore(ByteReader* block) {
        WantUpdates(IsActive());
        if (block) return ReadState(*block);
        ResetState();
        if (IsActive()) Start();
    }

    CStateStore::Kept m_pxKept;
};
