/*
 * Draws a bolt as a ribbon along points that wind around the straight line between two ends.
 * Update places the points anew while there are settings and a transform, and RenderPass gives
 * them width and colour. Both ends come from GetEnds, which UpdateBounds shares, so a missing node
 * falls back to this effect's own place in both.
 */
#include "Veltra/Effects/Electricity.h"

#include "Quessa/Kernel/Random.h"
#include "Veltra/Effects/Ribbon.h"
#include "Veltra/World/WorldMode.h"

std::pair<qmVector, qmVector> CVWorldNodeElectricityEffect::GetEnds(
    const CECDefaultSingleElectricityEffect& settings) const {
    auto getPlace = [this](const ECNodeRef& node) {
        const CVTransform* place = node && node->m_pxWorldTransform ? node->m_pxWorldTransform.Get() : nullptr;
        return place ? place->m_xPosition : m_pxWorldTransform->m_xPosition;
    };
    return {getPlace(settings.m_pxStartNode), getPlace(settings.m_pxEndNode)};
}

void CVWorldNodeElectricityEffect::Update() {
    const auto* settings = GetEntityClass<CECDefaultSingleElectricityEffect>();
    // The base adds this frame's time afterwards, so the phase uses the time as the last frame
    // left it.
    if (settings && m_pxWorldTransform) PlacePoints(*settings);
    CVWorldNodeEffect::Update();
}

void CVWorldNodeElectricityEffect::PlacePoints(const CECDefaultSingleElectricityEffect& settings) {
    auto [start, end] = GetEnds(settings);
    qmVector way = end - start, direction = qmVectorNormalise(way);
    qmVector first = qmVectorNormalise(qmCross(direction, {0, 1, 0}));
    qmVector second = qmVectorNormalise(qmCross(first, direction));

    // At least two points, so there is at least one segment to divide by.
    m_axPoints.resize(size_t(std::clamp<int>(settings.m_iPoints, 2, 1000)));
    float segments = float(m_axPoints.size() - 1);
    // A period of 0 keeps the wave still; with 2 seconds, half a second has turned it by a
    // quarter.
    float phase = settings.m_fPeriod != 0 ? 2 * qmPi * m_fTime / settings.m_fPeriod : 0;
    auto jitter = [&] { return qkRandomOffset() * settings.m_fJitter; };
    for (size_t i = 0; i < m_axPoints.size(); ++i) {
        m_axPoints[i] = start + way * (float(i) / segments);
        // The first and last points stay exactly on the ends, without wave or jitter.
        if (i == 0 || i + 1 == m_axPoints.size()) continue;
        // With 5 points, one wave and phase 0, point 1 has a quarter turn and lies a full
        // amplitude along first; point 2 has half a turn and lies opposite second.
        float angle = phase + settings.m_fWaves * 2 * qmPi * float(i) / segments;
        m_axPoints[i] += (first * qmSin(angle) + second * qmCos(angle)) * settings.m_fAmplitude;
        if (settings.m_fJitter > 0) m_axPoints[i] += {jitter(), jitter(), jitter()};
    }
}

bool CVWorldNodeElectricityEffect::UpdateBounds() {
    const auto* settings = GetEntityClass<CECDefaultSingleElectricityEffect>();
    if (!settings || !m_pxWorldTransform) return false;
    for (const ECNodeRef& end : {settings->m_pxStartNode, settings->m_pxEndNode}) {
        // An end without a node is this effect itself. One end that can move is enough to need new
        // bounds at each cull.
        if (!(end ? end.Get() : this)->Has(CVNodeStatic)) m_iFlags |= CVNodeBoundsEachCull;
    }
    auto [start, end] = GetEnds(*settings);
    qmMatrix inverse = m_pxWorldTransform->GetInverseMatrix();
    qmVector a = qmMatrixTransformPoint(inverse, start), b = qmMatrixTransformPoint(inverse, end);
    m_xBoundsMinimum = {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
    m_xBoundsMaximum = {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
    UpdateRadius();
    return true;
}

void CVWorldNodeElectricityEffect::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECDefaultSingleElectricityEffect>();
    if (!settings) return;
    std::vector<CVRibbonPoint> points;
    for (size_t i = 0; i < m_axPoints.size(); ++i) {
        float part = float(i) / float(m_axPoints.size() - 1);
        // Two halves meet at the middle width: part 0.25 is halfway from start to middle, part
        // 0.75 halfway from middle to end.
        float width = part < 0.5f ? std::lerp(settings->m_fStartWidth, settings->m_fMiddleWidth, part * 2)
                                  : std::lerp(settings->m_fMiddleWidth, settings->m_fEndWidth, part * 2 - 1);
        points.push_back({m_axPoints[i], width, settings->m_xColour, 0.5f});
    }
    qdVertexBuffer<qdVertex>& strip = CVMode_World::LockVerts3D();
    CVAddRibbon(strip, points);
    for (qdVertex& corner : strip) corner.u = 1 - corner.u;
    CVDrawEffect(*this, settings->m_iBlendMode, settings->m_pxTexture, QPRIM_TRISTRIP, strip.size());
}
