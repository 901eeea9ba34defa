// Makes systems of their data, and changes who moves whom in them.
#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Physics/Inertia.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/Ragdoll.h"
#include "Quessa/Physics/SystemData.h"

namespace {

// ---- Bodies

class SystemBuilder {
public:
    SystemBuilder(const qcSimulationData& data, qcSystem& system, int material, float massFactor)
        : m_xData(data), m_xSystem(system), m_iMaterial(material), m_fMassFactor(massFactor) {}

    void Build() {
        for (const qcSimulationData::Body& entry : m_xData.m_axBodies) {
            m_xSystem.m_apxBodies.push_back(MakeBody(entry, m_fMassFactor, 0));
            if (entry.m_iParent >= 0) qcScaleBodyInertia(*m_xSystem.m_apxBodies.back(), {1, 100, 100});
        }
        if (m_xData.m_xRoot) m_xSystem.m_pxRoot = MakeRoot(*m_xData.m_xRoot);
        for (const qcSimulationData::Joint& joint : m_xData.m_axJoints) AddJoint(joint);
        m_xSystem.m_axControllers = m_xData.m_axControllers;
    }

private:
    static qcGeometryPtr MakeGeometry(const qcSimulationData::Body& entry, float massFactor) {
        qcGeometryPtr geometry;
        const bool isCombined = entry.m_axParts.size() > 1;
        for (const qcSimulationData::Part& part : entry.m_axParts) {
            const float mass = part.m_fMass * (part.m_bOwnMass ? 1 : massFactor);
            qcGeometryPtr own = part.m_bSphereChain ? qcMakeSphereChainGeometry(part.m_xShape, mass) : nullptr;
            if (!own) own = qcCreateGeometry(part.m_xShape, mass);
            geometry = isCombined ? qcCreateCombinedGeometry(std::move(geometry), std::move(own)) : std::move(own);
        }
        if (!geometry) geometry = qcCreateGeometry({}, 0);  // the factors have made the shape invalid
        MoveCentreOfMass(*geometry, qmQuatRotateVector(qmQuatConjugate(entry.m_xOrientation), entry.m_xCentreOffset));
        return geometry;
    }

    // Moves the centre of mass only: the parts keep their places in the world. Planes and loose triangles have none.
    static void MoveCentreOfMass(qcGeometry& geometry, const qmVector& offset) {
        using enum qcGeometryType;
        const qcGeometryType type = geometry.m_eType;
        if (offset == qmVector() || type == Plane || type == BoundedPlane || type == TriangleList) return;
        for (qcShape& part : geometry.m_axParts) part = qcPlaceShape(part, -offset, {});
        geometry.m_xCentreOfMass += offset;
        geometry.m_fRadius += qmVectorLength(offset);
        qmMatrix inertia = qmMatrixSetScale({0, 0, 0});
        qmShiftInertia(inertia, offset, geometry.m_xInertia, geometry.m_fMass);
        qcSetGeometryInertia(geometry, inertia);
    }

    qcBodyPtr MakeBody(const qcSimulationData::Body& entry, float massFactor, uint32_t flags) const {
        if (entry.m_bMoves) flags |= qcBodyMoving;
        const qcSimulationData::Part* part = entry.m_axParts.empty() ? nullptr : &entry.m_axParts.front();
        if (part && part->m_bSphereChain && part->m_xShape.m_eType == qcGeometryType::AACapsule)
            flags |= qcBodyNoRotation;
        const int material = entry.m_iMaterial < 0 ? m_iMaterial : entry.m_iMaterial;
        qcBodyPtr body = qcCreateBody(MakeGeometry(entry, massFactor), entry.m_xPosition, entry.m_xOrientation, flags,
                                      material, m_xSystem.m_pxUserData);
        body->m_pxSystem = &m_xSystem;
        body->m_iId = entry.m_iId;
        qcSetCollisionNodeFlags(*body->m_pxNode, {}, {entry.m_iExcludedGroups, entry.m_iExcludedGroups}, false, false);
        if (qaActorInstance* actor = m_xSystem.m_pxActor) {
            auto find = [&](uint32_t id) { return id == 0 ? nullptr : qaFindNodeById(*actor, Name::FromHash(id)); };
            qcSetBodyActorLink(*body, actor, 0, find(entry.m_iNode), find(entry.m_iPartner));
        }
        return body;
    }

