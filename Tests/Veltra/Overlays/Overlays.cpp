#include "Tests/Pictures.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/Sources.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/StringOverlay.h"

// Screens made of overlays, on a display of half the size that they are laid out for.
class Overlays : public WorldTest {
protected:
    Overlays() : WorldTest(320, 240) { Pack("test", ReadPackageFolder(HOUSE "/Disc/Packages/title")); }

    // What hangs on the screen itself, as a row of YAML.
    void Show(const std::string& overlays) {
        m_pxWorld =
            Load("sectors: [{nodes: [{keyword: overlayset, name: screen, children: [" + overlays + "]}]}]").Get();
        ASSERT_TRUE(m_pxWorld->IsRunning());
    }
    template <class T = CVWorldNodeOverlay>
    T& Get(const char* name) const {
        return *dynamic_cast<T*>(m_pxWorld->FindNode(name));
    }

    // The next frame, before it is cleared.
    std::vector<Console::Colour> Draw() const {
        m_pxEngine->Update();
        std::vector<Console::Colour> pixels(320 * 240);
        Console::CopyToPicture({0, 0, 320, 240}, pixels);
        for (Console::Colour& pixel : pixels) pixel.a = 255;
        Run(1);
        return pixels;
    }

    CVMode_World* m_pxWorld = nullptr;
};

TEST_F(Overlays, StandOnTheScreen) {
    Show(R"(
{keyword: textureoverlay, name: low, priority: 90, placement: {position: [-160, 0]}, width: 100, height: 100,
 colour: [200, 60, 60]},
{keyword: textureoverlay, name: high, placement: {position: [-120, 40]}, width: 100, height: 100,
 colour: [60, 200, 60]},
{keyword: textureoverlay, name: window, placement: {position: [100, 0]}, width: 120, height: 120, clips: yes,
 colour: [70, 70, 90], children: [
    {keyword: textureoverlay, name: inside, placement: {position: [50, 50]}, width: 80, height: 80,
     colour: [220, 200, 80]}]},
{keyword: textureoverlay, name: beside, placement: {position: [240, -60]}, width: 60, height: 60, pivotX: 0, pivotY: 0,
 colour: [80, 160, 220]})");
    std::vector<Console::Colour> picture = Draw();
    constexpr Console::Colour Empty{0, 0, 0}, Red{200, 60, 60}, Green{60, 200, 60}, Grey{70, 70, 90};
    constexpr Console::Colour Dimmed{121, 110, 56}, Blue{80, 160, 220};
    struct {
        const char* m_sWhat;
        float m_fX, m_fY;
        Console::Colour m_xColour;
    } cases[] = {
        {"a higher priority covers a lower one", -130, 20, Red},
        {"beside it", -100, 70, Green},
        {"a corner", -208, 48, Red},
        {"outside of the corner", -212, 48, Empty},
        {"a window", 70, 0, Grey},
        {"what is in it, in its light", 156, 56, Dimmed},
        {"cut off at its edge", 164, 56, Empty},
        {"which does not cut what stands beside it", 242, -62, Blue},
        {"that hangs on its top left corner", 238, -58, Empty},
    };
    for (const auto& c : cases) {
        auto pixel = size_t(int(120 - c.m_fY / 2) * 320 + int(160 + c.m_fX / 2));
        const Console::Colour& found = picture[pixel];
        int off = std::max(
            {std::abs(found.r - c.m_xColour.r), std::abs(found.g - c.m_xColour.g), std::abs(found.b - c.m_xColour.b)});
        EXPECT_LE(off, PictureTolerance) << c.m_sWhat;
    }
}

TEST_F(Overlays, FollowWhatTheyHangOn) {
    Show(R"(
{keyword: textureoverlay, name: parent, placement: {position: [100, 50]}, colour: [127, 64, 0], children: [
    {keyword: textureoverlay, name: child, placement: {position: [20, 0]}}]})");
    CVWorldNodeOverlay &parent = Get("parent"), &child = Get("child");
    parent.FadePosition(-100, 0, CVCurve::Linear, 1);
    parent.FadeAlpha(0, CVCurve::Linear, 1);
    Run(30);
    EXPECT_NEAR(child.GetMatrix()[3][0], (0 + 20) / 2, 2) << "half of the way, on half of the size";
    EXPECT_NEAR(child.GetColour().a, 64, 3);
    EXPECT_EQ(child.GetColour().g, 64);
    parent.FadePosition(0, 0);
    parent.FadeRotation(90);
    parent.FadeScale(2, 2);
    parent.FadeAlpha(127);
    Run(1);
    EXPECT_NEAR(child.GetMatrix()[3][0], 0, 0.01f);
    EXPECT_NEAR(std::abs(child.GetMatrix()[3][1]), 20, 0.01f) << "turned around its parent, and twice as far from it";
    EXPECT_EQ(child.GetColour().a, 127);

    auto* copy = dynamic_cast<CVWorldNodeOverlay*>(child.Clone(*child.GetSector(), &parent));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetOverlayAbove(), &parent);
    parent.Destroy();
    EXPECT_FALSE(m_pxWorld->FindNode("child"));
    Run(2);
}

TEST_F(Overlays, LookLikeThis) {
    Show(R"(
{keyword: textureboxoverlay, name: panel, width: 500, height: 300, texture: title, border: 30, borderFraction: 0.1},
{keyword: stringoverlay, name: text, placement: {position: [-110, 60]}, width: 240, height: 120, font: text, wrap: yes,
 shadow: yes, alignX: 1, scale: 1.5},
{keyword: textureoverlay, name: pie, placement: {position: [130, 60]}, width: 120, height: 120, texture: title,
 entityClass: {PieChartOverlay: {endAngle: 225}}},
{keyword: stringoverlay, name: circle, placement: {position: [130, -70]}, width: 120, height: 50, pivotY: 0, font: text,
 entityClass: {CircularStringOverlay: {speed: 0}}},
{keyword: stringoverlay, name: scroller, placement: {position: [-110, -100]}, width: 240, height: 30, font: text,
 entityClass: {ScrollingStringOverlay: {speedX: -20, margin: 60}}})");
    Get<CVWorldNodeStringOverlay>("text").SetText(u"Mirel, Tavi, Quila and Elowa walk home.");
    Get<CVWorldNodeStringOverlay>("circle").SetText(u"round and round");
    Get<CVWorldNodeStringOverlay>("scroller").SetText(u"It was a long day in the city, and the sun goes down.");
    ExpectPicture("overlays", Draw(), 320, 240);
}
