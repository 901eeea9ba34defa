// The girls of the disc, as a player sees them.
#include <gtest/gtest.h>

#include "Quessa/Actor/CameraRecord.h"
#include "Quessa/Actor/Drawing/RenderMode.h"
#include "Quessa/Actor/Drawing/Shadow.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Package.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tools/Pack/Sources.h"

namespace {

// One girl ready to be drawn: her body's data, the movements that are shared, and an instance of
// her own. Both resources are looked up by name, so their package must be loaded before.
struct Figure {
    explicit Figure(const std::string& name)
        : m_pxActor(qkFindResource<qaActorData>(qkResourceKind::Actor, name)),
          m_pxMovements(qkFindResource<qaActorData>(qkResourceKind::Actor, "figure_moves")),
          m_pxInstance(qaCreateActorInstance(*m_pxActor, qaAnimationKind::Channels, 2)) {
        qaBindAnimation(*m_pxMovements, *m_pxInstance);
    }
    qaActorInstance& operator*() const { return *m_pxInstance; }
    qaActorInstance* operator->() const { return m_pxInstance.get(); }

    const qaAnimSegment* Find(const char* segment) const { return qaFindSegment(m_pxMovements, segment); }
    // The part runs from 0 to 1 through the segment. Sampling sets only places and turns of the
    // nodes; preparing then makes the matrices that drawing and TakePose read. The segment must
    // exist, since the result of Find is used at once.
    void Pose(const char* segment, float part) const {
        qaSampleAnimation(*m_pxInstance, *m_pxMovements, qaFractionToFrame(*Find(segment), part));
        qaPrepActorInstance(*m_pxInstance, true);
    }

    // Copies finished matrices and pairs the nodes by id, so the two actors may number theirs
    // differently. A node that the other lacks gets a default matrix. The other must be prepared
    // first; preparing this one afterwards would replace the copy with its own pose.
    void TakePose(qaActorInstance& other) const {
        m_pxInstance->m_xWorldMatrix = other.m_xWorldMatrix;
        for (qaNodeInstance& node : m_pxInstance->m_axNodes) {
            const qaNodeInstance* same = qaFindNodeById(other, Name::FromHash(node.m_pxNode->m_iId));
            node.m_xMatrix = same ? same->m_xMatrix : qmMatrix();
        }
    }

    // These two belong to the package. They stand before the instance because members are set up
    // in this order and the instance is made from m_pxActor.
    const qaActorData *m_pxActor, *m_pxMovements;
    std::unique_ptr<qaActorInstance> m_pxInstance;
};

// A screen with the package of the girls, in the light of a day.
class Drawing : public testing::Test {
protected:
    Drawing() {
        qaInit();
        qkAdoptPackage(m_xPackage, "girls", WritePackage("girls", ReadPackageFolder(HOUSE "/Disc/Packages/girls")));
        qkLoadPackageResources(m_xPackage, qkAllKinds, qkNoUserTag);
        qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 4);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 1);
        qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
        qdSetFieldOfView(0.9f);
        qaSetAmbientColour({84, 80, 84, 127});
        qaSetLightDirectional(m_xSun, {0.4f, 0.7f, -0.7f});
        qaSetLightColour(m_xSun, {70, 68, 62, 127});
        qaEnableLight(m_xSun, true);
    }

    // Made first and destroyed last, so the frame is there during the whole life of the package.
    Frame m_xFrame{640, 480};
    qkPackage m_xPackage;
    qaLight m_xSun;
};

}  // namespace

TEST_F(Drawing, ShowsTheGirls) {
    qdSetViewLookAt({0, 90, -320}, {0, 74, 0}, 0);
    qdApplyCamera();
    const char *names[] = {"mirel", "tavi", "quila", "elowa"},
               *segments[] = {"seg_breathe1", "seg_walk1", "seg_walk1", "seg_jog1"};
    // The places go from -121 to 113 in steps of 78, and the moments from 0.1 to 0.85 of each
    // segment.
    for (int i = 0; i < 4; ++i) {
        Figure girl(names[i]);
        girl->m_xPosition = {float(i) * 78 - 121, 0, 0};
        girl->m_xOrientation = qmQuatRotationY(float(i) * 0.45f);
        girl.Pose(segments[i], 0.1f + 0.25f * float(i));
        qaDrawActorInstance(*girl, qaPassAll);
    }
    m_xFrame.Expect("actor-girls");
}

