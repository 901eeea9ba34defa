/*
 * Ties a node of the world to a physics body, or to a system of bodies. Loading, linking and the
 * sector's coming and going only set flags; UpdateBody then compares what the flags allow with
 * what exists, and makes or destroys the body. AttachToSimulation puts it into the simulation it
 * belongs to or takes it out, with its pin and joints. From then on places flow both ways:
 * SyncNodeFromBody carries the result of a step to the node, and SyncBodyFromNode carries a node
 * that was put elsewhere to the body.
 */
#include "Veltra/Physics/SimObject.h"

#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/BodyBuilder.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/Physics/Joint.h"
#include "Veltra/Physics/Simulation.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

void CVSimObjectRecord::Fields(CVFieldList& list) {
    CVModelRecord::Fields(list);
    LIST(m_iPhysics);
    // The kind of physics is listed first because it decides which fields follow; a record of
    // another kind ends here.
    if (m_iPhysics != Body && m_iPhysics != System) return;
    LIST(m_xBody, m_iCollisionGroups, m_iExcludedGroups);
    if (m_iPhysics == Body) LIST(m_bCombinesChildren);
    if (m_iPhysics == System) LIST(m_sData, m_iDataSource);
}

// The handlers hold a bare pointer to this node, so a resource that outlives it must not call them
// any more.
CVWorldNodeSimObject::~CVWorldNodeSimObject() {
    if (m_pxCollisionMesh) m_pxCollisionMesh->m_fnEvent = nullptr;
    if (m_pxData) m_pxData->m_fnEvent = nullptr;
    if (m_pxMesh) m_pxMesh->m_fnEvent = nullptr;
}

// ---- When it has a body: once it is linked, while its sector's package is there. These come in any order.

void CVWorldNodeSimObject::Load(CVNodeRecord& record) {
    CVWorldNodeProp::Load(record);
    auto& own = static_cast<CVSimObjectRecord&>(record);
    m_pxBodyClass = own.m_xBody.Take(&GetWorld());
    m_iCollisionGroups = own.m_iCollisionGroups;
    m_iExcludedGroups = own.m_iExcludedGroups;
    const auto* item = dynamic_cast<const CECSimItem*>(m_pxBodyClass.Get());
    m_bDetached = item && item->m_bDetached;
    if (IsStreamed()) m_bSectorEvents = true;
    // A system marked as having no data gets no resource, and UpdateSystem then waits for none.
    if (own.m_iPhysics == CVSimObjectRecord::System && own.m_sData != "<nodata>") {
        m_pxData = new CVGenericResource<qcSimulationData>(CVResourceType::SimulationData, {}, own.m_sData);
        m_eDataSource = CVResourceSource(own.m_iDataSource);
    }
    // The handlers are set here, before Activate requests the data, so that the event of its
    // loading isn't missed.
    WatchMesh();
    WatchData();
}

void CVWorldNodeSimObject::Activate() {
    CVWorldNodeProp::Activate();
    if (m_pxData) Request(m_pxData, m_eDataSource);
}

void CVWorldNodeSimObject::WatchMesh() {
    if (!m_pxCollisionMesh) return;
    if (m_pxMesh) CVResourceManager::LinkResources(*m_pxCollisionMesh, m_pxMesh);  // whose nodes it may follow
    m_pxCollisionMesh->m_fnEvent = [this](CVResourceEvent event, CVResource&, CVResource*) {
        using enum CVResourceEvent;
        // The mesh's own data and the model linked to it are tracked apart, since either can come
        // or go first. Other events leave both flags as they are.
        if (event == Loaded || event == Unloading) m_bMeshThere = event == Loaded;
        if (event == ChildLoaded || event == ChildUnloading) m_bModelThere = event == ChildLoaded;
        UpdateBody();
    };
}

// A system needs its data and the actor that it moves, and goes when one of the two does.
void CVWorldNodeSimObject::WatchData() {
    if (!m_pxData) return;
    m_pxData->m_fnEvent = [this](CVResourceEvent event, CVResource&, CVResource*) {
        // Every event but Loaded counts as the data being gone.
        m_bDataThere = event == CVResourceEvent::Loaded;
        UpdateBody();
    };
    if (m_pxMesh) m_pxMesh->m_fnEvent = [this](CVResourceEvent event, auto&, auto*) { OnActorEvent(event); };
}

