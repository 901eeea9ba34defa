/*
 * Lays samples at the place of a moving node and draws a ribbon through them. While running,
 * Update adds the samples that are due by the timer, then lets each living one drift, widen and
 * age, and drops the oldest. RenderPass makes one pair of edges for each sample except the first,
 * which only shows the way to the next. The deque therefore keeps one sample that may be dead
 * already at its front.
 */
#include "Veltra/Effects/Trail.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Effects/Ribbon.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/WorldMode.h"

constexpr size_t MostSamples = 10000;
// The interval is a divisor, so it may not reach 0.
constexpr float ShortestStep = 0.001f;

CVWorldNodeSingleTrailEffect::CVWorldNodeSingleTrailEffect() {
    m_bDrains = true;
    m_bCulled = false;
    m_iPasses = CVPassTranslucent;
}

void CVWorldNodeSingleTrailEffect::Link() {
    CVWorldNodeEffect::Link();
    // A sample without life marks where the ribbon will start. It is not drawn itself, but the
    // first real sample needs it for its direction.
    if (m_pxWorldTransform) m_axSamples = {{m_pxWorldTransform->m_xPosition, {}, 0, 0}};
}

void CVWorldNodeSingleTrailEffect::Reset() {
    CVWorldNodeEffect::Reset();
    // The newest place is kept as the new start, again without life, so the old ribbon vanishes at
    // once.
    if (!m_axSamples.empty()) m_axSamples = {{m_axSamples.back().m_xPosition, {}, 0, 0}};
}

CVWorldNodeSingleTrailEffect::Sample CVWorldNodeSingleTrailEffect::MakeSample(
    const CECDefaultSingleTrailEffect& settings) const {
    const qmVector& drift = settings.m_xDriftRange;
    qmVector velocity{qkRandomOffset() * drift.x, qkRandomOffset() * drift.y, qkRandomOffset() * drift.z};
    const auto* mover = dynamic_cast<const CVMovingTransform*>(m_pxWorldTransform.Get());
    // The node's velocity replaces the random drift and is not added to it. A transform that is no
    // CVMovingTransform leaves the drift in place.
    if (settings.m_bInheritVelocity && mover) velocity = mover->m_xVelocity * 60;
    return {m_pxWorldTransform->m_xPosition, velocity, settings.m_fLife, settings.m_fStartWidth};
}

// When several samples are due, those between the last one and the new one lie on a bend that continues the last two.
void CVWorldNodeSingleTrailEffect::AddSamples(const CECDefaultSingleTrailEffect& settings) {
    float interval = std::max(settings.m_fInterval, ShortestStep);
    m_fTimer -= g_fFrameTime;
    if (m_fTimer >= 0) return;
    // With an interval of 0.01 and 0.002 left on the timer, a frame of 0.033 brings it to -0.031,
    // so 4 samples are due and it goes on from 0.009. A very long frame is capped at MostSamples,
    // and the timer is then lifted to 0 instead of carrying the debt on.
    float due = std::min(std::ceil(-m_fTimer / interval), float(MostSamples));
    m_fTimer = std::max(m_fTimer + due * interval, 0.0f);
    Sample next = MakeSample(settings);
    size_t count = m_axSamples.size();
    // A bend needs the direction between two earlier samples, the first of which is still alive.
    // Otherwise only the new sample is added, however many are due.
    if (due > 1 && count >= 2 && m_axSamples[count - 2].m_fLife > 0) {
        const Sample last = m_axSamples[count - 1];
        qmVector before = qmVectorNormalise(last.m_xPosition - m_axSamples[count - 2].m_xPosition);
        qmVector way = next.m_xPosition - last.m_xPosition, direction = qmVectorNormalise(way);
        float length = qmVectorLength(way);
        // The sharper the turn, the less the old direction counts: straight on keeps it whole, a
        // right angle halves it, and a full reversal removes it.
        qmVector bend = before * ((qmDot(before, direction) + 1) * 0.5f);
        for (float i = 1; i < due; ++i) {
            float t = i / due;
            // Near the last sample the old direction leads, near the new one the direct way.
            // Straight on, with 4 due over a length of 8, the samples between lie at 2, 4 and 6.
            m_axSamples.push_back({last.m_xPosition + (direction * t + bend * (1 - t)) * (length * t),
                                   qmVectorLerp(last.m_xVelocity, next.m_xVelocity, t),
                                   std::lerp(last.m_fLife, next.m_fLife, t),
                                   std::lerp(last.m_fWidth, next.m_fWidth, t)});
        }
    }
    m_axSamples.push_back(next);
    while (m_axSamples.size() > MostSamples) m_axSamples.pop_front();
}

void CVWorldNodeSingleTrailEffect::Update() {
    // The newest sample is at the back and outlives the others, so its end means the whole trail
    // has gone.
    const bool isGone = m_axSamples.empty() || m_axSamples.back().m_fLife <= 0;
    if (!IsRunning() && isGone) Finish();
    const auto* settings = GetEntityClass<CECDefaultSingleTrailEffect>();
    if (settings && m_pxWorldTransform) {
        if (IsRunning()) {
            AddSamples(*settings);
        } else {
            // With the timer at 0, a trail that runs again lays a sample in its first frame.
            m_fTimer = 0;
        }
        for (Sample& sample : m_axSamples) {
            // A dead sample stays where it died, so the start of the ribbon holds still.
            if (sample.m_fLife <= 0) continue;
            sample.m_fLife -= g_fFrameTime;
            sample.m_xPosition += sample.m_xVelocity * g_fFrameTime;
            sample.m_xVelocity += settings->m_xAcceleration * g_fFrameTime;
            sample.m_fWidth += settings->m_fGrowth * g_fFrameTime;
        }
        // The last one that has gone tells where the ribbon comes from.
        while (m_axSamples.size() > 1 && m_axSamples[1].m_fLife <= 0) m_axSamples.pop_front();
    }
    CVWorldNodeEffect::Update();
}

void CVWorldNodeSingleTrailEffect::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDefaultSingleTrailEffect>();
    if (!settings || !CVCamera::GetCurrent()) return;
    qdVertexBuffer<qdVertex>& strip = CVMode_World::LockVerts3D();
    // The picture fills a trail of full length, and begins at the node also while the trail is still short.
    const float whole = std::floor(settings->m_fLife / std::max(settings->m_fInterval, ShortestStep)) + 1;
    for (size_t i = 1; i < m_axSamples.size(); ++i) {
        const Sample& sample = m_axSamples[i];
        float fade = sample.m_fLife < settings->m_fFadeTime ? sample.m_fLife / settings->m_fFadeTime : 1;
        // With a life of 1 and an interval of 0.25, a whole trail is 5 samples. At one repeat the
        // newest has v 0.2 and the fifth from the node has 1; a shorter trail ends before 1.
        float v = 1 - settings->m_fRepeatAlong * (1 - float(m_axSamples.size() - i) / whole);
        // The fade turns negative for a sample that has just run out, so it is raised to 0 before
        // CVFade converts it.
        CVAddEdges(strip,
                   {sample.m_xPosition, sample.m_fWidth / 2, CVFade(settings->m_xColour, std::max(fade, 0.0f)), v},
                   m_axSamples[i - 1].m_xPosition - sample.m_xPosition, settings->m_fRepeatAcross);
    }
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTexture, QPRIM_TRISTRIP, strip.size());
}
