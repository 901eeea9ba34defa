// What the display draws, as pictures.
#include <gtest/gtest.h>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Sprite.h"
#include "Quessa/Display/Texels.h"
#include "Quessa/Display/TextureStage.h"
#include "Tests/Frame.h"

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
    constexpr int Border = 2, Width = 5 + 2 * Border, Height = 7 + 2 * Border;
    auto texture = qdCreateTexture(Width, Height, qdTextureFormat::RGBA8);
    qdTexels texels(*texture);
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
    qdSetObjectMatrix(qmMatrixSetTranslation({-90, 0, 0}));
    qdSetRenderState(QRENDERSTATE_CULLMODE, 1);
    DrawCube(50);
    qdSetObjectMatrix(qmMatrixSetTranslation({90, 0, 0}));
    qdSetRenderState(QRENDERSTATE_CULLMODE, 2);
    DrawCube(50);
    frame.Expect("cube");
}
