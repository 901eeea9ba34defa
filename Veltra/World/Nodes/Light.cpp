/*
 * Works out how far a light reaches, which rooms it shines into and how it lights a single thing.
 * Load() measures the reach and asks the world for a CVLight, which the node has only if there is
 * a lighting context. Shine() fills that light through EvaluateLight(), the same method that fades
 * a light for one thing, and then finds the rooms again. It runs in Prepare() and can run again in
 * Update(), which Load() asks for unless the light is static.
 */
#include "Veltra/World/Nodes/Light.h"

#include <algorithm>
#include <limits>

#include "Quessa/Actor/Drawing/Light.h"
#include "Veltra/View/LightingContext.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

CVWorldNodeLight::CVWorldNodeLight() : CVWorldNodeAdvanced(CVNodeType::Light) {}

CVWorldNodeLight::~CVWorldNodeLight() {
    // A light exists only where CreateLight() found a context, so the context needs no check of
    // its own.
    if (m_pxLight) m_pxContext->RemoveLight(m_pxLight);
}

void CVWorldNodeLight::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    Measure();
    CreateLight();
    if (!Has(CVNodeStatic)) m_bWantsUpdate = true;
}

void CVWorldNodeLight::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    // The copy needs a CVLight of its own, because each node removes its light when it is
    // destroyed.
    static_cast<CVWorldNodeLight&>(target).CreateLight();
}

void CVWorldNodeLight::CreateLight() {
    m_pxContext = GetWorld().m_xLighting.GetContext();
    if (!m_pxContext) return;
    m_pxLight = m_pxContext->AddLight(nullptr, Has(CVNodeEnabled));
}

void CVWorldNodeLight::Prepare() {
    CVWorldNodeAdvanced::Prepare();
    Shine();
}

void CVWorldNodeLight::Update() {
    CVWorldNodeAdvanced::Update();
    if (m_pxWorldTransform && m_pxWorldTransform->m_bSeparate) Shine();
}

void CVWorldNodeLight::Shine() {
    constexpr float Everywhere = std::numeric_limits<float>::max();
    const qmVector place = m_pxWorldTransform ? m_pxWorldTransform->m_xPosition : qmVector();
    // With no limit to the radius a point light stays a point and isn't turned into a directional
    // one. Asking at its own place keeps the distance at 0 for the fading of a directional light.
    if (m_pxLight) EvaluateLight(m_pxLight->m_xLight, place, Everywhere, CVLightTable::FullWeight);
    UpdateReachedRooms();
}

void CVWorldNodeLight::SetColour(const qColour& colour) {
    uint8_t(&own)[3] = GetRecord<Record>().m_aiColour;
    own[0] = colour.r, own[1] = colour.g, own[2] = colour.b;
    // Shows the colour at once and at full strength; the record keeps it for later calls of
    // EvaluateLight().
    if (m_pxLight) qaSetLightColour(m_pxLight->m_xLight, {colour.r, colour.g, colour.b, 127});
}