    // It weighs as much as the factor says.
    qcBodyPtr MakeRoot(qcSimulationData::Body root) const {
        for (qcSimulationData::Part& part : root.m_axParts) part.m_fMass = m_fMassFactor / float(root.m_axParts.size());
        return MakeBody(root, 1, qcBodyNoCollisionWithSystem);
    }

    void AddJoint(const qcSimulationData::Joint& entry) const {
        auto find = [&](int number) { return number < 0 ? nullptr : m_xSystem.m_apxBodies[size_t(number)].get(); };
        // The bodies have their size already, a joint gets it when it is whole.
        const float unscaled = 1 / m_xSystem.m_fScale;
        auto anchor = [unscaled](const qcBody* body, const qmVector& place) {
            return body ? place - body->m_pxGeometry->m_xCentreOfMass * unscaled : place;
        };
        qcBody *body1 = find(entry.m_iBody1), *body2 = find(entry.m_iBody2);
        uint32_t flags = qcJointActive | qcJointWorldParameters;
        if (entry.m_bNoSolver) flags |= qcJointNoSolver;
        if (m_xSystem.m_iFlags & qcSystemStretchActor) flags |= qcJointStretchesActor;
        if (entry.m_eType == qcJointType::Fixed) flags |= qcJointRigid;
        const auto type = m_xSystem.m_iFlags & qcSystemFixedJoints ? qcJointType::Fixed : entry.m_eType;
        qcJointPtr joint = qcCreateJoint(type, body1, body2, anchor(body1, entry.m_xAnchor1),
                                         anchor(body2, entry.m_xAnchor2), flags, entry.m_xParameters);
        joint->m_iOrder = entry.m_iOrder;
        if (entry.m_fBreakingForce > 0) qcJointSetLimits(*joint, qcBreakMostForce, {}, entry.m_fBreakingForce);
        joint->m_pxSystem = &m_xSystem;
        m_xSystem.m_apxJoints.push_back(std::move(joint));
    }

    const qcSimulationData& m_xData;
    qcSystem& m_xSystem;
    const int m_iMaterial;
    const float m_fMassFactor;
};

// ---- Larger or smaller

struct Scale {
    void operator()(qmVector& v) const { v *= m_fFactor; }
    void operator()(qcLineData& line) const { line = {line.m_xStart * m_fFactor, line.m_xEnd * m_fFactor}; }
    void operator()(qcAABoxData& box) const { box = {box.m_xMinimum * m_fFactor, box.m_xMaximum * m_fFactor}; }
    void operator()(qcBoxData& box) const {
        box.m_xCentre *= m_fFactor;
        box.m_xHalfSize *= m_fFactor;
    }
    void operator()(qcSphereData& sphere) const {
        sphere.m_xCentre *= m_fFactor;
        sphere.m_fRadius *= m_fFactor;
    }
    void operator()(qcOrientedAxialData& column) const {
        column.m_xBase *= m_fFactor;
        column.m_fRadius *= m_fFactor;
        column.m_fHeight *= m_fFactor;
    }
    void operator()(qcTriangleData& triangle) const {
        for (qmVector& corner : triangle.m_axCorners) corner *= m_fFactor;
    }
    void operator()(std::shared_ptr<const qcTriangleListData>& list) const {
        std::vector<qcTriangleData> triangles = list->m_axTriangles;
        std::ranges::for_each(triangles, *this);
        list = std::make_shared<qcTriangleListData>(std::move(triangles));
    }
    void operator()(auto&) const {}  // systems have no other shapes

