#include "Game/Tasks/TaskTrigger.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/ConversationManager.h"
#include "Game/Common/Tasks.h"
#include "Game/Tasks/TaskRecords.h"
#include "Game/World/Queries.h"

void CTaskTrigger::Join() {
    CPlace::Join();
    m_xPrompt.m_fWeight = 1.8f;  // who has an animal at her feet wants to stroke it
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

void CTaskTrigger::Leave() {
    m_pxKept = nullptr;
    CPlace::Leave();
}

void CTaskTrigger::SetShown(bool shown) {
    m_bShown = shown;
    SetVisible(shown);
    if (!shown) Withdraw();
}

const CMarkerIconSettings* CTaskTrigger::GetIcon() const {
    const auto* settings = GetEntityClass<CECTaskTrigger>();
    return settings && m_bShown && m_bCanStart && Has(CVNodeEnabled) ? &settings->m_xIcon : nullptr;
}

void CTaskTrigger::Update() {
    CPlace::Update();
    const auto* settings = GetEntityClass<CECTaskTrigger>();
    CVWorldNode* girl = CGetPlayedGirl();
    CTasks* tasks = CTasks::Find();
    if (!settings || !girl || !tasks) return;
    m_bCanStart = tasks->CanOffer(settings->m_iTask);
    constexpr float Near = 150;
    const bool isNear = CIsWithinRange(*girl, *this, Near);
    m_bStays = isNear && (m_bStays || !m_bCanStart);
    if (!m_bShown) {
        if (m_bCanStart) SetShown(true);
        return;
    }
    if (!Offer(m_bCanStart && isNear && !m_bStays, settings->m_xPrompt.m_iKey)) return;
    auto answer = [self = GetRef(), task = int(settings->m_iTask)](bool yes) {
        auto* trigger = self.As<CTaskTrigger>();
        if (!yes || !trigger) return;
        trigger->SetShown(false);
        CTasks::Get().Start(task);
    };
    if (!CAskAboutTask(settings->m_iTask, answer)) answer(true);
}
