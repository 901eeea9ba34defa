#include "Veltra/Physics/SimObject.h"

#include "Quessa/Physics/Joint.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/Physics/Joint.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

void CVSimObjectRecord::Fields(CVFieldList& list) {
    CVModelRecord::Fields(list);
    LIST(m_iPhysics);
    if (m_iPhysics == None) return;
    LIST(m_xBody, m_iCollisionGroups, m_iExcludedGroups);
    if (m_iPhysics == Body) LIST(m_bCombinesChildren);
    if (m_iPhysics == System) LIST(m_sData, m_iDataSource);
}

CVWorldNodeSimObject::~CVWorldNodeSimObject() {
    if (m_pxCollisionMesh) m_pxCollisionMesh->m_fnEvent = nullptr;
}

// ---- When it has a body: once it is linked, while its sector's package is there. These come in any order.

void CVWorldNodeSimObject::Load(CVNodeRecord& record) {
    CVWorldNodeProp::Load(record);
    auto& own = static_cast<CVSimObjectRecord&>(record);
    m_pxBodyClass = own.m_xBody.Take();
    m_iCollisionGroups = own.m_iCollisionGroups;
    m_iExcludedGroups = own.m_iExcludedGroups;
    const auto* settings = GetBodySettings();
    m_bDetached = settings && settings->m_bDetached;
    m_bSectorEvents = settings && settings->m_bStreamed;
    WatchMesh();
}

void CVWorldNodeSimObject::WatchMesh() {
    if (!m_pxCollisionMesh) return;
    m_pxCollisionMesh->m_fnEvent = [this](CVResourceEvent event, CVResource&, CVResource*) {
        m_bMeshThere = event == CVResourceEvent::Loaded;
        UpdateBody();
    };
}

void CVWorldNodeSimObject::Link() {
    CVWorldNodeProp::Link();
    if (m_pxBodyClass) m_pxBodyClass->LinkNodes(&GetWorld());
}

void CVWorldNodeSimObject::Prepare() {
    CVWorldNodeProp::Prepare();
    m_bLinked = true;
    m_bSectorThere = !m_bSectorEvents || GetSector()->IsLoaded();
    UpdateBody();
}

void CVWorldNodeSimObject::Leave() {
    m_bLinked = false;
    UpdateBody();
    CVWorldNodeProp::Leave();
}

void CVWorldNodeSimObject::OnSectorLoaded() {
    m_bSectorThere = true;
    UpdateBody();
}

void CVWorldNodeSimObject::OnSectorUnloaded() {
    m_bSectorThere = false;
    UpdateBody();
}

void CVWorldNodeSimObject::UpdateBody() {
    const auto* settings = GetBodySettings();
    bool wanted = settings && m_bLinked && m_bSectorThere && m_pxWorldTransform;
    if (!wanted && m_pxBody) DropBody();
    if (!wanted) return;
    bool isNew = !m_pxBody;
    if (isNew) MakeBody(*settings);
    UpdateMesh(*settings);
    if (isNew) OnBodyMade();
}

void CVWorldNodeSimObject::DropBody() {
    OnBodyGoes();
    TellJoints(m_pxBody.get());
    m_pxPin = nullptr;
    m_pxBody = nullptr;
    m_bHasMesh = false;
}

// ---- What it is made of

static bool IsMesh(const CECSimBody& settings) {
    return dynamic_cast<const CECSimBodyMesh*>(&settings) || dynamic_cast<const CECSimBodyAnimMesh*>(&settings);
}

static qcShape MakeBox(const CECSimBodyBox& settings, const qmQuat& rotation) {
    qcTurnedBox box{settings.m_xOffset, settings.m_xSize * 0.5f, rotation};
    if (settings.m_bOriginAtFace) {
        const qmVector& half = box.m_xHalfSize;
        const qmVector steps[] = {{0, half.y, 0}, {0, 0, half.z}, {half.x, 0, 0}};
        box.m_xCentre += steps[std::clamp<int>(settings.m_iFaceAxis, 0, 2)];
    }
    return {qcGeometryType::Box, box};
}

static qcShape MakeColumn(qcGeometryType type, const ECSimBodyRound& settings, const qmQuat& rotation) {
    qmVector half = qmQuatAxisY(rotation) * (settings.m_fLength / 2);
    return {type, qcColumn{settings.m_xOffset - half, settings.m_fRadius, settings.m_fLength, rotation}};
}