void CVWorldNodeLight::Measure() {
    const CVLightShape& shape = GetShape();
    auto reach = [&](float brightness) {
        // With a falloff of 0.01 a point light reaches about 167 and a spot 200. Without falloff
        // the factor gives a large but finite reach.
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
            // Half the cone on each side of the axis: an angle of 1 and a reach of 200 give a
            // width of about 109.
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
    const uint8_t(&colour)[3] = GetRecord<Record>().m_aiColour;
    // The brightest part decides, so 127 gives 1/127. The 1 in the list keeps black from dividing
    // by zero.
    return 1 / float(std::max({colour[0], colour[1], colour[2], uint8_t(1)}));
}

bool CVWorldNodeLight::AffectsPoint(const qmVector& point) const {
    const ECNodeRef& zone = GetRecord<Record>().m_pxZone;
    return !zone || zone->Contains(point);
}

bool CVWorldNodeLight::ReachesRoom(const CVWorldNodeRoom& room) const {
    const CVWorldNodeRoom* own = GetRoom();
    // A light that stands in no room reaches all of them.
    if (!own || own == &room) return true;
    return std::ranges::find(m_axReachedRooms, &room, &ECNodeRef::Get) != m_axReachedRooms.end();
}

void CVWorldNodeLight::UpdateReachedRooms() {
    // Cleared before the room is looked at, so a light that has left its room keeps no old
    // neighbours.
    m_axReachedRooms.clear();
    const CVWorldNodeRoom* own = GetRoom();
    if (!own) return;
    for (const ECNodeRef& member : own->GetSettings().m_apxPortals) {
        const auto* portal = member.As<CVWorldNodePortal>();
        CVWorldNodeRoom* beyond = portal ? portal->GetRoomBeyond(*own) : nullptr;
        // Goes one portal deep. A room behind two portals can be listed twice, which makes no
        // difference to the search in ReachesRoom().
        if (beyond && ShinesThrough(*portal, *beyond)) m_axReachedRooms.push_back(beyond->GetRef());
    }
}

bool CVWorldNodeLight::ShinesThrough(const CVWorldNodePortal& portal, const CVWorldNodeRoom& beyond) const {
    if (!m_pxWorldTransform || !portal.m_pxWorldTransform) return false;
    const qmVector& place = portal.m_pxWorldTransform->m_xPosition;
    const CVLightShape& shape = GetShape();
    if (shape.GetKind() == CVLightKind::None || !AffectsPoint(place)) return false;
    bool isDirectional = shape.GetKind() == CVLightKind::Directional;
    // The light has to travel along the normal that the portal gives for the room beyond, not
    // against it or level with it.
    if (isDirectional && qmDot(GetDirection(), portal.GetNormal(beyond)) <= 0) return false;
    if (isDirectional && shape.m_fFar <= 0) return true;
    // The light's reach and the portal's size are two spheres that must overlap: 200 and 50 allow
    // a distance under 250.
    float reach = m_fRadius + portal.m_fRadius;
    return qmDistanceSquared(m_pxWorldTransform->m_xPosition, place) < reach * reach;
}

qmVector CVWorldNodeLight::GetDirection() const {
    return m_pxWorldTransform ? qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation) : qmVector{0, 0, -1};
}

bool CVWorldNodeLight::EvaluateLight(qaLight& light, const qmVector& position, float radius, int weight) const {
    qmVector place = m_pxWorldTransform ? m_pxWorldTransform->m_xPosition : qmVector();
    qmVector direction = GetDirection();
    const CVLightShape& shape = GetShape();
    switch (shape.GetKind()) {
        case CVLightKind::Directional: {
            qaSetLightDirectional(light, direction);
            float distance = qmDot(direction, position - place), near = shape.m_fNear, far = shape.m_fFar;
            if (far <= 0) break;
            if (distance > far) return false;
            // Fades evenly from near to far: with 100, 300 and a weight of 256, a distance of 150
            // takes off 64 and leaves 192. The divisor is above 0 here, since the distance lies
            // past near and not past far.
            if (distance > near) weight -= int((distance - near) / (far - near) * float(weight));
            break;
        }
        case CVLightKind::Point: {
            float distance = qmDistance(position, place);
            if (distance <= radius) {
                qaSetLightPoint(light, place, shape.m_fFalloff);
                break;
            }
            // From far away it comes from one side.
            qaSetLightDirectional(light, place - position);
            // Full weight up to 2 / falloff, then less with distance: a falloff of 0.01 gives part
            // 0.5 at 400, so 256 becomes 128.
            float part = shape.m_fFalloff > 0 ? 2 / (distance * shape.m_fFalloff) : 1;
            if (part < 1) weight = int(part * float(weight));
            break;
        }
        case CVLightKind::Spot:
            // Position and radius aren't used for a spot, so it counts as reaching the thing at
            // any distance.
            qaSetLightSpot(light, place, place + direction, shape.m_fFalloff, shape.m_fConeAngle);
            break;
        case CVLightKind::None:
            return false;
    }
    const uint8_t(&colour)[3] = GetRecord<Record>().m_aiColour;
    // The shift divides by 256: 200 at a weight of 128 becomes 100, and 256 changes nothing. A
    // greater weight could overflow the eight bits of a bright part.
    auto dim = [&](uint8_t part) { return uint8_t(part * weight >> 8); };
    qaSetLightColour(light, {dim(colour[0]), dim(colour[1]), dim(colour[2]), 127});
    return true;
}
