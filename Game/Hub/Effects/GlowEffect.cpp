/*
 * Draws a glow from two layers of textured rays on a square that faces the camera. Reset gives
 * each layer its first ray; Update then turns and ages the rays, replaces them and ends the effect
 * once it has faded out. RenderPass lets the square trail behind its node and works out the fade.
 * It then writes layer 0 into the alpha of the picture as a mask, through which layer 1 adds its
 * colour; without rays in layer 0, layer 1 is added directly. New rays go to the back of a layer,
 * so its last ray is the youngest.
 */
#include "Game/Hub/Effects/GlowEffect.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/WorldMode.h"

constexpr int MostRays = 64;  // rays of a layer

static float RandomAngle() {
    return qkRandomPart() * 2 * qmPi;
}

// The scale to which a ray grows. It begins with the inverse.
static float GetLastScale(const CECGlowEffect& settings, int layer) {
    // The lower limit keeps the inverse finite: it is 100 at most.
    return std::max(settings.m_afScales[layer], 0.01f);
}

// ---- Its life

CGlowEffect::CGlowEffect() {
    m_iPasses = CVPassTranslucent;
}

void CGlowEffect::Resolve() {
    const auto* settings = GetEntityClass<CECGlowEffect>();
    if (settings && std::max(settings->m_aiRays[0], settings->m_aiRays[1]) > MostRays)
        qkPrintf("Glow \"%s\" is cut to %d rays\n", GetName().c_str(), MostRays);
    m_bDrains = settings && !settings->m_bOnce;  // until it has faded out
    // It fades in as it is first seen.
    if (m_bDrains && GetRecord<Record>().m_bEndless) m_iFlags |= CVNodeUpdatesInView;
    m_fTurn = RandomAngle();
    m_bSecondColour = settings && settings->m_bBothColours && qkRandom() % 2 == 0;
    CVWorldNodeEffect::Resolve();
}

// It fades only when it begins or ends, not each time that somebody asks for it.
void CGlowEffect::OnEvent(CVEffectEvent event) {
    if (event != CVEffectEvent::Started && event != CVEffectEvent::Stopped) return;
    m_bFadesIn = event == CVEffectEvent::Started;
    m_fFadeTime = 0;
}

void CGlowEffect::Reset() {
    CVWorldNodeEffect::Reset();
    // Without a Started event after this, a running glow shows at full strength at once.
    m_bFadesIn = false;
    // Begins on the node itself, or the glow would trail in from where it was before.
    if (m_pxWorldTransform) m_xPlace = m_pxWorldTransform->m_xPosition;
    for (int layer = 0; layer < 2; ++layer) {
        m_axLayers[layer].clear();
        Spawn(layer);
    }
}

void CGlowEffect::Spawn(int layer) {
    const auto* settings = GetEntityClass<CECGlowEffect>();
    if (!settings || settings->m_aiRays[layer] <= 0) return;
    std::vector<Ray>& rays = m_axLayers[layer];
    // A full layer loses its oldest ray first, so its size never exceeds the limit: with 3
    // allowed, the fourth ray pushes out the first.
    if (int(rays.size()) >= std::min(int(settings->m_aiRays[layer]), MostRays)) rays.erase(rays.begin());
    // Where the ray stands on its orbit: at the common turn for layer 0, and for layer 1 either
    // anywhere or a fixed angle behind that turn.
    float second = layer == 1 && settings->m_bRandomAngles ? RandomAngle() : m_fTurn;
    if (layer == 1 && !settings->m_bRandomAngles) second -= settings->m_fSecondAngle;
    rays.push_back({RandomAngle(), settings->m_afSpins[layer] * m_afSpinSides[layer], second, m_bSecondColour});
    // With a last scale of 0.25 the ray begins at 4. The scale stretches the texture coordinates,
    // so a falling scale makes the picture grow.
    if (settings->m_afAgeing[layer] > 0) rays.back().m_fScale = 1 / GetLastScale(*settings, layer);
    // The side flips after its use, so the next ray of this layer spins the other way.
    if (settings->m_bAlternateSpins) m_afSpinSides[layer] *= -1;
    if (layer == 1 && settings->m_bBothColours) m_bSecondColour = !m_bSecondColour;
}

// ---- Each frame

