// Makes systems of their data, and changes who moves whom in them.
#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/Animation.h"
#include "Quessa/Physics/JointPart.h"
#include "Quessa/Physics/Ragdoll.h"
#include "Quessa/Physics/SystemData.h"

// ---- Bodies

static qcGeometryPtr MakeGeometry(const qcSimulationData::Body& entry, float massFactor) {
    // A single part becomes the body's geometry directly, while several are gathered one by one in
    // a combined geometry, whose first step starts from null. A body without parts skips the loop
    // and gets the empty shape below, so the result rests on qcCreateGeometry accepting that
    // shape.
    qcGeometryPtr geometry;
    const bool isCombined = entry.m_axParts.size() > 1;
    for (const qcSimulationData::Part& part : entry.m_axParts) {
        // With a factor of 2, a part of mass 3 weighs 6, or still 3 if it keeps its own mass.
        const float mass = part.m_fMass * (part.m_bOwnMass ? 1 : massFactor);
        // The row of balls may come back null. The part then gets its ordinary shape.
        qcGeometryPtr own = part.m_bSphereChain ? qcMakeSphereChainGeometry(part.m_xShape, mass) : nullptr;
        if (!own) own = qcCreateGeometry(part.m_xShape, mass);
        geometry = isCombined ? qcCreateCombinedGeometry(std::move(geometry), std::move(own)) : std::move(own);
    }
    if (!geometry) geometry = qcCreateGeometry({}, 0);  // the factors have made the shape invalid
    return geometry;
}

static qcBodyPtr MakeBody(qcSystem& system, const qcSimulationData::Body& entry, int material, float massFactor,
                          uint32_t flags) {
    if (entry.m_bMoves) flags |= qcBodyMoving;
    const qcSimulationData::Part* part = entry.m_axParts.empty() ? nullptr : &entry.m_axParts.front();
    // Only the first part decides this, even for a body of several parts.
    if (part && part->m_bSphereChain && part->m_xShape.m_eType == qcGeometryType::AACapsule) flags |= qcBodyNoRotation;
    // Only a material below 0 gives way to that of the system. With 7 for the system, -1 becomes
    // 7, but 0 stays 0.
    qcBodyPtr body = qcCreateBody(MakeGeometry(entry, massFactor), entry.m_xPosition, entry.m_xOrientation, flags,
                                  entry.m_iMaterial < 0 ? material : entry.m_iMaterial, system.m_pxUserData);
    qcMoveBodyCentreOfMass(*body, entry.m_xCentreOffset, qcSpace::World);
    body->m_pxSystem = &system;
    body->m_iId = entry.m_iId;
    // The same bits serve as mask and value, so groups are added to the excluded ones and none is
    // taken away.
    qcSetCollisionNodeFlags(*body->m_pxNode, {}, {entry.m_iExcludedGroups, entry.m_iExcludedGroups}, false, false);
    if (qaActorInstance* actor = system.m_pxActor) {
        // An id of 0 means no node, so it must not be looked up as if it were the hash of a name.
        auto find = [&](uint32_t id) { return id == 0 ? nullptr : qaFindNodeById(*actor, Name::FromHash(id)); };
        qcSetBodyActorLink(*body, actor, 0, find(entry.m_iNode), find(entry.m_iPartner));
    }
    for (const qcController& controller : entry.m_axControllers) {
        // Each system gets its own copy of a controller, because the same data can serve many
        // systems. The system's list holds a share of it, which keeps it alive while it is
        // detached.
        system.m_apxControllers.push_back(std::make_shared<qcController>(controller));
        qcAttachController(system.m_apxControllers.back(), *body);
    }
    return body;
}

// The bodies must keep the order of the data. Joints find them by number, and
// qcSystemCreateFromData later pairs them with their entries by index.
static void qcSystemCreateBodies(qcSystem& system, const qcSimulationData& data, int material, float massFactor) {
    for (const qcSimulationData::Body& entry : data.m_axBodies) {
        system.m_apxBodies.push_back(MakeBody(system, entry, material, massFactor, 0));
        // Only bodies with a parent have their inertia scaled, by 1, 100 and 100 along the three
        // axes.
        if (entry.m_iParent >= 0) qcScaleBodyInertia(*system.m_apxBodies.back(), {1, 100, 100});
    }
    if (!data.m_xRoot) return;
    // It weighs as much as the factor says.
    qcSimulationData::Body root = *data.m_xRoot;
    // The factor is the whole mass here, shared evenly: 60 over three parts gives 20 each.
    // MakeBody then gets a factor of 1, or the parts would be scaled a second time.
    for (qcSimulationData::Part& part : root.m_axParts) part.m_fMass = massFactor / float(root.m_axParts.size());
    // The root stays out of m_apxBodies, so the numbers in the joints don't count it. Without the
    // flag it could collide with the very bodies it stands for.
    system.m_pxRoot = MakeBody(system, root, material, 1, qcBodyNoCollisionWithSystem);
}

