/*
 * Loads small worlds from YAML, draws their overlays without a window and checks single pixels,
 * matrices, texts or whole reference pictures. Show loads the world and Draw returns its pixels,
 * or a test changes nodes and runs frames before it asks them for their state. Places and sizes in
 * the YAML are in units of a 640 by 480 screen with its origin in the middle and y pointing up,
 * while the display has 320 by 240 pixels, so lengths are halved on the way.
 */
#include "Tests/Pictures.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/Sources.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/View/CameraContext.h"

// A pyramid that stands on the ground.
static std::vector<uint8_t> WritePyramid() {
    auto mesh = std::make_unique<qaMeshBlock>();
    const std::pair<qmVector, qColour> corners[] = {{{0, 100, 0}, {127, 120, 80, 127}},
                                                    {{40, 0, -40}, {120, 60, 60, 127}},
                                                    {{-40, 0, -40}, {60, 120, 60, 127}},
                                                    {{0, 0, 40}, {60, 60, 120, 127}}};
    for (const auto& [place, colour] : corners) {
        mesh->m_axVertices.push_back({place.x, place.y, place.z, 0, 0, -1, colour, 0, 0});
    }
    // Three sides that meet in corner 0. The base is left open.
    mesh->m_aiIndices = {0, 1, 2, 0, 3, 1, 0, 2, 3};
    mesh->m_axMaterials.resize(1);
    // One primitive draws all nine indices, so the count must change along with the list above.
    mesh->m_axPrimitives.push_back({{}, 0, 9});
    qaActorData actor;
    actor.m_iFlags = qaSolidPrimitives;
    // The box is not worked out from the corners, so it has to be kept in step with them by hand.
    actor.m_xMinimum = {-40, 0, -40};
    actor.m_xMaximum = {40, 100, 40};
    actor.m_axNodes.resize(1);
    actor.m_axNodes[0].m_eType = qaNodeType::Mesh;
    actor.m_axNodes[0].m_pxMesh = std::move(mesh);
    return WriteActor(actor);
}

// Screens made of overlays, on a display of half the size that they are laid out for.
class Overlays : public WorldTest {
protected:
    Overlays() : WorldTest(320, 240) {
        std::vector<PackedEntry> entries = ReadPackageFolder(HOUSE "/Tests/Veltra/Overlays/Package");
        // The mesh overlay of the last test asks for this actor by the same name.
        entries.push_back({HashOfName("pyramid"), qkResourceKind::Actor, WritePyramid()});
        Pack("test", entries);
    }

    // What hangs on the screen itself, as a row of YAML.
    void Show(const std::string& overlays) {
        m_pxWorld =
            Load("sectors: [{nodes: [{keyword: overlayset, name: screen, children: [" + overlays + "]}]}]").Get();
        // A failed ASSERT leaves only this helper, not the test that called it.
        ASSERT_TRUE(m_pxWorld->IsRunning());
    }
    template <class T = CVWorldNodeOverlay>
    T& Get(const char* name) const {
        // The name must belong to a node of type T, as the result of the cast is used without a
        // check.
        return *dynamic_cast<T*>(m_pxWorld->FindNode(name));
    }

    // The next frame, before it is cleared.
    std::vector<Console::Colour> Draw() const {
        m_pxEngine->Update();
        // The pixels must be read between the two calls, since the whole frame that follows clears
        // them. The world thus moves on further than this one picture.
        std::vector<Console::Colour> pixels = ReadFrame({0, 0, 320, 240});
        Run(1);
        return pixels;
    }

    CVMode_World* m_pxWorld = nullptr;
};

