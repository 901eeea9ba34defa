// What the display draws, as pictures.
#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Sprite.h"
#include "Quessa/Display/Textures/Texels.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Display/VertexBuffer.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Ball.h"

// Letters that show at once when they are turned or mirrored.
static std::unique_ptr<qdTexture> MakeLetter(char letter, const qColour& paper) {
    struct {
        char m_cLetter;
        const char* m_asRows[7];
    } static constexpr Letters[] = {
        {'F', {"#####", "#....", "#....", "####.", "#....", "#....", "#...."}},
        {'R', {"####.", "#...#", "#...#", "####.", "#.#..", "#..#.", "#...#"}},
        {'G', {".###.", "#...#", "#....", "#..##", "#...#", "#...#", ".###."}},
        {'P', {"####.", "#...#", "#...#", "####.", "#....", "#....", "#...."}},
        {'J', {"..###", "...#.", "...#.", "...#.", "...#.", "#..#.", ".##.."}},
        {'L', {"#....", "#....", "#....", "#....", "#....", "#....", "#####"}},
    };
    // The border keeps the letter off the edges, so a texture of 9 x 11 texels has plain paper all
    // round, also where clamping stretches its edge.
    constexpr int Border = 2, Width = 5 + 2 * Border, Height = 7 + 2 * Border;
    auto texture = qdCreateTexture(Width, Height, qdTextureFormat::RGBA8);
    qdTexels texels(*texture);
    // Paper goes everywhere first, so a letter that is not in the table gives a blank sheet.
    for (int y = 0; y < Height; ++y) {
        for (int x = 0; x < Width; ++x) texels.Store(x, y, paper);
    }
    for (const auto& candidate : Letters) {
        if (candidate.m_cLetter != letter) continue;
        for (int y = 0; y < 7; ++y) {
            for (int x = 0; x < 5; ++x) {
                if (candidate.m_asRows[y][x] == '#') texels.Store(x + Border, y + Border, {20, 20, 30, 255});
            }
        }
    }
    return texture;
}

// Each face carries its letter upright for who stands before it.
static void DrawCube(float half) {
    struct {
        char m_cLetter;
        qmVector m_xNormal, m_xUp;
        qColour m_xPaper;
    } faces[] = {
        {'F', {0, 0, -1}, {0, 1, 0}, {250, 210, 90, 255}}, {'R', {1, 0, 0}, {0, 1, 0}, {240, 130, 110, 255}},
        {'G', {0, 0, 1}, {0, 1, 0}, {130, 200, 120, 255}}, {'L', {-1, 0, 0}, {0, 1, 0}, {120, 170, 230, 255}},
        {'P', {0, 1, 0}, {0, 0, 1}, {230, 230, 230, 255}}, {'J', {0, -1, 0}, {0, 0, -1}, {190, 140, 220, 255}},
    };
    for (const auto& face : faces) {
        // x to the right, y up and z away from the viewer: a left hand.
        qmVector right = qmCross(face.m_xUp, -face.m_xNormal);
        std::vector<qdVertex> corners;
        for (int i = 0; i < 4; ++i) {
            // The normal moves the corner out to the face and the other two vectors move it to its
            // place there. The first two corners are the left ones, and the odd ones are the upper
            // ones, where v is 0.
            qmVector at = (face.m_xNormal + right * (i < 2 ? -1.f : 1.f) + face.m_xUp * (i & 1 ? 1.f : -1.f)) * half;
            corners.push_back({at.x, at.y, at.z, face.m_xNormal.x, face.m_xNormal.y, face.m_xNormal.z, qWhite,
                               float(i / 2), float(1 - i % 2)});
        }
        auto letter = MakeLetter(face.m_cLetter, face.m_xPaper);
        qdSetTexture(0, letter.get());
        qdDrawPrimitive(QPRIM_QUADLIST, corners);
    }
}

// The left cube shows its fronts, the right one its backs from within.
TEST(Drawing, ShowsACubeFromOutsideAndFromInside) {
    Frame frame(512, 448);
    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 1);
    qdSetViewLookAt({80, 130, -300}, {0, 0, 0}, 0);
    // The cubes reach 50 to each side of -90 and 90, so they do not overlap.
    qdSetObjectMatrix(qmMatrixSetTranslation({-90, 0, 0}));
    qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
    DrawCube(50);
    qdSetObjectMatrix(qmMatrixSetTranslation({90, 0, 0}));
    qdSetRenderState(QRENDERSTATE_CULLMODE, 2);
    DrawCube(50);
    frame.Expect("display-cube");
}

