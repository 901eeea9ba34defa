/*
 * Plays one conversation when the girl accepts the prompt within 150 units. Update asks in each
 * frame whether it can be played and keeps the answer for GetIcon.
 */
#include "Game/Hub/Places/ConversationTrigger.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Scenes.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/World/Queries.h"

const CWorldIconParams* CConversationTrigger::GetIcon() const {
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    return settings && m_bCanStart ? &settings->m_xIcon : nullptr;
}

void CConversationTrigger::Update() {
    CPlace::Update();
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    CHubPlayer* girl = CGetPlayedGirl();
    CConversations* conversations = CConversations::Find();
    if (!settings || !girl || !conversations) return;
    // Asked before the distance is looked at, so the icon also shows while she is far away.
    m_bCanStart = conversations->CanPlay(settings->m_iConversation);
    constexpr float Near = 150;
    const bool isInRange = m_bCanStart && CIsWithinRange(*girl, *this, Near);
    if (!m_xPrompt.Update(isInRange, settings->m_xPrompt.m_iKey)) return;
    m_xPrompt.Update(false, {});
    conversations->Play(settings->m_iConversation);
}
