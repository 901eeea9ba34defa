/*
 * Emits sparks, moves them, and draws behind each a streak through the places where it was seen on
 * the screen. Each Update projects every spark with the current camera and appends the result to
 * its streak, and RenderPass turns those stored places into one strip in screen space. Because old
 * places are not projected again, a turn of the camera bends the streaks. Emit and Fly rely on the
 * matrix and projection that Update sets before it calls them.
 */
#include "Veltra/Effects/Sparks.h"

#include <cmath>

#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Effects/Ribbon.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/World/WorldMode.h"

// At least 3, because AddStreak divides by the length less 2.
constexpr int MostSparks = 10000, ShortestStreak = 3, LongestStreak = 100;

CVWorldNodeSparkEffect::CVWorldNodeSparkEffect() {
    m_bDrains = true;
    m_bCulled = false;
    m_iPasses = CVPassTranslucent;
}

static int GetLimit(const CECDefaultSparkEffect& settings) {
    return std::clamp<int>(settings.m_iMaxSparks, 0, MostSparks);
}

CVWorldNodeSparkEffect::Projected CVWorldNodeSparkEffect::Project(const qmVector& position) {
    // The size is how wide something 1 wide appears at that place, so a streak narrows with
    // distance.
    return {qdWorldToScreen(position), qdProjectSize(position, 1, 1).m_fWidth};
}

void CVWorldNodeSparkEffect::Resolve() {
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (settings && settings->m_bCollide) {
        float time = settings->m_fLife + settings->m_fLifeRange, speed = settings->m_fSpeed + settings->m_fSpeedRange;
        // The furthest flight with the longest life and highest speed, without drag: with gravity
        // 10, speed 4 and 2 seconds it is (0.5 * 10 * 2 + 4) * 2 = 28, plus the offset.
        float reach = (0.5f * qmVectorLength(settings->m_xGravity) * time + speed) * time + settings->m_fMaxOffset;
        m_xBouncing.Create(*this, GetLimit(*settings), reach);
    }
    CVWorldNodeEffect::Resolve();
}

void CVWorldNodeSparkEffect::Unresolve() {
    m_axSparks.clear();
    m_xBouncing.Drop();
    CVWorldNodeEffect::Unresolve();
}

void CVWorldNodeSparkEffect::Reset() {
    CVWorldNodeEffect::Reset();
    m_xEmitter.Reset();
    for (const Spark& spark : m_axSparks) {
        // Must come before the list is cleared, which drops the pointers.
        if (spark.m_pxBouncing) spark.m_pxBouncing->m_fLife = 0;
    }
    m_axSparks.clear();
}

static int GetLength(const CECDefaultSparkEffect& settings) {
    return std::clamp<int>(settings.m_iHistory, ShortestStreak, LongestStreak);
}

void CVWorldNodeSparkEffect::Emit(const CECDefaultSparkEffect& settings) {
    auto room = size_t(GetLimit(settings));
    CVEmitter::Settings bursts(settings);
    bursts.m_bSingly = true;
    m_xEmitter.Update(*m_pxWorldTransform, bursts, g_fFrameTime,
                      [&](const qmVector& position, const qmVector& velocity) {
                          if (m_axSparks.size() >= room) return false;
                          float life = settings.m_fLife + qkRandomPart() * settings.m_fLifeRange;
                          float width = settings.m_fSize + qkRandomPart() * settings.m_fSizeRange;
                          qcParticle* bouncing = m_xBouncing.Emit(position, velocity, life);
                          // The streak starts with the place of emission, so it is never empty,
                          // and Fly adds a second place in the same Update: enough for a first
                          // pair of edges.
                          m_axSparks.push_back({position, velocity, life, width, {Project(position)}, bouncing});
                          return true;
                      });
}

void CVWorldNodeSparkEffect::Fly(const CECDefaultSparkEffect& settings, Spark& spark) const {
    spark.m_fLife -= g_fFrameTime;
    if (spark.m_pxBouncing) spark.m_xPosition = spark.m_pxBouncing->m_xPosition;
    // With a simulation the effect applies no gravity or drag itself, even to a spark that has no
    // partner there.
    if (!m_xBouncing.HasSystem()) {
        spark.m_xVelocity += settings.m_xGravity * g_fFrameTime;
        spark.m_xVelocity = spark.m_xVelocity * (1 - settings.m_fDrag * g_fFrameTime);
        spark.m_xPosition += spark.m_xVelocity * g_fFrameTime;
    }
    spark.m_axStreak.push_back(Project(spark.m_xPosition));
    // The length counts Updates, not seconds. One place is added at a time, so removing the oldest
    // one is enough.
    if (spark.m_axStreak.size() > size_t(GetLength(settings))) spark.m_axStreak.erase(spark.m_axStreak.begin());
}

