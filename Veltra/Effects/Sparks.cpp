#include "Veltra/Effects/Sparks.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Effects/Ribbon.h"

constexpr int MostSparks = 10000, ShortestStreak = 3, LongestStreak = 100;

CVWorldNodeSparkEffect::CVWorldNodeSparkEffect() {
    m_bDrains = true;
    m_bCulled = false;
    m_iPasses = 1 << 2;
}

static int GetLimit(const CECDefaultSparkEffect& settings) {
    return std::clamp<int>(settings.m_iMaxSparks, 0, MostSparks);
}

void CVWorldNodeSparkEffect::Join() {
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (settings && settings->m_bCollide) {
        float time = settings->m_fLife + settings->m_fLifeRange, speed = settings->m_fSpeed + settings->m_fSpeedRange;
        float reach = (0.5f * qmVectorLength(settings->m_xGravity) * time + speed) * time + settings->m_fMaxOffset;
        m_xBouncing.Create(*this, GetLimit(*settings), reach);
    }
    CVWorldNodeEffect::Join();
}

void CVWorldNodeSparkEffect::Leave() {
    m_axSparks.clear();
    m_xBouncing.Drop();
    CVWorldNodeEffect::Leave();
}

void CVWorldNodeSparkEffect::Reset() {
    CVWorldNodeEffect::Reset();
    m_xEmitter.Reset();
    for (const Spark& spark : m_axSparks) {
        if (spark.m_pxBouncing) spark.m_pxBouncing->m_fLife = 0;
    }
    m_axSparks.clear();
}

void CVWorldNodeSparkEffect::Emit(const CECDefaultSparkEffect& settings) {
    auto room = size_t(GetLimit(settings));
    CVEmitter::Settings bursts(settings);
    bursts.m_bHoldsBack = true;
    m_xEmitter.Update(
        *m_pxWorldTransform, bursts, g_fFrameTime, [&](const qmVector& position, const qmVector& velocity) {
            if (m_axSparks.size() >= room) return false;
            float life = settings.m_fLife + CVRandomPart() * settings.m_fLifeRange;
            float width = settings.m_fSize + CVRandomPart() * settings.m_fSizeRange;
            m_axSparks.push_back({velocity, life, width, {position}, m_xBouncing.Emit(position, velocity, life)});
            return true;
        });
}

void CVWorldNodeSparkEffect::Update() {
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (settings && m_pxWorldTransform) {
        m_xBouncing.Follow(*m_pxWorldTransform);
        IsRunning() ? Emit(*settings) : m_xEmitter.Rest(*m_pxWorldTransform);
        auto length = size_t(std::clamp<int>(settings->m_iHistory, ShortestStreak, LongestStreak));
        for (Spark& spark : m_axSparks) {
            spark.m_fLife -= g_fFrameTime;
            spark.m_xVelocity += settings->m_xGravity * g_fFrameTime;
            spark.m_xVelocity = spark.m_xVelocity * (1 - settings->m_fDrag * g_fFrameTime);
            qmVector place = spark.m_axStreak.back() + spark.m_xVelocity * g_fFrameTime;
            if (spark.m_pxBouncing) place = spark.m_pxBouncing->m_xPosition;
            spark.m_axStreak.push_back(place);
            if (spark.m_axStreak.size() > length) spark.m_axStreak.erase(spark.m_axStreak.begin());
        }
        std::erase_if(m_axSparks, [](const Spark& spark) { return spark.m_fLife <= 0; });
    }
    if (!IsRunning() && m_axSparks.empty()) Finish();
    CVWorldNodeEffect::Update();
}

void CVWorldNodeSparkEffect::Render(int, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDefaultSparkEffect>();
    if (!settings) return;
    std::vector<qdVertex> strip;
    std::vector<CVRibbonPoint> points;
    for (const Spark& spark : m_axSparks) {
        qColour colour = settings->m_xColour;
        if (spark.m_fLife < settings->m_fFadeTime)
            colour.a = uint8_t(float(colour.a) * spark.m_fLife / settings->m_fFadeTime);
        points.clear();
        for (size_t i = spark.m_axStreak.size(); i-- > 0;) {
            float v = float(points.size()) / float(std::max<int>(settings->m_iHistory, ShortestStreak) - 2);
            points.push_back({spark.m_axStreak[i], spark.m_fWidth / 2, colour, v});
        }
        CVAddRibbon(strip, points);
    }
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTexture, QPRIM_TRISTRIP, strip);
}
