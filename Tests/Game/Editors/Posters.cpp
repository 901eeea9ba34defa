/*
 * Composes poster pictures from layers and checks single texels, then follows a finished print or
 * shirt into tasks, outfits and designed faces. The layer test needs no world. The others share
 * the picture store of their fixture and the progress, so what an editor makes can be read back
 * there. The order of calls matters in them: tasks are activated before anything is printed, and
 * outfits are set before a shirt is made.
 */
#include "Game/Editors/PosterPointer.h"
#include "Game/Editors/Shirts.h"
#include "Game/Hub/EditorMode.h"
#include "Tests/Game/PlainPicture.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

constexpr qColour Blue{0, 0, 240, 255}, White{255, 255, 255, 255}, Clear{0, 0, 0, 0};

}  // namespace

TEST(PosterImage, LaterLayersCoverEarlierOnes) {
    constexpr auto Format = qdTextureFormat::RGB5A3;
    auto red = Plain(8, Format, Red), blue = Plain(8, Format, Blue), clear = Plain(8, Format, Clear);
    CPosterImage image;
    image.m_axLayers[0] = {red.get(), true};
    // A width of 0.5 is 8 of the 16 texels. Centred on the far corner the layer would span 12 to
    // 20, so texel 15 turns blue while 11, just outside it, stays red.
    image.m_axLayers[3] = {blue.get(), false, 0.5f, 0.5f, 0.5f, 0.5f};  // half beside the picture
    // A wholly transparent layer on top must let the lower ones through, else neither red nor blue
    // could be read below.
    image.m_axLayers[4] = {clear.get(), true};
    auto picture = qdCreateTexture(16, 16, qdTextureFormat::RGBA8);
    auto at = [&](int x, int y) { return qdTexels(*picture).Load(x, y); };
    image.Compose(*picture, White);
    EXPECT_EQ(at(0, 0), Red);
    EXPECT_EQ(at(15, 15), Blue);
    EXPECT_EQ(at(11, 15), Red);
    // Hiding goes by the layer's index. Layer 3 keeps its picture but is left out, so the red of
    // layer 0 comes back in the corner.
    image.m_iHidden = 3;
    image.Compose(*picture, White);
    EXPECT_EQ(at(15, 15), Red);
    // With layer 0 emptied and 3 still hidden, nothing opaque is left, and the colour given to
    // Compose shows.
    image.m_axLayers[0] = {};
    image.Compose(*picture, White);
    EXPECT_EQ(at(15, 15), White);

    image.m_axLayers[CPosterImage::PrintedLayer] = {clear.get(), true};
    image.m_axLayers[4] = {};
    // Layer 3 is still hidden, so the red in the corner can't be the layer itself: it has to come
    // from what was printed into PrintedLayer.
    image.PrintLayer(3, &Red);
    image.Compose(*picture, White);
    EXPECT_EQ(at(15, 15), Red);
    // A null colour takes the print away again. 99 is beyond the layers and must be ignored, so
    // the corner returns to the white background.
    image.PrintLayer(3, nullptr);
    image.PrintLayer(99, &Red);
    image.Compose(*picture, White);
    EXPECT_EQ(at(15, 15), White);
}

namespace {

struct PrintShop : TaskTest {
    PrintShop()
        : TaskTest("{Task DT Header: {task: 18, repeatable: yes}}, {Task DT Header: {task: 24, repeatable: yes}}") {}

    CPictures m_xPictures;
};

}  // namespace

