#include "Game/Hub/Places/ConversationTrigger.h"

#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Scenes.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/World/Queries.h"
#include "Veltra/View/Camera.h"

const CMarkerIconSettings* CConversationTrigger::GetIcon() const {
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    return settings && m_bCanStart ? &settings->m_xIcon : nullptr;
}

// What she talks about is in the picture, too: behind her, and beside her face.
static void TurnFrom(CHubPlayer& girl, const qmVector& thing) {
    constexpr float Least = 30, Aside = -0.28f * qmPi;
    const qmVector way = girl.m_pxWorldTransform->m_xPosition - thing;
    if (std::hypot(way.x, way.z) < Least) return girl.FacePlayer();
    girl.Face(qmQuatRotateVector(qmQuatRotationY(Aside), {way.x, 0, way.z}));
    girl.TransformChanged();
}

void CConversationTrigger::Update() {
    CPlace::Update();
    const auto* settings = GetEntityClass<CECConversationTrigger>();
    CHubPlayer* girl = CGetPlayedGirl();
    CConversations* conversations = CConversations::Find();
    if (!settings || !girl || !conversations) return;
    m_bCanStart = conversations->CanStart(settings->m_iConversation);
    constexpr float Near = 150;
    const bool isFree = m_bCanStart && !CLock::IsLocked(CLocked::People);  // who races doesn't stop for a word
    bool isThere = isFree && CIsWithinRange(*girl, *this, Near);
    m_xPrompt.m_fWeight = settings->m_xIcon.m_fHeight > 0 ? 0.5f : 1;  // who stands below an icon also likes to chat
    if (!Offer(isThere, settings->m_xPrompt.m_iKey)) return;
    Withdraw();
    TurnFrom(*girl, m_pxWorldTransform->m_xPosition);
    conversations->Start(settings->m_iConversation);
}