    float m_fFactor;
};

void qcScaleGeometryData(qcShape& shape, float factor) {
    // A plane's normal keeps its length.
    if (shape.m_eType == qcGeometryType::Plane) {
        std::get<qmVector>(shape.m_xRecord).w *= factor;
    } else {
        std::visit(Scale{factor}, shape.m_xRecord);
    }
}

// All but the joints. Masses stay as they are.
qcSimulationData ScaleData(qcSimulationData data, float factor) {
    auto scale = [&](qcSimulationData::Body& body) {
        body.m_xPosition *= factor;
        body.m_xCentreOffset *= factor;
        for (qcSimulationData::Part& part : body.m_axParts) qcScaleGeometryData(part.m_xShape, factor);
    };
    for (qcSimulationData::Body& body : data.m_axBodies) scale(body);
    if (data.m_xRoot) scale(*data.m_xRoot);
    for (qcController& controller : data.m_axControllers) {
        if (auto* motor = std::get_if<qcMotor>(&controller.m_xKind)) motor->m_fPower *= factor * factor;
        if (auto* gearbox = std::get_if<qcGearbox>(&controller.m_xKind)) gearbox->m_fTorque *= factor * factor;
    }
    return data;
}

// Lets the bodies of a joint move further, on springs that are as much softer.
void qcJointScale(qcJoint& joint, float factor) {
    joint.m_fForceFactor /= factor;
    joint.m_fLength *= factor;
    joint.m_xSteering *= factor;
    for (qcSubJoint& part : joint.m_axParts) {
        part.m_xAnchor1 *= factor;
        part.m_xAnchor2 *= factor;
        part.m_fRestLength *= factor;
        part.m_fSpring /= factor;
        part.m_fSuspension /= factor;
        for (float& reach : part.m_afReach) reach = reach == qcNoLimit ? reach : reach * factor;
        for (auto* limit : {&part.m_xCone, &part.m_xTwist}) {
            if (!*limit) continue;
            (*limit)->m_fChord *= factor;
            (*limit)->m_fForceFactor /= factor;
        }
    }
}

// ---- Kinds of systems

// The bodies of a rope feel the air, by the drag of the rope and of its first body's material.
class RopeSystem : public qcSystem {
public:
    RopeSystem() { m_eType = qcSystemType::Rope; }
    void Update(float) override {
        if (m_apxBodies.empty() || !qcIsAwake(*m_apxBodies.front())) return;
        const int material = m_apxBodies.front()->m_iMaterial;
        const float drag = m_fDrag * qcGetMaterialPair(material, material).m_fDrag * m_pxWorld->m_fViscosity;
        for (const qcBodyPtr& body : m_apxBodies) qcApplyForce(*body, body->m_xVelocity * -drag);
    }
};

}  // namespace

// ---- Who moves whom

namespace {
struct Drive {
    uint32_t m_iJoint, m_iLink, m_iBody;
};
}  // namespace

static Drive GetDrive(qcDriveMode mode, bool isRoot) {
    constexpr uint32_t Driven = qcBodyNoDisable | qcBodyNoIntegrate, Joints = qcJointActive | qcJointDrivesActor;
    switch (mode) {
        case qcDriveMode::Actor:
            return {0, qcLinkActorDrives, Driven};
        case qcDriveMode::ActorRoot:
            if (isRoot) return {0, qcLinkActorDrives | qcLinkBodyDrives, qcBodyNoDisable | qcBodyNoRotation};
            return {0, qcLinkActorDrives, Driven};
        case qcDriveMode::Blended:
            return {Joints | qcJointActorDrives, qcLinkBodyDrives | qcLinkBlended, qcBodyNoDisable};
        case qcDriveMode::Pulled:
            return {Joints, qcLinkActorPulls | qcLinkActorTurns | qcLinkBlended, qcBodyNoDisable};
        case qcDriveMode::PulledByForce:
            return {Joints, qcLinkActorPulls | qcLinkBlended, qcBodyNoDisable};
        case qcDriveMode::PulledByTorque:
            return {Joints, qcLinkActorTurns | qcLinkBlended, qcBodyNoDisable};
        case qcDriveMode::Physics:
            break;
    }
    return {Joints, qcLinkBodyDrives, 0};
}

