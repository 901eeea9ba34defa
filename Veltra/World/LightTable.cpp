/*
 * Chooses the lights for a node or camera and fades them from call to call. SelectLights gathers
 * those that can reach it, sorts them by weighted distance and cuts the list to the capacity. Fade
 * then shifts the weights of the entries kept from earlier calls, so the speed of fading depends
 * on how often SelectLights runs.
 */
#include "Veltra/World/LightTable.h"

#include <algorithm>

#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

void CVLightTable::Reset() {
    m_axEntries.clear();
    m_bFresh = true;
}

// How far away a light counts, squared; nothing when it cannot reach the thing.
static std::optional<float> GetDistance(const CVWorldNodeLight& light, const qmVector& position, float radius) {
    if (!light.AffectsPoint(position) || !light.m_pxWorldTransform) return {};
    const CVLightShape& shape = light.GetShape();
    const qmVector& place = light.m_pxWorldTransform->m_xPosition;
    float inFront = qmDot(light.GetDirection(), position - place);
    if (shape.GetKind() == CVLightKind::Spot && inFront < -radius) return {};
    if (shape.GetKind() == CVLightKind::Directional) {
        // Without a far limit a directional light has distance 0, and no other light can sort
        // before it.
        if (shape.m_fFar <= 0) return 0;
        if (inFront > shape.m_fFar) return {};
    }
    float distance = qmDistanceSquared(position, place), reach = light.m_fRadius;
    if (distance >= reach * reach + radius * radius) return {};
    // The distance is squared, so the factor is too: distance 3 with factor 2 gives 9 * 2 * 2 =
    // 36, which is 6 squared.
    return distance * light.GetDistanceFactor() * light.GetDistanceFactor();
}

void CVLightTable::SelectLights(const CVMode_World& world, const CVWorldNodeAdvanced* node, uint32_t lightMask) {
    // The radius used without a node, so large that the tests against it hardly rule out a light.
    constexpr float Everything = 9999999;
    const CVCamera* camera = CVCamera::GetCurrent();
    const CVSector* sector = node ? node->GetSector() : world.GetCurrentSector();
    const CVWorldNodeRoom* room = node ? node->GetRoom() : world.GetCurrentRoom();
    // Here the entries vanish without fading, and m_bFresh stays as it was.
    if (!sector || (node ? !node->m_pxWorldTransform : !camera)) return m_axEntries.clear();
    m_xPosition = node ? node->m_pxWorldTransform->m_xPosition : camera->GetView().m_xPosition;
    m_fRadius = node ? node->m_fRadius : Everything;

    std::vector<std::pair<float, CVWorldNodeLight*>> candidates;
    for (const Ref<CVSector>& lit : world.GetSectors()) {
        if (!lit->m_bShown && !lit->m_bEverywhere) continue;
        lit->ForEach(CVNodeType::Light, [&](CVWorldNode& member) {
            auto& light = static_cast<CVWorldNodeLight&>(member);
            bool isReached = lit->m_bEverywhere || !room || light.ReachesRoom(*room);
            if (!isReached || !light.Has(CVNodeEnabled) || !(light.m_iLightMask & lightMask)) return;
            if (auto distance = GetDistance(light, m_xPosition, m_fRadius)) candidates.push_back({*distance, &light});
        });
    }
    // Stable, so that lights at equal distance, such as several at 0, keep their order and do not
    // swap places between frames.
    std::ranges::stable_sort(candidates, {}, &std::pair<float, CVWorldNodeLight*>::first);

    std::vector<CVWorldNodeLight*> nearest;
    for (size_t i = 0; i < std::min(m_iCapacity, candidates.size()); ++i) nearest.push_back(candidates[i].second);
    Fade(nearest);
}

void CVLightTable::Fade(const std::vector<CVWorldNodeLight*>& nearest) {
    // Each entry loses a step and a chosen one gets two back. With a step of 10, a chosen light
    // goes from 100 to 90 to 110, and a dropped one stays at 90.
    for (Entry& entry : m_axEntries) entry.m_iWeight -= m_iStep;
    std::erase_if(m_axEntries, [](const Entry& entry) { return !entry.m_xLight || entry.m_iWeight <= 0; });
    for (CVWorldNodeLight* light : nearest) {
        auto entry = std::ranges::find(m_axEntries, light, [](const Entry& e) { return e.m_xLight.Get(); });
        if (entry != m_axEntries.end()) {
            entry->m_iWeight = std::min(entry->m_iWeight + 2 * m_iStep, FullWeight);
        } else if (m_axEntries.size() < m_iCapacity) {
            // The extra 1 lets a new light outlive the next subtraction: 11 falls to 1 and rises
            // to 21, while 10 would fall to 0 and be erased. A light finds no place here until
            // fading ones have left room.
            m_axEntries.push_back({light->GetRef(), m_bFresh ? FullWeight : m_iStep + 1});
        }
    }
    m_bFresh = false;
}
