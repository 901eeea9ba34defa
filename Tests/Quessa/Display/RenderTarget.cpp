/*
 * Checks drawing into textures and copying the screen into one. In both tests the title picture is
 * packed and read back as a splash, which gives the scenes something to show. The first test fills
 * a render texture per format, returns to the screen and uses those textures as pictures on
 * standing quads. The second asks for a grab and lets qdFlip carry it out over several frames.
 */
#include "Quessa/Display/RenderTarget.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/ScreenGrab.h"
#include "Quessa/Display/Splash.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Tests/Frame.h"
#include "Tools/Pack/TextureWriter.h"

static std::unique_ptr<qkResource> LoadTitle() {
    auto title = Console::ReadPng(HOUSE "/Disc/Packages/title/title.png");
    return qkReadResource(qkResourceKind::Splash, WriteTexture(*title));
}

// A picture on a screen that stands in the world.
static void DrawScreen(qdTexture& picture, float x, float y, float width, float turn) {
    // Width is half the width of the screen, as the corners run from -width to width. For a 512 x
    // 448 picture and a width of 60, height is 60 * 448 / 512 = 52.5, which keeps the proportions.
    float height = width * float(picture.m_iHeight) / float(picture.m_iWidth);
    qdVertex corners[] = {{.x = -width, .y = height},
                          {.x = -width, .y = -height, .v = 1},
                          {.x = width, .y = height, .u = 1},
                          {.x = width, .y = -height, .u = 1, .v = 1}};
    qdSetObjectMatrix(qmMatrixSetPosition(qmMatrixRotateY(turn), {x, y, 300}));
    qdSetTexture(0, &picture);
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}

TEST(RenderTarget, ShowsASceneOnScreensWithinAnother) {
    Frame frame(512, 448);
    auto title = LoadTitle();
    ASSERT_TRUE(title);
    constexpr qdTextureFormat formats[] = {qdTextureFormat::RGBA8, qdTextureFormat::RGB5A3, qdTextureFormat::RGB565,
                                           qdTextureFormat::I8,    qdTextureFormat::I4,     qdTextureFormat::I8Alpha};
    std::vector<std::unique_ptr<qdRenderTexture>> screens;
    for (qdTextureFormat format : formats) {
        screens.push_back(qdCreateRenderTexture(512, 448, format));
        ASSERT_TRUE(screens.back());
        qdSetRenderTarget(screens.back().get(), {0, 0, 0, 64}, qdTargetClearColour | qdTargetClearDepth);
        qdDrawSplash(dynamic_cast<qdTexture&>(*title), 40, 40);
    }
    // Drawing must go back to the screen before the textures filled above can be shown on it.
    qdSetRenderTarget(nullptr, {40, 60, 90, 127}, qdTargetClearColour | qdTargetClearDepth);
    qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, 0);
    // Three columns and two rows: i = 5 gives column 2, so x = 140, y = -70 and a turn of 0.6.
    for (int i = 0; i < 6; ++i) {
        DrawScreen(*screens[size_t(i)], float(i % 3 - 1) * 140, i < 3 ? 70 : -70, 60, float(i % 3 - 1) * 0.6f);
    }
    frame.Expect("display-render-targets");
}

TEST(ScreenGrab, TakesThePictureAfterTwoFrames) {
    Frame frame(512, 448);
    auto title = LoadTitle();
    auto photograph = qdCreateTexture(128, 128, qdTextureFormat::RGB5A3);
    qdRequestScreenGrab(100, 240, 160, 160, *photograph);
    // The request is still waiting after two flips and done after the third. Done is seen for one
    // frame, and the next flip leaves None, so a caller has to ask every frame.
    for (qdGrabState state : {qdGrabState::Requested, qdGrabState::Requested, qdGrabState::Done, qdGrabState::None}) {
        qdDrawSplash(dynamic_cast<qdTexture&>(*title));
        qdFlip({}, false);
        EXPECT_EQ(qdGetScreenGrabResult(), state);
    }
    qdClear({40, 60, 90, 127}, qdClearColour | qdClearDepth);
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
    qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAdd);  // which a splash doesn't take over
    qdDrawSplash(*photograph);
    frame.Expect("display-screen-grab");

    // A grab can't be written in the compressed format, which shows as Failed once the flips are
    // over, not when it is requested.
    auto compressed = qdCreateTexture(128, 128, qdTextureFormat::Compressed);
    qdRequestScreenGrab(0, 0, 128, 128, *compressed);
    for (int i = 0; i < 3; ++i) qdFlip({}, false);
    EXPECT_EQ(qdGetScreenGrabResult(), qdGrabState::Failed);

    qdRequestScreenGrab(0, 0, 128, 128, *photograph);
    // The texture goes while its grab is still waiting. The request is dropped with it, so the
    // result is None and not Done.
    photograph.reset();
    for (int i = 0; i < 3; ++i) qdFlip({}, false);
    EXPECT_EQ(qdGetScreenGrabResult(), qdGrabState::None);
}
