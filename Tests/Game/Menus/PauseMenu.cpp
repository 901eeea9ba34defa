/*
 * Drives the pause menu's world from the disc through its questions, messages, results and lists.
 * The tests open a menu, press buttons by script and look at which sectors are shown, whether the
 * menu is still open and what the callbacks have noted. Press lets the world run before and after
 * the buttons, so that a menu just opened can take them and the answer is there when the test goes
 * on. Entries come from a callback given on opening, from listeners to an event, or from a stop
 * option that exists at that time.
 */
#include "Game/Menus/PauseMenu.h"
#include "Game/Tasks/StopOption.h"

#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Quessa/Kernel/Events.h"
#include "Tests/Game/TaskBook.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class PauseMenu : public WorldTest {
protected:
    PauseMenu() {
        CRegisterGameClasses();
        m_pxMenus = LoadFromDisc<CGameMode_PauseMenu>("PauseMenu");
        EXPECT_TRUE(m_pxMenus->IsRunning());
    }

    void Press(const std::string& buttons) {
        Run(2);
        Console::FollowScript("press " + buttons);
        Run(6);
    }
    // The sector has to be in the loaded world, since what FindSector returns is used without a
    // check.
    bool IsShown(const char* sector) const { return m_pxMenus->FindSector(sector)->m_bShown; }

    Ref<CGameMode_PauseMenu> m_pxMenus;
};

}  // namespace

TEST_F(PauseMenu, AsksOneThingAtATime) {
    std::string told;
    EXPECT_TRUE(m_pxMenus->AskYesNo("SURE", [&](bool yes) {
        told += yes ? "yes " : "no ";
        // While the answer is being told, the question still counts as open, so a callback can't
        // put up the next message itself.
        EXPECT_FALSE(m_pxMenus->ShowMessage("TOO EARLY"));
    }));
    EXPECT_FALSE(m_pxMenus->ShowMessage("SECOND"));
    EXPECT_TRUE(IsShown("Simple Option"));
    EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    // With both buttons at once the yes wins: told begins with "yes ".
    Press("A+B");
    EXPECT_FALSE(IsShown("Simple Option"));
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));

    EXPECT_TRUE(m_pxMenus->AskYesNo("SURE", [&](bool yes) { told += yes ? "yes " : "no "; }));
    Press("B");
    EXPECT_TRUE(m_pxMenus->ShowMessage("READ", [&] { told += "read"; }));
    // A message has nothing to refuse, so neither START nor B puts it away. Only the A that
    // follows does, and then "read" is noted.
    Press("START+B");
    EXPECT_TRUE(m_pxMenus->IsOpen());
    Press("A");
    EXPECT_EQ(told, "yes no read");

    // Holds until the end of the test. While it does, ShowMessage has to refuse even though no
    // menu is open.
    CLock lock(CLocked::PauseMenu);
    EXPECT_FALSE(m_pxMenus->ShowMessage("LOCKED"));
}

// While two play, the pause menu is for whoever asked for it, and all others are for whose turn it is.
TEST_F(PauseMenu, ListensToOnePlayer) {
    CPlayers::Two two;
    Console::FollowScript("pad 2 in");
    Run(2);
    // The last argument is the player, counted from 0, while scripts count pads from 1: player 1
    // is the one who presses "2:B".
    m_pxMenus->OpenVariableMenu(0, {}, 1);
    Press("B");
    EXPECT_TRUE(m_pxMenus->IsOpen());
    Press("2:B");
    EXPECT_FALSE(m_pxMenus->IsOpen());

    CPlayers::SetCurrent(1);
    // No player is given here, so the message listens to the current one, which was set just
    // before.
    m_pxMenus->ShowMessage("READ");
    Press("A");
    EXPECT_TRUE(m_pxMenus->IsOpen());
    Press("2:A");
    EXPECT_FALSE(m_pxMenus->IsOpen());
}

