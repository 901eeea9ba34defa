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
        Load<CGameMode_CommonWorld>("sectors: [{name: World}, {name: Load Sector Generic mi, shown: no}]", "common");
        CProgress::Get().m_ePlayed = CGirl::Mirel;
    }

    bool RunUntil(State state) {
        for (int frame = 0; frame < 100 && m_xScreen.GetState() != state; ++frame) Run(1);
        return m_xScreen.GetState() == state;
    }
    std::function<bool()> Note(const char* text) {
        return [this, text] {
            m_sCalls += text;
            return true;
        };
    }

    CLoadingScreen& m_xScreen = CLoadingScreen::Get();
    std::string m_sCalls;
};

}  // namespace

TEST_F(LoadingScreen, CoversAChangeAndFreezesOthers) {
    Ref<CGameMode_World> world = Load<CGameMode_World>("sectors: [{name: World}]", "other");
    m_xScreen.Begin(Note("dark "));
    EXPECT_TRUE(CLock::IsLocked(CLocked::PauseMenu));
    ASSERT_TRUE(RunUntil(State::Shown));
    EXPECT_EQ(m_sCalls, "dark ");
    Run(1);
    EXPECT_TRUE(world->m_bPaused);
    EXPECT_TRUE(CGameMode_CommonWorld::Get().FindSector("Load Sector Generic mi")->m_bShown);

    m_xScreen.End([this] { m_sCalls += "clear "; });
    EXPECT_EQ(m_xScreen.GetState(), State::Leaving);
    ASSERT_TRUE(RunUntil(State::Brightening));
    Run(1);
    EXPECT_FALSE(world->m_bPaused);
    EXPECT_EQ(m_sCalls, "dark ");
    ASSERT_TRUE(RunUntil(State::Idle));
    EXPECT_EQ(m_sCalls, "dark clear ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::PauseMenu));
    EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
}

TEST_F(LoadingScreen, ANewOneFirstFinishesTheOld) {
    m_xScreen.End([this] { m_sCalls += "at once "; });
    m_xScreen.Begin(Note("first "));
    m_xScreen.Begin(Note("second "));
    EXPECT_EQ(m_sCalls, "at once first ");
    ASSERT_TRUE(RunUntil(State::Shown));
    m_xScreen.End([this] { m_sCalls += "clear "; });
    m_xScreen.Begin(Note("third "));
    EXPECT_EQ(m_sCalls, "at once first second clear ");
    m_xScreen.Drop();
    Run(60);
    EXPECT_EQ(m_sCalls, "at once first second clear ");
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
}