void CGlowEffect::UpdateLayer(int layer, float turn) {
    const auto& settings = *GetEntityClass<CECGlowEffect>();
    std::vector<Ray>& rays = m_axLayers[layer];
    for (Ray& ray : rays) {
        ray.m_fAngle += ray.m_fSpin * g_fFrameTime;
        ray.m_fSecondAngle = layer == 0 ? m_fTurn : ray.m_fSecondAngle - turn;
        ray.m_fAge += settings.m_afAgeing[layer] * g_fFrameTime;
        // Rays of a layer without ageing keep their scale and don't die of age.
        if (settings.m_afAgeing[layer] == 0) continue;
        // The change is quick at first and slows down towards the end. With a last scale of 0.25
        // it goes from 4 at age 0 through 1.1875 at age 0.5 to 0.25 at age 1.
        float left = (1 - ray.m_fAge) * (1 - ray.m_fAge), last = GetLastScale(settings, layer);
        ray.m_fScale = left / last + (1 - left) * last;
    }
    size_t gone = std::erase_if(rays, [](const Ray& ray) { return ray.m_fAge > 1; });
    // For a glow that plays once, the first ray to die ends the whole effect, and no new one is
    // spawned.
    if (gone && settings.m_bOnce) return Finish();
    // The scale of the youngest ray sets the pace: with 3 rays, the next is due when it falls
    // below 2. With 1 ray the limit is 0, which no scale falls below, so a new one comes only
    // after the old one has died.
    bool isDue =
        settings.m_afAgeing[layer] > 0 && !rays.empty() && rays.back().m_fScale < float(settings.m_aiRays[layer] - 1);
    if (isDue || rays.empty()) Spawn(layer);
}

void CGlowEffect::Update() {
    const auto* settings = GetEntityClass<CECGlowEffect>();
    if (settings && !IsFinished()) {
        float turn = settings->m_fOrbit > 0 ? settings->m_fTurn * g_fFrameTime : 0;
        m_fTurn += settings->m_bTurnsForward ? turn : -turn;
        for (int layer = 0; layer < 2; ++layer) UpdateLayer(layer, turn);
        m_fFadeTime += g_fFrameTime;
        // The Stopped event set the fade time back to 0, so this waits for the whole fade-out.
        if (!IsRunning() && m_fFadeTime > settings->m_fFadeOutTime) Finish();
    }
    CVWorldNodeEffect::Update();
}

float CGlowEffect::GetSize() const {
    const CVTransform& place = *m_pxWorldTransform;
    // The square has one size for both directions, so the largest of the three scales decides.
    float scale = place.m_bScaled ? std::max({place.m_xScale.x, place.m_xScale.y, place.m_xScale.z}) : 1;
    return GetEntityClass<CECGlowEffect>()->m_fSize * scale;
}

bool CGlowEffect::UpdateBounds() {
    if (!GetEntityClass<CECGlowEffect>() || !m_pxWorldTransform) return false;
    m_fRadius = 0.7f * GetSize();
    m_xBoundsMaximum = {m_fRadius, m_fRadius, m_fRadius};
    m_xBoundsMinimum = -m_xBoundsMaximum;
    return true;
}

// ---- Drawing

float CGlowEffect::GetFade(float seenSize) const {
    const auto& settings = *GetEntityClass<CECGlowEffect>();
    constexpr float Zone = 0.05f;
    // The glow fades as it gets small on the screen: with a least size of 0.1 it is gone at 0.1,
    // half there at 0.125 and whole from 0.15 on.
    float fade = std::clamp((seenSize - settings.m_fMinSize) / Zone, 0.0f, 1.0f);
    if (settings.m_bOnce || (IsRunning() && !m_bFadesIn)) return fade;
    float time = IsRunning() ? settings.m_fFadeInTime : settings.m_fFadeOutTime;
    // A time of 0 counts as a fade already over, which also avoids the division.
    float part = time > 0 ? std::min(m_fFadeTime / time, 1.0f) : 1;
    return fade * (IsRunning() ? part : 1 - part);
}

qColour CGlowEffect::GetColour(int layer, const Ray& ray, float fade) const {
    const auto& settings = *GetEntityClass<CECGlowEffect>();
    if (layer == 1) {
        qColour colour = ray.m_bSecondColour ? settings.m_xColour2 : settings.m_xColour1;
        // Where there is a mask, the fade is already in its alpha, so layer 1 keeps a fixed alpha
        // and isn't dimmed twice. Without a mask it has to carry the fade itself.
        colour.a = uint8_t(settings.m_aiRays[0] > 0 ? 127 : 127 * fade);
        return colour;
    }
    float alpha = float(settings.m_xColour1.a) * fade;
    if (settings.m_afAgeing[0] > 0 && settings.m_afAgeing[1] > 0) {
        // If both layers age, the mask fades as its scale nears 1. From a first scale of 4, the
        // factor is 1 at 4, 0.75 at 2.5 and 0 at 1; below 1 it stays 0.
        float part = 1 - (ray.m_fScale - 1) / (1 / GetLastScale(settings, 0) - 1);
        alpha *= ray.m_fScale < 1 ? 0 : std::max(0.0f, 1 - part * part);
    }
    return {127, 127, 127, uint8_t(alpha)};
}