TEST_F(PauseMenu, PaysForWhatATaskWasWorth) {
    struct : TaskBook {
        void GetEvaluation(CTaskEvaluation& results, int) const override {
            // The false keeps a line out of the money but not out of the score: 30 + 20 + 5 gives
            // 55 points, and 20 + 5 is paid.
            results.Add("POSES", 30, false);
            results.Add("PHOTOS", 20);
            results.Add("BONUS", 5);
        }
    } tasks;
    auto read = [&](CGameMode_PauseMenu& menus) {
        int paid = 0;
        // The callback writes to a local variable, so it has to be called before read returns. The
        // A closes the menu and brings the payment.
        EXPECT_TRUE(menus.OpenResultsMenu(18, false, [&](int money) { paid = money; }));
        Press("A");
        EXPECT_FALSE(menus.IsOpen());
        return std::pair(CFindTextOverlay(menus, "Results Total Score")->GetText(), paid);
    };
    EXPECT_EQ(read(*m_pxMenus), std::pair(std::u16string(u"55"), 25));
    auto withRows = Load<CGameMode_PauseMenu>(R"(
sectors:
  - name: Results
    nodes:
      - {keyword: stringoverlay, name: Results Total Score}
      - {keyword: textureoverlay, name: Row, visible: yes}
      - {keyword: group, name: Results String Group, capacity: 2, members: [Row]}
      - {keyword: group, name: Results Score Group, capacity: 9})");
    // The string group has room for two, so the third line drops out of both sums: 30 + 20 points,
    // and 20 paid. That the score group has room for nine doesn't help.
    EXPECT_EQ(read(*withRows), std::pair(std::u16string(u"50"), 20)) << "there is no row for the last line";
    EXPECT_FALSE(withRows->FindNode("Row")->Has(CVNodeVisible));
}

// Else nothing would begin below it, and the loading screen would stay.
TEST_F(PauseMenu, ClosesWhenThePlayerLeaves) {
    CLoadingScreen loading;
    EXPECT_TRUE(m_pxMenus->OpenVariableMenu(0));
    loading.LoadSectorGeneric({});
    Run(1);
    EXPECT_FALSE(m_pxMenus->IsOpen());
}

TEST_F(PauseMenu, StopsWhatGoesOn) {
    int stopped = 0;
    std::optional<CStopOption> option;
    // The callback destroys the very option that calls it, which is why the option sits in an
    // optional. Whoever calls it must not need the option afterwards.
    option.emplace(CStoppable::Posing, u"Stop", Name("SURE"), [&] {
        ++stopped;
        option.reset();
    });
    m_pxMenus->OpenVariableMenu(0);
    // A chooses the stop entry and B says no, which leads back to the list. The next two, A and A,
    // choose it again and confirm.
    Press("A");
    Press("B");
    EXPECT_EQ(stopped, 0) << "the player isn't sure";
    Press("A");
    Press("A");
    EXPECT_EQ(stopped, 1);
    EXPECT_FALSE(m_pxMenus->IsOpen());
}