// A rectangle in pixels from the top left, with a colour for each corner: left top, left bottom, right top, right
// bottom.
static void DrawRectangle(float x, float y, float width, float height, const std::array<qColour, 4>& colours) {
    std::array<qdVertex2D, 4> corners;
    for (size_t i = 0; i < 4; ++i) {
        // The number of the corner gives its side, so corner 2 has right 1 and bottom 0. The same
        // two values serve as texture coordinates, with v growing downwards like y.
        float right = float(i / 2), bottom = float(i % 2);
        corners[i] = {x + right * width, y + bottom * height, -1, colours[i], right, bottom};
    }
    qdProjectionChange projection(qdProjection::Pixels);
    qdDrawPrimitive(QPRIM_TRISTRIP, std::span<const qdVertex2D>(corners));
}

// The modes in the order of qdBlendMode, row by row. Below lies orange over blue whose alpha falls from top to bottom;
// above it a green whose alpha grows from left to right.
TEST(Drawing, BlendsInEveryMode) {
    Frame frame(400, 300);
    // All rectangles have the same depth, so the depth test must let the later ones over the
    // earlier ones.
    qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareAlways);
    for (int mode = 0; mode < 12; ++mode) {
        // Four modes to a row of cells that are 100 pixels wide: mode 6 begins at 200, 100.
        float left = float(mode % 4) * 100, top = float(mode / 4) * 100;
        // The ground is drawn without blending, so that its own colour and alpha stand in the
        // frame for the mode to work on.
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, 0);
        DrawRectangle(left + 5, top + 5, 90, 90,
                      {{{240, 150, 40, 127}, {40, 60, 200, 1}, {240, 150, 40, 127}, {40, 60, 200, 1}}});
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, mode);
        // The inner rectangle leaves 15 pixels of the ground visible all round, to compare the
        // mixture with.
        DrawRectangle(left + 20, top + 20, 60, 60,
                      {{{40, 160, 80, 1}, {40, 160, 80, 1}, {40, 160, 80, 127}, {40, 160, 80, 127}}});
    }
    frame.Expect("display-blend-modes");
}

static void DrawCell(int cell, const qColour& colour = qWhite) {
    // Cell 6 is the third of the second row and begins at 210, 110. The gap of 20 pixels keeps
    // neighbours apart.
    DrawRectangle(float(cell % 4) * 100 + 10, float(cell / 4) * 100 + 10, 80, 80, {colour, colour, colour, colour});
}

// Row by row: a texture, tinted, by itself, without green; clamped, scrolled, turned, and placed by the position;
// darkened by a second texture, with global alpha, with an alpha test, and with another palette.
TEST(Drawing, CombinesTexturesAndColours) {
    Frame frame(400, 300);
    auto letter = MakeLetter('G', {250, 210, 90, 255});
    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 1);
    // The cells share one depth, and cell 10 is drawn twice in the same place.
    qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdSetTexture(0, letter.get());
    DrawCell(0);
    constexpr qColour Pink{127, 60, 90, 127};
    DrawCell(1, Pink);
    {
        // The same colour as in the cell before, which must make no difference to the texture now.
        qdStateChange change(QRENDERSTATE_TEXTUREMODULATE, 0);
        DrawCell(2, Pink);
    }
    {
        qdStateChange change(QRENDERSTATE_COLOURWRITE, 2 | 8);
        DrawCell(3);
    }

    // Doubled coordinates run beyond 0 to 1. As repeating is off for this cell, the edge texels
    // fill the rest, and the letter appears small amid its paper.
    qmMatrix larger = qmMatrixSetScaleTranslation({-0.5f, -0.5f, 0}, {2, 2, 1});
    qdSetTexCoordGen(0, qdTexCoordGen::Matrix);
    qdSetTextureMatrix(0, larger);
    qdSetDisplayValue(0, false, false);
    DrawCell(4);
    qdResetTexCoordGen(0);
    // The scroll belongs to the texture and not to the stage, so it has to go back to 0 before the
    // letter is used again.
    letter->m_fScrollU = 0.5f;
    DrawCell(5);
    letter->m_fScrollU = 0;
    // The next cells turn and stretch the coordinates beyond the texture and are to show it
    // repeated.
    qdSetDisplayValue(0, true, true);
    qdSetTexCoordGen(0, qdTexCoordGen::Matrix);
    // The angle is in radians, and the turn goes about the coordinates 0, 0, a corner of the
    // texture and not its middle.
    qdSetTextureMatrix(0, qmMatrixRotateZ(0.5f));
    DrawCell(6);
    qdSetTexCoordGen(0, qdTexCoordGen::Position);
    // At 0.02 for each pixel the texture repeats after 50 pixels, so this cell, from x 310 to 390,
    // shows u from 6.2 to 7.8.
    qdSetTextureMatrix(0, qmMatrixSetScale({0.02f, 0.02f, 1}));
    DrawCell(7);
    qdResetTexCoordGen(0);

    // The paper is grey and the letter nearly black, so the first texture is darkened a little
    // everywhere and strongly along the L.
    auto shade = MakeLetter('L', {127, 127, 127, 255});
    qdSetTexture(1, shade.get());
    DrawCell(8);
    // The second stage would darken the remaining cells as well if it stayed set.
    qdSetTexture(1, nullptr);
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
    qdSetGlobalAlpha(50);
    DrawCell(9);
    qdSetGlobalAlpha(127);
    {
        // Alpha must be above 64, so the drawing with 60 leaves nothing and the one with 70 shows.
        qdStateChange change(QRENDERSTATE_ALPHATEST, qdCompareGreater, 64);
        DrawCell(10, {127, 127, 127, 60});
        DrawCell(10, {127, 127, 127, 70});
    }
    auto indexed = qdCreateTexture(4, 4, qdTextureFormat::CI8_RGB565);
    // The texels are places in the palette, 0 to 15 in the order of storage, so the picture also
    // shows how the texels are arranged.
    for (size_t i = 0; i < 16; ++i) indexed->m_aiTexels[i] = uint8_t(i);
    std::vector<uint16_t> palette(256);
    // The value goes into the upper four bits of red, and its opposite into the upper four of
    // blue: entry 0 is 0x001E, a blue, and entry 15 is 0xF000, a red.
    for (size_t i = 0; i < 16; ++i) palette[i] = uint16_t(i << 12 | (15 - i) << 1);
    qdSetTexture(0, indexed.get());
    EXPECT_TRUE(qdSetStagePalette(0, palette));
    qdSetTexture(0, indexed.get());  // once more: its colours stay
    DrawCell(11);
    frame.Expect("display-combinations");
}