void CGlowEffect::DrawLayer(int layer, const qmVector (&corners)[4], float fade) const {
    const auto& settings = *GetEntityClass<CECGlowEffect>();
    qdVertexBuffer<qdVertex>& vertices = CVMode_World::LockVerts3D();
    for (const Ray& ray : m_axLayers[layer]) {
        // Half the diagonal of a unit square is the root of 0.5, so at scale 1 without an orbit
        // the corners fall on those of the texture. An orbit widens this by the same factor as the
        // square in RenderPass, so the picture keeps its size and has room to circle.
        float size = (2 * settings.m_fOrbit + 1) * std::sqrt(0.5f) * ray.m_fScale;
        float u = qmSin(ray.m_fAngle) * size, v = -qmCos(ray.m_fAngle) * size;
        float orbit = ray.m_fSecondAngle - ray.m_fAngle;
        float middleU = 0.5f + qmCos(orbit) * settings.m_fOrbit, middleV = 0.5f + qmSin(orbit) * settings.m_fOrbit;
        const float places[4][2] = {{-u, -v}, {-v, u}, {v, -u}, {u, v}};
        for (int i = 0; i < 4; ++i) {
            const qmVector& at = corners[i];
            vertices.push_back({at.x, at.y, at.z, 0, 0, 0, GetColour(layer, ray, fade), middleU + places[i][0],
                                middleV + places[i][1]});
        }
    }
    CVMode_World::DrawVerts3D(vertices.size(), QPRIM_QUADLIST);
}

void CGlowEffect::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECGlowEffect>();
    if (!settings || !m_pxWorldTransform || IsFinished()) return;
    const qmVector& node = m_pxWorldTransform->m_xPosition;
    // Covers the share m_fFollow of the way to the node at each draw: 1 stays on it, less lags
    // behind. The lag is then cut to half of m_fSize.
    m_xPlace = qmVectorLerp(m_xPlace, node, settings->m_fFollow);
    qmVector behind = m_xPlace - node;
    if (float most = settings->m_fSize / 2; qmVectorLength(behind) > most)
        m_xPlace = node + qmVectorSetLength(behind, most);

    const qdView& view = qdGetView();
    auto axis = [&](const qmVector& direction) { return qmMatrixRotateVector(view.m_xCameraRotation, direction); };
    qmVector way = m_xPlace - view.m_xEye;
    float size = GetSize(), depth = qmDot(way, axis({0, 0, 1}));
    // The share of half the view's width that the glow takes at its depth: size 2 at depth 10 with
    // a view of 90 degrees gives 0.2. Behind the eye it is 0.
    float seen = depth > 0 ? size / (depth * std::tan(view.m_fFieldOfViewX / 2)) : 0;
    float fade = GetFade(seen);
    if (fade == 0) return;
    // The square is moved along the line of sight and scaled to look as large as before. At
    // distance 10 a value of -2 brings it to 8 and its size to 0.8 of what it was; a positive
    // value moves it away from the eye.
    if (settings->m_fTowardsCamera != 0) size *= 1 + settings->m_fTowardsCamera / qmVectorLength(way);
    qmVector middle = m_xPlace + qmVectorNormalise(way) * settings->m_fTowardsCamera;
    float half = size * (2 * settings->m_fOrbit + 1);
    qmVector right = axis({1, 0, 0}) * half, up = axis({0, 1, 0}) * half;
    const qmVector corners[] = {middle - right, middle + up, middle - up, middle + right};

    constexpr int OnlyColour = 0x0e, OnlyAlpha = 0x10;
    qdSetIdentityObjectMatrix();
    qdStateChange depthWrite(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0), sides(QRENDERSTATE_CULLMODE, 0),
        wrap(QRENDERSTATE_TEXTUREWRAP, 0);
    qdSetTexture(0, settings->m_pxTexture ? settings->m_pxTexture->Get() : nullptr);
    bool hasMask = settings->m_aiRays[0] > 0;
    if (hasMask) {
        qdStateChange write(QRENDERSTATE_COLOURWRITE, OnlyAlpha), blending(QRENDERSTATE_ALPHABLEND, 0);
        int least = std::max(int(settings->m_iMask), settings->m_afAgeing[0] > 0 ? 2 : 0);
        // With a limit above 0, parts of the mask fail the alpha test and leave old alpha in the
        // picture, so the square is cleared to 0 first. With a limit of 0 every pixel passes and
        // is overwritten anyway.
        if (least > 0) {
            // The clearing square has alpha 0 and would fail a test against the limit.
            qdStateChange all(QRENDERSTATE_ALPHATEST, qdCompareAlways);
            qdVertex clear[4];
            for (int i = 0; i < 4; ++i) {
                clear[i] = {corners[i].x, corners[i].y, corners[i].z, 0, 0, 0, {0, 0, 0, 0}};
            }
            qdDrawPrimitive(QPRIM_TRISTRIP, std::span<const qdVertex>(clear));
        }
        qdStateChange test(QRENDERSTATE_ALPHATEST, qdCompareGreaterOrEqual, least);
        DrawLayer(0, corners, fade);
    }
    // Only colour is written now, so the mask stays as it is while the rays of layer 1 are added
    // one after another.
    qdStateChange write(QRENDERSTATE_COLOURWRITE, OnlyColour), blending(QRENDERSTATE_ALPHABLEND, 1),
        mode(QRENDERSTATE_BLENDMODE, hasMask ? qdBlendAddDestinationAlpha : qdBlendAdd),
        test(QRENDERSTATE_ALPHATEST, qdCompareGreaterOrEqual, settings->m_iAlphaTest);
    DrawLayer(1, corners, fade);
}