// One girl in all modes, in the order of their numbers from the first on.
TEST_F(Drawing, KnowsManyModes) {
    qdSetViewLookAt({0, 0, -700}, {0, 0, 0}, 0);
    qdApplyCamera();
    Figure girl("elowa");

    qdTexture ramp, sky;
    ramp.m_iWidth = 8, ramp.m_iHeight = 2;
    ramp.m_aiTexels.clear();
    for (uint8_t light : {90, 90, 90, 90, 170, 170, 255, 255, 0, 0, 0, 0, 0, 0, 0, 0}) {
        ramp.m_aiTexels.insert(ramp.m_aiTexels.end(), {light, light, light, 255});
    }
    sky.m_iWidth = sky.m_iHeight = 32;
    for (int i = 0; i < 32 * 32; ++i) {
        // Adding the row, i / 32, shifts the pattern by one texel a row, so the stripes are
        // diagonal and four texels wide. Red grows from 0 to 1023 / 4 = 255 at the last texel.
        bool stripe = (i / 32 + i) / 4 % 2;
        sky.m_aiTexels.insert(sky.m_aiTexels.end(), {uint8_t(i / 4), uint8_t(stripe * 200), 255, 255});
    }

    qaRenderModeParameters parameters{.m_xColour = {255, 200, 60, 255},
                                      .m_fWidth = 2,
                                      .m_iThreshold = 90,
                                      .m_eAlphaLight = qaAlphaLight::Camera,
                                      .m_pxLight = &m_xSun,
                                      .m_iIntensity = 80};
    for (int mode = 1; mode <= qaRenderLitAlpha; ++mode) {
        // Eight to a row: mode 1 stands at -4 * 78 + 39 = -273, mode 8 at 273, and mode 9 begins
        // the lower row at -273.
        girl->m_xPosition = {float((mode - 1) % 8 - 4) * 78 + 39, mode > 8 ? -150.0f : 10.0f, 0};
        girl.Pose("seg_walk1", 0.1f);
        parameters.m_pxTexture = mode == qaRenderToon ? &ramp : &sky;
        // These modes go to layer 1 over a normal layer 0; the others take layer 0 themselves.
        // Both layers are set in each round, because the same girl would otherwise keep the mode
        // of the round before.
        bool over = mode >= qaRenderOutline && mode <= qaRenderEnvironment;
        qaSetRenderMode(*girl, 0, over ? qaRenderNormal : mode, &parameters);
        qaSetRenderMode(*girl, 1, over ? mode : qaRenderUntextured, &parameters);
        qaDrawActorInstance(*girl, qaPassAll);
    }
    m_xFrame.Expect("actor-modes");
}

