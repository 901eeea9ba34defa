/*
 * Gives the inertia tensors of simple bodies about their centres and carries them over to another
 * centre. qmInertiaTensor picks a formula by type, and Round lays long bodies along Y or Z.
 * qmShiftInertia adds to what is there, so a caller begins with a tensor of 0 and calls it once
 * for each body.
 */
#include "Quessa/Physics/Inertia.h"

#include <utility>

static qmMatrix Diagonal(float x, float y, float z) {
    return qmMatrixSetScale({x, y, z});
}

// A body that is round about its long axis.
static qmMatrix Round(float across, float along, bool alongY) {
    return alongY ? Diagonal(across, along, across) : Diagonal(across, across, along);
}

qmMatrix qmInertiaTensor(qcGeometryType type, float mass, const qmVector& size, bool alongY) {
    using enum qcGeometryType;
    constexpr float AlmostNone = 0.0001f;  // a point still needs something to divide by
    float radius = size.x, height = size.y;
    float radiusPart = mass * radius * radius, heightPart = mass * height * height / 12;
    switch (type) {
        case Point:
            return Diagonal(AlmostNone, AlmostNone, AlmostNone);
        case Line: {
            // A mass of 12 and a length of 2 give 4. The value along the line is kept above 0, as
            // qcSetGeometryInertia would turn a 0 into no rotation at all.
            float across = mass * size.x * size.x / 12;
            return alongY ? Diagonal(across, AlmostNone, across) : Diagonal(AlmostNone, across, across);
        }
        case AACylinder:
        case AACylinderShell:
        case Cylinder:
        case AACone:
        case Cone:
            return Round(radiusPart / 4 + heightPart, radiusPart / 2, alongY);
        case CylinderShell:
        case AACapsuleShell:
        case CapsuleShell:
        case AAConeShell:
        case ConeShell:
            return Round(radiusPart / 2 + heightPart, radiusPart, alongY);
        case AABox:
        case AABoxShell:
        case Box:
        case BoxShell: {
            float x = size.x * size.x, y = size.y * size.y, z = size.z * size.z;
            // A mass of 12 and size (1, 2, 3) give (13, 10, 5), or (13, 5, 10) along Y.
            if (alongY) std::swap(y, z);
            return Diagonal(mass * (y + z) / 12, mass * (x + z) / 12, mass * (x + y) / 12);
        }
        case Sphere:
            return Diagonal(0.4f * radiusPart, 0.4f * radiusPart, 0.4f * radiusPart);
        case SphereShell:
            return Diagonal(radiusPart / 1.5f, radiusPart / 1.5f, radiusPart / 1.5f);
        case AACapsule:
        case Capsule: {
            // Cylinder and caps share the mass by their volumes.
            float caps = 4 * radius / 3, whole = height + caps;
            if (whole == 0) return Diagonal(0, 0, 0);
            float cylinder = height / whole;
            caps /= whole;
            // The centroid of half a ball lies 3/8 of the radius from its flat side.
            float capDistance = height / 2 + 0.375f * radius;
            return Round(cylinder * (radiusPart / 4 + heightPart) + caps * mass * capDistance * capDistance,
                         cylinder * radiusPart / 2 + 0.4f * caps * radiusPart, alongY);
        }
        default:
            return {};
    }
}

qmMatrix qmParallelAxisTerms(const qmVector& offset, float mass) {
    const float place[3] = {offset.x, offset.y, offset.z};
    const float square = mass * qmDot(offset, offset);
    qmMatrix terms = Diagonal(square, square, square);
    for (int row = 0; row < 3; ++row) {
        // A mass of 3 at (2, 0, 0) adds 0 about X and 12 about Y and Z. The sign of the offset
        // does not matter.
        for (int column = 0; column < 3; ++column) terms[row][column] -= mass * place[row] * place[column];
    }
    return terms;
}

// Only the diagonal of the other tensor is added; its products are left to the caller.
void qmShiftInertia(qmMatrix& inertia, const qmVector& offset, const qmMatrix& other, float mass) {
    const qmMatrix terms = qmParallelAxisTerms(offset, mass);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) inertia[row][column] += terms[row][column];
        inertia[row][row] += other[row][row];
    }
}
