/*
 * Lifts moving bodies that dip into a region of water and brakes them there. The region's
 * collision callback hands each touching body to the system, which looks for its deepest point
 * under the surface, estimates how much of it is submerged and where, and applies the lift at that
 * place and then the drag. The volumes add up from body to body and, if the water has a surface
 * area, raise the level that the next body meets. Update sets that sum back to zero.
 */
#include <algorithm>
#include <cmath>

#include "Quessa/Physics/Phases.h"
#include "Quessa/Physics/System.h"

namespace {

struct Submerged {
    float m_fVolume = 0;
    qmVector m_xCentre;  // of the submerged part: there the water lifts the body
};

// The depth is that of the sphere's lowest point.
Submerged qcSphereSubmerged(const qcSphereData& sphere, const qmVector& normal, float depth) {
    const float radius = sphere.m_fRadius, whole = 4 * qmPi / 3 * radius * radius * radius;
    // From a depth of one diameter on the whole sphere is under and the lift acts at its centre,
    // so it causes no turning.
    if (depth >= 2 * radius) return {whole, sphere.m_xCentre};
    // The smaller cap is measured and, past the middle, taken from the whole. With radius 1 and
    // depth 1.5 the dry cap has height 0.5 and volume 0.65, which leaves 3.53 of 4.19.
    const float height = std::min(depth, 2 * radius - depth);
    const float cap = qmPi / 3 * height * height * (3 * radius - height);
    // Halfway between the lowest point and the surface, an estimate of the centre: with radius 1
    // and depth 0.5 it lies 0.75 below the middle.
    return {depth <= radius ? cap : whole - cap, sphere.m_xCentre + normal * (depth / 2 - radius)};
}

// Counts how many of 125 points in the box are below the surface.
Submerged qcBoxSubmerged(const qcBoxData& box, const qmVector& plane, float volume) {
    constexpr int Reach = 2;
    constexpr float All = 125;
    const qmMatrix turn = qmQuatToMatrix(box.m_xOrientation);
    qmVector sum;
    float count = 0;
    for (int x = -Reach; x <= Reach; ++x) {
        for (int y = -Reach; y <= Reach; ++y) {
            for (int z = -Reach; z <= Reach; ++z) {
                // Steps from -2 to 2 become -1 to 1, so the outermost points lie on the faces and
                // corners.
                const qmVector part = qmVector{float(x), float(y), float(z)} * (1.0f / Reach), &half = box.m_xHalfSize;
                qmVector place = qmMatrixRotateVector(turn, {part.x * half.x, part.y * half.y, part.z * half.z});
                if (qmDot(plane, box.m_xCentre + place) > plane.w) continue;
                sum += place;
                ++count;
            }
        }
    }
    // Also keeps the division below from meeting a zero.
    if (count == 0) return {0, box.m_xCentre};
    // Volume comes in steps of 1/125. A level box with the surface through its middle has three of
    // five layers counted, 75 points, and so 0.6 of its volume.
    return {volume * count / All, box.m_xCentre + sum * (1 / count)};
}

class Water : public qcSystem {
public:
    explicit Water(const qcWater& settings) : m_xSettings(settings) { m_eType = qcSystemType::Buoyancy; }

    void Update(float) override { m_fDisplaced = 0; }
    void SetLevel(float level) { m_xSettings.m_fLevel = level; }

    bool qcBuoyancyContact(qcBody& body) {
        const qmVector plane = GetSurface();
        if (!(body.m_iFlags & qcBodyMoving) || &body == m_pxAttached) return true;
        const std::optional<qcContact> deepest = FindDeepest(body, plane);
        if (!deepest) return true;
        body.m_iState |= qcBodyInWater;
        const Submerged part = Measure(body, plane, *deepest);
        const qmVector arm = part.m_xCentre - body.m_xPosition;
        // Only the part of gravity against the normal counts. Gravity of 10 straight down, density
        // 1000 and volume 0.5 give a lift of 5000.
        const float weight = -qmDot(plane, body.m_pxWorld->m_xGravity) * m_xSettings.m_fDensity * part.m_fVolume;
        constexpr qColour Blue{0, 64, 127};
        qcApplyForce(body, qmVector{plane.x, plane.y, plane.z} * weight, &arm, Blue);
        m_fDisplaced += part.m_fVolume;
        // A displaced volume of 2 on an area of 8 raises the surface by 0.25. Without an area the
        // rise stays 0.
        if (m_xSettings.m_fSurfaceArea > 0) m_fRise = m_fDisplaced / m_xSettings.m_fSurfaceArea;
        SlowDown(body);
        return true;
    }

private:
    // A normal and, in w, the distance along it.
    qmVector GetSurface() const {
        qmVector plane = qmQuatAxisY(m_xOrientation);
        plane.w = qmDot(plane, m_xPosition) + m_xSettings.m_fLevel + m_fRise;
        return plane;
    }

