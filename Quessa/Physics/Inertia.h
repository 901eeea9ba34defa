// The inertia of simple bodies.
#pragma once

#include "Quessa/Collision/GeometryType.h"
#include "Quessa/Maths/Matrix.h"

// The size is radius and height, a line's length, or the three extents. Long shapes lie along Z, lines along X, and all
// of them stand along Y when asked to.
qmMatrix qmInertiaTensor(qcGeometryType type, float mass, const qmVector& size, bool alongY = false);

// What a mass adds to the inertia of a body when it lies at an offset from the body's centre.
qmMatrix qmParallelAxisTerms(const qmVector& offset, float mass);

// Adds another body, whose centre lies at the offset.
void qmShiftInertia(qmMatrix& inertia, const qmVector& offset, const qmMatrix& other, float mass);
