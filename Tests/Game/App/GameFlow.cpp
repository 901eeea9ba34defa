/*
 * Leads the game flow from a city to the magazine and on to the next city, or out to the front
 * end. The fixture packs two cities and one magazine, pushes the flow and waits until the first
 * city is ready. Each test then asks for a change and runs frames until the mode it expects is
 * there, because a change takes many frames and cannot be checked straight after the request.
 */
#include "Game/App/GameFlow.h"

#include "Game/App/Classes.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/OverlaysMode.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class GameFlow : public WorldTest {
protected:
    GameFlow() {
        CRegisterGameClasses();
        for (const char* city : {"hub_s1", "hub_s2"})
            PackWorld("sectors: [{name: World, entityClass: Hub World Sector}]", city);
        PackWorld("sectors: [{name: World}]", "magazine");
        Push<CGameMode_Overlays>();
        m_pxFlow = Push<CGameFlow>();
        m_pxCommon = Load<CGameMode_CommonWorld>("sectors: [{name: World}]", "common");
        m_pxFlow->PushCity("hub_s1", {});
        EXPECT_TRUE(CountFramesUntil([] { return CHub::Find() && CHub::Get().IsReady(); }));
    }

    CGameMode_Editor* OpenMagazine() {
        m_pxFlow->GoToNextSeason();
        CGameMode_Editor* magazine = nullptr;
        // The editor does not exist at first, so it is looked up anew in each frame. The loading
        // screen must be idle too, so that the caller gets a magazine that is already open to the
        // player.
        EXPECT_TRUE(CountFramesUntil([&] {
            magazine = dynamic_cast<CGameMode_Editor*>(m_pxEngine->m_xModes.FindByName("CGameMode_Editor"));
            return magazine && CLoadingScreen::Get().GetState() == CLoadingScreen::State::Idle;
        }));
        return magazine;
    }

    CPhoneStore m_xPhone;
    Ref<CGameFlow> m_pxFlow;
    Ref<CGameMode_CommonWorld> m_pxCommon;
};

}  // namespace

TEST_F(GameFlow, ASeasonEndsWithItsMagazine) {
    m_xPhone.AddTaskEntry(7);
    m_xPhone.AddTextMessage({.m_xTextKey = "HELLO"});
    OpenMagazine()->ReturnToHub();
    // Between two cities there is no hub, so Find has to come before Get.
    ASSERT_TRUE(CountFramesUntil([] { return CHub::Find() && CHub::Get().GetWorld().GetWorldName() == "hub_s2"; }));
    EXPECT_EQ(CProgress::Get().GetSeason(), 1);
    EXPECT_EQ(m_xPhone.m_xInbox.m_iCount, 0u);
    EXPECT_EQ(m_xPhone.m_xTasks.m_iCount, 1u) << "tasks run on";
}

TEST_F(GameFlow, TheMagazineCanBeLeftForTheFrontEnd) {
    OpenMagazine();
    m_pxFlow->ExitToFrontEnd(0);
    EXPECT_TRUE(CountFramesUntil([&] { return m_pxEngine->m_xModes.IsPresent("CGameMode_FrontEnd"); }));
    EXPECT_FALSE(CHub::Find());
    // The season is counted on the return to the city, not when the magazine opens: it is still 0
    // here, but 1 after ReturnToHub.
    EXPECT_EQ(CProgress::Get().GetSeason(), 0);
}

TEST_F(GameFlow, AnEditorCanBeginInPlaceOfTheCity) {
    m_pxFlow->StartEditor("magazine");
    CVMode* editor = nullptr;
    EXPECT_TRUE(CountFramesUntil([&] {
        editor = m_pxEngine->m_xModes.FindByName("CGameMode_Editor");
        return editor && !CLoadingScreen::IsUp();
    }));
    EXPECT_FALSE(CHub::Find());
    EXPECT_EQ(dynamic_cast<CGameMode_Editor&>(*editor).GetWorldName(), "magazine");
}

// A script shows a film, and asks for the next season in the same breath.
TEST_F(GameFlow, TheNextSeasonWaitsForTheCity) {
    CLoadingScreen& screen = CLoadingScreen::Get();
    // The film is loaded at once and lasts no time, yet it stays up until EndLoadingScreen. The
    // request for the season falls into that span and must not be lost.
    screen.LoadSectorGeneric([] { return true; }, {.m_fSeconds = 0});
    m_pxFlow->GoToNextSeason();
    EXPECT_TRUE(CountFramesUntil([&] { return screen.GetState() == CLoadingScreen::State::Shown; }));
    screen.EndLoadingScreen();
    EXPECT_TRUE(CountFramesUntil([&] { return m_pxEngine->m_xModes.IsPresent("CGameMode_Editor"); }));
}

// Below the magazine no menu would hear the player any more.
TEST_F(GameFlow, TheNextSeasonWaitsForWhoeverReads) {
    auto menus = Load<CGameMode_PauseMenu>("sectors: [{name: World}]");
    ASSERT_TRUE(menus->ShowMessage("DONE"));
    m_pxFlow->GoToNextSeason();
    Run(10);
    EXPECT_FALSE(CLoadingScreen::IsUp());
    menus->CloseMenu();
    EXPECT_TRUE(CountFramesUntil([&] { return m_pxEngine->m_xModes.IsPresent("CGameMode_Editor"); }));
}
