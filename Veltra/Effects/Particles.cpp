/*
 * Emits, flies and draws particles as quads that face the camera; one derived kind adds a streak
 * to each, another draws models in place of the quads. An Update emits into m_axParticles, then
 * moves and ages the whole list, and removes what has run out of life last, so that drawing finds
 * the living. With collision on, a simulation decides the positions and this code copies them. The
 * derived kinds let the base Update go first and then work on the same list.
 */
#include "Veltra/Effects/Particles.h"

#include <cmath>

#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Effects/Ribbon.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

constexpr int MostParticles = 10000;

CVWorldNodeParticleSystem::CVWorldNodeParticleSystem() {
    m_bDrains = true;
    m_iPasses = CVPassTranslucent;
}

// Resolve sizes the simulation with this and Emit caps the list with it, so the two agree. A
// negative setting counts as 0, which means no particles.
static int GetLimit(const CECDefaultParticleSystem& settings) {
    return std::clamp<int>(settings.m_iMaxParticles, 0, MostParticles);
}

void CVWorldNodeParticleSystem::Resolve() {
    const auto* settings = GetEntityClass<CECDefaultParticleSystem>();
    if (settings && settings->m_bCollide) m_xBouncing.Create(*this, GetLimit(*settings), m_fRadius);
    CVWorldNodeEffect::Resolve();
}

void CVWorldNodeParticleSystem::Unresolve() {
    // The particles hold pointers into the simulation, so they go before it is dropped.
    m_axParticles.clear();
    m_xBouncing.Drop();
    CVWorldNodeEffect::Unresolve();
}

void CVWorldNodeParticleSystem::Reset() {
    CVWorldNodeEffect::Reset();
    m_xEmitter.Reset();
    for (const Particle& particle : m_axParticles) {
        // Clearing the list loses the only pointers kept here to the simulation's particles, so
        // their life is ended first.
        if (particle.m_pxBouncing) particle.m_pxBouncing->m_fLife = 0;
    }
    m_axParticles.clear();
}

// The bounds reach as far as a particle can fly.
bool CVWorldNodeParticleSystem::UpdateBounds() {
    const auto* settings = GetEntityClass<CECDefaultParticleSystem>();
    if (!settings) return false;
    float time = settings->m_fLife + settings->m_fLifeRange, speed = settings->m_fSpeed + settings->m_fSpeedRange;
    float gravity = settings->m_bHasGravity ? qmVectorLength(settings->m_xGravity) : 0;
    // The way flown under steady acceleration, with longest life and highest speed; drag is left
    // out, as it only shortens the way. With 2 seconds, speed 4 and gravity 10 that is 0.5 * 10 *
    // 4 + 4 * 2 = 28, before offset and size are added.
    m_fRadius = 0.5f * gravity * time * time + speed * time + settings->m_fMaxOffset + settings->m_fSize +
                settings->m_fSizeRange + 0.5f * settings->m_fGrowth * time;
    // Speed and gravity may point anywhere, so the box reaches equally far to all sides.
    m_xBoundsMinimum = {-m_fRadius, -m_fRadius, -m_fRadius};
    m_xBoundsMaximum = {m_fRadius, m_fRadius, m_fRadius};
    return true;
}

// ---- Their flight

static float GetRate(const CECDefaultParticleSystem& settings, CVTransform& place) {
    // The transform tells the squared distance, hence the root.
    float distance = std::sqrt(place.UpdateCameraDistance());
    float full = settings.m_fFullDistance, end = settings.m_fEndDistance;
    // Falls evenly from 1 to 0 between the two distances: with 10 and 30, a camera 20 away gets
    // half the rate. If the end is not beyond the full distance, one of the first two cases
    // applies, so the division never meets a 0.
    return distance <= full ? 1 : distance >= end ? 0 : (end - distance) / (end - full);
}

// The settings count turns per lifetime, the result is radians per second: one turn in a life of 2
// seconds gives about 3.14. The life must not be 0, which Emit sees to.
static float MakeSpin(const CECDefaultParticleSystem& settings, float life) {
    if (settings.m_fSpin == 0 && settings.m_fSpinRange == 0) return 0;
    float spin = settings.m_fSpin + (qkRandomPart() - 0.5f) * settings.m_fSpinRange;
    // Chance may bring the spin close to 0, so it is pushed out to the minimum on its own side:
    // with a minimum of 0.5, 0.2 becomes 0.5 and -0.2 becomes -0.5. Exactly 0 turns backwards.
    if (std::abs(spin) < settings.m_fMinSpin) spin = spin > 0 ? settings.m_fMinSpin : -settings.m_fMinSpin;
    return spin * 2 * qmPi / life;
}