void CVWorldNodeSimObject::OnActorEvent(CVResourceEvent event) {
    if (!m_pxData) return;
    if (event == CVResourceEvent::Loaded || event == CVResourceEvent::Unloading)
        m_bActorThere = event == CVResourceEvent::Loaded;
    UpdateBody();
}

void CVWorldNodeSimObject::Link() {
    CVWorldNodeProp::Link();
    if (m_pxBodyClass) m_pxBodyClass->LinkNodes(&GetWorld());
}

void CVWorldNodeSimObject::Prepare() {
    CVWorldNodeProp::Prepare();
    m_bLinked = true;
    // The sector may have loaded before this node was linked, so the flag is read afresh and not
    // left to the event alone.
    m_bSectorThere = !IsStreamed() || GetSector()->IsLoaded();
    UpdateBody();
}

void CVWorldNodeSimObject::Unresolve() {
    // The body goes before the base class undoes its part, while the node is still whole.
    m_bLinked = false;
    UpdateBody();
    CVWorldNodeProp::Unresolve();
}

void CVWorldNodeSimObject::OnSectorLoaded() {
    m_bSectorThere = true;
    UpdateBody();
}

void CVWorldNodeSimObject::OnSectorUnloaded() {
    // A node that isn't streamed doesn't depend on the sector's package and keeps its body.
    m_bSectorThere = !IsStreamed();
    UpdateBody();
}

// Safe to call after any change and as often as needed: it acts only where the wanted state and
// the present one differ.
void CVWorldNodeSimObject::UpdateBody() {
    const bool mayBe = m_bLinked && m_bSectorThere && m_pxWorldTransform;
    if (GetSystemSettings()) return UpdateSystem(mayBe);
    const auto* settings = GetBodySettings();
    // A part has no body of its own, since its shape goes into the body of the thing above it.
    const bool wanted = settings && mayBe && !IsPart();
    if (!wanted && m_pxBody) DestroyBody();
    if (!wanted) return;
    bool isNew = !m_pxBody;
    if (isNew) CreateBody(*settings);
    if (isNew && m_pxBody) FinishBody(*settings);
    // Runs also for a body that already exists, because its mesh may load or unload while the body
    // stays.
    RefreshMeshGeometry(*settings);
    // Comes last, so that an override finds the body with its shape and in its simulation. It is
    // called even when no body could be built, so overrides must check GetBody().
    if (isNew) OnBodyMade();
}

void CVWorldNodeSimObject::UpdateSystem(bool mayBe) {
    // Without data nothing is awaited; with data but no mesh the data is enough; with both, both
    // must be there.
    const bool isWhole = !m_pxData || (m_bDataThere && (m_bActorThere || !m_pxMesh));
    if (m_pxSystem && !(mayBe && isWhole)) DestroyBody();
    if (!m_pxSystem && mayBe && isWhole) CreateSystem(*GetSystemSettings());
}

void CVWorldNodeSimObject::CreateSystem(const CECSimSystem& settings) {
    m_pxSystem =
        CVBuildSystem(settings, m_pxData ? m_pxData->Get() : nullptr, m_pxMesh ? m_pxMesh->GetInstance() : nullptr,
                      *m_pxWorldTransform, GetWorld().GetSettings().m_fUnitScale, this);
    if (!m_pxSystem) return;
    AttachToSimulation();
    if (settings.m_bStartAsleep) qcDisableSystem(*m_pxSystem, false, false);
    OnBodyMade();
}

// The order matters: OnBodyGoes and the joints still need the body, and the pin was made on it, so
// it goes first. The last two lines reset what was true of the old body only; otherwise a new one
// would miss its mesh geometry or its suspension.
void CVWorldNodeSimObject::DestroyBody() {
    OnBodyGoes();
    SetJointsEnabled(false);
    m_pxPin = nullptr;
    m_pxBody = nullptr;
    m_pxSystem = nullptr;
    m_bHasMesh = false;
    m_eResting = Rest::Never;
}

const qcBodyContact* CVWorldNodeSimObject::FindContactWith(const qcBody& other) const {
    const qcBody* own = GetBody();
    return own ? qcFindContactPair(*own, other) : nullptr;
}

