// The kinds of geometry that can touch each other.
#pragma once

#include <cstdint>

// "Box" and its like may stand at any angle; "AA" ones keep to the axes. A shell has no inside.
enum class qcGeometryType : uint8_t {
    Point,
    Line,
    Triangle,
    Plane,
    BoundedPlane,
    Mesh,
    AACylinder,
    AACylinderShell,
    Cylinder,
    CylinderShell,
    AABox,
    AABoxShell,
    Box,
    BoxShell,
    Sphere,
    SphereShell,
    AACapsule,
    AACapsuleShell,
    Capsule,
    CapsuleShell,
    Combined,
    TriangleList,
    AACone,
    AAConeShell,
    Cone,
    ConeShell,
    User,
    NoCollision,
    AlwaysCollide
};

// A round shape that stands along an axis, with or without a shell's hollow inside.
constexpr bool qcIsCapsule(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AACapsule || type == AACapsuleShell || type == Capsule || type == CapsuleShell;
}
constexpr bool qcIsCone(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AACone || type == AAConeShell || type == Cone || type == ConeShell;
}

// These never turn.
constexpr bool qcIsAxial(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AACylinder || type == AACylinderShell || type == AACapsule || type == AACapsuleShell ||
           type == AACone || type == AAConeShell;
}
constexpr bool qcIsAligned(qcGeometryType type) {
    using enum qcGeometryType;
    return type == AABox || type == AABoxShell || qcIsAxial(type);
}