TEST_F(Overlays, StandOnTheScreen) {
    // "low" has the priority 90 and wins where it overlaps "high", though that comes later and
    // names none. "gone" spans x from 340 to 460, beyond the edge at 320. Its child lies at 400 -
    // 180 = 220, on the screen, but is clipped away with it. "window" ends at x = 160 and cuts
    // "inside", which would reach 190.
    Show(R"(
{keyword: textureoverlay, name: gone, placement: {position: [400, 0]}, width: 120, height: 120, clips: yes, children: [
    {keyword: textureoverlay, name: reaches in, placement: {position: [-180, -60]}, width: 40, height: 40}]},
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
    // A child's colour is multiplied by its parent's, with 127 as one: 220 * 70 / 127 = 121, 200 *
    // 70 / 127 = 110 and 80 * 90 / 127 = 56.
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
        {"what reaches out of a window beyond the edge", 220, -60, Empty},
    };
    for (const auto& c : cases) {
        // Halves the place, moves the origin to the top left corner and turns y around: (-130, 20)
        // becomes column 95 in row 110.
        auto pixel = size_t(int(120 - c.m_fY / 2) * 320 + int(160 + c.m_fX / 2));
        const Console::Colour& found = picture[pixel];
        // The channel that is furthest off decides.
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
    // One second is 60 frames, so after 30 the parent has come from 100 to 0. The child stands 20
    // beside it, which is 10 pixels. The tolerance allows for a frame more or less.
    EXPECT_NEAR(child.GetMatrix()[3][0], (0 + 20) / 2, 2) << "half of the way, on half of the size";
    // Alpha is handed down too: half of 127 is about 64.
    EXPECT_NEAR(child.GetColour().a, 64, 3);
    EXPECT_EQ(child.GetColour().g, 64);
    // Without a curve and a time, a fade has reached its end by the next frame.
    parent.FadePosition(0, 0);
    parent.FadeRotation(90);
    parent.FadeScale(2, 2);
    parent.FadeAlpha(127);
    Run(1);
    EXPECT_NEAR(child.GetMatrix()[3][0], 0, 0.01f);
    // The offset of 20 is doubled by the scale, halved by the display and turned from x to y.
    // Either direction of turning passes.
    EXPECT_NEAR(std::abs(child.GetMatrix()[3][1]), 20, 0.01f) << "turned around its parent, and twice as far from it";
    EXPECT_EQ(child.GetColour().a, 127);

    CVWorldNode* set = m_pxWorld->FindNode("screen");
    // One more than the width of the screen.
    CVGetOverlay(set)->FadePosition(641, 0);
    Run(1);
    EXPECT_FALSE(set->m_bInView) << "all of it stands beside the screen";

    auto* copy = dynamic_cast<CVWorldNodeOverlay*>(child.Clone(*child.GetSector(), &parent));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetOverlayAbove(), &parent);
    // Takes along what hangs on it, so neither child nor copy may be used from here on.
    parent.Destroy();
    EXPECT_FALSE(m_pxWorld->FindNode("child"));
    // Nothing is compared here: the frames after the removal just have to run through.
    Run(2);
}

TEST_F(Overlays, AreCopiedWithTheirSet) {
    Show("{keyword: containeroverlay, name: a, children: [{keyword: stringoverlay, name: b}]}");
    CVGetOverlay(m_pxWorld->FindNode("screen"))->FadeAlpha(0);
    // A set brings its overlays along whether or not children are asked for, and brings them only
    // once when they are.
    for (bool withChildren : {false, true}) {
        CVWorldNode* copy = m_pxWorld->FindNode("screen")->Clone(*m_pxWorld->GetGlobalSector(), nullptr, withChildren);
        ASSERT_EQ(copy->GetChildren().size(), 1u);
        ASSERT_EQ(copy->GetChildren()[0]->GetChildren().size(), 1u);
        // The copied overlay must belong to the new set, not to the one that it was copied from.
        EXPECT_EQ(CVGetOverlay(copy->GetChildren()[0].get())->GetSet(), copy);
        EXPECT_EQ(CVGetOverlay(copy)->m_axChannels[CVOverlayAlpha].Get(), 1) << "a copy is shown from the start";
        // Leaves the original as the only set of that name for the next round.
        copy->Destroy();
    }
}

