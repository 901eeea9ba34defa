// What a camera, or an opening seen from a point, can show. Tests leave out only what lies wholly beyond one side.
#pragma once

#include <array>
#include <span>

#include "Quessa/Display/Camera.h"
#include "Quessa/Maths/Vector.h"

class CVCamera;
class CVTransform;

class CVViewVolume {
public:
    // Seen from the origin along z, 90 degrees wide.
    CVViewVolume();
    static CVViewVolume FromCamera(const CVCamera* camera);  // null: as above

    // What is seen from a point through an opening, whose corners follow each other around it.
    static CVViewVolume FromCorners(const qmVector& eye, std::span<const qmVector, 4> corners);

    qdVisibility TestSphere(const qmVector& centre, float radius) const;
    qdVisibility TestQuad(std::span<const qmVector, 4> points) const;

    // The box is given in the space of the transform.
    bool ClipBounds(const qmVector& minimum, const qmVector& maximum, const CVTransform& transform) const;

private:
    // Left, right, top and bottom: a normal that points inwards, and in w how far along it they stand.
    std::array<qmVector, 4> m_axSides;
};
