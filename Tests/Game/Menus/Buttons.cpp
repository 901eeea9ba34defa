#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Menus/Cursor.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

std::string s_sPressed;

struct NamedButton : CScreenButton {
    void OnPress(CCursor&) override { s_sPressed += GetName() + ' '; }
};

struct Buttons : WorldTest {
    Buttons() {
        CRegisterGameClasses();
        CVNodeRegistry::Get().RegisterClass<NamedButton>("CButton");
        s_sPressed.clear();
    }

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
        const char* m_sPressed;
    } cases[] = {{-40, 0, "Wide "}, {-100, 20, "Wide "},   {-108, 20, "Wide "},   {-109, 20, ""}, {40, 15, "Near "},
                 {100, 0, "Top "},  {0, -100, "Hanging "}, {0, -140, "Hanging "}, {0, -90, ""}};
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
    EXPECT_EQ(pointer.GetHotSpot().x, 320);
    EXPECT_TRUE(pointer.Has(CVNodeVisible)) << "whoever moves it sees it";
}

TEST_F(Buttons, OnALongWayTheCursorSpeedsUpButNeverOnAButton) {
    struct {
        int m_iSpeed, m_iButtonWidth, m_iFrames;
        float m_fWay;
    } cases[] = {{5, 1, 40, 200}, {11, 1, 8, 40}, {11, 1, 40, 359}, {11, 640, 40, 200}, {3, 1, 40, 120}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.m_iSpeed << ' ' << c.m_iButtonWidth << ' ' << c.m_iFrames);
        const std::string button = "width: " + std::to_string(c.m_iButtonWidth), speed = std::to_string(c.m_iSpeed);
        auto world = LoadScreen(R"(
          - {keyword: textureoverlay, name: Wide, height: 40, entityClass: Button, )" +
                                    button + R"(}
          - {keyword: textureoverlay, name: Pointer, placement: {position: [-300, 0]}, width: 20, height: 20, entityClass: {Cursor: {buttonManager: Buttons, speed: )" +
                                    speed + R"(}}}
)",
                                "Wide");
        Console::FollowScript("hold RIGHT " + std::to_string(c.m_iFrames));
        Run(c.m_iFrames + 5);
        EXPECT_NEAR(dynamic_cast<CCursor&>(*world->FindNode("Pointer")).GetHotSpot().x, c.m_fWay - 300, 0.5f);
        m_pxEngine->m_xModes.QueueRemove(*world);
        world = nullptr;
        Run(3);
    }
}

TEST_F(Buttons, TheDirectionalPadGoesFromOneToTheNext) {
    auto world = LoadScreen(R"(
          - {keyword: textureoverlay, name: Here, width: 40, height: 40, entityClass: Button}
          - {keyword: textureoverlay, name: Right, placement: {position: [60, 10]}, width: 40, height: 40, entityClass: Button}
          - {keyword: textureoverlay, name: Below, placement: {position: [0, -80]}, width: 40, height: 40, entityClass: Button}
          - {keyword: textureoverlay, name: Hidden, placement: {position: [0, -50]}, width: 10, height: 10, visible: no, entityClass: Button}
          - {keyword: textureoverlay, name: Pointer, width: 20, height: 20, entityClass: {Cursor: {buttonManager: Buttons, hotSpotX: 0.5, hotSpotY: 0.5}}}
)",
                            "Here, Right, Below, Hidden");
    auto& pointer = dynamic_cast<CCursor&>(*world->FindNode("Pointer"));
    struct {
        const char* m_sKey;
        float m_fX, m_fY;
    } cases[] = {{"RIGHT", 60, 10}, {"LEFT", 0, 0}, {"DOWN", 0, -80}, {"LEFT", -10, -80}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.m_sKey);
        Console::FollowScript(std::string("press ") + c.m_sKey);
        Run(6);
        EXPECT_EQ(pointer.GetHotSpot().x, c.m_fX);
        EXPECT_EQ(pointer.GetHotSpot().y, c.m_fY);
    }
}
