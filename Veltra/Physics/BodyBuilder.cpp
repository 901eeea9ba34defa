/*
 * Turns the settings of a thing's class into physics objects that stand at a given place. A single
 * body takes two calls: CVBuildGeometry makes the shape with its mass, then CVBuildBody takes over
 * that geometry and adds flags, inertia and, for a bounded plane, edges. CVBuildSystem makes
 * either water from a shape or a jointed set of bodies from loaded data, then marks the result
 * with its owner and moves it into place. Shapes are chosen by the dynamic type of the settings,
 * and flags are often passed as a pair: the bits to change, then their new values.
 */
#include "Veltra/Physics/BodyBuilder.h"

#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Simulation.h"

// The three lowest bits of the raw flags; as a mask with no values beside it, it clears them.
constexpr uint32_t LowestContacts = 7;

// ---- Shapes

static qcShape MakeBox(const CECSimBodyBox& settings, const qmQuat& rotation) {
    // The box data wants half sizes, while the settings hold full ones.
    qcBoxData box{settings.m_xOffset, settings.m_xSize * 0.5f, rotation};
    if (settings.m_bOriginAtFace) {
        const qmVector& half = box.m_xHalfSize;
        // The table's order is y, z, x, so face axis 0 means up. A size of {2, 4, 6} with axis 0
        // moves the centre by {0, 2, 0}, which leaves the given offset in the middle of a face.
        const qmVector steps[] = {{0, half.y, 0}, {0, 0, half.z}, {half.x, 0, 0}};
        box.m_xCentre += steps[std::clamp<int>(settings.m_iFaceAxis, 0, 2)];
    }
    return {qcGeometryType::Box, box};
}

// For bodies and water. The offset is that of the shape's middle.
template <class Item>
static qcShape MakeShape(const Item& settings, const qmVector& offset = {}, const qmQuat& rotation = {}) {
    // The template is needed because the shape classes are instantiated for bodies and for water
    // separately, so a cast must name the right Item. A class that matches none of the casts falls
    // through to an empty shape.
    if (const auto* sphere = dynamic_cast<const ECSphereShape<Item>*>(&settings))
        return {qcGeometryType::Sphere, qcSphereData{offset, sphere->m_fRadius}};
    if (const auto* plane = dynamic_cast<const ECPlaneShape<Item>*>(&settings)) {
        const auto& [x, y, z] = plane->m_afNormal;
        qmVector upright = qmVectorNormalise({x, y, z});
        // Only the direction is wanted, so the fourth component is cleared after normalising. The
        // offset plays no part for a plane.
        upright.w = 0;
        return {qcGeometryType::Plane, qcPlaneData{upright}};
    }
    const auto* round = dynamic_cast<const ECRoundShape<Item>*>(&settings);
    if (!round) return {};
    constexpr qcGeometryType Kinds[] = {qcGeometryType::Cylinder, qcGeometryType::Capsule, qcGeometryType::Cone};
    // Round shapes are described from one end, not from their middle, so half the length is taken
    // off along the turned Y axis. With length 4, no rotation and no offset, the shape starts at
    // {0, -2, 0}.
    const qmVector half = qmQuatAxisY(rotation) * (round->m_fLength / 2);
    return {Kinds[round->m_eKind], qcOrientedAxialData{offset - half, round->m_fRadius, round->m_fLength, rotation}};
}

static qcShape MakeBodyShape(const CECSimBody& settings) {
    qmVector angles = -qmRadians(settings.m_xRotation);
    // The settings are in degrees and turn the other way, hence the sign and the conversion before
    // the Euler angles become a quaternion.
    qmQuat rotation = qmQuatFromEuler(qmEulerOrder::ZXY, {angles.x, angles.y, angles.z});
    if (const auto* box = dynamic_cast<const CECSimBodyBox*>(&settings)) return MakeBox(*box, rotation);
    return MakeShape(settings, settings.m_xOffset, rotation);
}

static qcShape MakeWaterShape(const CECSimSystemBuoyancy& settings) {
    // Water has no offset or rotation of its own; the place is given to the whole system later, in
    // CVBuildSystem.
    if (const auto* box = dynamic_cast<const CECSimSystemBuoyancyBox*>(&settings))
        return {qcGeometryType::Box, qcBoxData{{}, box->m_xSize * 0.5f}};
    return MakeShape(settings);
}