// A street of lanterns into the fog; the near ones are turned, mirrored, half clear and partly beside the screen.
TEST(Drawing, PutsSpritesIntoTheWorld) {
    Frame frame(400, 300, {150, 160, 170, 127});
    auto letter = MakeLetter('R', {250, 210, 90, 255});
    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 1);
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
    qdSetRenderState(QRENDERSTATE_FOG, 1);
    // The camera stands at z -100, so the lantern at 900 is about 1000 away, where the fog is
    // full. The fog has the colour of the background, and the row fades into it.
    qdSetFogRange(200, 1000);
    qdSetFogColour({150, 160, 170});
    qdSetViewLookAt({0, 40, -100}, {0, 20, 300}, 0);
    // From far to near, since the sprites are blended over what is there already.
    for (float z = 900; z > 0; z -= 100) {
        EXPECT_TRUE(qdDrawBillboard({{-60, 0, z}, 18, 22}, letter.get())) << z;
        // The angle shrinks with the distance, from one radian at z 900 to a ninth of that at z
        // 100.
        EXPECT_TRUE(qdDrawBillboard(
            {.m_xPosition = {60, 0, z}, .m_fHalfWidth = 18, .m_fHalfHeight = 22, .m_fRotation = z / 900}, letter.get()))
            << z;
    }
    EXPECT_TRUE(qdDrawScreenSprite({.m_xPosition = {0, 60, 100},
                                    .m_fHalfWidth = 30,
                                    .m_fHalfHeight = 30,
                                    .m_xColour = {127, 127, 127, 64},
                                    .m_bFlipU = true},
                                   letter.get()));
    EXPECT_TRUE(qdDrawScreenSprite(
        {.m_xPosition = {0, -10, 100}, .m_fHalfWidth = 30, .m_fHalfHeight = 30, .m_bFlipV = true}, letter.get()));
    EXPECT_FALSE(qdDrawBillboard({{0, 0, -200}, 10, 10}, letter.get())) << "behind the camera";
    EXPECT_FALSE(qdDrawBillboard({{-500, 0, 100}, 10, 10}, letter.get())) << "beside the screen";
    frame.Expect("display-sprites");
}

