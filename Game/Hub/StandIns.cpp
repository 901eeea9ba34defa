/*
 * Notes the played girl in the hub's m_xReplaced at the start and plays her again at the end, if
 * there is still a hub.
 */
#include "Game/Hub/StandIns.h"

#include "Game/Hub/HubWorld.h"

CStandIns::CStandIns(bool cameraFollows) : m_bCameraFollows(cameraFollows) {
    CGameMode_HubWorld& hub = *CGameMode_HubWorld::Find();
    if (hub.GetPlayedGirl()) hub.m_xReplaced = hub.GetPlayedGirl()->GetRef();
}

CStandIns::~CStandIns() {
    CGameMode_HubWorld* hub = CHub::Find() ? CGameMode_HubWorld::Find() : nullptr;
    if (!hub) return;
    // Emptied before she is played again, so she no longer counts as replaced.
    const ECNodeRef girl = std::exchange(hub->m_xReplaced, {});
    if (girl) hub->SetPlayedCharacter(girl.Get(), m_bCameraFollows);
}
