#include "Game/Phone/Pages/ReturnHomePage.h"

#include <algorithm>

#include "Game/Characters/Pets/PetManager.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"
#include "Game/Tasks/TaskManager.h"
#include "Quessa/Kernel/WideText.h"

// The task that she must do first, or none.
static int FindTaskInTheWay() {
    constexpr int Lessons[] = {CTaskPhoneTutorial,
                               CTaskPetTutorial,
                               CTaskTalkTutorial,
                               CTaskMusicTutorial,
                               CTaskPetShopTutorial,
                               CTaskTreatTutorial,
                               113};
    auto isActive = [](int task) { return CTasks::Find() && CTasks::Get().IsTaskActive(task); };
    const auto* lesson = std::ranges::find_if(Lessons, isActive);
    if (lesson != std::end(Lessons)) return *lesson;
    // At home the pet still waits for its treat.
    const bool hadTreat = CPetManager::Find() && CPetManager::Get().m_bHadTreat;
    return isActive(CTaskPetHomeTutorial) && !hadTreat ? int(CTaskPetHomeTutorial) : CNoTask;
}

static bool CanReturnHome() {
    CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    CHubPlayer* girl = hub ? hub->GetPlayedGirl() : nullptr;
    return girl && !hub->m_bWayHomeShut && !girl->IsSneaking() && hub->CanTeleportToLocation(girl->GetGirl(), CHomeLocation) &&
           FindTaskInTheWay() == CNoTask;
}

static std::u16string GetAnswer() {
    if (CanReturnHome()) return CFindText("PDAHOME_ACCEPT");
    const CGameMode_HubWorld* hub = CGameMode_HubWorld::Find();
    const bool isHome = hub && CGetPlayedGirl() && hub->GetNodeLocation(*CGetPlayedGirl()) == CHomeLocation;
    if (isHome) return CFindText("PDAHOME_HERE");
    const int task = FindTaskInTheWay();
    if (task == CNoTask || !CTaskManager::Find()) return CFindText("PDAHOME_DISABLED");
    return qkSprintfWide(CFindText("PDAHOME_TASK"), CTaskManager::Find()->GetTaskTitle(task));
}

CPDAPageId CPDAReturnHomePage::Update() {
    bool canGo = CanReturnHome();
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = canGo ? Name("CONTEXTHELP_HOME") : Name()});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    if (canGo && IsPressed(CMenuPad::Accept)) m_xPhone.GoHome();
    return CPDAPageId::ReturnHome;
}

void CPDAReturnHomePage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_RETURNHOME");
    screen.DrawPicture("t_pda_icon_group", 0, 100, 110, 110, 127, {0.75f, 0.66f, 1, 1});
    screen.DrawText(GetAnswer(), 0, 20, {.m_fWidth = 340});
}
