/*
 * Checks the line of help that shows the most urgent message, the label that names a place, and
 * the prompt that a place offers once per visit. Messages are known by their text, and a request
 * shows only after frames have run, as the message in front fades out before the next fades in.
 */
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

    // Frames enough for one fade, in or out; changing messages takes two.
    static constexpr int OneFade = 11;
    float GetAlpha(const char* node) const {
        return dynamic_cast<CVWorldNodeOverlay*>(m_pxWorld->FindNode(node))->m_axChannels[CVOverlayAlpha].Get();
    }

    Ref<CVMode_World> m_pxWorld;
};

}  // namespace

TEST_F(Help, TheMostUrgentMessageIsInFront) {
    CShowContextHelp("TALK", true);
    EXPECT_FALSE(CIsContextHelpInFront("TALK")) << "nobody has seen it yet";
    Run(2);
    EXPECT_TRUE(CIsContextHelpInFront("TALK"));
    Run(OneFade);
    CShowContextHelp("PHOTO", true, 100);
    Run(1);
    // Asking again must not bring it back before PHOTO, whose 100 makes it more urgent.
    CShowContextHelp("TALK", true);  // places say so in each frame
    Run(1);
    EXPECT_FALSE(CIsContextHelpInFront("TALK"));
    EXPECT_FALSE(CIsContextHelpInFront("PHOTO")) << "the first one still fades";
    Run(OneFade);
    EXPECT_TRUE(CIsContextHelpInFront("PHOTO"));
    CShowContextHelp("PHOTO", false);
    Run(2 * OneFade);
    EXPECT_TRUE(CIsContextHelpInFront("TALK"));

    // It comes back in place when it is wanted again while it goes.
    CShowContextHelp("TALK", false);
    Run(2);
    CShowContextHelp("TALK", true);
    Run(OneFade);
    EXPECT_TRUE(CIsContextHelpInFront("TALK"));
    CRemoveContextHelp("TALK");
    // Removing does not fade: it is gone before another frame runs.
    EXPECT_EQ(GetAlpha("Help"), 0);
}

TEST_F(Help, FiveMessagesAreEnough) {
    for (const char* text : {"1", "2", "3", "4", "5", "6"}) CShowContextHelp(text, true, 0, 0.5f);
    CShowContextHelp("LAST", true);
    Run(60);
    // LAST is asked for again, as there may have been no room for it while the others, half a
    // second each, were there.
    CShowContextHelp("LAST", true);
    Run(2 * OneFade);
    EXPECT_TRUE(CIsContextHelpInFront("LAST")) << "the others went when their time was over";
}

TEST_F(Help, ThePlaceIsNamedForAWhile) {
    CShowLocationLabel(u"Garden");
    Run(OneFade);
    EXPECT_NEAR(GetAlpha("Place"), 1, 0.01);
    EXPECT_NEAR(GetAlpha("Frame"), 0.5, 0.01);
    // The label stays for 180 frames before it fades.
    Run(180 + OneFade);
    EXPECT_EQ(GetAlpha("Place"), 0);
}

TEST_F(Help, APlaceOffersItselfOncePerVisit) {
    CPrompt leave;
    auto isThere = [&](bool isInRange) {
        leave.Update(isInRange, "LEAVE");
        Run(2 * OneFade);
        return CIsContextHelpInFront("LEAVE");
    };
    EXPECT_TRUE(isThere(true));
    // This holds until she has been out of range once.
    leave.Withdraw();
    EXPECT_FALSE(isThere(true)) << "she has taken it";
    EXPECT_FALSE(isThere(false));
    EXPECT_TRUE(isThere(true));
    for (bool isOnlyOnFoot : {false, true}) {
        leave.m_bOnlyOnFoot = isOnlyOnFoot;
        // Being put there counts as a new visit, unless the prompt is only for those who come on
        // foot.
        qkGenerateEvent("main_character_teleported", "");
        EXPECT_EQ(isThere(true), !isOnlyOnFoot) << "she was put there";
    }
}
