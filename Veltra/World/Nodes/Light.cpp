#include "Veltra/World/Nodes/Light.h"

#include <limits>

#include "Quessa/Actor/Light.h"
#include "Veltra/World/WorldMode.h"

void CVWorldNodeLight::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVLightRecord&>(record);
    m_xZone = own.m_pxZone;
    m_xColour = {own.m_aiColour[0], own.m_aiColour[1], own.m_aiColour[2], 127};
    SetShape(own.m_xShape);
}

void CVWorldNodeLight::SetCreationParams(const CVCreationParams* params) {
    if (!params) return;
    auto& own = static_cast<const CVLightParams&>(*params);
    m_xZone = own.m_xZone;
    m_xColour = own.m_xColour;
    SetShape(own.m_xShape);
}

void CVWorldNodeLight::Link() {
    CVWorldNodeAdvanced::Link();
    m_xZone.m_pxHandle = GetWorld().FindNodeHandle(m_xZone.m_iName);
}

void CVWorldNodeLight::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeLight&>(target);
    copy.m_xColour = m_xColour;
    copy.m_xShape = m_xShape;
    copy.m_xZone = m_xZone;
}

void CVWorldNodeLight::SetShape(const CVLightShape& shape) {
    m_xShape = shape;
    auto reach = [&](float brightness) {
        return shape.m_fFalloff > 0 ? brightness / shape.m_fFalloff : brightness * 10000;
    };
    switch (shape.GetKind()) {
        case CVLightKind::Directional:
            m_fRadius = shape.m_fFar > 0 ? shape.m_fFar : std::numeric_limits<float>::max();
            break;
        case CVLightKind::Point:
            m_fRadius = reach(1.6666666f);
            m_xBoundsMaximum = {m_fRadius, m_fRadius, m_fRadius};
            m_xBoundsMinimum = -m_xBoundsMaximum;
            break;
        case CVLightKind::Spot: {
            m_fRadius = reach(2);
            float width = m_fRadius * std::tan(shape.m_fConeAngle / 2);
            m_xBoundsMaximum = {width, width, m_fRadius};
            m_xBoundsMinimum = -m_xBoundsMaximum;
            break;
        }
        case CVLightKind::None:
            break;
    }
}

float CVWorldNodeLight::GetDistanceFactor() const {
    return 1 / float(std::max({m_xColour.r, m_xColour.g, m_xColour.b, uint8_t(1)}));
}

bool CVWorldNodeLight::AffectsPoint(const qmVector& point) const {
    return !m_xZone || m_xZone->Contains(point);
}

qmVector CVWorldNodeLight::GetDirection() const {
    return m_pxWorldTransform ? qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation) : qmVector{0, 0, -1};
}

bool CVWorldNodeLight::EvaluateLight(qaLight& light, const qmVector& position, float radius, int weight) const {
    qmVector place = m_pxWorldTransform ? m_pxWorldTransform->m_xPosition : qmVector();
    qmVector direction = GetDirection();
    switch (m_xShape.GetKind()) {
        case CVLightKind::Directional: {
            qaSetLightDirectional(light, direction);
            float distance = qmDot(direction, position - place), near = m_xShape.m_fNear, far = m_xShape.m_fFar;
            if (far <= 0) break;
            if (distance > far) return false;
            if (distance > near) weight -= int((distance - near) / (far - near) * float(weight));
            break;
        }
        case CVLightKind::Point: {
            float distance = qmDistance(position, place);
            if (distance <= radius) {
                qaSetLightPoint(light, place, m_xShape.m_fFalloff);
                break;
            }
            // From far away it comes from one side.
            qaSetLightDirectional(light, place - position);
            float part = m_xShape.m_fFalloff > 0 ? 2 / (distance * m_xShape.m_fFalloff) : 1;
            if (part < 1) weight = int(part * float(weight));
            break;
        }
        case CVLightKind::Spot:
            qaSetLightSpot(light, place, place + direction, m_xShape.m_fFalloff, m_xShape.m_fConeAngle);
            break;
        case CVLightKind::None:
            return false;
    }
    auto dim = [&](uint8_t part) { return uint8_t(part * weight >> 8); };
    qaSetLightColour(light, {dim(m_xColour.r), dim(m_xColour.g), dim(m_xColour.b), 127});
    return true;
}
