#include "Game/Phone/Pages/ReturnHomePage.h"

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"

static bool CanReturnHome() {
    CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    CHubPlayer* girl = hub ? hub->GetPlayedGirl() : nullptr;
    if (!girl || hub->m_bWayHomeShut || girl->IsSneaking() || !hub->CanMoveGirl(girl->GetGirl(), CHomeLocation))
        return false;
    auto isActive = [](int task) { return CTasks::Find() && CTasks::Get().IsActive(task); };
    constexpr int Lessons[] = {CTaskPhoneTutorial,
                               CTaskPetTutorial,
                               CTaskTalkTutorial,
                               CTaskMusicTutorial,
                               CTaskPetShopTutorial,
                               CTaskTreatTutorial,
                               113};
    if (std::ranges::any_of(Lessons, isActive)) return false;
    // At home the pet still waits for its treat.
    return !isActive(CTaskPetHomeTutorial) || (CPetManager::Find() && CPetManager::Get().m_bHadTreat);
}

CPDAPageId CPDAReturnHomePage::Update() {
    bool canGo = CanReturnHome();
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = canGo ? Name("PDA_CONTINUE") : Name()});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    if (canGo && IsPressed(CMenuPad::Accept)) m_xPhone.GoHome();
    return CPDAPageId::ReturnHome;
}

void CPDAReturnHomePage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_RETURNHOME");
    screen.DrawPicture("t_pda_icon_group", 0, 100, 110, 110, 127, {0.75f, 0.66f, 1, 1});
    const CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    bool isHome = hub && CGetPlayedGirl() && hub->GetLocation(*CGetPlayedGirl()) == CHomeLocation;
    Name text = CanReturnHome() ? "PDAHOME_ACCEPT" : isHome ? "PDAHOME_HERE" : "PDAHOME_DISABLED";
    screen.DrawText(text, 0, 20, {.m_fWidth = 340});
}
