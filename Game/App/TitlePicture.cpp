/*
 * Loads the title picture, opens the display, starts the music and redraws the picture until the
 * console closes. The picture is looked up first, so a missing one ends the function before a
 * display is opened. The music is optional: without its song the picture is shown in silence.
 */
#include "Game/App/TitlePicture.h"

#include "Console/Console.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/TextureStage.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"
#include "Quessa/Sound/Stream.h"

// Over the whole screen, whatever its size.
static void DrawPicture(qdTexture& picture) {
    qdScreen screen = qdGetScreenSize();
    float right = float(screen.m_iWidth) / 2, top = float(screen.m_iHeight) / 2;
    // The strip's order is left top, left bottom, right top, right bottom, so its two triangles
    // share a diagonal. At 512 by 448 the corners are 256 and 224 from the middle.
    qdVertex2D corners[] = {{-right, top, 1, qWhite, 0, 0},
                            {-right, -top, 1, qWhite, 0, 1},
                            {right, top, 1, qWhite, 1, 0},
                            {right, -top, 1, qWhite, 1, 1}};
    qdProjectionChange projection(qdProjection::Screen);
    qdSetTexture(0, &picture);
    qdDrawPrimitive(QPRIM_TRISTRIP, std::span<const qdVertex2D>(corners));
}

static void StartMusic() {
    auto package = qkOpenPackage("music");
    if (package) qkLoadPackageResources(*package, qkAllKinds, qkNoUserTag);
    // The search runs even when the package did not open; its result alone decides whether
    // something is played.
    auto* song = qkFindResource<qsStreamRecord>(qkResourceKind::AudioStream, qkStringCRCNoCase("track01.wav"));
    if (song) qsPlayStream(*song, 0, 200);
}

bool ShowTitlePicture() {
    qkSetSearchPaths(qkSearchMode::RootFirst, {"Packages"});
    auto package = qkOpenPackage("title");
    if (package) qkLoadPackageResources(*package, qkAllKinds, qkNoUserTag);
    auto* picture = qkFindResource<qdTexture>(qkResourceKind::Texture, qkStringCRCNoCase("title"));
    if (!picture) {
        qkPrintf("The disc has no title picture\n");
        return false;
    }
    // False also means that the display could not be opened.
    if (!qdOpenDisplay(512, 448, qdDisplayNTSC)) return false;
    StartMusic();
    while (!Console::IsClosing()) {
        qdBeginScene();
        DrawPicture(*picture);
        qdEndScene();
        qdFlip({0, 0, 0, 127});
    }
    qdCloseDisplay();
    return true;
}
