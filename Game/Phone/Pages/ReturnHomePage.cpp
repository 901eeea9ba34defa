/*
 * Offers the way home when nothing in the hub or among the tasks forbids it. One check decides the
 * prompt, the button and the text, and it is made afresh each frame because its conditions may
 * change while the page is open.
 */
#include "Game/Phone/Pages/ReturnHomePage.h"

#include <algorithm>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"

static bool CanReturnHome() {
    CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    const CHubPlayer* girl = hub ? hub->GetPlayedGirl() : nullptr;
    // Without a hub girl is null too, so this test comes before either is used.
    if (!girl || hub->m_bWayHomeShut || girl->IsSneaking()) return false;
    if (!hub->CanTeleportToLocation(girl->GetCharacterIndex(), CHomeLocation)) return false;
    // While one of these tasks is active the way home is closed.
    constexpr int Lessons[] = {CTaskPhoneTutorial,
                               CTaskPetTutorial,
                               CTaskTalkTutorial,
                               CTaskMusicTutorial,
                               CTaskPetShopTutorial,
                               CTaskTreatTutorial,
                               113};
    // With no task manager no task counts as active, so the tasks then forbid nothing.
    auto isActive = [](int task) { return CTasks::Find() && CTasks::Get().IsTaskActive(task); };
    if (std::ranges::any_of(Lessons, isActive)) return false;
    // At home the pet still waits for its treat.
    return !isActive(CTaskPetHomeTutorial) || (CPetManager::Find() && CPetManager::Get().m_bHadTreat);
}

CPDAPageId CPDAReturnHomePage::Update() {
    // Kept for the frame, so that the button does what the prompt says.
    bool canGo = CanReturnHome();
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = canGo ? Name("PDA_SELECT") : Name()});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    // canGo is tested first, so a press that leads nowhere makes no sound.
    if (canGo && IsPressed(CMenuPad::Accept)) m_xPhone.GoHome();
    return CPDAPageId::ReturnHome;
}

void CPDAReturnHomePage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_RETURNHOME");
    // The text stays away while a lesson runs; the title is still drawn.
    if (!m_xPhone.m_xLessons.IsRunning())
        screen.DrawTextKey(CanReturnHome() ? "PDAHOME_ACCEPT" : "PDAHOME_DISABLED", 0, 0);
}