static void SetDrive(qcSystem& system, qcBody& body, qcDriveMode mode) {
    constexpr uint32_t Links = qcLinkActorDrives | qcLinkActorPulls | qcLinkActorTurns | qcLinkBodyDrives |
                               qcLinkBlended | qcLinkRoot | qcLinkMovesOrigin | qcLinkByVelocity;
    const bool isRoot = system.m_pxRoot.get() == &body, isLead = !isRoot && system.m_apxBodies.front().get() == &body;
    const Drive drive = GetDrive(mode, isRoot);
    const bool animated = drive.m_iLink & qcLinkActorDrives && !(drive.m_iLink & qcLinkBodyDrives),
               wasAnimated = qcIsAnimated(body);
    uint32_t link = drive.m_iLink;
    if (isLead || isRoot) link |= qcLinkRoot | qcLinkMovesOrigin;
    if (isRoot && mode == qcDriveMode::ActorRoot) link |= qcLinkByVelocity;
    qcChangeBodyFlags(body, {qcBodyNoDisable | qcBodyNoIntegrate | qcBodyNoRotation | qcBodyNoForces,
                             drive.m_iBody | (animated ? uint32_t(qcBodyNoForces) : 0)});
    qcChangeBodyActorLinkFlags(body, {Links, link});
    if (isRoot) qcSetCollisionNodeMode(*body.m_pxNode, {qcNodeMoving, mode != qcDriveMode::Actor ? ~0u : 0u});
    if (!isRoot && animated != wasAnimated && system.m_fMassFactor != 1) {
        const float mass = body.m_pxGeometry->m_fMass;
        qcSetBodyMass(body, animated ? mass * system.m_fMassFactor : mass / system.m_fMassFactor);
    }
    qcWakeBody(body);
    qcMoveBodyToActorNode(body, 0);
}

static bool BelongsTo(const qcBody& body, const qcBody& limb) {
    if (&body == &limb || !body.m_xActorLink || !limb.m_xActorLink) return &body == &limb;
    auto getEnd = [](const qcActorLink& link) { return link.m_pxPartner ? link.m_pxPartner : link.m_pxNode; };
    const qaNodeInstance *node = getEnd(*body.m_xActorLink), *top = getEnd(*limb.m_xActorLink);
    while (node && node != top) node = node->m_pxParent;
    return node;
}

void qcSetSystemDriveMode(qcSystem& system, qcDriveMode mode, const qcBody* limb) {
    qcChangeSystem(system, [&system, mode, limb] {
        auto isMeant = [limb](const qcBody* body) { return body && (!limb || BelongsTo(*body, *limb)); };
        if (!limb) system.m_eDriveMode = mode;
        if (!limb && mode == qcDriveMode::Physics && system.m_pxActor) {
            if (system.m_pxActor->m_pxChannels) qaStopChannels(*system.m_pxActor);
            system.m_pxActor->m_xOrientation = system.m_xOrientation;
        }
        for (const qcJointPtr& joint : system.m_apxJoints) {
            if (!isMeant(joint->m_pxBody1) && !isMeant(joint->m_pxBody2)) continue;
            constexpr uint32_t Mask = qcJointActive | qcJointDrivesActor | qcJointActorDrives;
            const uint32_t own = joint->m_iFlags & qcJointRigid ? uint32_t(qcJointActive) : Mask;
            qcJointSetFlags(*joint, {Mask, GetDrive(mode, false).m_iJoint & own});
        }
        for (const qcBodyPtr& body : system.m_apxBodies) {
            if (isMeant(body.get())) SetDrive(system, *body, mode);
        }
        if (system.m_pxRoot && !limb) SetDrive(system, *system.m_pxRoot, mode);
    });
}

