// The girls of the disc, as a player sees them.
#include <gtest/gtest.h>

#include "Quessa/Actor/RenderMode.h"
#include "Quessa/Actor/Shadow.h"
#include "Quessa/Display/RenderState.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"

namespace {

struct Figure {
    explicit Figure(const std::string& name) {
        qkSetResourceLoader(qkResourceKind::Actor, qaLoadActorResource);
        auto imported = ReadGltfActor(HOUSE "/Disc/Packages/girls/" + name + ".glb");
        m_pxResource = qkReadResource(qkResourceKind::Actor, WriteActor(imported->m_xActor));
        m_pxActor = dynamic_cast<qaActorData*>(m_pxResource.get());
        m_pxInstance = qaCreateActorInstance(*m_pxActor, qaAnimationKind::Channels, 2);
    }
    qaActorInstance& operator*() const { return *m_pxInstance; }
    qaActorInstance* operator->() const { return m_pxInstance.get(); }

    void Pose(const char* segment, float part) const {
        const qaAnimSegment* movement = qaFindSegment(m_pxActor, qkStringCRCNoCase(segment));
        qaSampleAnimation(*m_pxInstance, *m_pxActor, qaFractionToFrame(*movement, part));
        qaPrepActorInstance(*m_pxInstance, true);
    }

    std::unique_ptr<qkResource> m_pxResource;
    qaActorData* m_pxActor;
    std::unique_ptr<qaActorInstance> m_pxInstance;
};

}  // namespace

TEST(Drawing, ShowsTheGirls) {
    Frame frame(640, 480);
    qdSetFieldOfView(0.9f);
    qdSetViewLookAt({0, 90, -320}, {0, 70, 0}, 0);
    qdStateChange lighting(QRENDERSTATE_LIGHTING, 1), culling(QRENDERSTATE_CULLMODE, 1);
    qaSetAmbientColour({70, 70, 76, 127});
    qaLight sun;
    qaSetLightDirectional(sun, {0.4f, 0.7f, -0.7f});
    qaSetLightColour(sun, {70, 68, 62, 127});
    qaEnableLight(sun, true);
    const char *names[] = {"mirel", "tavi", "quila", "elowa"},
               *segments[] = {"seg_breathe1", "seg_walk1", "seg_walk1", "seg_jog1"};
    for (int i = 0; i < 4; ++i) {
        Figure girl(names[i]);
        girl->m_xPosition = {float(i) * 85 - 128, 0, 0};
        girl->m_xOrientation = qmQuatRotationY(float(i) * 0.45f);
        girl.Pose(segments[i], 0.1f + 0.25f * float(i));
        qaDrawActorInstance(*girl, qaPassAll);
    }
    frame.Expect("actor-girls");
}

// One girl in all modes, in the order of their numbers from the first on.
TEST(Drawing, KnowsManyModes) {
    Frame frame(640, 480);
    qdSetFieldOfView(0.9f);
    qdSetViewLookAt({0, 0, -700}, {0, 0, 0}, 0);
    qdStateChange lighting(QRENDERSTATE_LIGHTING, 1), culling(QRENDERSTATE_CULLMODE, 1);
    qaLight sun;
    qaSetAmbientColour({70, 70, 76, 127});
    qaSetLightDirectional(sun, {0.4f, 0.7f, -0.7f});
    qaEnableLight(sun, true);
    Figure girl("elowa");

    qdTexture ramp, sky;
    ramp.m_iWidth = 8, ramp.m_iHeight = 2;
    ramp.m_aiTexels.clear();
    for (uint8_t light : {90, 90, 90, 90, 170, 170, 255, 255, 0, 0, 0, 0, 0, 0, 0, 0}) {
        ramp.m_aiTexels.insert(ramp.m_aiTexels.end(), {light, light, light, 255});
    }
    sky.m_iWidth = sky.m_iHeight = 32;
    for (int i = 0; i < 32 * 32; ++i) {
        bool stripe = (i / 32 + i) / 4 % 2;
        sky.m_aiTexels.insert(sky.m_aiTexels.end(), {uint8_t(i / 4), uint8_t(stripe * 200), 255, 255});
    }

    qaRenderModeParameters parameters{.m_xColour = {255, 200, 60, 255},
                                      .m_fWidth = 2,
                                      .m_iThreshold = 90,
                                      .m_eAlphaLight = qaAlphaLight::Camera,
                                      .m_pxLight = &sun,
                                      .m_iIntensity = 80};
    for (int mode = 1; mode <= qaRenderLitAlpha; ++mode) {
        girl->m_xPosition = {float((mode - 1) % 8 - 4) * 78 + 39, mode > 8 ? -150.0f : 10.0f, 0};
        girl.Pose("seg_walk1", 0.1f);
        parameters.m_pxTexture = mode == qaRenderToon ? &ramp : &sky;
        bool over = mode >= qaRenderOutline && mode <= qaRenderEnvironment;
        qaSetRenderMode(*girl, 0, over ? qaRenderNormal : mode, &parameters);
        qaSetRenderMode(*girl, 1, over ? mode : qaRenderUntextured, &parameters);
        qaDrawActorInstance(*girl, qaPassAll);
    }
    frame.Expect("actor-modes");
}
