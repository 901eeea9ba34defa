/*
 * Ties a world node with a mesh to its physics body or system of bodies, and keeps it held while
 * its sector is not loaded. Resolve notes the home place and the first frozen state; sector events
 * and moves between sectors change that state through SetFrozen. Bodies may come later than the
 * settings meant for them, so collision group, animation link and frozen state are kept in members
 * and applied in OnBodyMade. Places can be saved and restored, and Update and RenderPass bring in
 * the spin and surface effects.
 */
#include "Game/World/SimulationObject.h"

#include <algorithm>
#include <utility>

#include "Game/World/Queries.h"
#include "Quessa/Physics/Simulation.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/LightMatrix.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/WorldMode.h"

void CSimulationObject::Activate() {
    if (m_pxMesh) {
        // Set before the base class activates, so that events raised on the way are heard.
        // Movements begin once a child is loaded, and end before the mesh goes. m_bMoves stays
        // false if BeginMovements fails, so the next child loaded tries again.
        m_pxMesh->m_fnEvent = [this](CVResourceEvent event, auto&, auto*) {
            OnActorEvent(event);
            if (event == CVResourceEvent::ChildLoaded && !m_bMoves) m_bMoves = BeginMovements();
            if (event == CVResourceEvent::Unloading) StopMoving();
        };
    }
    CVWorldNodeSimObject::Activate();
    // Null stands for the texture of the object's own settings, which is laid on the mesh here.
    SetMaterialOverride(nullptr);
}

void CSimulationObject::Deactivate() {
    StopMoving();
    CVWorldNodeSimObject::Deactivate();
}

void CSimulationObject::StopMoving() {
    // Deactivation and unloading may both come here. The flag is cleared first, so EndMovements
    // runs once for each successful start.
    if (std::exchange(m_bMoves, false)) EndMovements();
}

void CSimulationObject::Resolve() {
    CVWorldNodeSimObject::Resolve();
    // GetOwnPlace reads the local transform without a test, so there must be one before the home
    // place is taken.
    if (!m_pxLocalTransform) CreateTransforms();
    m_xHome = GetOwnPlace();
    m_pxLastSector = GetSector();
    SetFrozen(!GetSector()->IsLoaded());
}

void CSimulationObject::OnSectorLoaded() {
    CVWorldNodeSimObject::OnSectorLoaded();
    SetFrozen(false);
    m_xSurface.RestartSteps();
}

void CSimulationObject::OnSectorUnloaded() {
    // Held before the base class handles the unloading; OnSectorLoaded goes the other way round
    // and wakes the body last.
    SetFrozen(true);
    CVWorldNodeSimObject::OnSectorUnloaded();
}

// ---- Its place

void CSimulationObject::OnMoved() {
    CVWorldNodeSimObject::OnMoved();
    // Only a change of sector matters here: moving from a loaded sector into one that is not
    // freezes the object, and moving back wakes it. Moves within a sector leave the state alone.
    if (std::exchange(m_pxLastSector, GetSector()) != GetSector()) SetFrozen(!GetSector()->IsLoaded());
}

void CSimulationObject::PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) {
    CVWorldNodeSimObject::PlaceAtNode(other, rotation, scale);
    ResetMotion();
}

// Puts the object in a new place at rest. A parent takes precedence over the sector. The sector is
// set if it differs or if the object has a parent to be released from, and with neither given the
// object stays where it belongs. Motion is reset last, so no speed from the old place carries
// over.
void CSimulationObject::Teleport(const qmVector& position, const qmQuat& rotation, CVWorldNode* parent,
                                 CVSector* sector) {
    if (!m_pxLocalTransform) return;
    m_pxLocalTransform->m_xPosition = position;
    SetRotation(rotation);
    TransformChanged();
    if (parent) {
        SetParent(parent);
    } else if (sector && (GetParent() || sector != GetSector())) {
        SetSector(*sector);
    }
    ResetMotion();
}

void CSimulationObject::SetPosition(const qmVector& position) {
    if (m_pxLocalTransform) m_pxLocalTransform->m_xPosition = position;
}

void CSimulationObject::SetRotation(const qmQuat& rotation) {
    if (m_pxLocalTransform) m_pxLocalTransform->m_xRotation = rotation;
}

CSimulationObject::Place CSimulationObject::GetOwnPlace() const {
    // While a place is saved, it counts as the object's own, wherever the object is at the moment.
    if (m_xSavedPlace) return *m_xSavedPlace;
    Place place{.m_xPosition = m_pxLocalTransform->m_xPosition,
                .m_xRotation = m_pxLocalTransform->m_xRotation,
                .m_xParent = GetParent() ? GetParent()->GetRef() : ECNodeRef(),
                .m_bEnabled = Has(CVNodeEnabled),
                .m_bVisible = Has(CVNodeVisible)};
    place.m_xSector.Set(GetSector());
    return place;
}

void CSimulationObject::SaveTransform(bool on) {
    if (!on) return m_xSavedPlace.reset();
    // Saving twice keeps the first place, because GetOwnPlace returns the saved one. Switching off
    // forgets it without moving the object.
    if (m_pxLocalTransform) m_xSavedPlace = GetOwnPlace();
}