void CVWorldNodeParticleSystem::Emit(const CECDefaultParticleSystem& settings) {
    auto room = size_t(GetLimit(settings));
    // Distance thins the particles out by shortening the time the emitter is told, not by dropping
    // finished particles. Those in flight still age by the full frame time.
    float seconds = g_fFrameTime * GetRate(settings, *m_pxWorldTransform);
    m_xEmitter.Update(*m_pxWorldTransform, CVEmitter::Settings(settings), seconds,
                      [&](const qmVector& position, const qmVector& velocity) {
                          // Checked for every particle, since one call of the emitter may bring
                          // several; false tells it that this one was not taken.
                          if (m_axParticles.size() >= room) return false;
                          Particle particle{position, velocity};
                          // The life is a divisor here, in MakeSpin and in the colour and age
                          // calculations, so it is kept above 0.
                          float life = std::max(settings.m_fLife + qkRandomPart() * settings.m_fLifeRange, 0.001f);
                          particle.m_fLife = particle.m_fWholeLife = life;
                          // The setting is the whole diagonal of a quad, while a particle stores
                          // the half from centre to corner.
                          particle.m_fSize = settings.m_fSize / 2 + qkRandomPart() * settings.m_fSizeRange;
                          particle.m_fGrowth = settings.m_fGrowth / 2 + qkRandomPart() * settings.m_fSizeRange / life;
                          particle.m_fSpin = MakeSpin(settings, life);
                          // Only spinning particles start at a random angle; the others stay
                          // upright.
                          particle.m_fAngle = particle.m_fSpin != 0 ? qkRandomPart() * 2 * qmPi : 0;
                          // Kept as drawn by chance and brought into the range of the frames only
                          // when rendering.
                          particle.m_iFrame = settings.m_bRandomFrame ? qkRandom() : 0;
                          particle.m_pxBouncing = m_xBouncing.Emit(position, velocity, life);
                          m_axParticles.push_back(particle);
                          return true;
                      });
}

void CVWorldNodeParticleSystem::Fly(const CECDefaultParticleSystem& settings, Particle& particle) const {
    float time = g_fFrameTime;
    // Life, angle and size are advanced before the simulation is asked, because it supplies
    // nothing but the position.
    particle.m_fLife -= time;
    particle.m_fAngle += particle.m_fSpin * time;
    particle.m_fSize += particle.m_fGrowth * time;
    // Gravity, drag and floor below are for particles without a simulation. Where there is one,
    // m_xVelocity keeps its value from the emission, and a particle without a partner in it stays
    // in place.
    if (m_xBouncing.HasSystem()) {
        if (particle.m_pxBouncing) particle.m_xPosition = particle.m_pxBouncing->m_xPosition;
        return;
    }
    // Velocity changes before the position does, so a frame's gravity and drag already count in
    // the same frame's step. With a drag of 0.5 and a frame of 0.1 seconds, 0.95 of the velocity
    // is left.
    if (settings.m_bHasGravity) particle.m_xVelocity += settings.m_xGravity * time;
    particle.m_xVelocity = particle.m_xVelocity * (1 - settings.m_fDrag * time);
    particle.m_xPosition += particle.m_xVelocity * time;
    if (settings.m_bBounce && particle.m_xPosition.y < settings.m_fFloorHeight) {
        particle.m_xPosition.y = settings.m_fFloorHeight;
        // A particle can be below the floor and already rising, for instance if it was emitted
        // there. It is lifted to the floor but not turned round, which would send it down again,
        // and it does not count as a bounce.
        if (particle.m_xVelocity.y >= 0) return;
        // Falling at -4 with a bounciness of 0.5, it leaves the floor at 2.
        particle.m_xVelocity.y *= -settings.m_fBounciness;
        // Called from within Update's loop over m_axParticles, after the velocity has turned. The
        // callback may change the particle, but must not empty the list, as Reset would.
        if (m_fnBounced) m_fnBounced(particle);
    }
}

void CVWorldNodeParticleSystem::Update() {
    // This looks at the list as the previous Update left it, so the effect finishes one Update
    // after its last particle has gone.
    if (!IsRunning() && m_axParticles.empty()) Finish();
    const auto* settings = GetEntityClass<CECDefaultParticleSystem>();
    if (settings && m_pxWorldTransform) {
        m_xBouncing.Follow(*m_pxWorldTransform);
        if (IsRunning()) {
            // New particles are emitted before the loop below, so they fly and age by a whole
            // frame at once.
            Emit(*settings);
        } else {
            m_xEmitter.Rest(*m_pxWorldTransform);
        }
        for (Particle& particle : m_axParticles) Fly(*settings, particle);
        // Done after the flight, so a particle whose life ends in this frame is not drawn again.
        std::erase_if(m_axParticles, [](const Particle& particle) { return particle.m_fLife <= 0; });
    }
    CVWorldNodeEffect::Update();
}

// ---- Their look