static qcShape MakeShape(const CECSimBody& settings) {
    qmVector angles = settings.m_xRotation * (-qmPi / 180);
    qmQuat rotation = qmQuatFromEuler(qmEulerOrder::ZXY, {angles.x, angles.y, angles.z});
    if (const auto* box = dynamic_cast<const CECSimBodyBox*>(&settings)) return MakeBox(*box, rotation);
    if (const auto* sphere = dynamic_cast<const CECSimBodySphere*>(&settings))
        return {qcGeometryType::Sphere, qcSphere{settings.m_xOffset, sphere->m_fRadius}};
    if (const auto* plane = dynamic_cast<const CECSimBodyPlane*>(&settings)) {
        const float* normal = plane->m_afNormal;
        qmVector upright = qmVectorNormalise({normal[0], normal[1], normal[2]});
        upright.w = 0;
        return {qcGeometryType::Plane, upright};
    }
    if (const auto* cylinder = dynamic_cast<const CECSimBodyCylinder*>(&settings))
        return MakeColumn(qcGeometryType::Cylinder, *cylinder, rotation);
    if (const auto* capsule = dynamic_cast<const CECSimBodyCapsule*>(&settings))
        return MakeColumn(qcGeometryType::Capsule, *capsule, rotation);
    if (const auto* cone = dynamic_cast<const CECSimBodyCone*>(&settings))
        return MakeColumn(qcGeometryType::Cone, *cone, rotation);
    return {};
}

