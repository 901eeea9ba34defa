/*
 * Turns a simulation object, scrolls its texture and sets up the drawing state for both the scroll
 * and the reflected light. CSpin and CSurface keep their clocks and offsets between frames and
 * advance them by the frame time. SetMaterial decides whether light is mirrored; CSurface::InUse
 * then applies offsets and light for as long as it lives, and takes them back afterwards.
 */
#include "Game/World/ObjectEffects.h"

#include <cmath>

#include "Quessa/Actor/Drawing/EnvironmentMap.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

void CSpin::Update(const CECSimulationObject& settings, qmQuat& rotation) {
    if (settings.m_fSpinAngle == 0) return;
    m_fClock += g_fFrameTime;
    if (!m_bRests && settings.m_fSpinTime > 0) {
        // The angle is spread over the spin time: 90 degrees in 2 seconds make 4.5 degrees in a
        // frame of 0.1 seconds. The test above also keeps a spin time of 0 out of the division.
        const float step = qmRadians(settings.m_fSpinAngle) / settings.m_fSpinTime * g_fFrameTime;
        const bool isX = settings.m_iSpinAxis == 0, isY = settings.m_iSpinAxis == 1;
        const qmVector axis{isX ? 1.0f : 0, isY ? 1.0f : 0, isX || isY ? 0 : 1.0f, step};
        // Normalised each time, since rounding errors of many small turns would otherwise add up
        // and distort the object.
        rotation = qmQuatNormalise(qmQuatMultiply(rotation, qmQuatFromAxisAngle(axis)));
    }
    if (m_fClock <= (m_bRests ? settings.m_fSpinRest : settings.m_fSpinTime)) return;
    m_bRests = !m_bRests;
    m_fClock = 0;
}

// ---- Its texture

void CSurface::SetMaterial(CVActorResource& mesh, const CECSimulationObject* settings,
                           const Ref<CVMaterialStages>& material) {
    Ref<CVMaterialStages> stages = material;
    // A given material wins over the settings. With neither, stages stays null, and that null is
    // what removes an earlier layer from the mesh.
    if (!stages && settings && settings->m_pxTexture && settings->m_iTextureStrength != 0) {
        stages = new CVMaterialStages;
        stages->SetDualTextureStage(1, Ref(settings->m_pxTexture.Get()), settings->m_bFollowsLight,
                                    settings->m_iTextureStrength, 0);
    }
    mesh.SetMaterialStages(stages);
    m_bMirrorsLight = !material && stages && settings->m_bFollowsLight;
}

void CSurface::Scroll::Update(float speed, float step, float interval) {
    m_fOffset += speed * g_fFrameTime;
    if (step != 0) {
        m_fClock += g_fFrameTime;
        if (m_fClock > interval) {
            // Keeps the remainder, so the steps hold their rhythm: with an interval of 0.5, a
            // clock of 0.52 goes on from 0.02. One call makes at most one step.
            m_fClock -= interval;
            m_fOffset += step;
        }
    }
    // Brings the offset back into 0 to 1, also when scrolling backwards: -0.25 less its floor of
    // -1 becomes 0.75.
    m_fOffset -= std::floor(m_fOffset);
}

void CSurface::Update(const CECSimulationObject& settings) {
    m_xU.Update(settings.m_fScrollU, settings.m_fStepU, settings.m_fStepIntervalU);
    m_xV.Update(settings.m_fScrollV, settings.m_fStepV, settings.m_fStepIntervalV);
}

// The middle of the second layer lies where the nearest light that has a direction is thrown back to the eye.
static void MirrorLight(const qmVector& place, const CVLightTable& lights) {
    // The first directional or spot light in the table's order decides, and the rest are ignored.
    // Without one the projection is not aimed.
    for (const CVLightTable::Entry& entry : lights.GetEntries()) {
        const auto* light = entry.m_xLight.As<CVWorldNodeLight>();
        const CVLightKind kind = light ? light->GetShape().GetKind() : CVLightKind::None;
        if (kind == CVLightKind::Directional || kind == CVLightKind::Spot)
            return qaAimEnvironmentMap(light->GetDirection(), &place, 0.25f);
    }
}

CSurface::InUse::InUse(const CSurface& surface, const qmVector& place, const CVLightTable& lights)
    : m_bMirrorsLight(surface.m_bMirrorsLight) {
    // A texture at rest needs no matrix. m_xWrap then stays empty, which also tells the destructor
    // that there is nothing to reset.
    const float u = surface.m_xU.m_fOffset, v = surface.m_xV.m_fOffset;
    if (u != 0 || v != 0) {
        m_xWrap.emplace(QRENDERSTATE_TEXTUREWRAP, 3, 0, true);
        qdSetTexCoordGen(0, qdTexCoordGen::Matrix);
        qdSetTextureMatrix(0, qmMatrixSetTranslation({u, v, 0}));
    }
    if (m_bMirrorsLight) MirrorLight(place, lights);
}

CSurface::InUse::~InUse() {
    if (m_bMirrorsLight) qaInitTextureProjection();
    if (m_xWrap) qdResetTexCoordGen(0);
}