TEST_F(Overlays, AreCopiedBelowWhatTheyHold) {
    Show(R"(
{keyword: textureoverlay, name: panel, width: 100, height: 100, colour: [200, 60, 60], children: [
    {keyword: textureoverlay, name: label, width: 50, height: 50, colour: [60, 200, 60]}]})");
    CVWorldNode& panel = Get("panel");
    constexpr size_t Middle = 120 * 320 + 160;
    // The middle shows the green label on its red panel. If the copied panel were drawn over the
    // copied label, this pixel would turn red.
    const Console::Colour before = Draw()[Middle];
    panel.Clone(*panel.GetSector(), panel.GetParent(), true);
    EXPECT_EQ(Draw()[Middle], before);
}

TEST_F(Overlays, ShowTexts) {
    Show(R"(
{keyword: stringoverlay, name: text, width: 300, font: text, table: texts, key: HELLO},
{keyword: stringoverlay, name: missing, width: 300, font: text, table: texts, key: NOBODY})");
    auto& text = Get<CVWorldNodeStringOverlay>("text");
    // Runs a frame first, as a change to the overlay shows in its text only after that.
    auto shown = [&] {
        Run(1);
        return text.GetText();
    };
    EXPECT_EQ(shown(), u"Good morning");
    // The key is found without regard to case, and the 1 moves on to the entry after it.
    text.SetStringId(Name("hello"), 1);
    EXPECT_EQ(shown(), u"Who goes out today?") << "the one behind it";
    CVEngine::SetLanguage(2);
    text.SetStringId(Name("hello"));
    // Gives the new language several frames to arrive.
    Run(10);
    EXPECT_EQ(shown(), u"Guten Morgen");
    // The function gets the entry of the current language and returns what is shown in its place.
    // Without it, the plain entry comes back.
    text.m_fnText = [](const std::u16string* entry) { return *entry + u" Quila?"; };
    EXPECT_EQ(shown(), u"Guten Morgen Quila?");
    text.m_fnText = nullptr;
    // A number takes the place of the string id, until another id is set.
    text.SetInteger(-42);
    EXPECT_EQ(shown(), u"-42");
    text.SetFloat(2.345f, 2);
    EXPECT_EQ(shown(), u"2.35");
    text.SetStringId({});
    EXPECT_EQ(shown(), u"");
}

TEST_F(Overlays, StandInTheWorld) {
    auto makeSet = [](const char* mode, const char* x, const char* text) {
        return std::string("{keyword: overlayset, displayMode: ") + mode + ", width: 120, height: 60, " +
               "placement: {position: [" + x + ", 0, 20]}, children: [{keyword: textureboxoverlay, width: 120, " +
               "height: 60, texture: panel, border: 15, borderFraction: 0.35}, {keyword: stringoverlay, width: 110, " +
               "height: 50, font: text, alignX: 1, alignY: 1, table: texts, key: " + text + "}]}";
    };
    // The two sets differ in display mode, place and text only, so the reference picture shows
    // both modes side by side.
    m_pxWorld =
        Load("sectors: [{nodes: [" + makeSet("1", "-60", "HELLO") + ", " + makeSet("2", "80", "ROUND") + "]}]").Get();
    auto camera = MakeRef<CVCamera>();
    // Looks down at the sets from one side, so they are not seen straight on.
    camera->GetTransform()->PlaceLookingAt({-100, 80, -180}, {0, 0, 0});
    m_pxWorld->m_pxCameraContext->AddCamera(camera);
    m_pxWorld->m_pxCameraContext->SetCamera(camera);
    Run(1);
    ExpectPicture("overlays-in-world", Draw(), 320, 240);
}

