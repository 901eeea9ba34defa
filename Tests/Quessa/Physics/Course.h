// The course of the disc, and whoever walks on it.
#pragma once

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Physics/Simulation.h"
#include "Quessa/Physics/System.h"
#include "Tools/Pack/CollisionMeshWriter.h"
#include "Tools/Pack/GltfCollision.h"

// The scale that the world's preset is given: 100 units make a metre, so the ball below has a
// radius of 10 centimetres.
constexpr float UnitsPerMetre = 100;
inline const qcShape s_xBall{qcGeometryType::Sphere, qcSphereData{{}, 10}};
inline const qcShape s_xCrate{qcGeometryType::Box, qcBoxData{{}, {10, 10, 10}}};

// Holds a world with one mesh for ground. Members go in reverse order, so the ground leaves first,
// then the world, and the mesh it was built from last.
struct Course {
    Course() : Course(ReadGltfCollision(HOUSE "/Disc/Packages/course/course.collision.glb", false)) {}
    explicit Course(const CollisionPiece& piece) {
        qkSetResourceLoader(qkResourceKind::CollisionMesh, qcLoadCollisionMesh);
        m_pxMesh = qkReadResource(qkResourceKind::CollisionMesh, WriteCollisionMesh(piece, false));
        m_pxWorld = qcCreateSimulation({.m_iContacts = 1000}, 0, nullptr);
        qcSetSimulationPreset(*m_pxWorld, 0, UnitsPerMetre, 0, 1 / 240.0f);
        m_pxGround = qcCreateBody(qcCreateMeshGeometry(dynamic_cast<qcMeshData&>(*m_pxMesh), 0), {}, {}, 0, 0, nullptr);
        qcAddBody(*m_pxWorld, *m_pxGround);
    }

    // The caller owns the body and must keep the pointer, for the world loses a body whose owner
    // lets go. Still bodies cannot come from here, since qcBodyMoving is forced in.
    qcBodyPtr Add(const qcShape& shape, const qmVector& place, float mass = 1, int material = 0, uint32_t flags = 0) {
        qcBodyPtr body =
            qcCreateBody(qcCreateGeometry(shape, mass), place, {}, qcBodyMoving | flags, material, nullptr);
        qcAddBody(*m_pxWorld, *body);
        return body;
    }

    // Run(60) is one second of the world; nought or less does nothing.
    void Run(int frames = 1) const {
        while (frames-- > 0) qcStepSimulation(*m_pxWorld, 1 / 60.0f);
    }

    std::unique_ptr<qkResource> m_pxMesh;
    qcSimulationPtr m_pxWorld;
    qcBodyPtr m_pxGround;
};

// Moved by the steps of her animation, so many units a second.
struct WalkingGirl {
    // The body is linked to m_xActor by its address, so she must not be copied or moved.
    WalkingGirl(Course& course, const qmVector& place, float speed) {
        constexpr int OfPeople = 6;
        const qcShape capsule{qcGeometryType::Capsule, qcOrientedAxialData{{0, 25, 0}, 25, 120}};
        m_pxBody = course.Add(capsule, place, 50, OfPeople, qcBodyNoRotation);
        m_pxBody->m_iMaximumMeshContacts = 3;
        m_pxBody->m_fVerticalSnap = 1 - std::cos(qmPi / 6);
        constexpr uint32_t Link = 0x353;
        qcSetBodyActorLink(*m_pxBody, &m_xActor, Link);
        SetSpeed(speed);
    }
    // The step is for one frame of 1/60 second, as Run takes it: a speed of 120 gives 2 units
    // along z.
    void SetSpeed(float speed) {
        m_xActor.m_fTicks = 1;
        m_xActor.m_xRootStep = {0, 0, speed / 60};
    }
    qmVector Feet() const { return qcGetBodyPoint(*m_pxBody, qcBodyPoint::Origin); }

    qaActorInstance m_xActor;
    qcBodyPtr m_pxBody;
};