void CVWorldNodeSparkEffect::Update() {
    if (!IsRunning() && m_axSparks.empty()) Finish();
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (settings && m_pxWorldTransform) {
        // Project works with the matrix and projection set at the time, so both are set before any
        // spark is emitted or moved.
        qdSetIdentityObjectMatrix();
        qdProjectionChange projection(qdProjection::Perspective);
        m_xBouncing.Follow(*m_pxWorldTransform);
        if (IsRunning()) {
            Emit(*settings);
        } else {
            m_xEmitter.Rest(*m_pxWorldTransform);
        }
        for (Spark& spark : m_axSparks) Fly(*settings, spark);
        std::erase_if(m_axSparks, [](const Spark& spark) { return spark.m_fLife <= 0; });
    }
    CVWorldNodeEffect::Update();
}

void CVWorldNodeSparkEffect::AddStreak(const CECDefaultSparkEffect& settings, const Spark& spark,
                                       qdVertexBuffer<qdVertex>& strip) {
    qColour colour = settings.m_xColour;
    // With a quarter of the fade time left, the factor is 64 of 256 and an alpha of 200 becomes
    // 50. Living sparks never get here with a fade time of 0, so it is not divided by.
    if (spark.m_fLife < settings.m_fFadeTime)
        colour.a = uint8_t(colour.a * int(spark.m_fLife * 256 / settings.m_fFadeTime) / 256);
    const CVEngineObject& engine = CVEngineObject::Get();
    const auto width = float(engine.m_iScreenWidth), height = float(engine.m_iScreenHeight);
    auto isBeforeCamera = [](const qmVector& place) { return place.z >= 0 && place.z <= 1; };
    const size_t begin = strip.size(), newest = spark.m_axStreak.size() - 1;
    // From the newest place back to the second oldest; the oldest only gives its neighbour a
    // direction.
    for (size_t i = newest; i > 0; --i) {
        const auto& [place, size] = spark.m_axStreak[i];
        const qmVector& before = spark.m_axStreak[i - 1].m_xPlace;
        // Both places must have a usable depth, since the direction is taken between them.
        if (!isBeforeCamera(place) || !isBeforeCamera(before)) continue;
        if (std::abs(place.x) > width || std::abs(place.y) > height) continue;
        const qmVector way = qmVectorNormalise(place - before);
        // The edges stand at right angles to the way on the screen: for a way of (1, 0), a width
        // of 0.2 and a size of 50, they lie 5 above and below the place.
        const float reach = spark.m_fWidth * size / 2, x = way.y * reach, y = -way.x * reach, z = 1 - place.z;
        // The picture spans a streak of full length: with 5 places v runs 0, 1/3, 2/3, 1. A
        // younger streak shows only the beginning of it.
        const float v = float(newest - i) / float(GetLength(settings) - 2);
        strip.push_back({place.x + x, place.y + y, z, 0, 0, 0, colour, 0, v});
        strip.push_back({place.x - x, place.y - y, z, 0, 0, 0, colour, 1, v});
    }
    // If every place was skipped, nothing was added and this does nothing.
    CVJoinStrips(strip, begin);
}

void CVWorldNodeSparkEffect::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (!settings) return;
    qdVertexBuffer<qdVertex>& strip = CVMode_World::LockVerts3D();
    for (const Spark& spark : m_axSparks) AddStreak(*settings, spark, strip);
    const bool isGiven = m_pxRenderStates || Has(CVNodeKeepRenderStates);
    // CVDrawEffect does not set a depth comparison of its own, so it is chosen here; a node with
    // its own or kept render states retains the current one.
    qdStateChange depth(QRENDERSTATE_ZFUNC, isGiven ? qdGetRenderState(QRENDERSTATE_ZFUNC) : qdCompareLess);
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTexture, QPRIM_TRISTRIP, strip.size(),
                 qdProjection::Screen);
}