TEST_F(Overlays, ShowASectorOfAPieChart) {
    // Angles run clockwise from the top, so 90 to 270 fills the lower half. An end before the
    // start fills nothing.
    struct {
        const char* m_sAngles;
        const char* m_sQuarters;  // that are filled, clockwise from the top right one
    } cases[] = {
        {"startAngle: 0, endAngle: 90", "1000"},
        {"startAngle: 90, endAngle: 270", "0110"},
        {"startAngle: 0, endAngle: 360", "1111"},
        {"startAngle: 0, endAngle: -1", "0000"},
    };
    for (const auto& c : cases) {
        Show(std::string("{keyword: textureoverlay, name: pie, width: 200, height: 200, ") +
             "entityClass: {PieChartOverlay: {" + c.m_sAngles + "}}}");
        std::vector<Console::Colour> picture = Draw();
        // Takes pixels from the middle of the screen, with y pointing up, unlike the rows of the
        // picture.
        auto isFilled = [&](int x, int y) { return picture[size_t((120 - y) * 320 + 160 + x)].r > 100; };
        std::string quarters;
        // Clockwise from the top right, in the order of m_sQuarters. The picture is 100 pixels
        // wide on the display, so its radius is 50: (30, 30) is 42 from the middle and inside,
        // (45, 45) is 64 away and outside, though still within the square.
        for (auto [x, y] : {std::pair(1, 1), {1, -1}, {-1, -1}, {-1, 1}}) {
            quarters += isFilled(30 * x, 30 * y) ? '1' : '0';
            EXPECT_FALSE(isFilled(45 * x, 45 * y)) << "a corner, outside of a round picture";
        }
        EXPECT_EQ(quarters, c.m_sQuarters) << c.m_sAngles;
    }
}

TEST_F(Overlays, MakeUpAScreen) {
    // Puts the kinds of overlays together in one picture. The circle has speed 0 and stands still,
    // but the scroller moves, so a different number of frames before Draw would change the result.
    Show(R"(
{keyword: textureoverlay, name: sky, width: 640, height: 480, colour: [70, 110, 170]},
{keyword: textureboxoverlay, name: wide, placement: {position: [-90, 150]}, width: 420, height: 140, texture: panel,
 border: 30, borderFraction: 0.35},
{keyword: textureboxoverlay, name: small, placement: {position: [-90, -60]}, width: 80, height: 240, texture: panel,
 border: 20, borderFraction: 0.35},
{keyword: stringoverlay, name: text, placement: {position: [-90, 150]}, width: 380, height: 120, font: text, wrap: yes,
 shadow: yes, alignX: 1, alignY: 1, scale: 1.3, table: texts, key: BLOCK},
{keyword: stringoverlay, name: help, placement: {position: [-215, 22]}, width: 160, height: 100, font: text, wrap: yes,
 scale: 1.1, table: texts, key: HELP},
{keyword: textureoverlay, name: pie, placement: {position: [220, 150]}, width: 160, height: 160, texture: star,
 entityClass: {PieChartOverlay: {endAngle: 225}}},
{keyword: stringoverlay, name: circle, placement: {position: [-220, -100]}, width: 100, height: 30, pivotY: -1.6, font: text,
 scale: 1.5, table: texts, key: ROUND, entityClass: {CircularStringOverlay: {speed: 0, arc: 300}}},
{keyword: stringoverlay, name: scroller, placement: {position: [0, -220]}, width: 600, height: 40, font: text, scale: 1.5,
 table: texts, key: BLOCK, entityClass: {ScrollingStringOverlay: {speedX: -20, margin: 100}}},
{keyword: textureoverlay, name: frame, placement: {position: [180, -70]}, width: 200, height: 260,
 colour: [200, 200, 220]},
{keyword: meshoverlay, name: girl, placement: {position: [180, -70]}, width: 200, height: 260,
 model: {meshes: [{name: pyramid}]}})");
    ExpectPicture("overlays", Draw(), 320, 240);
}
