/*
 * Offers one task at a place. Each update asks whether it can be activated, shows the hidden place
 * again once it can, and starts the task through the prompt when the girl is near.
 */
#include "Game/Tasks/TaskTrigger.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Tasks.h"
#include "Game/Tasks/TaskRecords.h"
#include "Game/World/Queries.h"

void CTaskTrigger::Resolve() {
    CPlace::Resolve();
    // Copied into the restoring function, so that a game without a saved block gets back the flags
    // the node had here.
    bool isEnabled = Has(CVNodeEnabled), isVisible = Has(CVNodeVisible);
    auto write = [this](ByteWriter& block) {
        block.Write(Has(CVNodeEnabled));
        block.Write(Has(CVNodeVisible));
    };
    auto restore = [=, this](ByteReader* block) {
        SetEnabled(block ? bool(block->Read<uint8_t>()) : isEnabled);
        SetShown(block ? bool(block->Read<uint8_t>()) : isVisible);
    };
    m_pxKept = CRegisterProvider({CGetBlockName(*this), 1}, write, restore);
}

void CTaskTrigger::SetShown(bool shown) {
    m_bShown = shown;
    SetVisible(shown);
    if (!shown) m_xPrompt.Update(false, {});
}

const CWorldIconParams* CTaskTrigger::GetIcon() const {
    const auto* settings = GetEntityClass<CECTaskTrigger>();
    return settings && m_bShown && m_bCanStart && Has(CVNodeEnabled) ? &settings->m_xIcon : nullptr;
}

void CTaskTrigger::Update() {
    CPlace::Update();
    const auto* settings = GetEntityClass<CECTaskTrigger>();
    CVWorldNode* girl = CGetPlayedGirl();
    CTasks* tasks = CTasks::Find();
    if (!settings || !girl || !tasks) return;
    m_bCanStart = tasks->CanActivate(settings->m_iTask);
    if (!m_bShown) {
        if (m_bCanStart) SetShown(true);
        return;
    }
    constexpr float Near = 150;
    const bool isInRange = m_bCanStart && CIsWithinRange(*girl, *this, Near);
    if (!m_xPrompt.Update(isInRange, settings->m_xPrompt.m_iKey)) return;
    tasks->ActivateTask(settings->m_iTask);
    // Hidden even if the task refused to start; the next update shows it again while CanActivate
    // holds.
    SetShown(false);
}