// The flyer is for somebody. Whoever wants posters hears of it all the same.
TEST_F(PrintShop, ATaskKeepsThePictureForItself) {
    m_xPictures.SetPoster(*qdCreateTexture(128, 128, qdTextureFormat::RGBA8));
    // A copy of the texels, not a pointer, so that it still holds the old picture if a print
    // replaces or overwrites the stored one.
    const std::vector<uint8_t> before = m_xPictures.GetPoster()->m_aiTexels;
    BuildCity(R"(
      - {keyword: refpoint, name: Flyer, entityClass: {Fake Sale Task: {task: {task: 18, person: Ida}}}}
      - {keyword: prop, name: Wall, entityClass: Poster}
      - {keyword: group, name: Walls, capacity: 1, members: [Wall]}
      - {keyword: refpoint, name: Posters, entityClass: {Poster Task: {posters: Walls, hasReminder: yes, reminder: GO, task: {task: 24, person: Ida}}}}
)");
    // Opens a new editor for each print. The background is coloured first, so that a print which
    // reached the stored poster would differ from the old texels. The button is pressed directly,
    // without moving the pointer there.
    auto print = [this] {
        auto shop = Load<CGameMode_Editor>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: refpoint, name: Design, entityClass: Poster Generator}
      - keyword: overlayset
        name: Set
        children:
          - {keyword: textureoverlay, name: Print, width: 40, height: 40, entityClass: PosterButtonBurnImage}
          - {keyword: textureoverlay, name: Pointer, width: 20, height: 20, entityClass: {PosterPointer: {generator: Design, buttonManager: Buttons}}}
      - {keyword: group, name: Buttons, capacity: 1, members: [Print], entityClass: Button Manager}
)",
                                           "poster");
        dynamic_cast<CPosterGenerator&>(*shop->FindNode("Design")).SetBackgroundColour({200, 40, 40, 255});
        dynamic_cast<CScreenButton&>(*shop->FindNode("Print"))
            .OnPress(dynamic_cast<CPosterPointer&>(*shop->FindNode("Pointer")));
        Close(shop);
    };
    // The reminder of 24 is the sign that it has heard of a print. It must be missing before the
    // first one, or the later checks would prove nothing.
    CTask& posters = *CTaskManager::Find()->FindTask(24);
    ASSERT_TRUE(CTasks::Get().ActivateTask(24));
    ASSERT_TRUE(CTasks::Get().ActivateTask(18));  // it is asked first
    EXPECT_FALSE(posters.GetReminderText());
    // The second round shows that another print neither slips past task 18 into the store nor
    // takes the reminder away.
    for (int picture = 0; picture < 2; ++picture) {
        print();
        EXPECT_EQ(m_xPictures.GetPoster()->m_aiTexels, before);
        EXPECT_TRUE(posters.GetReminderText());
    }
}

TEST_F(PrintShop, WhoWearsAShirtGetsItsNewCut) {
    BuildCity("");
    m_xProgress.m_ePlayed = CGirl::Mirel;
    // Tavi's part 21 is taken for the shirt being made and becomes 1095. Quila's part 20 is not,
    // so hers must stay as it is.
    m_xProgress.SetOutfitPart(CGirl::Tavi, CWearTorso, 21);
    m_xProgress.SetOutfitPart(CGirl::Quila, CWearTorso, 20);
    CPosterGenerator design;
    design.SetStyle(2);
    EXPECT_FALSE(CMakeShirt(design, 4));
    EXPECT_TRUE(CMakeShirt(design, 2));
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Tavi, CWearTorso), 1095);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Quila, CWearTorso), 20);
    // Mirel is the played girl, so she is the one who gets the part. Quila's shirt can be looked
    // up as well, though she doesn't wear it.
    CWearShirt(2, 2);
    EXPECT_EQ(m_xProgress.GetOutfitPart(CGirl::Mirel, CWearTorso), 1095);
    EXPECT_EQ(CFindShirt(CGirl::Quila)->m_iStyle, 2);
}

TEST_F(PrintShop, AFaceForTheShowIsNotHerOwn) {
    const auto red = Plain(128, qdTextureFormat::RGBA8, Red), blue = Plain(128, qdTextureFormat::RGBA8, Blue);
    m_xPictures.SetDesignedFace(CGirl::Quila, *red);
    // The address is kept, not the texels: at the end the very same texture must come back,
    // untouched by the blue one.
    const qdTexture* own = m_xPictures.GetDesignedFace(CGirl::Quila);
    // While a line-up with Quila in it is chosen, her face is looked up in another place, which is
    // empty at first. Clearing m_bChosen leads back to her own.
    m_xProgress.m_xLineUp = {true, {CGirl::Mirel, CGirl::Tavi, CGirl::Quila}};
    EXPECT_FALSE(m_xPictures.GetDesignedFace(CGirl::Quila));
    m_xPictures.SetDesignedFace(CGirl::Quila, *blue);
    EXPECT_NE(m_xPictures.GetDesignedFace(CGirl::Quila), own);
    m_xProgress.m_xLineUp.m_bChosen = false;
    EXPECT_EQ(m_xPictures.GetDesignedFace(CGirl::Quila), own);
}
