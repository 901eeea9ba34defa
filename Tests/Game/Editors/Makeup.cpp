/*
 * Checks painting on a face canvas, then the editors that use it. The first tests stamp, fill and
 * wipe a small canvas directly and compare texels with the bare skin. The later ones load editor
 * worlds, move a pointer or press buttons through console scripts, and run frames so that the
 * presses arrive. The last of them loads incomplete worlds, where an editor only has to go on
 * running.
 */
#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Editors/MakeupPointer.h"
#include "Game/Hub/EditorMode.h"
#include "Tests/Game/Characters/Figures.h"
#include "Tests/Game/PlainPicture.h"
#include "Tests/Game/TaskBook.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

constexpr qColour Skin{200, 160, 140, 255};

// Its mask has a region in each column of 16 texels.
struct Face {
    qColour At(int x, int y = 64) const { return qdTexels(m_xCanvas.GetPicture()).Load(x, y); }
    // With a brush of 8 texels around that place.
    void Stamp(int x, int region, CFaceStroke::Kind kind = CFaceStroke::Paint, int y = 64) {
        // Strokes take places as fractions of the picture, so texel 64 of 128 becomes 0.5.
        m_xCanvas.PaintStroke({kind, m_pxBrush.get(), 0.5f, Red, region}, float(x) / 128, float(y) / 128);
    }

    std::unique_ptr<qdTexture> m_pxSkin = Plain(128, qdTextureFormat::RGBA8, Skin);
    std::unique_ptr<qdTexture> m_pxMask = Plain(128, qdTextureFormat::RGBA8, {});
    // Half transparent, so one coat leaves some skin to see and a second can still be told from
    // it.
    std::unique_ptr<qdTexture> m_pxBrush = Plain(16, qdTextureFormat::RGBA8, {255, 255, 255, 128});
    // Must stay below the textures: members are built in this order, and Make writes the mask and
    // hands skin and mask to the canvas.
    CFaceCanvas m_xCanvas = Make();

private:
    CFaceCanvas Make() const {
        qdTexels mask(*m_pxMask);
        constexpr uint8_t Regions[] = {0, 48, 72, 104, 248, 248, 48, 0};
        // The operators go from left to right: texel 24 is in column 24 / 16 = 1 and gets 48. Only
        // red differs between regions.
        for (int i = 0; i < 128 * 128; ++i) mask.Store(i % 128, i / 128, {Regions[i % 128 / 16], 0, 0, 255});
        return {*m_pxSkin, nullptr, m_pxMask.get()};
    }
};

}  // namespace

TEST(FaceCanvas, PaintStaysInItsRegion) {
    // A region paints where the mask's red is near its own number. So 60 takes in both 48 and 72,
    // each 12 away, but not 104. Where the mask is 0 nothing is painted, even when region 0 is
    // asked for.
    struct {
        int m_iRegion;
        const char* m_sPainted;  // of the eight columns
    } cases[] = {{CFaceLips, ".L....L."},  {CFaceEyes, "..L....."},     {CFaceCheeks, "...L...."},
                 {CFaceWhole, "....LL.."}, {CFaceAnywhere, ".LLLLLL."}, {60, ".LL...L."},
                 {0, "........"}};
    for (const auto& c : cases) {
        Face face;
        std::string painted;
        for (int column = 0; column < 8; ++column) {
            // The middle of a column: the brush reaches about 4 texels to each side and stays
            // clear of the neighbours.
            face.Stamp(column * 16 + 8, c.m_iRegion);
            painted += face.At(column * 16 + 8) == Skin ? '.' : 'L';
        }
        EXPECT_EQ(painted, c.m_sPainted) << c.m_iRegion;
    }
}

TEST(FaceCanvas, TheSamePaintCoversAPlaceOnceInACoat) {
    Face face;
    face.Stamp(24, CFaceLips);
    const qColour once = face.At(24);
    EXPECT_GT(once.r, Skin.r);
    EXPECT_LT(once.g, Skin.g);
    face.Stamp(24, CFaceLips);
    EXPECT_EQ(face.At(24), once);
    // Saving also begins a new coat, so the same stamp that changed nothing a moment ago now
    // covers more of the skin.
    face.m_xCanvas.SaveUndo();
    face.Stamp(24, CFaceLips);
    EXPECT_LT(face.At(24).g, once.g);
    face.m_xCanvas.RestoreUndo();
    EXPECT_EQ(face.At(24), once);
    face.m_xCanvas.RestoreUndo();
    EXPECT_EQ(face.At(24), once) << "only the last coat";
    face.Stamp(24, CFaceLips);
    face.m_xCanvas.SaveUndo();
    face.Stamp(24, CFaceAnywhere, CFaceStroke::Wipe);
    EXPECT_GT(face.At(24).g, once.g) << "the skin comes back";
    face.m_xCanvas.Reset();
    EXPECT_TRUE(face.m_xCanvas.IsBare());
}

