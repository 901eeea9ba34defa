/*
 * Checks which button a cursor presses, how the cursor moves and what hiding a panel does to its
 * buttons. The fixture puts a button class of its own in place of the game's, and that one writes
 * its name into a shared string when it is pressed. LoadScreen builds a world from a list of
 * overlays and the names of those that belong to the button manager. The tests then steer with
 * console scripts, run the world for a while and read the string or the cursor's hot spot.
 */
#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Menus/Cursor.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

std::string s_sPressed;

struct NamedButton : CScreenButton {
    // The space after each name keeps several presses apart, so a second press of Wide would read
    // "Wide Wide " and fail the comparison.
    void OnPress(CCursor&) override { s_sPressed += GetName() + ' '; }
};

struct Buttons : WorldTest {
    Buttons() {
        CRegisterGameClasses();
        // Has to come after the game's classes: the overlays below must become NamedButtons, or
        // nothing would be written to s_sPressed.
        CVWorldNodeRegistry::Get().RegisterClass<NamedButton>("CButton");
        s_sPressed.clear();
    }

    // The overlays are put in as they are below "children:", so they need the indentation the
    // tests give them. The group has room for five names, which the first test uses up.
    auto LoadScreen(const std::string& overlays, const std::string& buttons) {
        constexpr const char* Head = R"(
sectors:
  - name: World
    nodes:
      - {keyword: group, name: Buttons, capacity: 5, members: [)";
        return Load(Head + buttons + R"(], entityClass: Button Manager}
      - keyword: overlayset
        name: Set
        children:)" +
                    overlays);
    }
};

}  // namespace

TEST_F(Buttons, TheOneBelowTheCursorIsPressed) {
    auto world = LoadScreen(R"(
          - {keyword: textureoverlay, name: Wide, width: 200, height: 40, entityClass: Button}
          - {keyword: textureoverlay, name: Near, placement: {position: [60, 0]}, width: 100, height: 40, entityClass: Button}
          - {keyword: textureoverlay, name: Top, placement: {position: [300, 0]}, width: 420, height: 10, priority: 90, entityClass: Button}
          - {keyword: textureoverlay, name: Hanging, placement: {position: [0, -100]}, width: 40, height: 40, pivotY: 0, entityClass: Button}
          - {keyword: textureoverlay, name: Off, placement: {position: [-50, 0]}, width: 60, height: 40, priority: 99, entityClass: {Button: {canBeHit: no}}}
          - {keyword: textureoverlay, name: Pointer, width: 20, height: 20, entityClass: {Cursor: {buttonManager: Buttons, hotSpotX: 0.5, hotSpotY: 0.5}}}
)",
                            "Wide, Near, Top, Hanging, Off");
    auto& pointer = dynamic_cast<CCursor&>(*world->FindNode("Pointer"));
    struct {
        float m_fX, m_fY;
        // Edges count as hits: Wide reaches from -100 to 100, so -101 misses. At -40 Off lies
        // above with the higher priority, but it can't be hit. At 40 both Wide and Near are below
        // the cursor, and Near's middle is the closer one. At 100 Top, which begins at 90, wins by
        // its priority. Hanging has its pivot at the top and so covers y from -140 to -100.
        const char* m_sPressed;
    } cases[] = {{-40, 0, "Wide "}, {-100, 20, "Wide "},   {-101, 20, ""},        {40, 15, "Near "},
                 {100, 0, "Top "},  {0, -100, "Hanging "}, {0, -140, "Hanging "}, {0, -99, ""}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.m_fX << ' ' << c.m_fY);
        s_sPressed.clear();
        pointer.FadePosition(c.m_fX, c.m_fY);
        Console::FollowScript("press A");
        Run(6);
        EXPECT_EQ(s_sPressed, c.m_sPressed);
    }
    pointer.FadePosition(316, 0);
    pointer.SetVisible(false);
    Console::FollowScript("hold RIGHT 8");
    Run(12);
    // Eight steps to the right from 316 would lead past 320, where the hot spot is held.
    EXPECT_EQ(pointer.GetHotSpot().x, 320);
    EXPECT_TRUE(pointer.Has(CVNodeVisible)) << "whoever moves it sees it";
}

TEST_F(Buttons, TheCursorIsAsFastAsItsWorldSays) {
    auto world = LoadScreen(R"(
          - {keyword: textureoverlay, name: Pointer, placement: {position: [-300, 0]}, width: 20, height: 20, entityClass: {Cursor: {hotSpotX: 0.25, hotSpotY: 0, speed: 11}}}
)",
                            "");
    const auto& pointer = dynamic_cast<CCursor&>(*world->FindNode("Pointer"));
    Console::FollowScript("hold RIGHT 8\nstick 1 0 -0.5 10");
    Run(25);
    // Eight steps of 11 make 88. The hot spot lies a quarter of the width from the left, which is
    // 5 left of the middle, so x ends near -217. Half a stick for ten steps goes 55 down, and the
    // hot spot at the upper edge is 10 above the middle, so y ends near -45.
    EXPECT_NEAR(pointer.GetHotSpot().x, -300 + 8 * 11 - 5, 0.5f);
    EXPECT_NEAR(pointer.GetHotSpot().y, -10 * 5.5f + 10, 3);
}

TEST_F(Buttons, OfAPanelThatIsHiddenNoneIsPressed) {
    auto world = LoadScreen(R"(
          - keyword: textureoverlay
            name: Panel
            children:
              - {keyword: textureoverlay, name: Wide, width: 200, height: 40, visible: no, entityClass: Button}
          - {keyword: textureoverlay, name: Pointer, width: 20, height: 20, entityClass: {Cursor: {buttonManager: Buttons, hotSpotX: 0.5, hotSpotY: 0.5}}}
)",
                            "Wide");
    const auto press = [&] {
        s_sPressed.clear();
        Console::FollowScript("press A");
        Run(6);
        return s_sPressed;
    };
    EXPECT_EQ(press(), "Wide ") << "that nobody sees it doesn't matter";
    for (bool on : {false, true}) {
        // Wide is invisible from the start and could still be pressed, so switching the panel's
        // buttons off has to do more than hide them. Switching them on makes Wide visible as well.
        CButtonManager::ForEachButton(world->FindNode("Panel"), on);
        EXPECT_EQ(world->FindNode("Wide")->Has(CVNodeVisible), on);
        EXPECT_EQ(press(), on ? "Wide " : "");
    }
}