// ---- Bodies

static uint32_t GetBodyFlags(const CECSimBody& settings) {
    // Of the collision modes only 3 is an ordinary body flag. Modes 1 and 2 are raw contact bits,
    // which CVBuildBody sets once the body exists.
    const std::pair<bool, uint32_t> flags[] = {
        {settings.m_bMoving != 0, qcBodyMoving},    {settings.m_iCollisionMode == 3, qcBodyNoCollision},
        {settings.m_bNoDisable, qcBodyNoDisable},   {settings.m_bOnlyVerticalDisable, qcBodyOnlyVerticalDisable},
        {settings.m_bNoGravity, qcBodyNoGravity},   {settings.m_bNoIntegrate, qcBodyNoIntegrate},
        {settings.m_bNoRotation, qcBodyNoRotation}, {settings.m_bMovingCollisions, qcBodyMovingCollisions},
    };
    uint32_t all = 0;
    for (auto [on, flag] : flags) all |= on ? flag : 0;
    return all;
}

static void SetInertia(qcBody& body, float scale, bool isRound) {
    // A scale of 1 leaves the inertia that came from the geometry untouched.
    if (scale != 1) qcScaleBodyInertia(body, {scale, scale, scale});
    if (!isRound) return;
    qmMatrix inertia = qcGetBodyInertia(body, qcSpace::Body);
    // The largest of the three diagonal values is used for every axis, so the body turns equally
    // hard about all of them. A diagonal of 2, 5, 3 with scale 2 becomes 4, 10, 6 and then 10, 10,
    // 10.
    float largest = std::max({inertia[0][0], inertia[1][1], inertia[2][2]});
    qcSetBodyInertia(body, qmMatrixSetScale({largest, largest, largest}), qcSpace::Body);
}

// Gives the plane edges, beyond which things fall.
static void SetPlaneBounds(qcBody& body, const CECSimBodyPlane& plane, const qmMatrix& place) {
    constexpr float Above = 0.01f, Below = -100, Far = 1e18f;
    // The box starts inside out, with its minimum above its maximum, so the first point added sets
    // both ends.
    qcAABoxData box{{Far, Far, Far}, {-Far, -Far, -Far}};
    // Eight corners are turned into the world before they are added, because the box is aligned to
    // the world's axes. A plane of 10 by 10 spans -5 to 5 each way, and about 14.1 when turned by
    // 45 degrees about Y. The box reaches far below the surface, but only just above it.
    for (float x : {-0.5f, 0.5f}) {
        for (float z : {-0.5f, 0.5f}) {
            for (float y : {Below, Above})
                qcAddToBox(box, qmMatrixTransformPoint(place, {x * plane.m_fWidth, y, z * plane.m_fDepth}));
        }
    }
    body.m_iFlags |= qcBodyBoundingBox;
    qcSetCollisionNodeData(*body.m_pxNode, box, body.m_pxNode->m_xPlane, Far);
}

qcGeometryPtr CVBuildGeometry(const CECSimBody& settings) {
    // A plane gets mass 0 whatever its settings say.
    const bool isPlane = dynamic_cast<const CECSimBodyPlane*>(&settings);
    return qcCreateGeometry(MakeBodyShape(settings), isPlane ? 0 : settings.m_fMass);
}