const qcBodyContact* CVWorldNodeSimObject::FindSystemContactWith(const qcBody& other) const {
    return m_pxSystem ? qcFindContact(other, *m_pxSystem) : FindContactWith(other);
}

// ---- What it is made of

static bool IsMesh(const CECSimBody& settings) {
    return dynamic_cast<const CECSimBodyMesh*>(&settings) || dynamic_cast<const CECSimBodyAnimMesh*>(&settings);
}

// Whether this thing is a part of one above it, which combines its children.
bool CVWorldNodeSimObject::IsPart() const {
    const CECSimBody* settings = GetBodySettings();
    return settings && settings->m_bMoving && GetRecord<Record>().m_sCollisionMesh == "<merged>";
}

// Goes down the whole tree, also through nodes that have no physics, and adds the shape of each
// part to the one body. The shape passed in must exist, since its type is read.
void CVWorldNodeSimObject::AddParts(qcGeometryPtr& whole, const CVWorldNode& below) const {
    for (const auto& child : below.GetChildren()) {
        const auto* part = dynamic_cast<const CVWorldNodeSimObject*>(child.get());
        if (part && part->IsPart() && part->m_pxWorldTransform) {
            const CVTransform &own = *m_pxWorldTransform, &place = *part->m_pxWorldTransform;
            // Brings the part into this thing's own space: with this at x = 10, unturned, and the
            // part at x = 12, the shape is added at x = 2.
            const qmQuat back = qmQuatConjugate(own.m_xRotation);
            // Only the first part wraps the thing's own shape; later ones join the combination
            // that is there.
            if (whole->m_eType != qcGeometryType::Combined) whole = qcCreateCombinedGeometry(nullptr, std::move(whole));
            whole = qcCreateCombinedGeometry(std::move(whole), CVBuildGeometry(*part->GetBodySettings()),
                                             qmQuatRotateVector(back, place.m_xPosition - own.m_xPosition),
                                             qmQuatMultiply(place.m_xRotation, back));
        }
        // A child that combines its own children keeps them, so their shapes don't end up in two
        // bodies.
        if (!part || !part->GetRecord<Record>().m_bCombinesChildren) AddParts(whole, *child);
    }
}

void CVWorldNodeSimObject::CreateBody(const CECSimBody& settings) {
    qcGeometryPtr geometry = CVBuildGeometry(settings);
    if (geometry && settings.m_bMoving && GetRecord<Record>().m_bCombinesChildren) AddParts(geometry, *this);
    m_pxBody = CVBuildBody(settings, std::move(geometry), *m_pxWorldTransform, this);
    // What CopyTo left is used up by the first attempt. A body made later, after a reload say,
    // starts from the settings alone.
    const auto copied = std::exchange(m_xCopied, {});
    if (!m_pxBody || !copied) return;
    // The full mask replaces every flag, so what was changed on the original while it ran carries
    // over, and not only what the settings say.
    qcChangeBodyFlags(*m_pxBody, {~0u, copied->m_iFlags});
    qcSetBodyFlagsRaw(*m_pxBody, {~0u, copied->m_iContactFlags});
    m_pxBody->m_fGravityScale = copied->m_fGravityScale;
}

void CVWorldNodeSimObject::FinishBody(const CECSimBody& settings) {
    // The pin holds the body to a fixed point, since its second body is null. It must exist before
    // AttachToSimulation, which adds it along with the body.
    if (settings.m_bPinned) {
        m_pxPin = qcCreateJoint(qcJointType::BallAndSocket, m_pxBody.get(), nullptr, {}, m_pxBody->m_xPosition,
                                qcJointActive);
    }
    AttachToSimulation();
    if (settings.m_bStartAsleep) qcDisableBody(*m_pxBody);
}