TEST(FaceCanvas, FillsMirrorsAndBearsItsEdges) {
    Face face;
    // 0.5 is texel 64, in a column of value 248, so a fill meant for the lips finds none there.
    face.m_xCanvas.FillRegion(0.5f, 0.5f, CFaceLips, &Red);
    EXPECT_TRUE(face.m_xCanvas.IsBare()) << "there are no lips";
    // 0.2 * 128 = 25.6 lies in the second column, of value 48. The height of 1 is just past the
    // last row and must still count as on the face.
    face.m_xCanvas.FillRegion(0.2f, 1, CFaceLips, &Red);
    EXPECT_EQ(face.At(24, 0), Red);
    EXPECT_EQ(face.At(104), Red) << "the other one of that region";
    face.m_xCanvas.FillRegion(0.2f, 1, CFaceLips, nullptr);
    EXPECT_TRUE(face.m_xCanvas.IsBare());

    face.Stamp(40, CFaceEyes);
    // Texel 40 goes to 127 - 40 = 87, where the mask has another region: mirroring copies the
    // paint without asking the mask.
    face.m_xCanvas.MirrorFace(false);
    EXPECT_EQ(face.At(127 - 40), face.At(40));
    face.m_xCanvas.WipeAll();
    // -3 and 130 lie outside the picture and 0 and 127 on its border, so the brush hangs over the
    // edge each time.
    for (int place : {-3, 0, 127, 130}) face.Stamp(place, CFaceAnywhere, CFaceStroke::Smudge, place);
    face.Stamp(64, CFaceWhole, CFaceStroke::Paint, 127);
    EXPECT_NE(face.At(64, 126), Skin);
}

namespace {

struct Mirror : WorldTest {
    Mirror() { CRegisterGameClasses(); }
};

}  // namespace

// With a single palette and a single brush, too.
TEST_F(Mirror, TheTutorialEndsWhenSheHasTriedAll) {
    TaskBook tasks;
    // The tutorial belongs to this task, which has to be active before the editor is loaded.
    tasks.m_axActive = {112};
    auto world = Load<CGameMode_Editor>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: refpoint, name: Shades, entityClass: Makeup Colour Set}
      - {keyword: prop, name: Face, entityClass: MakeupFace}
      - keyword: overlayset
        name: Set
        children:
          - {keyword: textureoverlay, name: Lips, placement: {position: [-200, 0]}, width: 40, height: 40, entityClass: {MakeupButtonBrush: {region: 50}}}
          - {keyword: textureoverlay, name: Show, placement: {position: [-100, 0]}, width: 40, height: 40, entityClass: {MakeupButton: {showsWheel: yes}}}
          - {keyword: textureoverlay, name: Hide, placement: {position: [0, 0]}, width: 40, height: 40, entityClass: {MakeupButton: {hidesWheel: yes, worksOnWheel: yes}}}
          - {keyword: textureoverlay, name: Palette, placement: {position: [100, 0]}, width: 40, height: 40, entityClass: MakeupButtonColourWheel}
          - {keyword: textureoverlay, name: Pointer, width: 20, height: 20, entityClass: {MakeupPointer: {face: Face, buttonManager: Buttons, compacts: [Palette]}}}
      - {keyword: group, name: Buttons, capacity: 4, members: [Lips, Show, Hide, Palette], entityClass: Button Manager}
)");
    ASSERT_TRUE(world->IsRunning());
    auto& pointer = dynamic_cast<CMakeupPointer&>(*world->FindNode("Pointer"));
    // These are the positions given to the buttons in the world above and must be changed together
    // with them.
    constexpr float Lips = -200, Show = -100, Hide = 0, Palette = 100;
    Run(2);
    // Leaving is refused before each of the six presses, the last one included. The brush is
    // pressed again after the wheel was hidden and after the palette, since one try of each button
    // isn't enough here.
    for (float x : {Lips, Show, Hide, Lips, Palette, Lips}) {
        EXPECT_FALSE(pointer.m_xTutorial.AllowsLeaving()) << x;
        pointer.FadePosition(x, 0);
        Console::FollowScript("press A");
        Run(6);
    }
    EXPECT_TRUE(pointer.m_xTutorial.AllowsLeaving());
}