static void DrawGround() {
    constexpr float Size = 40;
    std::vector<qdVertex> slabs;
    // The squares reach from -480 to 480 in x and from -160 to 800 in z. The row is added to i for
    // the colour because 24 is even: without it all rows would begin alike and make stripes.
    for (int i = 0; i < 24 * 24; ++i) {
        float x = float(i % 24 - 12) * Size, z = float(i / 24 - 4) * Size;
        qColour colour = (i / 24 + i) % 2 ? qColour{150, 190, 150, 127} : qColour{170, 205, 160, 127};
        // The corners go round the edge of the square; in another order its sides would cross.
        for (auto [right, far] : {std::pair{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            slabs.push_back({x + Size * float(right), 0, z + Size * float(far), 0, 1, 0, colour});
        }
    }
    qdSetTexture(0, nullptr);
    qdDrawPrimitive(QPRIM_QUADLIST_LOOP, slabs);
}

// She walks past and is drawn every 40 frames: as she is, outlined, toon-lit, and half translucent.
TEST_F(Drawing, WalksPast) {
    qdSetViewLookAt({20, 105, -330}, {0, 66, 0}, 0);
    qdApplyCamera();
    // Drawn before the first shadow, which can only darken what is already in the picture.
    DrawGround();
    Figure girl("mirel"), shadow("girl_shadow");
    girl->m_xPosition = {155, 0, 10};
    girl->m_xOrientation = qmQuatRotationY(-qmPi / 2 + 0.5f);
    qaStartChannelAnimation(*girl, {.m_pxSegment = girl.Find("seg_walk1"), .m_bLoop = true});

    qaRenderModeParameters outline{.m_xColour = {40, 20, 50, 255}, .m_fWidth = 1.2f},
        toon{.m_pxTexture = qkFindResource<qdTexture>(qkResourceKind::Texture, "lightramp"), .m_pxLight = &m_xSun};
    // The pictures are taken at frames 20, 60, 100 and 140, so frame / 40 counts the looks from 0
    // to 3.
    for (int frame = 0; frame < 160; ++frame) {
        qaUpdateActorAnimation(*girl, 1, qaRootMotion::Step);
        // Without adding the step of the root she would walk on the spot. It is added before the
        // skip, so that she also moves on between pictures.
        girl->m_xPosition += girl->m_xRootStep;
        if (frame % 40 != 20) continue;
        qaPrepActorInstance(*girl, true);
        shadow.TakePose(*girl);
        qaEnableStencilShadows();
        qaBeginStencilShadows();
        qaDrawActorInstance(*shadow, qaPassAll);
        qaDrawActorInstance(*girl, qaPassAll);  // her skin is no volume, and not seen there
        qaFillStencilShadows(90);
        qaDisableStencilShadows();

        int look = frame / 40;
        qaSetRenderMode(*girl, 0, look == 2 ? qaRenderToon : qaRenderNormal, &toon);
        qaSetRenderMode(*girl, 1, look == 1 || look == 2 ? qaRenderOutline : qaRenderUntextured, &outline);
        // 64 of 127 is about half. The alpha is global and is set back after her, or later
        // drawings would be translucent too.
        qdSetGlobalAlpha(look == 3 ? 64 : 127);
        qaDrawActorInstance(*girl, qaPassAll);
        qdSetGlobalAlpha(127);
    }
    m_xFrame.Expect("actor-walk");
}

// Each girl with two feelings, a blink and a spoken "o".
TEST_F(Drawing, ShowsFaces) {
    qdSetViewLookAt({0, 118, -100}, {0, 114, 0}, 0);
    qdSetFieldOfView(0.5f, 0.73f);  // of a picture of 160 x 240
    qdApplyCamera();
    const char *names[] = {"mirel", "tavi", "quila", "elowa"},
               *faces[] = {"emotion_happy",       "emotion_surprised",  "emotion_anger", "emotion_sad",
                           "emotion_questioning", "emotion_embarassed", "blink",         "phenome_o"};
    // Each girl appears in both rows: i = 6 is quila with the blink, in the viewport at 320, 240.
    for (int i = 0; i < 8; ++i) {
        Figure girl(names[i % 4]);
        qdSetViewport(i % 4 * 160, i / 4 * 240, 160, 240);
        girl.Pose(("seg_static_" + std::string(faces[i])).c_str(), 0);
        qaDrawActorInstance(*girl, qaPassAll);
    }
    m_xFrame.Expect("actor-faces");
}

// Two squares on two nodes take the black half of a texture, until that is moved to its white half.
TEST(ActorTexture, MovesOnAllNodes) {
    qdTexture halves;
    halves.m_iWidth = 2, halves.m_iHeight = 1;
    halves.m_aiTexels = {0, 0, 0, 255, 255, 255, 255, 255};
    Walker walker;
    for (size_t node : {1, 2}) {
        auto square = std::make_unique<qaMeshBlock>();
        square->m_axMaterials = {{{&halves}}};
        square->m_axPrimitives = {{{}, 0, 6}};
        // All corners take u = 0.25, the middle of the black texel; moved by 0.5 they take 0.75,
        // the middle of the white one.
        for (auto [x, y] : {std::pair(-4.0f, -4.0f), {4, -4}, {-4, 4}, {4, 4}})
            square->m_axVertices.push_back({x, y, 0, 0, 0, 0, qWhite, 0.25f, 0.5f});
        square->m_aiIndices = {0, 1, 2, 1, 2, 3};
        walker.m_xActor.m_axNodes[node].m_pxMesh = std::move(square);
    }
    auto actor = walker.Stand();
    qaSampleAnimationAll(*actor, walker.m_xActor, 0);
    qaPrepActorInstance(*actor, true);
    auto isWhite = [&](size_t x, float way) {
        Frame frame(100, 20);
        qdSetFieldOfView(2 * std::atan(0.05f), 2 * std::atan(0.01f));  // a unit is a pixel
        qdSetViewPosition({0, 0, -1000});
        if (way > 0) qdSetTexCoordGen(0, qdTexCoordGen::Matrix);
        qdSetTextureMatrix(0, qmMatrixSetTranslation({way, 0, 0}));
        qaDrawActorInstance(*actor, qaPassAll);
        // Row 5 of 20 is 5 units above the middle, the height of both nodes. They stand at x = 0
        // and x = 10, which are columns 50 and 60.
        return frame.Read()[5 * 100 + x].r > 200;
    };
    for (size_t x : {50, 60}) EXPECT_TRUE(!isWhite(x, 0) && isWhite(x, 0.5f)) << x;
    // This skin is empty and comes after the instance was made: drawing finds it in the actor's
    // data and then leaves out the meshes of the nodes.
    walker.m_xActor.m_pxSkin = std::make_unique<qaMeshBlock>();
    EXPECT_FALSE(isWhite(50, 0.5f)) << "a skin is shown alone";
}
