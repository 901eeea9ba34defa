/*
 * Takes the loading screen through its states and checks what it calls, pauses and locks on the
 * way. LoadSectorGeneric darkens the picture, calls its function and reaches Shown;
 * EndLoadingScreen leads through Leaving and Brightening to Idle, where its callback runs. The
 * functions add words to one shared string, so comparing it checks both which were called and in
 * what order.
 */
#include "Game/Common/LoadingScreen.h"

#include "Game/App/Classes.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/OverlaysMode.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

using State = CLoadingScreen::State;

class LoadingScreen : public WorldTest {
protected:
    LoadingScreen() {
        CRegisterGameClasses();
        Push<CGameMode_Overlays>();
        m_pxCommon = Load<CGameMode_CommonWorld>("sectors: [{name: World}, {name: Load Sector Generic mi, shown: no}]",
                                                 "common");
        // The tests expect the sector ending in mi, which is the picture shown while she is
        // played.
        CProgress::Get().m_ePlayed = CGirl::Mirel;
    }

    static CLoadingScreen& Screen() { return CLoadingScreen::Get(); }
    bool RunUntil(State state) {
        return CountFramesUntil([=] { return Screen().GetState() == state; }) > 0;
    }
    // Only the pointer is kept, so the text must outlive the call, as literals do.
    std::function<bool()> Note(const char* text) {
        return [this, text] {
            m_sCalls += text;
            return true;
        };
    }

    Ref<CGameMode_CommonWorld> m_pxCommon;
    std::string m_sCalls;
};

}  // namespace

TEST_F(LoadingScreen, CoversAChangeAndFreezesOthers) {
    Ref<CGameMode_World> world = Load<CGameMode_World>("sectors: [{name: World}]", "other");
    Screen().LoadSectorGeneric(Note("dark "));
    EXPECT_TRUE(CLock::IsLocked(CLocked::PauseMenu));
    ASSERT_TRUE(RunUntil(State::Shown));
    EXPECT_EQ(m_sCalls, "dark ");
    Run(1);
    EXPECT_TRUE(world->m_bPaused);
    EXPECT_TRUE(CGameMode_CommonWorld::Get().FindSector("Load Sector Generic mi")->m_bShown);

    Screen().EndLoadingScreen([this] { m_sCalls += "clear "; });
    EXPECT_EQ(Screen().GetState(), State::Leaving);
    ASSERT_TRUE(RunUntil(State::Brightening));
    Run(1);
    // The other world goes on while the picture still brightens, but the callback waits for Idle.
    EXPECT_FALSE(world->m_bPaused);
    EXPECT_EQ(m_sCalls, "dark ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::Help)) << "what it says is there as soon as the picture goes";
    ASSERT_TRUE(RunUntil(State::Idle));
    EXPECT_EQ(m_sCalls, "dark clear ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
    EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
}

TEST_F(LoadingScreen, WithoutTimeThePictureGoesAtOnce) {
    Screen().LoadSectorGeneric(Note(""));
    EXPECT_TRUE(CGameMode_CommonWorld::Get().FindSector("Load Sector Generic mi")->m_bStreamedIn) << "in good time";
    ASSERT_TRUE(RunUntil(State::Shown));
    Screen().EndLoadingScreen({}, 0);
    // A time of 0 skips Leaving within the call itself.
    EXPECT_EQ(Screen().GetState(), State::Brightening);
}

TEST_F(LoadingScreen, ANewOneFirstFinishesTheOld) {
    // With nothing on the screen, the callback runs at once.
    Screen().EndLoadingScreen([this] { m_sCalls += "at once "; });
    Screen().LoadSectorGeneric(Note("first "));
    // The second request does not wait for the dark: it has the first one's function called now
    // and takes its place.
    Screen().LoadSectorGeneric(Note("second "));
    EXPECT_EQ(m_sCalls, "at once first ");
    ASSERT_TRUE(RunUntil(State::Shown));
    Screen().EndLoadingScreen([this] { m_sCalls += "clear "; });
    // The second was already ending, so its callback is called early as well.
    Screen().LoadSectorGeneric(Note("third "));
    EXPECT_EQ(m_sCalls, "at once first second clear ");
    // Drop forgets the third without calling it and still gives back the lock on the phone.
    Screen().Drop();
    Run(60);
    EXPECT_EQ(m_sCalls, "at once first second clear ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
}

TEST_F(LoadingScreen, WhoeverIsCalledMayAskForTheNextOne) {
    auto beginNext = [this] {
        m_sCalls += "first ";
        Screen().LoadSectorGeneric(Note("next "));
        return true;
    };
    Screen().LoadSectorGeneric(beginNext);
    // Ending before the dark calls the function at once, and that asks for the next screen from
    // within this call. Its request must survive the end of the old one.
    Screen().EndLoadingScreen();
    EXPECT_EQ(m_sCalls, "first ");
    ASSERT_TRUE(RunUntil(State::Shown));
    EXPECT_EQ(m_sCalls, "first next ");

    m_sCalls.clear();
    Screen().LoadSectorGeneric(beginNext);
    // Finishing the first brings in next, which has to be finished in turn before last may wait
    // for the dark.
    Screen().LoadSectorGeneric(Note("last "));
    EXPECT_EQ(m_sCalls, "first next ");
    ASSERT_TRUE(RunUntil(State::Shown));
    EXPECT_EQ(m_sCalls, "first next last ");
}