TEST_F(Mirror, OfSlantingButtonsTheOneWithTheNearestDiagonalIsMeant) {
    auto world = Load<CGameMode_Editor>(R"(
sectors:
  - name: World
    nodes:
      - keyword: overlayset
        name: Set
        children:
          - {keyword: textureoverlay, name: Slanting, width: 100, height: 100, entityClass: {MakeupButton: {diagonal: yes}}}
          - {keyword: textureoverlay, name: Pointer, entityClass: MakeupPointer}
)");
    auto& pointer = dynamic_cast<CMakeupPointer&>(*world->FindNode("Pointer"));
    auto& button = dynamic_cast<CScreenButton&>(*world->FindNode("Slanting"));
    // The button is centred on 0, 0 with its diagonal where x equals y, so two of the points are
    // at distance 0. For the third it is |30 - (-30)| = 60, though the point lies within the
    // button's square.
    for (auto [x, y, distance] : {std::tuple(30.f, 30.f, 0.f), {-40.f, -40.f, 0.f}, {30.f, -30.f, 60.f}}) {
        pointer.FadePosition(x, y);
        EXPECT_EQ(button.HitTest(pointer), distance) << x << " " << y;
    }
}

TEST_F(Mirror, APointOfTheScreenLiesOnAFaceOrBesideIt) {
    // The head has to be packed before the world that names it as a mesh is loaded.
    Pack("test", ReadFigures({"figures/mirel_head"}));
    auto world = Load<CGameMode_Editor>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: camera, name: Eye, placement: {position: [0, 110, -300]}}
      - {keyword: prop, name: Cheek, entityClass: StaticMakeupFace, meshes: [{name: mirel_head}]}
)");
    const auto& face = dynamic_cast<const CStaticMakeupFace&>(*world->FindNode("Cheek"));
    // 0, 0 is the middle of the screen, where the camera looks at the head; 300 to the side the
    // view passes it by.
    EXPECT_TRUE(face.HitStaticFace({0, 0}));
    EXPECT_FALSE(face.HitStaticFace({300, 0}));
}

// Whatever is pressed, in worlds that lack what an editor needs.
TEST_F(Mirror, EditorsBearAnything) {
    // Each text is put between the brackets of a node list, hence the commas between its entries.
    // Some worlds lack a face or a canvas, others have numbers that are out of range, such as
    // decal 999, girl 77 or layer -5.
    const char* const nodes[] = {
        R"(
{keyword: textureoverlay, name: Pointer, entityClass: MakeupPointer},
{keyword: prop, name: Lips, entityClass: StaticMakeupFace},
{keyword: simulation_object, name: Mirel, physics: none, entityClass: {Makeup Character: {girl: 0}}},
{keyword: simulation_object, name: Tavi, physics: none, entityClass: {Makeup Character: {girl: 1}}})",
        "{keyword: textureoverlay, name: Pointer, entityClass: PosterPointer}",
        R"(
{keyword: prop, name: Face, entityClass: MakeupFace},
{keyword: textureoverlay, name: Pointer, width: 9, height: 9, entityClass: {MakeupPointer: {face: Face, buttonManager: All}}},
{keyword: textureoverlay, name: B, width: 400, height: 400, entityClass: {MakeupButtonDecal: {decal: 999, mirror: 7, sizeSlider: 5}}},
{keyword: group, name: All, capacity: 1, members: [B], entityClass: Button Manager})",
        R"(
{keyword: refpoint, name: Design, entityClass: Poster Generator},
{keyword: textureoverlay, name: Pointer, width: 9, height: 9, entityClass: {PosterPointer: {generator: Design, canvas: B, buttonManager: All}}},
{keyword: textureoverlay, name: B, width: 400, height: 400, entityClass: {PosterButtonTShirt: {girl: 77}}},
{keyword: textureoverlay, name: C, width: 300, height: 300, entityClass: {PosterButtonSetBaseImage: {layer: -5}}},
{keyword: group, name: All, capacity: 2, members: [B, C], entityClass: Button Manager})"};
    for (const char* node : nodes) {
        // Names the world in the message when a check below fails, since all of them share these
        // lines.
        SCOPED_TRACE(node);
        auto editor = Load<CGameMode_Editor>("sectors: [{name: World, nodes: [" + std::string(node) + "]}]", "editor");
        ASSERT_TRUE(editor->IsRunning());
        for (const char* buttons : {"A", "L", "R", "X", "Y", "B", "RIGHT", "A"}) {
            Console::FollowScript("press " + std::string(buttons));
            Run(5);
        }
        // Closed before the next one is loaded, so that each world meets the presses alone.
        Close(editor);
    }
}
