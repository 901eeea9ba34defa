#include "Game/Common/Help.h"

#include "Game/App/Classes.h"
#include "Game/Common/Prompt.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Overlays/StringOverlay.h"

namespace {

class Help : public WorldTest {
protected:
    Help() {
        CRegisterGameClasses();
        m_pxWorld = Load(R"(
sectors:
  - name: World
    nodes:
      - keyword: overlayset
        name: Set
        children:
          - {keyword: stringoverlay, name: Help, entityClass: {ContextHelpOverlay: {location: Place, locationFrame: Frame}}}
          - {keyword: stringoverlay, name: Place}
          - {keyword: containeroverlay, name: Frame}
)");
    }
    void TearDown() override {
        m_pxWorld = nullptr;
        WorldTest::TearDown();
    }

    static constexpr int OneFade = 11;
    float GetAlpha(const char* node) const {
        return dynamic_cast<CVWorldNodeOverlay*>(m_pxWorld->FindNode(node))->m_axChannels[CVOverlayAlpha].Get();
    }

    Ref<CVMode_World> m_pxWorld;
};

}  // namespace

TEST_F(Help, TheMostUrgentMessageIsInFront) {
    CShowHelp("TALK");
    EXPECT_FALSE(CIsHelpInFront("TALK")) << "nobody has seen it yet";
    Run(2);
    EXPECT_TRUE(CIsHelpInFront("TALK"));
    Run(OneFade);
    CShowHelp("PHOTO", 100);
    Run(2);
    EXPECT_FALSE(CIsHelpInFront("TALK"));
    EXPECT_FALSE(CIsHelpInFront("PHOTO")) << "the first one still fades";
    Run(OneFade);
    EXPECT_TRUE(CIsHelpInFront("PHOTO"));
    CHideHelp("PHOTO");
    Run(2 * OneFade);
    EXPECT_TRUE(CIsHelpInFront("TALK"));

    // It comes back in place when it is wanted again while it goes.
    CHideHelp("TALK");
    Run(2);
    CShowHelp("TALK");
    Run(OneFade);
    EXPECT_TRUE(CIsHelpInFront("TALK"));
    CHideHelp("TALK", true);
    EXPECT_EQ(GetAlpha("Help"), 0);
}

TEST_F(Help, FiveMessagesAreEnough) {
    for (const char* text : {"1", "2", "3", "4", "5", "6"}) CShowHelp(text, 0, 0.5f);
    CShowHelp("LAST");
    Run(60);
    CShowHelp("LAST");
    Run(2 * OneFade);
    EXPECT_TRUE(CIsHelpInFront("LAST")) << "the others went when their time was over";
}

TEST_F(Help, ThePlaceIsNamedForAWhile) {
    CShowLocationLabel(u"Garden");
    Run(OneFade);
    EXPECT_EQ(GetAlpha("Place"), 1);
    EXPECT_EQ(GetAlpha("Frame"), 0.5f);
    Run(180 + OneFade);
    EXPECT_EQ(GetAlpha("Place"), 0);
}

TEST_F(Help, APromptThatNobodyAsksAboutAnyMoreIsGone) {
    CPrompt disabled, other;
    disabled.IsAccepted("LEAVE");
    for (int frame = 0; frame < 2 * OneFade; ++frame) {
        other.IsAccepted("TALK");
        Run(1);
    }
    EXPECT_TRUE(CIsHelpInFront("TALK"));
}