qcBodyPtr CVBuildBody(const CECSimBody& settings, qcGeometryPtr geometry, const CVTransform& place, void* owner) {
    // The geometry is given away here, and the caller's pointer is spent even if no body comes
    // back.
    qcBodyPtr body = qcCreateBody(std::move(geometry), place.m_xPosition, place.m_xRotation, GetBodyFlags(settings),
                                  settings.m_iMaterial, owner);
    if (!body) return nullptr;
    constexpr uint32_t ContactKinds = qcContactOnlyReported | qcContactUnnoticed;
    uint32_t kind = 0;
    if (settings.m_iCollisionMode == 1) kind = qcContactOnlyReported;
    if (settings.m_iCollisionMode == 2) kind = qcContactUnnoticed;
    // Both contact kinds are always in the mask, so modes other than 1 and 2 clear them instead of
    // keeping what the new body had.
    qcSetBodyFlagsRaw(*body, {ContactKinds | (settings.m_bClearTypeFlags ? LowestContacts : 0), kind});
    body->m_fGravityScale = settings.m_fGravityMultiplier;
    body->m_fMinimumSpeed = settings.m_fBodyValue;
    SetInertia(*body, settings.m_fInertiaScale, settings.m_bSphericalInertia);
    const qmVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    // The setting counts from 1: 2 picks {0, 1, 0}. Other values, 0 among them, keep the axis that
    // the body was created with.
    if (settings.m_iTurnAxis >= 1 && settings.m_iTurnAxis <= 3) body->m_xTurningAxis = axes[settings.m_iTurnAxis - 1];
    const auto* plane = dynamic_cast<const CECSimBodyPlane*>(&settings);
    // This has to wait for the body, since the bounds are written into its collision node.
    if (plane && plane->m_bBounded) SetPlaneBounds(*body, *plane, place.GetMatrix());
    return body;
}

// ---- Systems

static qcSystemPtr BuildWater(const CECSimSystemBuoyancy& settings, float unitsPerMetre) {
    constexpr float Viscosity = 0.001005f;  // of water
    const qcShape shape = MakeWaterShape(settings);
    // MakeShape answers an unsuitable class with an empty shape, which is caught here before any
    // geometry is made of it.
    if (shape.m_eType == qcGeometryType::NoCollision) {
        qkPrintf("Water can't have this shape\n");
        return nullptr;
    }
    // The settings use metres, the simulation its own units. With 100 units to the metre, a
    // density of 1000 becomes 1000 / 1000000 = 0.001. The viscosity setting is relative to water,
    // so 1 gives 0.001005 / 100 = 0.00001005.
    return qcCreateBuoyancySystem(qcCreateGeometry(shape, 0),
                                  {.m_fLevel = settings.m_fWaterLevel,
                                   .m_fDensity = settings.m_fDensity / (unitsPerMetre * unitsPerMetre * unitsPerMetre),
                                   .m_fLinearDrag = settings.m_fViscosity * Viscosity / unitsPerMetre,
                                   .m_fQuadraticDrag = settings.m_fBuoyancyValue});
}

static uint32_t GetSystemFlags(const CECSimSystem& settings) {
    constexpr uint32_t SelfCollision[] = {0, qcSystemNoCollisionOfNeighbours, qcSystemNoSelfCollision,
                                          qcSystemNoCollisionWithType, qcSystemNoCollision};
    uint32_t flags = settings.m_bActorBounds && !settings.m_bSkeleton ? uint32_t(qcSystemOnlyRoot) : 0;
    if (settings.m_bStretchActor) flags |= qcSystemStretchActor;
    // A negative choice becomes a huge unsigned number, so the single comparison below rejects it
    // along with those past the end, and no self collision flag is added.
    const auto kind = size_t(settings.m_iSelfCollision);
    return kind < std::size(SelfCollision) ? flags | SelfCollision[kind] : flags;
}

static void SetUpBody(qcBody& body, const CECSimSystem& settings) {
    const std::pair<bool, uint32_t> flags[] = {
        {!settings.m_bStatic, qcBodyMoving},        {settings.m_bNoDisable, qcBodyNoDisable},
        {settings.m_bNoGravity, qcBodyNoGravity},   {settings.m_bNoIntegrate, qcBodyNoIntegrate},
        {settings.m_bNoRotation, qcBodyNoRotation}, {settings.m_bMovingCollisions, qcBodyMovingCollisions},
    };
    for (auto [on, flag] : flags) {
        // Flags are only switched on here. A setting that is off keeps whatever the data gave the
        // body, unlike GetBodyFlags, which decides them all.
        if (on) qcChangeBodyFlags(body, {flag, flag});
    }
    if (settings.m_bClearTypeFlags) qcSetBodyFlagsRaw(body, {LowestContacts, 0});
    body.m_fGravityScale = settings.m_fGravityMultiplier;
    SetInertia(body, settings.m_fInertiaScale, settings.m_bSphericalInertia);
}

