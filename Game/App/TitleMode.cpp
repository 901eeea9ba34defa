/*
 * Asks for the title picture and starts the music when the mode is activated, then draws the
 * picture over the whole screen in each Render. Deactivate stops the music by the name it was
 * started under, which is why that name is a shared constant.
 */
#include "Game/App/TitleMode.h"

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/TextureStage.h"
#include "Veltra/Core/EngineObject.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/Sound/SoundManager.h"

constexpr Name Music = "__music__";

void CTitleMode::Activate() {
    SetRequestedServices(CVServiceRender, CVServiceRender);
    Name package = CVPackageManager::Get().Request("title", 4, this);
    m_pxPicture =
        CVResourceManager::Get().Request(MakeRef<CVTextureResource>(package, qkStringCRCNoCase("title")), this, false);

    CVSoundManager& sound = CVSoundManager::Get();
    sound.LoadStreamPackage("music");
    sound.PlayMusic("__music__");
    sound.PlayStream(Name("track01.wav"), Music, {.m_fFade = 1, .m_bLoop = true});
}

void CTitleMode::Deactivate() {
    CVSoundManager::Get().StopMusic(Music);
}

void CTitleMode::Render() {
    // A frame is left without the picture while the request from Activate yields no texture.
    if (!m_pxPicture->Get()) return;
    qdProjectionChange projection(qdProjection::Screen);
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, m_pxPicture->Get());
    // The origin lies in the middle of the screen with y upwards, so 640 by 448 gives corners at
    // 320 and 224 to either side.
    float x = float(CVEngineObject::Get().m_iScreenWidth) / 2, y = float(CVEngineObject::Get().m_iScreenHeight) / 2;
    const qdVertex2D corners[] = {{.x = -x, .y = y, .u = 0, .v = 0},
                                  {.x = x, .y = y, .u = 1, .v = 0},
                                  {.x = -x, .y = -y, .u = 0, .v = 1},
                                  {.x = x, .y = -y, .u = 1, .v = 1}};
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}