// ---- Joints

static qcJointPtr MakeJoint(const qcSystem& system, const qcSimulationData::Joint& entry) {
    auto find = [&](int number) { return number < 0 ? nullptr : system.m_apxBodies[size_t(number)].get(); };
    // The data measures anchors from a body's origin, the joint from its centre of mass. An anchor
    // at height 2 on a body whose centre of mass is at 0.5 becomes 1.5. An anchor in the world,
    // where the body is null, stays as it is. The bodies must have their final centre of mass
    // before this runs.
    auto anchor = [](const qcBody* body, const qmVector& place) {
        return body ? place - body->m_pxGeometry->m_xCentreOfMass : place;
    };
    qcBody *body1 = find(entry.m_iBody1), *body2 = find(entry.m_iBody2);
    uint32_t flags = qcJointActive | qcJointWorldParameters;
    if (entry.m_bNoSolver) flags |= qcJointNoSolver;
    // This looks at the type in the data, not at the one chosen below. A joint that is fixed only
    // by qcSystemFixedJoints isn't marked rigid, so qcSetSystemDriveMode can still let it drive
    // the actor.
    if (entry.m_eType == qcJointType::Fixed) flags |= qcJointRigid;
    const auto type = system.m_iFlags & qcSystemFixedJoints ? qcJointType::Fixed : entry.m_eType;
    return qcCreateJoint(type, body1, body2, anchor(body1, entry.m_xAnchor1), anchor(body2, entry.m_xAnchor2), flags,
                         entry.m_xParameters);
}

static void qcSystemCreateJoints(qcSystem& system, const qcSimulationData& data) {
    for (const qcSimulationData::Joint& entry : data.m_axJoints) {
        qcJointPtr joint = MakeJoint(system, entry);
        joint->m_iOrder = entry.m_iOrder;
        // A force of 0 sets no limit at all, since the data uses it for a joint that doesn't
        // break.
        if (entry.m_fBreakingForce > 0) qcJointSetLimits(*joint, qcBreakMostForce, {}, entry.m_fBreakingForce);
        joint->m_pxSystem = &system;
        system.m_apxJoints.push_back(std::move(joint));
    }
}

// ---- Kinds of systems

namespace {
// The bodies of a rope feel the air, by the drag of the rope and of its first body's material.
class RopeSystem : public qcSystem {
public:
    RopeSystem() { m_eType = qcSystemType::Rope; }
    void Update(float) override {
        // The first body speaks for the whole rope: while it sleeps, no body feels the air.
        if (m_apxBodies.empty() || !qcIsAwake(*m_apxBodies.front())) return;
        const int material = m_apxBodies.front()->m_iMaterial;
        // The material is paired with itself to get its own drag. Factors of 0.5, 0.2 and 1 give
        // 0.1, so a body with a speed of 10 is held back by a force of 1.
        const float drag =
            m_fDrag * qcGetMaterialPair(*m_pxWorld, material, material).m_fDrag * m_pxWorld->m_fViscosity;
        for (const qcBodyPtr& body : m_apxBodies) qcApplyForce(*body, body->m_xVelocity * -drag);
    }
};
}  // namespace

// ---- Who moves whom

namespace {
// The flags that a mode asks for: of the joints, of the links to the actor, and of the bodies.
struct Drive {
    uint32_t m_iJoint, m_iLink, m_iBody;
};
}  // namespace