float CVWorldNodeParticleSystem::GetFade(const CECDefaultParticleSystem& settings, const Particle& particle) {
    float life = particle.m_fLife, age = particle.m_fWholeLife - life;
    // Fading out is tested first and so wins where a short life makes both times overlap. With a
    // fade of 0.5 seconds and 0.25 left, the result is 0.5. For a living particle a time of 0
    // skips its division.
    if (life < settings.m_fFadeOutTime) return std::max(life / settings.m_fFadeOutTime, 0.0f);
    return age < settings.m_fFadeInTime ? age / settings.m_fFadeInTime : 1;
}

qColour CVWorldNodeParticleSystem::GetColour(const CECDefaultParticleSystem& settings, const Particle& particle) {
    // The part is 1 at birth and 0 at the end. From 200 to 100 with a quarter of the life left,
    // mix gives 200 * 0.25 + 100 * 0.75 = 125. The clamp keeps mixtures within what a uint8_t can
    // hold.
    float part = std::clamp(particle.m_fLife / particle.m_fWholeLife, 0.0f, 1.0f);
    auto mix = [&](uint8_t start, uint8_t end) { return float(start) * part + float(end) * (1 - part); };
    const qColour &start = settings.m_xStartColour, &end = settings.m_xEndColour;
    return {uint8_t(mix(start.r, end.r)), uint8_t(mix(start.g, end.g)), uint8_t(mix(start.b, end.b)),
            uint8_t(mix(start.a, end.a) * GetFade(settings, particle))};
}

namespace {

// Where one of the texture's pictures lies: 2 stand side by side, 4 in two rows, 8 and 16 four in a row.
struct Frame {
    float m_fU = 1, m_fV = 0, m_fWidth = -1, m_fHeight = 1;  // a single picture is seen from behind
};
Frame FindFrame(int count, int number) {
    if (count < 2) return {};
    // Other counts use the next smaller layout: 3 gets two pictures, 5 gets four.
    int columns = count >= 8 ? 4 : 2, rows = count >= 16 ? 4 : count >= 4 ? 2 : 1;
    // Needed for those counts, whose numbers can exceed the pictures there are: of 3 frames,
    // number 2 shows picture 1 again.
    number = std::clamp(number, 0, columns * rows - 1);
    float width = 1 / float(columns), height = 1 / float(rows);
    // Numbers run along a row first: number 5 of 8 lies in column 1 of row 1, at u 0.25 and v 0.5.
    return {float(number % columns) * width, float(number / columns) * height, width, height};
}

void AddPicture(qdVertexBuffer<qdVertex>& corners, const CVWorldNodeParticleSystem::Particle& particle,
                const qColour& colour, const Frame& frame, const qmQuat& view) {
    // The corners lie on the diagonals, so an eighth of a turn is taken off to make a square at
    // angle 0 stand level with the camera.
    const float angle = particle.m_fAngle * 2 * qmPi - qmPi / 4;
    const qmVector across = qmQuatAxisX(view), up = qmQuatAxisY(view);
    // Two unit vectors at right angles to each other; they and their opposites are the four
    // corners.
    const qmVector c = across * qmCos(angle) + up * qmSin(angle), s = up * qmCos(angle) - across * qmSin(angle);
    const qmVector flight = qmVectorNormalise(particle.m_xVelocity);  // it is lit as if it were round
    auto add = [&](const qmVector& corner, float u, float v) {
        const qmVector place = particle.m_xPosition + corner * particle.m_fSize, normal = (flight + corner) * 0.5f;
        corners.push_back({place.x, place.y, place.z, normal.x, normal.y, normal.z, colour,
                           frame.m_fU + u * frame.m_fWidth, frame.m_fV + v * frame.m_fHeight});
    };
    add(c, 1, 1);
    add(s, 1, 0);
    add(s * -1, 0, 1);
    add(c * -1, 0, 0);
}

}  // namespace

void CVWorldNodeParticleSystem::RenderPass(CVPass, const CVPortalView* seenThrough) {
    const auto* settings = GetEntityClass<CECDefaultParticleSystem>();
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!settings || !camera) return;
    if (settings->m_bCustomDraw) return CustomDraw(seenThrough);
    const int frames = settings->m_iFrames;
    qdVertexBuffer<qdVertex>& corners = CVMode_World::LockVerts3D();
    // Four corners for each particle, so the buffer need not grow in the loop.
    corners.reserve(m_axParticles.size() * 4);
    for (const Particle& particle : m_axParticles) {
        qColour colour = GetColour(*settings, particle);
        if (settings->m_xStartColour == settings->m_xEndColour) {  // a mixture might be a shade darker
            colour = settings->m_xStartColour;
            // The fade is counted in 256ths, so a full fade leaves the alpha exactly as it was:
            // 200 * 256 >> 8 is 200, and half a fade gives 100.
            colour.a = uint8_t(colour.a * int(GetFade(*settings, particle) * 256) >> 8);
        }
        const float age = 1 - particle.m_fLife / particle.m_fWholeLife;
        // Without random frames, the pictures play once over the life: of 8 frames, number 4 comes
        // at half the life. The test of the count avoids a remainder by 0.
        int number = settings->m_bRandomFrame && frames > 0 ? particle.m_iFrame % frames : int(age * float(frames));
        AddPicture(corners, particle, colour, FindFrame(frames, number), camera->GetTransform()->m_xRotation);
    }
    if (settings->m_pxTexture) settings->m_pxTexture->SetFrameTime(m_fTime);
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTexture, QPRIM_QUADLIST, corners.size());
}

