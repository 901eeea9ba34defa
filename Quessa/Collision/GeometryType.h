// The kinds of geometry that can touch each other.
#pragma once

#include <cstdint>

// "Box" and its like may stand at any angle; "Aligned" ones keep to the axes. A shell has no inside.
enum class qcGeometryType : uint8_t {
    Point,
    Line,
    Triangle,
    Plane,
    BoundedPlane,
    Mesh,
    AlignedCylinder,
    AlignedCylinderShell,
    Cylinder,
    CylinderShell,
    AlignedBox,
    AlignedBoxShell,
    Box,
    BoxShell,
    Sphere,
    SphereShell,
    AlignedCapsule,
    AlignedCapsuleShell,
    Capsule,
    CapsuleShell,
    Combined,
    TriangleList,
    AlignedCone,
    AlignedConeShell,
    Cone,
    ConeShell,
    User,
    NoCollision,
    AlwaysCollide
};

// A round shape that stands along an axis, with or without a shell's hollow inside.
constexpr bool qcIsCapsule(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AlignedCapsule || type == AlignedCapsuleShell || type == Capsule || type == CapsuleShell;
}
constexpr bool qcIsCone(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AlignedCone || type == AlignedConeShell || type == Cone || type == ConeShell;
}

// These never turn.
constexpr bool qcIsAlignedColumn(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AlignedCylinder || type == AlignedCylinderShell || type == AlignedCapsule ||
           type == AlignedCapsuleShell || type == AlignedCone || type == AlignedConeShell;
}
constexpr bool qcIsAligned(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AlignedBox || type == AlignedBoxShell || qcIsAlignedColumn(type);
}
