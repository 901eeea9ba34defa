/*
 * Moves and draws two kinds of small sprites: particles that drift in a ball around the camera,
 * and moths that crawl over a sphere around their node. For both, Link builds the list from the
 * settings, Update moves it and RenderPass turns it into sprites for the shared DrawSprites.
 * Drifting particles live in world space and are reused, being faded out and placed anew, while
 * moths hold places relative to the node.
 */
#include "Game/Hub/Effects/Particles.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/WorldMode.h"

static qmVector RandomVector() {
    float x = qkRandomOffset(), y = qkRandomOffset(), z = qkRandomOffset();
    return {x, y, z};
}

// Turns the sprites into screen quads and draws them in one call. Solid sprites write depth and
// are not blended; the others blend and leave the depth alone.
static void DrawSprites(std::span<const qdSprite> sprites, const ECTextureRef& texture, int blendMode, bool solid) {
    qdSetIdentityObjectMatrix();
    qdVertexBuffer<qdVertex2D>& corners = CVMode_World::LockVerts2D();
    for (const qdSprite& sprite : sprites) {
        // A sprite for which no billboard comes back is left out, so there may be fewer quads than
        // sprites.
        if (auto quad = qdMakeBillboard(sprite)) corners.insert(corners.end(), quad->begin(), quad->end());
    }
    if (corners.empty()) return;
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, !solid), mode(QRENDERSTATE_BLENDMODE, blendMode),
        depth(QRENDERSTATE_ZWRITE, solid), light(QRENDERSTATE_LIGHTING, 0);
    qdSetTexture(0, texture ? texture->Get() : nullptr);
    qdProjectionChange projection(qdProjection::Pixels);
    CVMode_World::DrawVerts2D(corners.size(), QPRIM_QUADLIST);
}

// ---- Around the camera

CDriftingParticles::CDriftingParticles() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassTranslucent;
    m_bCulled = false;
}

// Builds the list anew, so linking again does not add to the old particles. They start unseen;
// Update gives a place near the camera to those outside the radius.
void CDriftingParticles::Link() {
    CVWorldNodeRefPoint::Link();
    const auto* settings = GetEntityClass<CECDriftingParticles>();
    m_axParticles.clear();
    for (int i = 0; settings && i < int(settings->m_iCount.m_iValue); ++i) {
        qmVector velocity = RandomVector() * settings->m_fSpeed;
        float size = settings->m_fSize + qkRandomOffset() * settings->m_fSizeVariance;
        const float angle = (qkRandomOffset() + 1) * qmPi;
        float spin = qmRadians(settings->m_fSpin + qkRandomOffset() * settings->m_fSpinVariance);
        m_axParticles.push_back({{}, velocity, angle, spin, size});
    }
}

// Moves and fades each particle. One that is too far from the eye fades out first and is moved
// only when nothing of it is visible, so it does not pop away.
void CDriftingParticles::Update() {
    CVWorldNodeRefPoint::Update();
    const auto* settings = GetEntityClass<CECDriftingParticles>();
    if (!settings) return;
    const qmVector& eye = qdGetView().m_xEye;
    constexpr float Jump = 200;
    // After a leap of the camera, such as a cut, the old places are useless: all particles are
    // placed around the new eye at once and fade in from 0.
    bool jumps = qmDistance(eye, m_xLastEye) > Jump;
    m_xLastEye = eye;
    // The share of visibility gained or lost in this frame. With alpha 255 and a fade time of 2, a
    // frame of 0.1 seconds gives 0.05; with alpha 51 it gives 0.01, so fainter particles take
    // longer.
    float step = float(settings->m_xColour.a) / settings->m_fFadeTime / 255 * g_fFrameTime;
    for (Particle& particle : m_axParticles) {
        particle.m_fAngle += particle.m_fSpin * g_fFrameTime;
        particle.m_xPlace += (settings->m_xWind + particle.m_xVelocity) * g_fFrameTime;
        particle.m_bLeaves = qmDistance(particle.m_xPlace, eye) > settings->m_fRadius;
        particle.m_fVisible = std::clamp(particle.m_fVisible + (particle.m_bLeaves ? -step : step), 0.0f, 1.0f);
        if (!jumps && (!particle.m_bLeaves || particle.m_fVisible > 0)) continue;
        // The offsets fill a cube, not a ball, so a particle may land outside the radius. It is
        // then still at 0 in the next update and gets another place.
        particle.m_xPlace = eye + RandomVector() * settings->m_fRadius;
        particle.m_fVisible = 0;
    }
}