// A mesh whose data is missing, or the model that it follows, gives a body without a shape.
void CVWorldNodeSimObject::RefreshMeshGeometry(const CECSimBody& settings) {
    const auto* mesh =
        m_bMeshThere && m_pxCollisionMesh ? dynamic_cast<const qcMeshData*>(m_pxCollisionMesh->Get()) : nullptr;
    const bool follows = mesh && mesh->m_bFollowsActor && m_pxMesh;
    // A mesh that follows a model can't be bound before the model is there, so until then it
    // counts as missing.
    if (follows && !m_bModelThere) mesh = nullptr;
    // Nothing is rebuilt unless the mesh has come or gone since the last call, so UpdateBody can
    // call this each time.
    if (!m_pxBody || !IsMesh(settings) || m_bHasMesh == bool(mesh)) return;
    m_bHasMesh = mesh;
    // Read before the shape changes, and handed over with the new one, so that the thing stays
    // where it stands.
    qmVector origin = qcGetBodyPoint(*m_pxBody, qcBodyPoint::Origin);
    qcGeometryPtr geometry =
        mesh ? qcCreateMeshGeometry(*mesh, settings.m_fMass) : qcCreateGeometry({}, settings.m_fMass);
    if (follows && mesh) {
        m_pxMesh->ApplyTransform();
        qcBindGeometryToActor(*geometry, m_pxMesh->GetInstance());
    }
    qcSetBodyGeometry(*m_pxBody, std::move(geometry), origin);
}

// ---- Its simulation

void CVWorldNodeSimObject::AttachToSimulation() {
    // Works out afresh where the body belongs and moves it there, so callers change the state
    // first and then call this. It does nothing more when the body is already in the right
    // simulation.
    const qcBody* body = GetBody();
    if (!body) return;
    // Either reason alone keeps the body out, so a thing detached on purpose stays out when its
    // rest ends.
    const bool isAway = m_bDetached || m_eResting == Rest::Detached;
    CVWorldNodeSimulation* node = isAway ? nullptr : CVWorldNodeSimulation::Find(*this);
    qcSimulation* simulation = node ? node->GetSimulation() : nullptr;
    // The body has moved the node already, so the node's own velocity must not do it again.
    for (const Ref<CVTransform>& transform : {m_pxLocalTransform, m_pxWorldTransform}) {
        if (transform) transform->m_bFrozen = simulation;
    }
    if (body->m_pxWorld == simulation) return;
    if (body->m_pxWorld) {
        // The joints and the pin let go before the body that they hold leaves the simulation.
        SetJointsEnabled(false);
        if (m_pxPin) qcRemoveJoint(*m_pxPin);
        if (m_pxSystem) {
            qcRemoveSystem(*m_pxSystem);
        } else {
            qcRemoveBody(*m_pxBody);
        }
    }
    if (!simulation) return;
    const ECNodeRef& chosen =
        m_pxSystem ? GetSystemSettings()->m_pxCollisionNode : GetBodySettings()->m_pxCollisionNode;
    const auto* parent = chosen.As<CVWorldNodeCollisionNode>();
    qcCollisionNode* above = parent ? parent->GetCollisionNode() : CVWorldNodeCollisionNode::FindAbove(*this);
    // A collision node that belongs to another simulation can't hold this body, which then goes in
    // without one.
    if (above && above->m_pxGroup != &simulation->m_xGroup) above = nullptr;
    if (m_pxSystem) {
        qcAddSystem(*simulation, *m_pxSystem, above);
        CVWorldNodeCollisionNode::TakeBelow(*this);
    } else {
        qcAddBody(*simulation, *m_pxBody, above);
        if (m_pxPin) qcAddJoint(*simulation, *m_pxPin);
    }
    ApplyCollisionMasks();
    // Only now can the joints find the body in a simulation.
    SetJointsEnabled(true);
    OnBodyAdded();
}

void CVWorldNodeSimObject::ApplyCollisionMasks() {
    // Only the upper 16 bits are set from the node; the lower ones keep what the engine has there.
    // For the excluded groups a lower bit can be added but not cleared: 0x00010004 gives the mask
    // 0xffff0004, so bit 2 is set and the other lower bits stay.
    constexpr uint32_t OwnGroups = 0xffff0000;
    const qcMaskedBits groups{OwnGroups, m_iCollisionGroups},
        excluded{OwnGroups | m_iExcludedGroups, m_iExcludedGroups};
    if (m_pxSystem) qcSetSystemCollisionFlags(*m_pxSystem, groups, excluded);
    if (m_pxBody) qcSetCollisionNodeFlags(*m_pxBody->m_pxNode, groups, excluded, true, true);
}