void CSimulationObject::RestoreTransform() {
    if (!m_xSavedPlace) return;
    // The saved place is emptied before the move, so that whatever asks for the place on the way
    // gets the live one.
    GoTo(*std::exchange(m_xSavedPlace, {}));
}

void CSimulationObject::GoTo(const Place& place) {
    // Takes over position, rotation, parent and sector. The enabled and visible flags of the place
    // are not applied here.
    Teleport(place.m_xPosition, place.m_xRotation, place.m_xParent.Get(), place.m_xSector.Get());
}

bool CSimulationObject::HasFallenOut() const {
    constexpr float Bottom = -10000;
    return m_pxWorldTransform->m_xPosition.y < Bottom;
}

template <class Visit>
static void ForEachBody(const CVWorldNodeSimObject& object, const Visit& visit) {
    // Without a system there must be a body, so callers check GetBody first. The root of a system
    // is not among its list of bodies and is visited separately.
    if (!object.GetSystem()) return visit(*object.GetBody());
    for (const qcBodyPtr& body : object.GetSystem()->m_apxBodies) visit(*body);
    if (object.GetSystem()->m_pxRoot) visit(*object.GetSystem()->m_pxRoot);
}

void CSimulationObject::ResetMotion() {
    SetVelocity({});
    if (GetBody()) ForEachBody(*this, qcResetBodyMotion);
}

void CSimulationObject::OnBodyMade() {
    ForEachBody(*this, [this](qcBody& body) {
        body.m_iMaximumMeshContacts = 3;
        auto findOwner = [](const qcBody& other) { return static_cast<CVWorldNode*>(other.m_pxUserData); };
        // The flags are read when the body is made; changing them later does not add or remove a
        // callback on it. The handlers get null for a body that has no owner.
        if (m_bHandlesContacts) {
            body.m_fnCollision = [this, findOwner](qcBody&, qcBody& other, auto) {
                return HandleContact(findOwner(other));
            };
        }
        if (m_bHandlesPairs) {
            body.m_fnContact = [this, findOwner](qcBody&, qcBody& other, auto&) {
                return HandlePair(findOwner(other));
            };
        }
    });
    LinkToAnimation();
    JoinCollisionGroup();
    // A body made while the object is frozen has missed the call to SetFrozen, so it is held here.
    if (m_bFrozen) Hold();
}

void CSimulationObject::OnBodyAdded() {
    // Held again on entering the simulation, so that a frozen object does not start to fall there.
    if (m_bFrozen) Hold();
}

bool CSimulationObject::SetFrozen(bool frozen) {
    // Returns whether the state changed. Asking for the same state again neither holds nor wakes
    // anything. The system is tried first, as an object with a system can have a body as well.
    if (frozen == std::exchange(m_bFrozen, frozen)) return false;
    if (frozen)
        Hold();
    else if (GetSystem())
        qcWakeSystem(*GetSystem(), true);
    else if (GetBody())
        qcWakeBody(*GetBody(), true);
    return true;
}

void CSimulationObject::Hold() {
    if (GetSystem())
        qcDisableSystem(*GetSystem(), true, true);
    else if (GetBody())
        qcDisableBody(*GetBody(), true, true);
}

void CSimulationObject::SetCollisionGroup(CVWorldNodeCollisionNode& group) {
    // Remembered by reference, since the body may not exist yet; OnBodyMade then makes up for the
    // move.
    m_xNextGroup = group.GetRef();
    if (GetBody()) JoinCollisionGroup();
}

void CSimulationObject::JoinCollisionGroup() {
    // The wish is used up even if the move is refused below.
    const auto* next = std::exchange(m_xNextGroup, {}).As<CVWorldNodeCollisionNode>();
    qcCollisionNode* group = next ? next->GetCollisionNode() : nullptr;
    const qcSimulation* simulation = GetBody()->m_pxWorld;
    // The group must belong to the simulation the body is in, or its collision node would end up
    // in the tree of another one.
    if (!group || !simulation || group->m_pxGroup != &simulation->m_xGroup) return;
    if (GetSystem())
        qcMoveSystemCollisionNodes(*GetSystem(), group);
    else
        qcMoveCollisionNode(*GetBody()->m_pxNode, group);
}

// What its actor has moved so far goes on from where the node is.
void CSimulationObject::SetSystemState(qcDriveMode state) {
    if (!GetSystem()) return;
    if (state == qcDriveMode::Physics) {
        qcSetSystemOrientation(*GetSystem(), m_pxWorldTransform->m_xRotation);
        qcSetSystemPosition(*GetSystem(), m_pxWorldTransform->m_xPosition);
    }
    qcSetSystemDriveMode(*GetSystem(), state);
}

qmVector CSimulationObject::GetBodyVelocity() const {
    return GetBody() ? qcGetBodyVelocity(*GetBody(), qcSpace::World) : qmVector();
}