// Callers clear the old flags through their masks and set these, so a flag left out here is
// switched off. The joints ask with isRoot false, as the root's special case concerns only its
// body and link.
static Drive GetDrive(qcDriveMode mode, bool isRoot) {
    constexpr uint32_t Driven = qcBodyNoDisable | qcBodyNoIntegrate, Joints = qcJointActive | qcJointDrivesActor;
    switch (mode) {
        case qcDriveMode::Actor:
            return {0, qcLinkActorDrives, Driven};
        case qcDriveMode::ActorRoot:
            // The root is linked both ways and is still integrated, only without rotation. The
            // other bodies just follow the actor, as in the mode before.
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
    // Physics is the one mode without qcBodyNoDisable, so only here may the bodies come to rest
    // and be disabled.
    return {Joints, qcLinkBodyDrives, 0};
}

static void SetDrive(qcSystem& system, qcBody& body, qcDriveMode mode) {
    constexpr uint32_t Links = qcLinkActorDrives | qcLinkActorPulls | qcLinkActorTurns | qcLinkBodyDrives |
                               qcLinkBlended | qcLinkRoot | qcLinkMovesOrigin | qcLinkByVelocity;
    // The root is tested first, so front() isn't reached for it, even if the system has no other
    // bodies.
    const bool isRoot = system.m_pxRoot.get() == &body, isLead = !isRoot && system.m_apxBodies.front().get() == &body;
    const Drive drive = GetDrive(mode, isRoot);
    // The old state must be read before the flags change below, or the change of mass would be
    // missed. The root in ActorRoot has both links and so doesn't count as animated.
    const bool animated = drive.m_iLink & qcLinkActorDrives && !(drive.m_iLink & qcLinkBodyDrives),
               wasAnimated = qcIsAnimated(body);
    uint32_t link = drive.m_iLink;
    if (isLead || isRoot) link |= qcLinkRoot | qcLinkMovesOrigin;
    if (isRoot && mode == qcDriveMode::ActorRoot) link |= qcLinkByVelocity;
    qcChangeBodyFlags(body, {qcBodyNoDisable | qcBodyNoIntegrate | qcBodyNoRotation | qcBodyNoForces,
                             drive.m_iBody | (animated ? uint32_t(qcBodyNoForces) : 0)});
    qcChangeBodyActorLinkFlags(body, {Links, link});
    if (isRoot) qcSetCollisionNodeMode(*body.m_pxNode, {qcNodeMoving, mode != qcDriveMode::Actor ? ~0u : 0u});
    // The mass changes only when a body crosses between animated and not, so setting a mode twice
    // doesn't scale it twice. With a factor of 3, a mass of 2 becomes 6 and later 2 again.
    if (!isRoot && animated != wasAnimated && system.m_fMassFactor != 1) {
        const float mass = body.m_pxGeometry->m_fMass;
        qcSetBodyMass(body, animated ? mass * system.m_fMassFactor : mass / system.m_fMassFactor);
    }
    qcWakeBody(body);
    qcMoveBodyToActorNode(body, 0);
}

static bool BelongsTo(const qcBody& body, const qcBody& limb) {
    // A body without a link to the actor has no place among the nodes, so it can belong only to
    // itself.
    if (&body == &limb || !body.m_xActorLink || !limb.m_xActorLink) return &body == &limb;
    // The walk starts at the partner node if there is one and climbs through the parents. A hand
    // below a forearm reaches the forearm's node and belongs to it, but the forearm never reaches
    // the hand's.
    auto getEnd = [](const qcActorLink& link) { return link.m_pxPartner ? link.m_pxPartner : link.m_pxNode; };
    const qaNodeInstance *node = getEnd(*body.m_xActorLink), *top = getEnd(*limb.m_xActorLink);
    while (node && node != top) node = node->m_pxParent;
    return node;
}

void qcSetSystemDriveMode(qcSystem& system, qcDriveMode mode, const qcBody* limb) {
    qcChangeSystem(system, [&system, mode, limb] {
        // A null body is the world, which no mode concerns. The test also keeps BelongsTo from
        // getting a null.
        auto isMeant = [limb](const qcBody* body) { return body && (!limb || BelongsTo(*body, *limb)); };
        if (!limb) system.m_eDriveMode = mode;
        // When physics takes over the whole figure, the animation has to stop, or it would go on
        // posing the actor. A single limb leaves the channels running for the rest.
        if (!limb && mode == qcDriveMode::Physics && system.m_pxActor) {
            if (system.m_pxActor->m_pxChannels) qaStopChannels(*system.m_pxActor);
            system.m_pxActor->m_xOrientation = system.m_xOrientation;
        }
        for (const qcJointPtr& joint : system.m_apxJoints) {
            // One body is enough, so the joint between a limb and the rest changes along with the
            // limb.
            if (!isMeant(joint->m_pxBody1) && !isMeant(joint->m_pxBody2)) continue;
            constexpr uint32_t Mask = qcJointActive | qcJointDrivesActor | qcJointActorDrives;
            // A rigid joint can be switched on and off, but it doesn't take the flags that tie it
            // to the actor.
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

static void AddNodes(qcSystem& system) {
    for (auto* node : {&system.m_pxNode, &system.m_pxPhysicsNode, &system.m_pxAnimatedNode}) {
        *node = qcCreateCollisionNode(qcNodeMoving | qcNodeAutoUpdateBounds | qcNodeMeetsWhole, nullptr);
        (*node)->m_iGroups |= qcGroupNonMesh;
        // What hangs from a figure may touch the figure. Limbs that move alike overlap at their joints.
        if (node != &system.m_pxNode) (*node)->m_iFlags |= qcNodeNoChildCollision;
    }
}

static void qcSystemCreateFromData(qcSystem& system, const qcSimulationData& data, int material, float massFactor,
                                   qcDriveMode mode, float scale) {
    qaActorInstance* actor = system.m_pxActor;
    qmVector position;
    qmQuat orientation;
    // The actor is put at the origin and posed at time 0 before the bodies are made, as their
    // links and offsets are measured against its nodes. Its place and turn are kept and given to
    // the system further down.
    if (actor) {
        // The bodies are told in the actor's own space, in its first pose.
        position = std::exchange(actor->m_xPosition, {});
        orientation = std::exchange(actor->m_xOrientation, {});
        qaSampleAnimationAll(*actor, *actor->m_pxActor, 0);
        qaPrepActorInstance(*actor, true);
    }
    qcSystemCreateBodies(system, data, material, massFactor);
    qcSystemCreateJoints(system, data);
    // Scaling needs the bodies and joints to exist, and must come before the offsets below, which
    // are taken at the final size.
    qcSetSystemScale(system, scale);
    AddNodes(system);
    if (!system.m_apxBodies.empty()) {
        const qcBody& first = *system.m_apxBodies.front();
        // Without a node m_xNodePlace stays zero, and the offset is then measured from the actor's
        // origin.
        if (const qaNodeInstance* node = first.m_xActorLink ? first.m_xActorLink->FindNode() : nullptr)
            system.m_xNodePlace = qaGetNodePosition(*actor, *node);
        system.m_xNodeOffset = qcToBody(&first, qcGetBodyPoint(first, qcBodyPoint::Origin) - system.m_xNodePlace);
    }
    // The system still stands at the origin, so the root's place is its offset. After the system
    // has been moved this would no longer hold.
    if (system.m_pxRoot) system.m_xRootOffset = qcGetBodyPoint(*system.m_pxRoot, qcBodyPoint::Origin);
    if (actor) {
        qcSetSystemOrientation(system, orientation);
        qcSetSystemPosition(system, position);
    }
    qcChangeSystemFlags(system, {});  // sets the flags of bodies and joints, which depend on those of the system
    qcSetSystemDriveMode(system, mode);
    // The mode of the whole comes first, since it would overwrite these. In a system moved by
    // physics, a body marked for the actor is switched to Actor together with the bodies that hang
    // from it. Bodies without a mark, or whose mark agrees with the mode, need no call.
    for (size_t i = 0; i < system.m_apxBodies.size(); ++i) {
        const std::optional<bool>& byPhysics = data.m_axBodies[i].m_bPhysics;
        const auto own = byPhysics.value_or(false) ? qcDriveMode::Physics : qcDriveMode::Actor;
        if (byPhysics && own != mode) qcSetSystemDriveMode(system, own, system.m_apxBodies[i].get());
    }
}

qcSystemPtr qcSystemCreate(const qcSimulationData& data, uint32_t flags, qaActorInstance* instance, int material,
                           float massFactor, qcDriveMode mode, float scale) {
    qcSystemPtr system = MakeSystem(data.m_eKind);
    // Flags and actor must be set before the bodies and joints are made: MakeJoint reads the
    // flags, and MakeBody links bodies to the actor.
    system->m_iFlags = flags;
    system->m_pxActor = instance;
    // A rope ignores the scale it is given: 2 is passed on as 1.
    const bool hasOneSize = data.m_eKind == qcSimulationData::Kind::Rope;
    qcSystemCreateFromData(*system, data, material, massFactor, mode, hasOneSize ? 1 : scale);
    // The ragdoll is set up last, when its bodies, joints and drive modes are in place.
    if (auto* ragdoll = dynamic_cast<qcRagdoll*>(system.get())) qcSetupRagdoll(*ragdoll);
    return system;
}