void CDriftingParticles::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDriftingParticles>();
    if (!settings) return;
    std::vector<qdSprite> sprites;
    for (const Particle& particle : m_axParticles) {
        qColour colour = settings->m_xColour;
        colour.a = uint8_t(float(colour.a) * particle.m_fVisible);
        sprites.push_back({particle.m_xPlace, particle.m_fSize, particle.m_fSize, particle.m_fAngle, 0, colour});
    }
    DrawSprites(sprites, settings->m_pxTexture, settings->m_iBlendMode, false);
}

// ---- Around a lamp

CMoths::CMoths() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid;
}

// Sets the moths on the sphere and the bounds around them.
void CMoths::Link() {
    CVWorldNodeRefPoint::Link();
    const auto* settings = GetEntityClass<CECMoths>();
    m_axMoths.clear();
    if (!settings) return;
    for (int i = 0; i < int(settings->m_iCount.m_iValue); ++i) {
        qmVector place = qmVectorSetLength(RandomVector(), settings->m_fRadius);
        m_axMoths.push_back({place, qmVectorNormalise(RandomVector())});
    }
    // A moth's middle lies on the sphere, so the bounds need its size on top, or moths at the rim
    // could be culled while still in sight.
    float reach = settings->m_fRadius + settings->m_fSize;
    m_xBoundsMinimum = {-reach, -reach, -reach};
    m_xBoundsMaximum = {reach, reach, reach};
    m_fRadius = reach;
}

void CMoths::Update() {
    CVWorldNodeRefPoint::Update();
    const auto* settings = GetEntityClass<CECMoths>();
    if (!settings) return;
    for (Moth& moth : m_axMoths) {
        moth.m_xPlace += moth.m_xVelocity * (settings->m_fSpeed * g_fFrameStep);
        // The straight step leaves the sphere; setting the length again pulls the moth back onto
        // its surface.
        moth.m_xPlace = qmVectorSetLength(moth.m_xPlace, settings->m_fRadius);
        // A random push bends the path a little each frame. A velocity longer than 2 is halved, so
        // 2.2 becomes 1.1 and the pushes cannot build up without end.
        moth.m_xVelocity += RandomVector() * (0.5f * g_fFrameStep);
        constexpr float Fastest = 2;
        if (qmVectorLength(moth.m_xVelocity) > Fastest) moth.m_xVelocity *= 0.5f;
    }
}

// Those that show the same picture are drawn together.
void CMoths::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECMoths>();
    qdTexture* texture = settings && settings->m_pxTexture ? settings->m_pxTexture->Get() : nullptr;
    if (!texture) return;
    int frames = texture->m_iFrameCount, now = int(g_fTotalTime * float(frames) / settings->m_fFlapTime) % frames;
    for (int frame = 0; frame < frames; ++frame) {
        std::vector<qdSprite> sprites;
        for (size_t i = 0; i < m_axMoths.size(); ++i) {
            // Spreads the moths over the flap so that they do not beat together. With 4 frames and
            // 8 moths, moth 5 starts at 4 * 5 / 8 = 2; when now is 3 it shows (2 + 3) % 4 = 1.
            int first = frames * int(i) / int(m_axMoths.size());
            if ((first + now) % frames != frame) continue;
            sprites.push_back(
                {m_pxWorldTransform->m_xPosition + m_axMoths[i].m_xPlace, settings->m_fSize, settings->m_fSize});
        }
        // The frame belongs to the texture, not to a sprite, so it must be set before DrawSprites
        // fetches the picture.
        settings->m_pxTexture->SetFrame(frame);
        DrawSprites(sprites, settings->m_pxTexture, qdBlendAlpha, true);
    }
}