void CSimulationObject::AddImpulse(const qmVector& impulse, qcBody* body, const qmVector* point) {
    const qcSystem* system = GetSystem();
    // Without a root body there is no single one to push, so the impulse is shared out equally:
    // 100 over 4 bodies gives 25 each. The inner calls name a body and therefore do not divide
    // again.
    if (!body && system && !system->m_pxRoot) {
        for (const qcBodyPtr& own : system->m_apxBodies)
            AddImpulse(impulse * (1 / float(system->m_apxBodies.size())), own.get(), point);
        return;
    }
    if (!body) body = GetBody();
    if (!body || !body->m_pxGeometry) return;
    // A sleeping body has to be woken, or the push would not set it in motion.
    qcWakeBody(*body);
    if (!point) return qcApplyBodyImpulse(*body, impulse);
    qmVector arm = *point - body->m_xPosition;
    const float length = qmVectorLength(arm), radius = body->m_pxGeometry->m_fRadius;
    // The arm is cut to the body's radius, so a distant point cannot cause an excessive spin: with
    // radius 20, a point 50 away is scaled by 0.4 to 20.
    if (length > radius) arm *= radius / length;
    qcApplyBodyImpulse(*body, impulse, &arm);
}

void CSimulationObject::SetActorDriven(bool on) {
    m_bAnimationDriven = on;
    LinkToAnimation();
}

void CSimulationObject::LinkToAnimation() {
    // Called when the flag changes and again when a body is made, so the two may come in either
    // order. A null instance releases the body from the actor.
    if (!GetBody() || GetSystem()) return;
    constexpr uint32_t Steps = qcLinkRoot | qcLinkActorDrives | qcLinkBodyDrives | qcLinkMovesOrigin | qcLinkByVelocity;
    qcSetBodyActorLink(*GetBody(), m_bAnimationDriven && m_pxMesh ? m_pxMesh->GetInstance() : nullptr, Steps);
}

std::optional<int> CSimulationObject::GetGroundSurface() const {
    std::optional<qcSupport> support = GetBody() ? qcFindSupport(*GetBody()) : std::nullopt;
    // No value means that nothing carries the object; CNoSurface means that something does, but
    // with an unknown surface.
    return support ? std::optional(CNormaliseSurfaceType(support->m_iMaterial)) : std::nullopt;
}

// ---- Each frame

void CSimulationObject::Update() {
    CVWorldNodeSimObject::Update();
    TurnWithAnimation();
    const auto* settings = GetEntityClass<CECSimulationObject>();
    if (!settings) return;
    if (m_pxLocalTransform) m_xSpin.Update(*settings, m_pxLocalTransform->m_xRotation);
    m_xSurface.Update(*settings);
}

// ---- Drawing

void CSimulationObject::DrawOverShadows() {
    // Raised to the level that the shadow callback comes before; a higher priority is kept.
    m_aiPriorities[1] = std::max(m_aiPriorities[1], ShadowPriority);
}

int CSimulationObject::GetLightLevel(uint32_t lightGroups) const {
    // The table holds one light, so the level is that of the selected light and not a sum.
    CVLightTable lights(1);
    lights.SelectLights(GetWorld(), this, lightGroups);
    if (lights.GetEntries().empty()) return 0;
    const CVLightTable::Entry& first = lights.GetEntries().front();
    qaLight light;
    const auto* node = first.m_xLight.As<CVWorldNodeLight>();
    if (!node->EvaluateLight(light, lights.GetPosition(), lights.GetRadius(), first.m_iWeight)) return 0;
    // Weighted by how bright the eye sees red, green and blue: (200, 100, 50) gives 60 + 59 + 5.5,
    // cut to 124.
    return int(0.3f * light.m_xColour.r + 0.59f * light.m_xColour.g + 0.11f * light.m_xColour.b);
}

// A light matrix shines on whatever can move, also beyond its edge.
qColour CSimulationObject::GetAmbientColour() const {
    const CVWorldNodeRoom* room = GetRoom();
    const auto* matrix = room ? room->m_xLightMatrix.As<CVWorldNodeLightMatrix>() : nullptr;
    // The room's matrix comes before that of the sector; without either, the engine's own ambient
    // colour is used.
    if (!matrix) matrix = GetSector()->m_xLightMatrix.As<CVWorldNodeLightMatrix>();
    if (!matrix) return CVWorldNodeSimObject::GetAmbientColour();
    const qColour colour = matrix->SampleColour(m_pxWorldTransform->m_xPosition).first;
    return {uint8_t(colour.r / 2), uint8_t(colour.g / 2), uint8_t(colour.b / 2), 127};
}

void CSimulationObject::SetMaterialOverride(const Ref<CVMaterialStages>& material) {
    if (m_pxMesh) m_xSurface.SetMaterial(*m_pxMesh, GetEntityClass<CECSimulationObject>(), material);
}

void CSimulationObject::RenderPass(CVPass pass, const CVPortalView* view) {
    const CVLightTable& lights = m_xLights ? *m_xLights : GetWorld().m_xLighting.GetViewLights();
    // Needs a name, as a temporary would end at once and undo its state before the base class
    // draws.
    const CSurface::InUse surface(m_xSurface, m_pxWorldTransform->m_xPosition, lights);
    CVWorldNodeSimObject::RenderPass(pass, view);
}