// Tells all joints, since those of any sector may hold this thing.
void CVWorldNodeSimObject::SetJointsEnabled(bool enabled) const {
    for (const Ref<CVSector>& sector : GetWorld().GetSectors()) {
        sector->ForEach(CVNodeType::Joint, [&](CVWorldNode& node) {
            // When the thing leaves, the joint is told which one, because its body still exists at
            // this moment.
            static_cast<CVWorldNodeJoint&>(node).UpdateJoint(enabled ? nullptr : this);
        });
    }
}

void CVWorldNodeSimObject::SetDetached(bool detached) {
    m_bDetached = detached;
    AttachToSimulation();
}

// The sector calls this in each frame for each thing, so it returns at once unless the state
// changes. What was done on the way in is undone on the way out.
void CVWorldNodeSimObject::Suspend(bool suspended) {
    if (!GetBody() || suspended == (m_eResting != Rest::Never)) return;
    // Noted before anything changes, so that a body that slept already isn't woken when the rest
    // ends.
    if (suspended) m_bSleptBefore = GetBody()->m_iState & qcBodyDisabled;
    // The way back follows the kind of rest that was begun, not m_eRest, which may have changed
    // meanwhile.
    const Rest before = std::exchange(m_eResting, suspended ? m_eRest : Rest::Never),
               rest = suspended ? m_eRest : before;
    if (rest == Rest::Never) return;
    // m_eResting has its new value already, and AttachToSimulation reads it to take the body out
    // or put it back.
    if (rest == Rest::Detached) return AttachToSimulation();

    std::vector<qcBody*> bodies{m_pxSystem ? m_pxSystem->m_pxRoot.get() : m_pxBody.get()};
    if (m_pxSystem) {
        for (const qcBodyPtr& body : m_pxSystem->m_apxBodies) bodies.push_back(body.get());
    }
    const bool isDeep = rest == Rest::SleepsDeeply;
    for (qcBody* body : bodies) {
        if (!body) continue;
        if (rest == Rest::MeetsNobody) qcChangeBodyFlags(*body, {qcBodyNoCollision, suspended ? ~0u : 0});
        if (suspended) {
            qcDisableBody(*body, isDeep);
        } else if (!m_bSleptBefore) {
            qcWakeBody(*body, isDeep);
        } else if (isDeep) {
            // A body that slept before stays asleep but is held no longer, so that a later touch
            // can wake it.
            body->m_iState &= ~qcBodyHeld;
        }
    }
}

// ---- Who moves whom

// This wakes the body, so call it only when the node stands elsewhere than its body.
void CVWorldNodeSimObject::SyncBodyFromNode(bool position, bool rotation) {
    // Position and rotation are passed apart, so that a node that was only turned doesn't also
    // have its body set to a new place.
    if (!m_pxLocalTransform) return;
    if (m_pxSystem) {
        if (rotation) qcSetSystemOrientation(*m_pxSystem, m_pxLocalTransform->m_xRotation);
        if (position) qcSetSystemPosition(*m_pxSystem, m_pxLocalTransform->m_xPosition);
    }
    if (!m_pxBody) return;
    if (rotation) qcWakeAndSetBodyOrientation(*m_pxBody, m_pxLocalTransform->m_xRotation, qcBodyPoint::Origin);
    if (position) qcWakeAndSetBodyPoint(*m_pxBody, m_pxLocalTransform->m_xPosition, qcBodyPoint::Origin);
    if (!m_pxBody->m_pxWorld) return;
    // What rests against the body may be asleep and would not notice that its support has moved.
    qcWakeContacts(*m_pxBody);
    // Those around it look after themselves only while something below them moves.
    qcCollisionNode* around = m_pxBody->m_pxNode->m_pxParent;
    if (around && !(m_pxBody->m_iFlags & qcBodyMoving))
        qcUpdateCollisionNodeBounds(*around, qcUpdateBox | qcUpdateParents);
}

void CVWorldNodeSimObject::TransformChanged() {
    CVWorldNodeProp::TransformChanged();
    SyncBodyFromNode(true, true);
}

void CVWorldNodeSimObject::SetVelocity(const qmVector& velocity) {
    CVWorldNodeProp::SetVelocity(velocity);
    if (m_pxSystem) {
        qcWakeSystem(*m_pxSystem, false);
        qcSetSystemVelocity(*m_pxSystem, velocity * 60, true);
    }
    if (!m_pxBody) return;
    // A velocity of zero leaves a fixed body fixed.
    if (!(velocity == qmVector{})) qcChangeBodyFlags(*m_pxBody, {qcBodyMoving, ~0u});  // also a body that was fixed
    qcSetBodyLinearVelocity(*m_pxBody, velocity * 60, qcSpace::World);
    qcSetBodyAngularVelocity(*m_pxBody, {}, qcSpace::World);
}