// With an outline, as edges, and with its normals.
TEST(Drawing, ShowsAMeshInOtherWays) {
    Frame frame(400, 300);
    qdSetViewLookAt({0, 60, -320}, {0, 0, 0}, 0);
    const Ball ball(50, 8, 12, {240, 170, 60, 127});

    qdSetObjectMatrix(qmMatrixSetTranslation({-120, 0, 0}));
    qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
    qdDrawPrimitiveIndex(QPRIM_TRILIST, ball.m_axVertices, ball.m_aiTriangles);
    qdSetRenderState(QRENDERSTATE_CULLMODE, 2);
    Ball outline = ball;
    for (qdVertex& vertex : outline.m_axVertices) vertex.m_xColour = {20, 20, 30, 127};
    // The enlarged dark copy is drawn with the culling turned round, so only its inner sides show.
    // They lie behind the ball and stand out around it as a line.
    qDrawPrimitiveScaled(QPRIM_TRILIST, outline.m_axVertices, outline.m_aiTriangles, {4, 4, 4});

    qdSetObjectMatrix({});
    qdVertexBuffer<qdVertex> corners;
    // The wireframe is drawn from corners in sequence and takes no indices, so the triangles are
    // written out with three corners each.
    for (uint16_t index : ball.m_aiTriangles) corners.push_back(ball.m_axVertices[index]);
    qdDrawVertexBufferWireframe(QPRIM_TRILIST, corners, 0, corners.size(), {255, 255, 255, 127});
    qdSetObjectMatrix(qmMatrixSetTranslation({120, 0, 0}));
    qdDrawVertexBufferNormals(ball.m_axVertices, 0, ball.m_axVertices.size());
    frame.Expect("display-mesh-views");
}

TEST(Drawing, DrawsPartsOfABuffer) {
    Frame frame(64, 32, {0, 0, 0, 127});
    qdVertexBuffer<qdVertex2D> buffer;
    for (float x : {-20.f, 0.f}) {
        for (float side : {0.f, 10.f}) {
            // Eight corners in all: four for a square from x -20 to -10, then four for one from 0
            // to 10.
            for (float y : {5.f, -5.f}) buffer.push_back({x + side, y, 0, {200, 0, 0, 127}});
        }
    }
    qdProjectionChange projection(qdProjection::Screen);
    qdDrawVertexBuffer(QPRIM_TRISTRIP, buffer, 4, 4);
    // Nine corners from the first on are more than the buffer holds, and nothing may be drawn, not
    // even the square that is there.
    qdDrawVertexBuffer(QPRIM_TRISTRIP, buffer, 0, 9);
    // The middle of the frame is column 32, so column 37 lies in the second square and column 17
    // in the first.
    EXPECT_EQ(frame.Read()[16 * 64 + 37].r, 200);
    EXPECT_EQ(frame.Read()[16 * 64 + 17].r, 0) << "there are not so many";
}

// A point is drawn where the processor expects it, and a sprite around it, whatever part of the screen the viewport is.
TEST(Drawing, AgreesWithTheProcessorInEveryViewport) {
    for (const Console::Rectangle& viewport :
         {Console::Rectangle{0, 0, 400, 300}, {200, 0, 200, 150}, {40, 60, 90, 200}}) {
        Frame frame(400, 300, {0, 0, 0, 127});
        qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareAlways);
        qdSetViewport(viewport.m_iX, viewport.m_iY, viewport.m_iWidth, viewport.m_iHeight);
        qmVector place{15, 20, 100}, at = qdWorldToScreen(place);
        // The sprite comes first and the point after it, so that the point stays visible in its
        // middle.
        qdDrawBillboard({.m_xPosition = place, .m_fHalfWidth = 5, .m_fHalfHeight = 5, .m_xColour = {0, 200, 0, 127}},
                        nullptr);
        qdVertex point{place.x, place.y, place.z, 0, 0, 0, {200, 0, 0, 127}};
        qdDrawPrimitive(QPRIM_POINTLIST, std::span<const qdVertex>(&point, 1));

        std::vector<Console::Colour> pixels = frame.Read();
        // Positions count from the middle of the viewport with y up, pixels from the top left of
        // the frame with y down. For the viewport at 200, 0 of 200 x 150 the middle is 300, 75.
        float x = float(viewport.m_iX) + float(viewport.m_iWidth) / 2 + at.x;
        float y = float(viewport.m_iY) + float(viewport.m_iHeight) / 2 - at.y;
        auto look = [&](float right, float down) { return pixels[size_t(y + down) * 400 + size_t(x + right)]; };
        EXPECT_EQ(look(0, 0).r, 200);
        qdProjectedSize size = qdProjectSize(place, 5, 5);
        // Two pixels within each edge must be green and two beyond it black, which leaves room for
        // rounding at the edge itself.
        for (float side : {-1.f, 1.f}) {
            EXPECT_EQ(look(side * (size.m_fWidth - 2), 0).g, 200);
            EXPECT_EQ(look(side * (size.m_fWidth + 2), 0).g, 0);
            EXPECT_EQ(look(0, side * (size.m_fHeight - 2)).g, 200);
            EXPECT_EQ(look(0, side * (size.m_fHeight + 2)).g, 0);
        }
    }
}