    static std::optional<qcContact> FindDeepest(const qcBody& body, const qmVector& plane) {
        std::optional<qcContact> deepest;
        std::array<qcContact, 8> found;
        for (const qcShape& shape : body.m_axShapes) {
            int count = qcCollideGeometries(shape, {qcGeometryType::Plane, qcPlaneData{plane}}, nullptr, found);
            for (const qcContact& contact : std::span(found).first(size_t(count))) {
                // Of equally deep contacts the last one wins.
                if (!deepest || contact.m_fDepth >= deepest->m_fDepth) deepest = contact;
            }
        }
        return deepest;
    }

    Submerged Measure(const qcBody& body, const qmVector& plane, const qcContact& deepest) const {
        const float volume = body.m_pxGeometry->m_fVolume;
        const qcGeometryType type = body.m_pxGeometry->m_eType;
        if (type == qcGeometryType::Sphere)
            return qcSphereSubmerged(std::get<qcSphereData>(body.m_axShapes[0].m_xRecord), plane, deepest.m_fDepth);
        if (type == qcGeometryType::Box)
            return qcBoxSubmerged(std::get<qcBoxData>(body.m_axShapes[0].m_xRecord), plane, volume);
        // A unit quaternion with w at 1 or -1 turns nothing, so the body's upright bounding box
        // gives its height. Otherwise twice the radius stands in for it.
        const bool isLevel = std::fabs(m_xOrientation.w) == 1;
        const float height =
            isLevel ? body.m_xBox.m_xMaximum.y - body.m_xBox.m_xMinimum.y : 2 * body.m_pxGeometry->m_fRadius;
        // The share of the height that is under stands for the share of the volume: depth 0.5 of
        // height 2 gives a quarter. It stops at the whole volume.
        return {height > 0 ? volume * std::min(deepest.m_fDepth / height, 1.0f) : 0, deepest.m_xPoint};
    }

    void SlowDown(qcBody& body) const {
        const qcDrag drag = qcGetDrag(body);
        // Always against the velocity, and stronger than in proportion to it: with linear drag 1,
        // a quadratic part of 0.5 and speed 4, the velocity is multiplied by -3 times the factor.
        auto hold = [&](const qmVector& velocity, float factor) {
            float speed = qmVectorLength(velocity), quadratic = m_xSettings.m_fDensity * m_xSettings.m_fQuadraticDrag;
            return velocity * (-factor * (m_xSettings.m_fLinearDrag + quadratic * speed));
        };
        qcApplyForce(body, hold(body.m_xVelocity, drag.m_fLinear));
        qcAddTorque(body, hold(body.m_xAngularVelocity, drag.m_fAngular));
    }

    qcWater m_xSettings;
    float m_fDisplaced = 0;  // volume, by the bodies of this move
    float m_fRise = 0;       // of the surface; the first body of a move meets it as the last move has left it
};

}  // namespace

qcSystemPtr qcCreateBuoyancySystem(qcGeometryPtr region, const qcWater& settings) {
    constexpr int Wood = 5;
    qcBodyPtr body = qcCreateBody(std::move(region), {}, {}, 0, Wood, nullptr);
    if (!body || !body->m_pxGeometry) return nullptr;
    auto* water = new Water(settings);
    qcSystemPtr system(water);
    qcSetBodyFlagsRaw(*body, {qcContactOnlyReported, qcContactOnlyReported});
    // Holds a plain pointer, so the callback must not run once the system is gone.
    body->m_fnCollision = [water](qcBody&, qcBody& other, std::span<const qcBodyCollision>) {
        return water->qcBuoyancyContact(other);
    };
    constexpr qcMaskedBits Unseen{qcGroupNotThisRay, qcGroupNotThisRay};
    qcSetCollisionNodeFlags(*body->m_pxNode, Unseen, {}, false, false);
    body->m_pxSystem = water;
    // Must stay the first body, since qcSetWaterLevel wakes the neighbours of the front one.
    water->m_apxBodies.push_back(std::move(body));
    return system;
}

void qcSetWaterLevel(qcSystem& system, float level) {
    auto* water = dynamic_cast<Water*>(&system);
    if (!water) return;
    water->SetLevel(level);
    qcWakeNeighbours(*system.m_apxBodies.front());  // it may reach what sleeps beside it
}