// Once in each frame: moves the body when the node has been put elsewhere.
void CVWorldNodeSimObject::ApplyVelocity() {
    CVWorldNodeProp::ApplyVelocity();
    const bool carriesMesh = m_pxBody && m_pxBody->m_pxGeometry && m_pxBody->m_pxGeometry->m_pxActor;
    if (carriesMesh) m_pxMesh->ApplyTransform();  // also while nobody sees it
    if (!m_pxLocalTransform) return;
    // The local transform is where the node was put, the world one where it stood. An exact
    // comparison will do, since an untouched node has equal values, and it spares a sleeping body
    // from being woken.
    bool moved = !(m_pxLocalTransform->m_xPosition == m_pxWorldTransform->m_xPosition);
    bool turned = !(m_pxLocalTransform->m_xRotation == m_pxWorldTransform->m_xRotation);
    if (moved || turned) SyncBodyFromNode(moved, turned);
}

// Where the body stands; for a system, where its actor does.
std::pair<qmVector, qmQuat> CVWorldNodeSimObject::GetBodyPlace() const {
    if (m_pxSystem && m_pxSystem->m_pxActor)
        return {m_pxSystem->m_pxActor->m_xPosition, m_pxSystem->m_pxActor->m_xOrientation};
    return {qcGetBodyPoint(*GetBody(), qcBodyPoint::Origin), GetBody()->m_xOrientation};
}

void CVWorldNodeSimObject::SyncNodeFromBody() {
    const qcBody* body = GetBody();
    // A static node doesn't follow its body, but a system moves its node even then.
    if (!body || !body->m_pxWorld || (Has(CVNodeStatic) && !m_pxSystem) || !m_pxLocalTransform) return;
    // Tried again in each frame until it succeeds, since the body of the target may be made later
    // than this one.
    if (m_pxSystem && !m_pxSystem->m_pxAttached)
        qcAttachSystemToBody(*m_pxSystem, CVFindBody(GetSystemSettings()->m_pxDriveTarget));
    if (m_pxSystem && m_pxSystem->m_pxActor) UpdateSystemBounds();
    // Here the actor leads and the bodies follow, so copying their place back would make the node
    // chase itself.
    if (m_pxSystem && m_pxSystem->m_eDriveMode == qcDriveMode::Actor) return;
    std::tie(m_pxLocalTransform->m_xPosition, m_pxLocalTransform->m_xRotation) = GetBodyPlace();
    const qmVector velocity = qcGetBodyVelocity(*body, qcSpace::World);
    // The simulation lags behind the frame by the time that it hasn't stepped yet. At 6 units a
    // second and 0.01 seconds left the node is shown 0.06 further on; the body itself stays.
    if (m_bExtrapolates) m_pxLocalTransform->m_xPosition += velocity * body->m_pxWorld->m_fTimeAccumulator;
    // Back from units a second to units a frame, the reverse of SetVelocity.
    if (auto mover = RefCast<CVMovingTransform>(m_pxWorldTransform)) mover->m_xVelocity = velocity * (1 / 60.0f);
    if (m_pxWorldTransform->m_bChanged) m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
}

// The bounds of a system are those of its bodies: a figure that has fallen, or a rope, may lie far from its node.
void CVWorldNodeSimObject::UpdateSystemBounds() {
    qcAABoxData box = GetBody()->m_xBox;
    for (const qcBodyPtr& body : m_pxSystem->m_apxBodies) {
        // A body outside the simulation has no box that is kept up to date, so it is left out.
        if (body->m_pxWorld) qcAddToBox(box, body->m_xBox);
    }
    // Half the diagonal, so that the bounds hold the box however the node is turned: a box of 2 by
    // 2 by 1 has a diagonal of 3 and gives 1.5.
    const float radius = qmDistance(box.m_xMinimum, box.m_xMaximum) / 2;
    const CVTransform& own = *m_pxWorldTransform;
    const qmVector middle = (box.m_xMinimum + box.m_xMaximum) * 0.5f - own.m_xPosition;
    const qmVector centre = qmQuatRotateVector(qmQuatConjugate(own.m_xRotation), middle);
    const qmVector& scale = own.m_bScaled ? own.m_xScale : qmVector{1, 1, 1};
    auto place = [&](float way) {
        const qmVector corner = centre + qmVector{radius, radius, radius} * way;
        // The bounds are in the node's own space before its scale: 1.5 in the world is 0.75 for a
        // node scaled by 2.
        return qmVector{corner.x / scale.x, corner.y / scale.y, corner.z / scale.z};
    };
    m_xBoundsMinimum = place(-1);
    m_xBoundsMaximum = place(1);
}

