#include "Game/Hub/Places/ConversationTrigger.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Scenes.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/World/Queries.h"

const CMarkerIconSettings* CConversationTrigger::GetIcon() const {
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    return settings && m_bCanStart ? &settings->m_xIcon : nullptr;
}

void CConversationTrigger::Update() {
    CPlace::Update();
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    CHubPlayer* girl = CGetPlayedGirl();
    CConversations* conversations = CConversations::Find();
    if (!settings || !girl || !conversations) return;
    m_bCanStart = conversations->CanStart(settings->m_iConversation);
    constexpr float Near = 150;
    const bool isFree = m_bCanStart && !CLock::IsLocked(CLocked::People);
    bool isThere = isFree && CIsWithinRange(*girl, *this, Near);
    // Who stands below an icon also likes to chat. What there is to play with or to look at waits for people and doors.
    m_xPrompt.m_fWeight = settings->m_xIcon.m_fHeight > 0 ? 0.5f : 2;
    if (!Offer(isThere, settings->m_xPrompt.m_iKey)) return;
    Withdraw();
    conversations->Start(settings->m_iConversation, this);
}
