// Sheets for a person to look at: what a girl can show.
#include "Tests/Game/Characters/GirlTest.h"
#include "Tests/Pictures.h"
#include "Tools/Pack/Sources.h"

namespace {

constexpr int ScreenWidth = 176, Width = 80, Height = 132;  // the middle of a screen

class Looks : public GirlTest {
protected:
    // The base has already packed the plain figures as test. Here that package is written anew
    // with the finished girls and the poses, so the poses have to be added again.
    Looks() : GirlTest({}, ScreenWidth, Height) {
        std::vector<PackedEntry> entries = ReadPackageFolder(HOUSE "/Disc/Packages/girls");
        Name poses = "m_character_g_pose_animations_gc";
        auto imported = ReadGltfActor(HOUSE "/Disc/Packages/figures/m_character_g_pose_animations_gc.glb");
        entries.push_back({poses, qkResourceKind::Actor, WriteActor(imported->m_xActor)});
        Pack("test", entries);
    }
    // Takes the place of the base's Begin: one girl, a light and a camera whose settings the
    // caller gives. She isn't made the played character, so the pad never gets hold of her.
    void Begin(const std::string& camera) {
        m_pxWorld = Load<CGameMode_World>(R"(
lights: 1
sectors:
  - name: World
    atmosphere: {ambientColour: [84, 80, 92], clearColour: [40, 60, 90]}
    nodes:
      - {keyword: dynamic_light, name: Sun, kind: 1, colour: [92, 84, 70], placement: {rotation: [0.36, 0.22, 0, 0.9]}}
      - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}, usesLayers: yes, stepped: yes, channelCount: 24, animData: figure_moves, meshes: [{name: mirel}]}
      - {keyword: camera, name: Camera, )" +
                                          camera + "}\n");
        m_pxHub = std::make_unique<PadHub>(*m_pxWorld);
        m_pxGirl = dynamic_cast<CHubPlayer*>(m_pxWorld->FindNode("Mirel"));
        Run(5);
    }

    // The present picture takes the next place, from left to right and then down.
    void Add() {
        m_pxEngine->Update();
        // Cuts 48 columns from either side, (176 - 80) / 2, and keeps the full height.
        m_axCells.push_back(ReadFrame({(ScreenWidth - Width) / 2, 0, Width, Height}));
        Run(1);
    }
    void Expect(const std::string& name, size_t columns) const {
        // The pictures have to fill their rows: the division drops a remainder, and a row begun
        // but not filled would not fit the sheet.
        size_t rows = m_axCells.size() / columns, width = columns * Width;
        std::vector<Console::Colour> sheet(m_axCells.size() * Width * Height);
        for (size_t i = 0; i < m_axCells.size(); ++i) {
            for (size_t y = 0; y < Height; ++y) {
                // With 9 columns a line of the sheet is 720 wide. Picture 10 is then in row 1,
                // column 1, and its line y begins at (132 + y) * 720 + 80.
                std::copy_n(&m_axCells[i][y * Width], Width,
                            &sheet[(i / columns * Height + y) * width + i % columns * Width]);
            }
        }
        ExpectPicture(name, sheet, int(width), int(rows) * Height);
    }

    std::vector<std::vector<Console::Colour>> m_axCells;
};

}  // namespace

// Each is shown late in its movement: at first it looks like the pose of its first button alone.
TEST_F(Looks, OfAllPoses) {
    Begin("fieldOfView: 0.6, placement: {position: [0, 68, -350]}");
    // Held in a variable, so that it lasts until the end of the test.
    CHubPlayer::Freeze freeze = m_pxGirl->FreezeControls();
    Run(20);
    for (int pose = 0; pose < CPoseCount; ++pose) {
        Name segment = CGetPose(pose).m_sSegment;
        ASSERT_TRUE(m_pxGirl->PlayPose(pose)) << CGetPose(pose).m_sSegment;
        const qaAnimSegment& keys =
            *dynamic_cast<CVAnimatedActorResource&>(*m_pxGirl->GetActor()).FindAnimation(segment);
        m_pxGirl->SetVisible(false);  // drawing takes most of the time
        // Two thirds of the movement in ticks: 90 units at one per tick make 60 frames.
        Run((keys.m_iEnd - keys.m_iStart) / keys.UnitsPerTick() * 2 / 3);
        m_pxGirl->SetVisible(true);
        Add();
        m_pxGirl->StopAction();
        // Each pose has to be over before the next, or it would show in that picture.
        EXPECT_EQ(m_pxGirl->GetCurrentPose(), -1);
    }
    Expect("girl-poses", 9);
}

TEST_F(Looks, OfAllFeelings) {
    Begin("fieldOfView: 0.5, placement: {position: [0, 116, -170]}");
    // A blink could fall on the moment of a picture and close her eyes in it.
    m_pxGirl->m_xFace->m_bBlinks = false;
    m_pxGirl->PlayAction("seg_posebreathe");  // looks ahead
    Run(20);
    for (int emotion = 0; emotion < CFacialExpression::Neutral; ++emotion) {
        // Only the event is sent, without a voice, as it alone sets the face. Neutral ends the
        // loop and gets no picture.
        m_pxGirl->OnSpeech({.m_eState = CSpeechEvent::Starts, .m_iLine = 0, .m_iEmotion = emotion});
        Run(2);
        Add();
    }
    Expect("girl-feelings", 4);
}