static qcSystemPtr BuildFromData(const CECSimSystem& settings, const qcSimulationData& data, qaActorInstance* actor,
                                 float scale) {
    // This object is handed to nothing, so it can only act through its lifetime. It must be made
    // before the system and live on while the joints are created; 0 means that none is made.
    std::optional<qcJointOffsetScale> length;
    if (settings.m_fJointLength != 0) length.emplace(settings.m_fJointLength);
    const auto mode = qcDriveMode(std::clamp(settings.m_iJointDefault, 0, int(qcDriveMode::Physics)));
    qcSystemPtr system = qcSystemCreate(data, GetSystemFlags(settings), actor, settings.m_iCreateParameter,
                                        settings.m_fCreateFactor, mode, scale);
    if (const auto* ragdoll = dynamic_cast<const CECSimSystemRagDoll*>(&settings)) {
        const auto& [x, y, z] = ragdoll->m_afRootGeometryOffset;
        // The new geometry comes first, because the steps below change inertia and mass. Its
        // measures are given without scale and so get the same factor as the data.
        qcReplaceCombinedBodyGeometry(*system, qmVector{x, y, z} * scale, ragdoll->m_fRootRadius * scale,
                                      ragdoll->m_fRootLength * scale);
    }
    for (const qcBodyPtr& body : system->m_apxBodies) SetUpBody(*body, settings);
    // The root has a pointer of its own and may be missing. It takes the same settings as the
    // other bodies, and its offset counts along its own axes.
    if (qcBody* root = system->m_pxRoot.get()) {
        SetUpBody(*root, settings);
        qcTranslateBody(*root, settings.m_xRootOffset, qcSpace::Body);
    }
    qcSetSystemMass(*system, settings.m_fMass);
    qcSetSystemJointSprings(*system, {settings.m_fSpringB, settings.m_fSpringA, settings.m_fSpringC,
                                      settings.m_fSpringA, settings.m_fSpringC, settings.m_fSpringA});
    const float damping = settings.m_fJointDamping;
    // Zero keeps the damping from the data.
    if (damping != 0) qcSetSystemJointDamping(*system, damping);
    if (settings.m_bOwnSolver) qcSystemCreateSolver(*system);
    const qcCollisionNodePtr* ends[] = {&system->m_pxPhysicsNode, &system->m_pxAnimatedNode};
    // One that was kept whole would meet its siblings, but nothing below them.
    constexpr uint32_t Only = qcNodeOnlySiblingCollision;
    for (int i = 0; i < 2; ++i) {
        // Bit 0 stands for the physics node and bit 1 for the animated one, so 3 means both. The
        // shift binds tighter than the ampersand, which makes the test m_iEndBodies & (1 << i).
        const bool isMeant = *ends[i] && settings.m_iEndBodies & 1 << i;
        if (isMeant) qcSetCollisionNodeMode(**ends[i], {Only | qcNodeMeetsWhole, Only});
    }
    return system;
}

qcSystemPtr CVBuildSystem(const CECSimSystem& settings, const qcSimulationData* data, qaActorInstance* actor,
                          const CVTransform& place, float unitsPerMetre, void* owner) {
    const auto* water = dynamic_cast<const CECSimSystemBuoyancy*>(&settings);
    qcSystemPtr system;
    // Water wins over data: if both are given, the data is ignored. With neither, the system stays
    // null.
    if (water) system = BuildWater(*water, unitsPerMetre);
    const float scale = settings.m_bScaleWithNode ? place.m_xScale.x : 1;
    if (!water && data) system = BuildFromData(settings, *data, actor, scale);
    if (!system) return nullptr;
    system->m_pxUserData = owner;
    for (const qcBodyPtr& body : system->m_apxBodies) body->m_pxUserData = owner;
    if (system->m_pxRoot) system->m_pxRoot->m_pxUserData = owner;
    qcSetSystemOrientation(*system, place.m_xRotation);
    // The position is set last, so it holds even if turning the system shifts it.
    qcSetSystemPosition(*system, place.m_xPosition);
    return system;
}