// ---- The whole

static qcSystemPtr MakeSystem(qcSimulationData::Kind kind) {
    if (kind == qcSimulationData::Kind::Ragdoll) return qcSystemPtr(new qcRagdoll);
    if (kind == qcSimulationData::Kind::Rope) return qcSystemPtr(new RopeSystem);
    return qcSystemPtr(new qcSystem);
}

qcSystemPtr qcSystemCreate(const qcSimulationData& data, uint32_t flags, qaActorInstance* instance, int material,
                           float massFactor, qcDriveMode mode, float scale) {
    qcSystemPtr system = MakeSystem(data.m_eKind);
    system->m_iFlags = flags;
    system->m_pxActor = instance;
    qmVector position;
    qmQuat orientation;
    if (instance) {
        // The bodies are told in the actor's own space, in its first pose.
        position = std::exchange(instance->m_xPosition, {});
        orientation = std::exchange(instance->m_xOrientation, {});
        qaSampleAnimationAll(*instance, *instance->m_pxActor, 0);
        qaPrepActorInstance(*instance, true);
    }
    const bool isScaled = scale != 1 && scale > 0 && data.m_eKind != qcSimulationData::Kind::Rope;
    if (!isScaled) {
        SystemBuilder(data, *system, material, massFactor).Build();
    } else {
        system->m_fScale = scale;
        SystemBuilder(ScaleData(data, scale), *system, material, massFactor).Build();
        for (const qcJointPtr& joint : system->m_apxJoints) qcJointScale(*joint, scale);
    }
    for (auto* node : {&system->m_pxNode, &system->m_pxPhysicsNode, &system->m_pxAnimatedNode}) {
        *node = qcCreateCollisionNode(qcNodeMoving | qcNodeAutoUpdateBounds | qcNodeMeetsWhole, nullptr);
        (*node)->m_iGroups |= qcGroupNonMesh;
        // What hangs from a figure may touch the figure. Limbs that move alike overlap at their joints.
        if (node != &system->m_pxNode) (*node)->m_iFlags |= qcNodeNoChildCollision;
    }
    if (!system->m_apxBodies.empty()) {
        const qcBody& first = *system->m_apxBodies.front();
        if (const qaNodeInstance* node = first.m_xActorLink ? first.m_xActorLink->FindNode() : nullptr)
            system->m_xNodePlace = qaGetNodePosition(*instance, *node);
        system->m_xNodeOffset = qcToBody(&first, qcGetBodyPoint(first, qcBodyPoint::Origin) - system->m_xNodePlace);
    }
    if (system->m_pxRoot) system->m_xRootOffset = qcGetBodyPoint(*system->m_pxRoot, qcBodyPoint::Origin);
    if (auto* ragdoll = dynamic_cast<qcRagdoll*>(system.get())) qcSetupRagdoll(*ragdoll);
    if (instance) {
        qcSetSystemOrientation(*system, orientation);
        qcSetSystemPosition(*system, position);
    }
    qcChangeSystemFlags(*system, {});  // sets the flags of the bodies, which depend on those of the system
    qcSetSystemDriveMode(*system, mode);
    for (size_t i = 0; i < system->m_apxBodies.size(); ++i) {
        const std::optional<bool>& byPhysics = data.m_axBodies[i].m_bPhysics;
        const auto own = byPhysics.value_or(false) ? qcDriveMode::Physics : qcDriveMode::Actor;
        if (byPhysics && own != mode) qcSetSystemDriveMode(*system, own, system->m_apxBodies[i].get());
    }
    return system;
}