TEST_F(PauseMenu, OffersWhatItsListenersAdd) {
    std::string told;
    qkAddEventCallback("pausemenu", [&](const qkEvent& event) {
        const auto& menu = *event.Data<CPauseMenuEvent>();
        // Writes each event as a letter for its kind, the page, the value unless it is 0, then "s"
        // and "y" for the two flags. "A0:3y" is a yes to the question with value 3 on page 0. The
        // letters stand in the order of the kinds' numbers, so a new kind needs its letter at the
        // same place.
        told += std::string("FLCTA").substr(size_t(menu.m_eKind), 1) + std::to_string(menu.m_iPage) +
                (menu.m_iValue == 0 ? "" : ":" + std::to_string(menu.m_iValue)) + (menu.m_bSubMenu ? "s" : "") +
                (menu.m_bYes ? "y" : "") + " ";
        if (menu.m_eKind == CPauseMenuEvent::Fill && menu.m_iPage == 0) {
            // Added from last to first on purpose: m_iOrder sorts them to Go on, OPTIONS, EXIT.
            // The chosen OPTIONS therefore has index 1, and one DOWN leads to EXIT.
            menu.m_xMenu.AddItem({.m_xText = "EXIT", .m_iValue = 3, .m_iOrder = 9});
            menu.m_xMenu.AddItem({.m_xText = "OPTIONS", .m_iValue = 2, .m_iOrder = 5, .m_bChosen = true});
            menu.m_xMenu.AddItem({.m_sText = u"Go on", .m_iValue = 1, .m_iOrder = 1});
        }
        if (menu.m_eKind == CPauseMenuEvent::Take && menu.m_iValue == 2) menu.m_xMenu.OpenOptionsMenu();
        if (menu.m_eKind == CPauseMenuEvent::Take && menu.m_iValue == 3) menu.m_xMenu.Ask("SURE", 3);
        if (menu.m_eKind == CPauseMenuEvent::Answer && menu.m_bYes) menu.m_xMenu.Close();
        if (menu.m_eKind == CPauseMenuEvent::Cancel) EXPECT_FALSE(m_pxMenus->ShowMessage("TOO EARLY"));
    });
    EXPECT_TRUE(m_pxMenus->OpenVariableMenu(0));
    auto* list = dynamic_cast<COverlayMenu*>(m_pxMenus->FindNode("Variable Menu Menu"));
    EXPECT_EQ(list->GetItemCount(), 3u);
    EXPECT_EQ(list->GetSelection(), 1u);

    Press("A");  // to the options and back
    EXPECT_TRUE(IsShown("Options") && !IsShown("Variable Menu"));
    Press("START");
    EXPECT_TRUE(!IsShown("Options") && IsShown("Variable Menu"));
    EXPECT_EQ(list->GetSelection(), 1u);

    Press("DOWN");
    Press("A");
    EXPECT_TRUE(IsShown("Simple Option") && !IsShown("Variable Menu"));
    Press("B");
    Press("A");
    Press("A");
    EXPECT_FALSE(m_pxMenus->IsOpen());
    // Coming back from the options fills the list anew, hence "F0s", and the selection stays.
    // After a refused question the old list is simply shown again, so no F stands between "A0:3"
    // and the next "T0:3".
    EXPECT_EQ(told, "F0 T0:2 L0:2s F0s T0:3 A0:3 T0:3 A0:3y L0:3 ");

    told.clear();
    m_pxMenus->OpenVariableMenu(0);
    Press("B");
    EXPECT_EQ(told, "F0 C0 ");
}

TEST_F(PauseMenu, LeadsFromPageToPage) {
    m_pxMenus->OpenVariableMenu(0, [](const CPauseMenuEvent& event) {
        // 1 - page switches between the two pages: 0 leads to 1 and 1 to 0.
        if (event.m_eKind == CPauseMenuEvent::Take) event.m_xMenu.GoToPage(1 - event.m_iPage);
        if (event.m_eKind != CPauseMenuEvent::Fill) return;
        event.m_xMenu.AddItem({.m_sText = u"Go on", .m_iValue = 1});
        // Asked for whenever page 1 is filled, while page 0 doesn't ask for it.
        if (event.m_iPage == 1) event.m_xMenu.KeepOpen();
    });
    Press("A");
    Press("START");
    Press("B");
    EXPECT_TRUE(m_pxMenus->IsOpen()) << "the second page can't be closed";
    auto* list = dynamic_cast<COverlayMenu*>(m_pxMenus->FindNode("Variable Menu Menu"));
    list->m_eButton = CMenuPad::StartSelect;
    Press("START");
    Press("A");
    Press("START");
    Press("B");
    EXPECT_FALSE(m_pxMenus->IsOpen());
}