// Keeps the turn of an animation. The engine turns the world transform only, which is then copied from the local one.
void CVWorldNodeSimObject::TurnWithAnimation() {
    const auto* mover = dynamic_cast<const CVMovingTransform*>(m_pxWorldTransform.Get());
    if (!mover || !mover->m_bStepped || mover->m_xTurn == qmQuat()) return;
    qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    // Turns are multiplied on frame after frame, and normalising keeps the rounding errors from
    // adding up.
    rotation = qmQuatNormalise(qmQuatMultiply(rotation, mover->m_xTurn));
}

// Moves the body when its node, which is attached to another one, has followed that.
void CVWorldNodeSimObject::MoveAttachedBody() {
    // The sector calls this after the transforms have been passed down; earlier the node would
    // still stand where its parent was a frame ago.
    if (!IsAttached() || !GetBody() || !m_pxLocalTransform) return;
    const auto [position, rotation] = GetBodyPlace();
    const bool moved = !(m_pxLocalTransform->m_xPosition == position);
    const bool turned = !(m_pxLocalTransform->m_xRotation == rotation);
    if (moved || turned) SyncBodyFromNode(moved, turned);
}

// The thing comes into the simulation of the new room, when that has one of its own.
void CVWorldNodeSimObject::PassThroughPortal(CVWorldNodePortal& portal, CVWorldNodeRoom& room) {
    CVWorldNodeProp::PassThroughPortal(portal, room);
    CVWorldNode* simulation = room.GetSettings().m_pxSimulation.Get();
    // A thing whose body is in no simulation, or that enters a room without one, keeps its parent.
    if (GetBody() && GetBody()->m_pxWorld && simulation) SetParent(simulation);
}

// ---- Copies

void CVWorldNodeSimObject::CopyTo(CVWorldNode& target) const {
    CVWorldNodeProp::CopyTo(target);
    // The target must be of this class or one derived from it, since the cast isn't checked.
    auto& copy = static_cast<CVWorldNodeSimObject&>(target);
    copy.m_pxBodyClass = CECEntityClassRegistry::Get().CloneOrShare(m_pxBodyClass);
    copy.m_iCollisionGroups = m_iCollisionGroups;
    copy.m_iExcludedGroups = m_iExcludedGroups;
    copy.m_bDetached = m_bDetached;
    copy.m_eRest = m_eRest;
    if (m_pxBody) {
        // A thing that rests with its collisions off has that flag only for the time being. Copied
        // along, it would stay on the copy for good, because the copy doesn't know that it was
        // resting.
        const uint32_t onlyNow = m_eResting == Rest::MeetsNobody ? uint32_t(qcBodyNoCollision) : 0;
        copy.m_xCopied = {m_pxBody->m_iFlags & ~onlyNow, m_pxBody->m_iContactFlags, m_pxBody->m_fGravityScale};
    }
    // The handlers are bound to one node, so the copy needs its own.
    copy.WatchMesh();
    if (m_pxData) {
        copy.m_pxData = m_pxData->Clone();
        copy.m_eDataSource = m_eDataSource;
        copy.WatchData();
    }
}

// Gives the named part of a system if it is there and simulated, else the main body of the thing.
// The result is null for a node of another kind or one without a body, and the main body may be
// outside any simulation.
qcBody* CVFindBody(const ECNodeRef& node, Name part) {
    auto* object = node.As<CVWorldNodeSimObject>();
    if (!object) return nullptr;
    qcBody* own = part && object->GetSystem() ? qcSystemFindBody(*object->GetSystem(), part) : nullptr;
    return own && own->m_pxWorld ? own : object->GetBody();
}