static uint32_t GetBodyFlags(const CECSimBody& settings) {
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

static void SetInertia(qcBody& body, const CECSimBody& settings) {
    float scale = settings.m_fInertiaScale;
    if (scale != 1) qcScaleBodyInertia(body, {scale, scale, scale});
    if (settings.m_bSphericalInertia) {
        qmMatrix inertia = qcGetBodyInertia(body, qcSpace::Body);
        float largest = std::max({inertia[0][0], inertia[1][1], inertia[2][2]});
        inertia = {};
        for (int axis = 0; axis < 3; ++axis) inertia[axis][axis] = largest;
        qcSetBodyInertia(body, inertia, qcSpace::Body);
    }
    const qmVector axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    if (settings.m_iTurnAxis >= 1 && settings.m_iTurnAxis <= 3) body.m_xTurningAxis = axes[settings.m_iTurnAxis - 1];
}

// Beyond its edges things fall.
static void SetPlaneBounds(qcBody& body, const CECSimBodyPlane& plane, const qmMatrix& place) {
    constexpr float Above = 0.01f, Below = -100, Far = 1e18f;
    qcBox box{{Far, Far, Far}, {-Far, -Far, -Far}};
    for (float x : {-0.5f, 0.5f}) {
        for (float z : {-0.5f, 0.5f}) {
            for (float y : {Below, Above}) {
                qmVector corner = qmMatrixTransformPoint(place, {x * plane.m_fWidth, y, z * plane.m_fDepth});
                for (float qmVector::*axis : {&qmVector::x, &qmVector::y, &qmVector::z}) {
                    box.m_xMinimum.*axis = std::min(box.m_xMinimum.*axis, corner.*axis);
                    box.m_xMaximum.*axis = std::max(box.m_xMaximum.*axis, corner.*axis);
                }
            }
        }
    }
    body.m_iFlags |= qcBodyBoundingBox;
    qcSetCollisionNodeData(*body.m_pxNode, box, body.m_pxNode->m_xPlane, Far);
}

void CVWorldNodeSimObject::MakeBody(const CECSimBody& settings) {
    float mass = dynamic_cast<const CECSimBodyPlane*>(&settings) ? 0 : settings.m_fMass;
    m_pxBody = qcCreateBody(qcCreateGeometry(MakeShape(settings), mass), m_pxWorldTransform->m_xPosition,
                            m_pxWorldTransform->m_xRotation, GetBodyFlags(settings), settings.m_iMaterial, this);
    if (!m_pxBody) return;
    constexpr uint32_t ContactKinds = qcContactOnlyReported | qcContactOnlyCounted, LowestContacts = 7;
    uint32_t kind = 0;
    if (settings.m_iCollisionMode == 1) kind = qcContactOnlyReported;
    if (settings.m_iCollisionMode == 2) kind = qcContactOnlyCounted;
    qcSetBodyFlagsRaw(*m_pxBody, {ContactKinds | (settings.m_bClearTypeFlags ? LowestContacts : 0), kind});
    m_pxBody->m_fGravityScale = settings.m_fGravityMultiplier;
    m_pxBody->m_fMinimumSpeed = settings.m_fBodyValue;
    SetInertia(*m_pxBody, settings);
    const auto* plane = dynamic_cast<const CECSimBodyPlane*>(&settings);
    if (plane && plane->m_bBounded) SetPlaneBounds(*m_pxBody, *plane, m_pxWorldTransform->GetMatrix());
    if (settings.m_bPinned) {
        m_pxPin = qcCreateJoint(qcJointType::BallAndSocket, m_pxBody.get(), nullptr, {}, m_pxBody->m_xPosition,
                                qcJointActive);
    }
    JoinSimulation();
    if (settings.m_bStartAsleep) qcDisableBody(*m_pxBody);
}

// Without its data a mesh has no shape.
void CVWorldNodeSimObject::UpdateMesh(const CECSimBody& settings) {
    const auto* mesh =
        m_bMeshThere && m_pxCollisionMesh ? dynamic_cast<const qcMesh*>(m_pxCollisionMesh->Get()) : nullptr;
    if (!m_pxBody || !IsMesh(settings) || m_bHasMesh == bool(mesh)) return;
    m_bHasMesh = mesh;
    qmVector origin = qcGetBodyPoint(*m_pxBody, qcBodyPoint::Origin);
    qcGeometryPtr geometry =
        mesh ? qcCreateMeshGeometry(*mesh, settings.m_fMass) : qcCreateGeometry({}, settings.m_fMass);
    bool follows = mesh && mesh->m_bFollowsActor && m_pxMesh && m_pxMesh->GetInstance();
    if (follows) qcBindGeometryToActor(*geometry, m_pxMesh->GetInstance());
    qcSetBodyGeometry(*m_pxBody, std::move(geometry), origin);
}

// ---- Its simulation

void CVWorldNodeSimObject::JoinSimulation() {
    if (!m_pxBody) return;
    CVWorldNodeSimulation* node = m_bDetached ? nullptr : CVWorldNodeSimulation::Find(*this);
    qcSimulation* simulation = node ? node->GetSimulation() : nullptr;
    // Its velocity is its body's, which has moved it already.
    for (const Ref<CVTransform>& transform : {m_pxLocalTransform, m_pxWorldTransform}) {
        if (transform) transform->m_bFrozen = simulation;
    }
    if (m_pxBody->m_pxWorld == simulation) return;
    if (m_pxBody->m_pxWorld) {
        TellJoints(m_pxBody.get());
        if (m_pxPin) qcRemoveJoint(*m_pxPin);
        qcRemoveBody(*m_pxBody);
    }
    if (!simulation) return;
    const auto* parent = GetBodySettings()->m_pxCollisionNode.As<CVWorldNodeCollisionNode>();
    qcCollisionNode* above = parent ? parent->GetCollisionNode() : CVWorldNodeCollisionNode::FindAbove(*this);
    qcAddBody(*simulation, *m_pxBody, above && above->m_pxGroup == &simulation->m_xGroup ? above : nullptr);
    if (m_pxPin) qcAddJoint(*simulation, *m_pxPin);
    if (!m_pxBody->m_pxNode) return;
    constexpr uint32_t OwnGroups = 0xffff0000;
    qcSetCollisionNodeFlags(*m_pxBody->m_pxNode, {OwnGroups, m_iCollisionGroups},
                            {OwnGroups | m_iExcludedGroups, m_iExcludedGroups}, true, true);
    TellJoints(nullptr);
}

// Joints of any sector may hold it.
void CVWorldNodeSimObject::TellJoints(const qcBody* leaving) const {
    for (const Ref<CVSector>& sector : GetWorld().GetSectors()) {
        sector->ForEach(CVNodeType::Joint,
                        [&](CVWorldNode& node) { static_cast<CVWorldNodeJoint&>(node).UpdateJoint(leaving); });
    }
}

void CVWorldNodeSimObject::SetDetached(bool detached) {
    m_bDetached = detached;
    JoinSimulation();
}

void CVWorldNodeSimObject::SetParent(CVWorldNode* parent, CVWorldNode* before) {
    CVWorldNodeProp::SetParent(parent, before);
    JoinSimulation();
}

void CVWorldNodeSimObject::Suspend(bool suspended) {
    if (!m_pxBody || suspended == m_bSuspended) return;
    m_bSuspended = suspended;
    if (suspended) m_bSleptBefore = m_pxBody->m_iState & qcBodyDisabled;
    if (m_bSleptBefore) return;
    suspended ? qcDisableBody(*m_pxBody) : qcWakeBody(*m_pxBody);
}

// ---- Who moves whom

// What lies still sleeps on: nobody calls this for a node that stands where its body is.
void CVWorldNodeSimObject::MoveBody(bool position, bool rotation) {
    if (!m_pxBody || !m_pxLocalTransform) return;
    if (rotation) qcWakeAndSetBodyOrientation(*m_pxBody, m_pxLocalTransform->m_xRotation, qcBodyPoint::Origin);
    if (position) {
        qcWakeBody(*m_pxBody);
        qcSetBodyPoint(*m_pxBody, m_pxLocalTransform->m_xPosition, qcBodyPoint::Origin);
    }
    if (m_pxBody->m_pxWorld) qcWakeContacts(*m_pxBody);
}

void CVWorldNodeSimObject::TransformChanged() {
    CVWorldNodeProp::TransformChanged();
    MoveBody(true, true);
}

void CVWorldNodeSimObject::SetVelocity(const qmVector& velocity) {
    CVWorldNodeProp::SetVelocity(velocity);
    if (!m_pxBody) return;
    qcWakeBody(*m_pxBody);
    qcSetBodyLinearVelocity(*m_pxBody, velocity * 60, qcSpace::World);
}

// Somebody has changed its place since the last frame.
void CVWorldNodeSimObject::ApplyVelocity() {
    CVWorldNodeProp::ApplyVelocity();
    if (!m_pxLocalTransform) return;
    bool moved = !(m_pxLocalTransform->m_xPosition == m_pxWorldTransform->m_xPosition);
    bool turned = !(m_pxLocalTransform->m_xRotation == m_pxWorldTransform->m_xRotation);
    if (moved || turned) MoveBody(moved, turned);
}

void CVWorldNodeSimObject::FollowBody() {
    if (!m_pxBody || !m_pxBody->m_pxWorld || Has(CVNodeStatic) || !m_pxLocalTransform) return;
    m_pxLocalTransform->m_xPosition = qcGetBodyPoint(*m_pxBody, qcBodyPoint::Origin);
    m_pxLocalTransform->m_xRotation = m_pxBody->m_xOrientation;
    if (auto mover = RefCast<CVMovingTransform>(m_pxWorldTransform))
        mover->m_xVelocity = qcGetBodyVelocity(*m_pxBody, qcSpace::World) * (1 / 60.0f);
    if (m_pxWorldTransform->m_bChanged) m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
}

// After it has followed another node.
void CVWorldNodeSimObject::MoveAttachedBody() {
    if (!IsAttached() || !m_pxBody || !m_pxLocalTransform) return;
    bool moved = !(m_pxLocalTransform->m_xPosition == qcGetBodyPoint(*m_pxBody, qcBodyPoint::Origin));
    bool turned = !(m_pxLocalTransform->m_xRotation == m_pxBody->m_xOrientation);
    if (moved || turned) MoveBody(moved, turned);
}

// Into the simulation of the room, when that has one of its own.
void CVWorldNodeSimObject::PassThroughPortal(CVWorldNodePortal& portal, CVWorldNodeRoom& room) {
    CVWorldNodeProp::PassThroughPortal(portal, room);
    if (m_pxBody && m_pxBody->m_pxWorld && room.m_pxSimulation) SetParent(room.m_pxSimulation.Get());
}

// ---- Copies

void CVWorldNodeSimObject::CopyTo(CVWorldNode& target) const {
    CVWorldNodeProp::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeSimObject&>(target);
    copy.m_pxBodyClass = CECEntityClassRegistry::Get().CloneOrShare(m_pxBodyClass);
    copy.m_iCollisionGroups = m_iCollisionGroups;
    copy.m_iExcludedGroups = m_iExcludedGroups;
    copy.m_bDetached = m_bDetached;
    copy.WatchMesh();
}

qcBody* CVFindBody(const ECNodeRef& node) {
    auto* object = node.As<CVWorldNodeSimObject>();
    return object ? object->GetBody() : nullptr;
}
