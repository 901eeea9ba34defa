// The kinds of geometry that can touch each other.
#pragma once

#include <cstddef>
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

// A shell has the class of its solid.
enum class qcClass : uint8_t {
    Point,
    Line,
    Triangle,
    Plane,
    BoundedPlane,
    Mesh,
    AACylinder,
    Cylinder,
    AABox,
    Box,
    Sphere,
    AACapsule,
    Capsule,
    Combined,
    TriangleList,
    AACone,
    Cone,
    User,
    NoCollision,
    AlwaysCollide
};
constexpr qcClass qcClassOf(qcGeometryType type) {
    using enum qcClass;
    constexpr qcClass Classes[] = {
        Point,    Line,         Triangle, Plane,  BoundedPlane, Mesh,   AACylinder, AACylinder,  Cylinder,     Cylinder,
        AABox,    AABox,        Box,      Box,    Sphere,       Sphere, AACapsule,  AACapsule,   Capsule,      Capsule,
        Combined, TriangleList, AACone,   AACone, Cone,         Cone,   User,       NoCollision, AlwaysCollide};
    return Classes[size_t(type)];
}

constexpr bool qcIsCapsule(qcGeometryType type) {
    const qcClass kind = qcClassOf(type);
    return kind == qcClass::AACapsule || kind == qcClass::Capsule;
}
constexpr bool qcIsCone(qcGeometryType type) {
    const qcClass kind = qcClassOf(type);
    return kind == qcClass::AACone || kind == qcClass::Cone;
}

// These never turn.
constexpr bool qcIsAxial(qcGeometryType type) {
    const qcClass kind = qcClassOf(type);
    return kind == qcClass::AACylinder || kind == qcClass::AACapsule || kind == qcClass::AACone;
}
constexpr bool qcIsAligned(qcGeometryType type) {
    return qcClassOf(type) == qcClass::AABox || qcIsAxial(type);
}
