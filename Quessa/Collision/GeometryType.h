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
