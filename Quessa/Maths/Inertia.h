// The inertia of simple bodies.
#pragma once

#include "Quessa/Collision/GeometryType.h"
#include "Quessa/Maths/Matrix.h"

// Radius and height, or the three extents. Long shapes lie along Z, or stand along Y.
qmMatrix qmInertiaTensor(qcGeometryType type, float mass, const qmVector& size, bool alongY = false);

// Adds another body, whose centre lies at the offset.
void qmShiftInertia(qmMatrix& inertia, const qmVector& offset, const qmMatrix& other, float mass);