// ---- With streaks

void CVWorldNodeTrailParticleSystem::Update() {
    // Goes first, so that the trail ends below follow this frame's positions and the dead are
    // already gone.
    CVWorldNodeParticleSystem::Update();
    const auto* settings = GetEntityClass<CECDefaultTrailParticleSystem>();
    if (!settings) return;
    float step = std::pow(std::clamp(settings->m_fTrailFollow, 0.0f, 1.0f), g_fFrameStep);
    for (Particle& particle : m_axParticles) {
        bool isNew = std::exchange(particle.m_bIsNew, false);
        // A new particle has its end put right on itself, so its streak starts without length
        // rather than from a place that was never set.
        particle.m_xTrailEnd = qmVectorLerp(particle.m_xTrailEnd, particle.m_xPosition, isNew ? 1 : step);
    }
}

void CVWorldNodeTrailParticleSystem::RenderPass(CVPass pass, const CVPortalView* view) {
    // This locks and draws its own vertices and must be done before the lock below, as
    // CVDrawEffect draws those locked last.
    CVWorldNodeParticleSystem::RenderPass(pass, view);
    const auto* settings = GetEntityClass<CECDefaultTrailParticleSystem>();
    if (!settings || !CVCamera::GetCurrent()) return;
    qdVertexBuffer<qdVertex>& strip = CVMode_World::LockVerts3D();
    for (const Particle& particle : m_axParticles) {
        qColour colour = GetColour(*settings, particle);
        float width = settings->m_fTrailWidth / 2;
        const CVRibbonPoint ends[] = {{particle.m_xPosition, width, colour, 0},
                                      {particle.m_xTrailEnd, width, colour, 1}};
        CVAddRibbon(strip, ends);
    }
    // Runs once over the finished strip, the joining corners included; inside the loop above it
    // would swap the earlier streaks back again.
    for (qdVertex& corner : strip) std::swap(corner.u, corner.v);  // the picture lies along the streak
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTrailTexture, QPRIM_TRISTRIP, strip.size());
}

// ---- As models

void CVWorldNodeActorParticleSystem::Activate() {
    CVWorldNodeParticleSystem::Activate();
    const auto* settings = GetEntityClass<CECDefaultActorParticleSystem>();
    if (!settings || settings->m_pxParticleActor.m_iName == 0) return;
    m_pxPlace = new CVTransform;
    m_pxPlace->m_bScaled = true;
    // One actor and one transform serve all the particles, so the models share their animation and
    // differ only in place, turn, size and opacity.
    m_pxActor = new CVActorResource({}, settings->m_pxParticleActor.m_iName);
    m_pxActor->SetTransform(m_pxPlace);
    Request(m_pxActor, settings->m_pxParticleActor.m_eSource);
}

void CVWorldNodeActorParticleSystem::Update() {
    CVWorldNodeParticleSystem::Update();
    if (m_pxActor) m_pxActor->Update(g_fFrameTime);
}

void CVWorldNodeActorParticleSystem::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDefaultActorParticleSystem>();
    // There may be an actor that has no instance yet; nothing is drawn until it has one.
    if (!settings || !m_pxActor || !m_pxActor->GetInstance()) return;
    if (!CVApplyRenderStates(*this)) qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    qdProjectionChange projection(qdProjection::Perspective);
    for (const Particle& particle : m_axParticles) {
        // The size is read as a percentage here: a setting of 100 is stored as 50 by Emit, before
        // range and growth, and scales the model by 0.5.
        float angle = particle.m_fAngle, size = particle.m_fSize * 0.01f;
        m_pxPlace->m_xPosition = particle.m_xPosition;
        m_pxPlace->m_xRotation = qmQuatFromEuler(qmEulerOrder::XYZ, {angle, angle, 0});
        m_pxPlace->m_xScale = {size, size, size};
        m_pxActor->m_fOpacity = GetFade(*settings, particle);
        // The transform is shared, so it has to be applied and rendered before the next particle
        // overwrites it.
        m_pxActor->ApplyTransform();
        m_pxActor->Render();
    }
}
