/*
 * Gathers the friends who agreed to come and brings them together when the phone goes down.
 * RequestMeetMe only checks and notes them; OnPhoneDown takes the controls and darkens the screen,
 * and Bring moves them and gives the controls back.
 */
#include "Game/Phone/MeetMe.h"

#include "Game/Hub/HubWorld.h"
#include "Quessa/Kernel/Log.h"

constexpr float MeetingFade = 0.5f;  // seconds, each way

bool CMeetMe::RequestMeetMe(int contact) {
    CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    auto girl = CGirl(contact);
    if (!hub || !hub->GetPlayedGirl() || !hub->FindGirl(girl)) return false;
    int here = hub->GetLocationIndex();
    if (here == CNoLocation) return false;
    const bool isHere = hub->GetLocationIndex(girl) == here;
    // One who is here already needs no teleport permission, and the request still succeeds.
    if (!isHere && !hub->CanTeleportToLocation(girl, here)) return false;
    m_aeComing.push_back(girl);
    return true;
}

void CMeetMe::OnPhoneDown() {
    // The game may be over meanwhile, or all four go home.
    if (!CIsInCity() || CIsScreenDark()) m_aeComing.clear();
    if (m_aeComing.empty()) return;
    for (CLocked what : {CLocked::Steering, CLocked::PauseMenu, CLocked::Phone, CLocked::Prompts})
        m_axLocks.emplace_back(what);
    CScreenFade* fade = CScreenFade::Find();
    if (fade) m_xFade = fade->FadeWithCallback(CFadeTo::Black, MeetingFade, [this] { Bring(); });
    // Without a fade they come at once, and Bring drops the locks just taken.
    if (!fade) Bring();
}

void CMeetMe::Bring() {
    CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    // The list is emptied first, and without a hub its girls are skipped, but the locks still go.
    for (CGirl girl : std::exchange(m_aeComing, {})) {
        if (!hub || !hub->GetPlayedGirl()) continue;
        hub->TeleportCharacter(girl, hub->GetLocationIndex());
        qkPrintf("Phone: %s comes\n", hub->FindGirl(girl)->GetName().c_str());
    }
    m_axLocks.clear();
    if (CScreenFade* fade = CScreenFade::Find()) fade->Fade(CFadeTo::Clear, MeetingFade);
}
