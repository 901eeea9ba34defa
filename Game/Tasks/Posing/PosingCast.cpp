/*
 * Gathers girls at posing places under shared locks and puts them back when it is destroyed. Place
 * takes a girl in, and the destructor undoes it through the same member list; the freezes and
 * locks go with the members that own them.
 */
#include "Game/Tasks/Posing/PosingCast.h"

#include <algorithm>

CPosingCast::CPosingCast() {
    for (CLocked what : {CLocked::Phone, CLocked::Prompts, CLocked::TaskName, CLocked::People, CLocked::Icons,
                         CLocked::Girl, CLocked::Counters})
        m_axLocks.emplace_back(what);
}

CPosingCast::~CPosingCast() {
    SetExpressions(CFacialExpression::Neutral);
    for (Member& member : m_axMembers) {
        if (auto* girl = member.m_xGirl.As<CHubPlayer>()) girl->RestorePlace();
    }
}

void CPosingCast::Place(CHubPlayer* girl, const ECNodeRef& place) {
    if (!girl || !place) return;
    auto isHers = [girl](const Member& member) { return member.m_xGirl.Get() == girl; };
    // Her own place is saved once, before she is first moved. Later calls just move her, so
    // RestorePlace doesn't lead to an earlier posing place.
    if (std::ranges::none_of(m_axMembers, isHers)) {
        girl->SavePlace();
        girl->m_bSuspended = false;  // she goes on breathing, and poses
        m_axMembers.push_back({girl->GetRef(), girl->FreezeControls()});
    }
    if (!m_xPet) m_xPet.emplace(*place.Get());
    girl->PlaceAtNode(*place.Get(), true, false);
}

void CPosingCast::SetExpressions(CFacialExpression::Emotion emotion) {
    for (Member& member : m_axMembers) {
        auto* girl = member.m_xGirl.As<CHubPlayer>();
        if (girl && girl->m_xFace) girl->m_xFace->SetExpression(emotion);
    }
}
