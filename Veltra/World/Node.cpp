/*
 * Carries a world node through its life: loading from a record, resolving in steps, holding
 * resources while active, updating, moving, copying and being destroyed. A static node uses one
 * transform as both local and world; another has a separate world transform, to which
 * TransformChanged carries the local place. The parent, or the sector at the top level, owns the
 * node, and a move passes that ownership from list to list. Others refer to it through a shared
 * handle, which is emptied when the node goes.
 */
#include "Veltra/World/Node.h"

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/SplineTransform.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/Nodes/Spline.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

CVWorldNode::~CVWorldNode() {
    // References may still hold the handle after the node is gone, and must find nothing in it.
    if (m_pxHandle) m_pxHandle->m_pxNode = nullptr;
}

CVMode_World& CVWorldNode::GetWorld() const {
    // Needs a sector, which is why SetEntityClass tests m_pxSector before it asks for the world.
    return m_pxSector->GetWorld();
}

// The handle is made at the first request and shared by later ones, so emptying it once reaches
// all references.
ECNodeRef CVWorldNode::GetRef() {
    if (!m_pxHandle) {
        m_pxHandle = new CVNodeHandle;
        m_pxHandle->m_pxNode = this;
    }
    return {m_xName, m_pxHandle};
}

void CVWorldNode::SetName(std::string_view name) {
    m_sName = name;
    m_xName = Name(name);
}

void CVWorldNode::SetEntityClass(const Ref<CECEntityClass>& entityClass) {
    auto listOf = [this](const CECEntityClass& record) -> CVNodeList& {
        return GetWorld().GetNodesOfClass(record.GetInfo());
    };
    // The old class is left while m_pxEntityClass still points to it. Its resources are released
    // only for an active node, as an inactive one has not acquired them.
    if (m_pxSector && m_pxEntityClass) {
        listOf(*m_pxEntityClass).Remove(this);
        if (Has(CVNodeActive)) m_pxEntityClass->ReleaseResources(&GetWorld());
    }
    m_pxEntityClass = entityClass;
    if (m_pxSector && m_pxEntityClass) {
        listOf(*m_pxEntityClass).Add(this);
        if (Has(CVNodeActive)) AcquireResources(*m_pxEntityClass);
    }
}

// ---- From its record

void CVWorldNode::Load(CVNodeRecord& record) {
    const std::pair<bool, uint32_t> flags[] = {
        {record.m_bFixedBounds, CVNodeFixedBounds},
        {record.m_bEnabled, CVNodeEnabled},
        {record.m_bVisible, CVNodeVisible},
        {record.m_bStatic, CVNodeStatic},
        {record.m_bRunsScript, CVNodeRunsScript},
        {record.m_bTimerRuns, CVNodeTimerRuns},
        {record.m_bCrossesPortals, CVNodeCrossesPortals},
        {record.m_bUpdatesInView, CVNodeUpdatesInView},
        {record.m_bUpdatesInShownRoom, CVNodeUpdatesInShownRoom},
        {record.m_bUpdatesInShownSector, CVNodeUpdatesInShownSector},
        {record.m_bUpdatesInCurrentRoom, CVNodeUpdatesInCurrentRoom},
        {record.m_bUpdatesInCurrentSector, CVNodeUpdatesInCurrentSector},
        {record.m_bUpdatesWhileLoaded, CVNodeUpdatesWhileLoaded},
    };
    // Flags are only added here: a false field in the record does not clear a flag that the node
    // already has.
    m_iFlags |= record.m_iFlags;
    for (auto [on, flag] : flags) {
        if (on) m_iFlags |= flag;
    }
    // Has to precede LoadTransform, which goes by this flag to decide between one shared transform
    // and two.
    if (!Has(CVNodeAdvanced)) m_iFlags |= CVNodeStatic;

    m_fTimer = record.m_fTimer;
    m_iCounter = record.m_iCounter;
    m_xTarget = record.m_pxTarget;
    // The node takes the script out of the record, so Activate, Deactivate and LinkOwn handle it
    // apart from the record.
    m_xScript = std::move(record.m_xScript);
    if (record.m_bTimerRuns || !m_xScript.m_apxEntries.empty()) m_bWantsUpdate = true;

    LoadTransform(record);
    m_xBoundsMinimum = record.m_xBoundsMinimum;
    m_xBoundsMaximum = record.m_xBoundsMaximum;
    // Comes last, because it needs both the bounds and the scale of the world transform.
    UpdateRadius();
}

void CVWorldNode::SetCreationParams(const Ref<CVNodeRecord>& record) {
    if (record) m_pxRecord = record;
    // Given null, the node loads again from the record that it already has; without any record
    // nothing happens.
    if (m_pxRecord) Load(*m_pxRecord);
}

void CVWorldNode::LoadTransform(const CVNodeRecord& record) {
    if (record.m_iPlacementKind == CVNodeRecord::Placed) {
        m_pxLocalTransform = record.m_xPlacement.MakeTransform();
    } else if (record.m_iPlacementKind == CVNodeRecord::OnSpline) {
        auto ride = MakeRef<CVSplineTransform>();
        // Only the spline's name is known yet. LinkOwn looks up the node and gives the ride its
        // path.
        ride->m_xSpline = record.m_xSplineRide.m_iSpline;
        ride->SetParameters(1, CVSplineWrap::Loop, CVSplineUnit::Distance, record.m_xSplineRide.m_fDistance);
        m_pxLocalTransform = ride;
    } else {
        return;
    }
    if (!Has(CVNodeStatic)) return MakeTransformFollow();
    const qmQuat& rotation = m_pxLocalTransform->m_xRotation;
    // A quaternion with x, y and z at zero turns nothing. Nodes that are not static have returned
    // above and keep their flag.
    if (rotation.x == 0 && rotation.y == 0 && rotation.z == 0) m_pxLocalTransform->m_bRotated = false;
    m_pxWorldTransform = m_pxLocalTransform;
}

void CVWorldNode::MakeTransformFollow() {
    auto follower = MakeRef<CVMovingTransform>();
    static_cast<CVTransform&>(*follower) = *m_pxLocalTransform;
    // Set after the copy, so that the copy cannot overwrite it. TransformChanged uses it to tell
    // that the local place must be carried over.
    follower->m_bSeparate = true;
    m_pxWorldTransform = follower;
}

void CVWorldNode::CreateTransforms() {
    m_pxLocalTransform = new CVTransform;
    if (!Has(CVNodeStatic)) return MakeTransformFollow();
    m_pxWorldTransform = m_pxLocalTransform;
}

// The radius is measured from the node's origin, not from the middle of the box, so the farther
// bound counts on each axis. Bounds from (-3, 0, 0) to (1, 4, 0) reach (3, 4, 0), which gives 5,
// and a largest scale of 2 makes it 10. Without a world transform it stays 1.
void CVWorldNode::UpdateRadius() {
    m_fRadius = 1;
    if (!m_pxWorldTransform) return;
    const qmVector &a = m_xBoundsMinimum, &b = m_xBoundsMaximum, &scale = m_pxWorldTransform->m_xScale;
    qmVector reach{std::max(std::abs(a.x), std::abs(b.x)), std::max(std::abs(a.y), std::abs(b.y)),
                   std::max(std::abs(a.z), std::abs(b.z))};
    m_fRadius = qmVectorLength(reach) * std::max({scale.x, scale.y, scale.z});
}

qmVector CVWorldNode::GetWorldBoundsCentre() const {
    if (!m_pxWorldTransform) return {};
    return qmMatrixTransformPoint(m_pxWorldTransform->GetMatrix(), (m_xBoundsMinimum + m_xBoundsMaximum) * 0.5f);
}

// ---- Its life

Name CVWorldNode::GetSectorPackage() const {
    // A copy made by Clone keeps the package of its original, and so finds its resources even in
    // another sector.
    return m_xOriginalPackage ? m_xOriginalPackage : m_pxSector->GetOwnPackage();
}

void CVWorldNode::AcquireResources(CVRecord& record) const {
    CVMode_World& world = GetWorld();
    record.AcquireResources(&world, world.GetGlobalPackage(), GetSectorPackage());
}

void CVWorldNode::AcquireResources(const CVActionList& script) const {
    for (const Ref<CVActionListEntry>& entry : script.m_apxEntries) AcquireResources(*entry);
}

Ref<CVResource> CVWorldNode::RequestResource(const Ref<CVResource>& resource, CVResourceSource source,
                                             bool share) const {
    CVMode_World& world = GetWorld();
    return CVResourceManager::Get().Request(resource, &world, source, world.GetGlobalPackage(), GetSectorPackage(),
                                            share);
}

// Acquires for the class, the record and the script, and Deactivate releases the same three.
// Neither looks at CVNodeActive first, so the calls must alternate; Destroy and SetEntityClass
// rely on the flag to keep the balance.
void CVWorldNode::Activate() {
    if (m_pxEntityClass) AcquireResources(*m_pxEntityClass);
    if (m_pxRecord) AcquireResources(*m_pxRecord);
    AcquireResources(m_xScript);
    m_iFlags |= CVNodeActive;
}

void CVWorldNode::Deactivate() {
    if (m_pxEntityClass) m_pxEntityClass->ReleaseResources(&GetWorld());
    if (m_pxRecord) m_pxRecord->ReleaseResources(&GetWorld());
    m_xScript.ReleaseResources(&GetWorld());
    m_iFlags &= ~CVNodeActive;
}

void CVWorldNode::LinkOwn() {
    const CVMode_World& world = GetWorld();
    if (m_pxEntityClass) m_pxEntityClass->LinkNodes(&world);
    if (m_pxRecord) m_pxRecord->LinkNodes(&world);
    if (auto ride = RefCast<CVSplineTransform>(m_pxLocalTransform)) {
        auto* spline = dynamic_cast<CVWorldNodeSpline*>(world.FindNode(ride->m_xSpline));
        // If no spline node has that name, the ride stays without a path.
        if (spline) {
            ride->SetSpline(spline->GetPath());
            TransformChanged();
        }
    }
    m_xScript.LinkNodes(&world);
    m_xTarget.m_pxHandle = world.FindNodeHandle(m_xTarget.m_iName);
}

// Runs the steps that are still due before the end, which is itself left out. Being destroyed
// during a step stops the loop.
void CVWorldNode::ResolveUpTo(CVResolveStep end) {
    while (!m_bDestroyed && m_eNextStep < end) {
        CVResolveStep step = m_eNextStep;
        // Moved on before the work, so that a nested call from within a step does not run the same
        // step again.
        m_eNextStep = CVResolveStep(int(step) + 1);
        switch (step) {
            case CVResolveStep::Link:
                LinkOwn();
                Link();
                break;
            case CVResolveStep::Prepare:
                Prepare();
                break;
            default:
                // The bounds are brought up to date before Resolve, unless the record fixed them.
                if (!Has(CVNodeFixedBounds)) UpdateBounds();
                Resolve();
        }
    }
}

void CVWorldNode::Update() {
    if (Has(CVNodeRunsScript)) {
        CVScriptCall call(GetWorld(), this);
        m_xScript.Run();
    }
    // Added after the script has run, so the script sees the timer without this frame's time.
    if (Has(CVNodeTimerRuns)) m_fTimer += g_fFrameTime;
}

void CVWorldNode::Destroy() {
    if (m_bDestroyed) return;
    // Set before anything else, so that a second call, even from the steps below, returns at once.
    m_bDestroyed = true;
    if (Has(CVNodeActive)) Deactivate();
    Unresolve();
    Release();

    // Works on a copy of the list, since each child takes itself out of m_apxChildren as it is
    // destroyed.
    std::vector<CVWorldNode*> children;
    for (const auto& child : m_apxChildren) children.push_back(child.get());
    for (CVWorldNode* child : children) child->Destroy();

    if (m_pxHandle) m_pxHandle->m_pxNode = nullptr;
    CVMode_World& world = GetWorld();
    world.m_xNodes.Remove(*this);
    m_pxSector->UnlinkNode(*this);
    // The world takes over ownership instead of the node being freed here, so code that is still
    // running in the node keeps a valid object.
    world.m_apxDestroyed.push_back(LeaveParent());
}

// ---- Moving

void CVWorldNode::TransformChanged() {
    if (!m_pxWorldTransform) return;
    // A static node has the same object on both sides, so only the mark below is needed.
    if (m_pxWorldTransform->m_bSeparate && m_pxLocalTransform) m_pxWorldTransform->TakePlace(*m_pxLocalTransform);
    m_pxWorldTransform->m_bChanged = true;
}

void CVWorldNode::Move(const qmVector& step) {
    if (m_pxLocalTransform) m_pxLocalTransform->m_xPosition += step;
}

void CVWorldNode::PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) {
    if (m_pxLocalTransform && other.m_pxWorldTransform) {
        const CVTransform& place = *other.m_pxWorldTransform;
        m_pxLocalTransform->m_xPosition = place.m_xPosition;
        if (rotation) m_pxLocalTransform->m_xRotation = place.m_xRotation;
        if (scale) {
            m_pxLocalTransform->m_xScale = place.m_xScale;
            m_pxLocalTransform->m_bScaled = !(place.m_xScale == qmVector{1, 1, 1});
        }
        TransformChanged();
    }
    // The node also joins the other's sector and parent, as the sibling that follows it, and takes
    // its room from there.
    if (other.m_pxRoom != m_pxRoom || other.m_pxSector != m_pxSector) SetParent(nullptr, &other);
}

// Hands ownership to the caller; dropping the result would free the node. The node must be in its
// parent's or sector's list, as the search is not checked.
std::unique_ptr<CVWorldNode> CVWorldNode::LeaveParent() {
    auto& siblings = m_pxParent ? m_pxParent->m_apxChildren : m_pxSector->m_apxNodes;
    auto place = std::ranges::find(siblings, this, &std::unique_ptr<CVWorldNode>::get);
    std::unique_ptr<CVWorldNode> self = std::move(*place);
    siblings.erase(place);
    return self;
}

void CVWorldNode::SetParent(CVWorldNode* parent, CVWorldNode* previous) {
    // A previous node overrides the parent that was passed, since siblings share theirs.
    if (previous) parent = previous->m_pxParent;
    // A node cannot go below itself or its own descendants, as that would close a ring of parents.
    // Null passes, and means the top level of the sector.
    if (Holds(parent)) return;
    MoveTo(*(previous ? previous->m_pxSector : parent ? parent->m_pxSector : m_pxSector), parent, previous);
}

void CVWorldNode::SetSector(CVSector& sector) {
    MoveTo(sector, nullptr, nullptr);
}

void CVWorldNode::MoveTo(CVSector& sector, CVWorldNode* parent, CVWorldNode* previous) {
    CVMode_World& oldWorld = GetWorld();
    bool changesWorld = &sector.GetWorld() != &oldWorld;
    // Must happen before the sector changes, because GetWorld goes through the sector.
    if (changesWorld) oldWorld.m_xNodes.Remove(*this);

    // With the same parent and no previous node, the place in the list stays and only the link to
    // the sector may change.
    if (previous || !parent || parent != m_pxParent) {
        m_pxSector->UnlinkNode(*this);
        sector.AddNode(LeaveParent(), parent, previous);
    } else if (&sector != m_pxSector) {
        m_pxSector->UnlinkNode(*this);
        sector.LinkNode(*this);
    }
    FindRoom();
    if (changesWorld) sector.GetWorld().m_xNodes.Add(*this);
    OnMoved();
    // Each child already has this parent, so it changes sector, world and room without leaving
    // m_apxChildren, and the loop is not disturbed. It runs after FindRoom because children take
    // over the room found there.
    for (const auto& child : m_apxChildren) child->SetParent(this);
}

// Walks up from the given node, so a node also holds itself, and null is held by none.
bool CVWorldNode::Holds(const CVWorldNode* node) const {
    while (node && node != this) node = node->m_pxParent;
    return node;
}

void CVWorldNode::FindRoom() {
    if (m_eType == CVNodeType::Room && !m_apxChildren.empty()) {
        m_pxRoom = static_cast<CVWorldNodeRoom*>(this);  // one that holds something is in itself
        return;
    }
    auto* room = dynamic_cast<CVWorldNodeRoom*>(m_pxParent);
    // A parent that is a room is taken itself, since its own m_pxRoom may date from before it held
    // anything. Otherwise the parent's room is taken over, and at the top level there is none.
    m_pxRoom = room || !m_pxParent ? room : m_pxParent->m_pxRoom;
}

// ---- Copies

void CVWorldNode::CopyTo(CVWorldNode& target) const {
    // The copy has acquired no resources yet, so it must not count as active; Clone activates it
    // at the end.
    target.m_iFlags = m_iFlags & ~CVNodeActive;
    target.m_bWantsUpdate = m_bWantsUpdate;
    target.m_bSectorEvents = m_bSectorEvents;
    target.m_bInView = m_bInView;
    if (m_pxLocalTransform) target.m_pxLocalTransform = new CVTransform(*m_pxLocalTransform);
    if (m_pxWorldTransform) {
        // The copy of a static node must again share one transform, while another node gets a
        // world transform of its own.
        target.m_pxWorldTransform = Has(CVNodeStatic) ? target.m_pxLocalTransform : m_pxWorldTransform->Clone();
    }
    target.m_fTimer = m_fTimer;
    target.m_iCounter = m_iCounter;
    target.m_xBoundsMinimum = m_xBoundsMinimum;
    target.m_xBoundsMaximum = m_xBoundsMaximum;
    target.m_fRadius = m_fRadius;
    // Goes through the setter so that the copy enters the class's list in its world, which works
    // because Clone adds it to a sector first.
    target.SetEntityClass(CECEntityClassRegistry::Get().CloneOrShare(m_pxEntityClass));
    target.m_pxRenderStates = CECEntityClassRegistry::Get().CloneOrShare(m_pxRenderStates);
}

CVWorldNode* CVWorldNode::Clone(CVSector& sector, CVWorldNode* parent, bool withChildren) {
    if (Holds(parent)) {  // the copy must not be among what is copied
        CVWorldNode* copy = Clone(sector, nullptr, withChildren);
        copy->SetParent(parent);
        return copy;
    }
    CVMode_World& world = sector.GetWorld();
    Ref<CVNodeRecord> record;
    if (m_pxRecord) record = static_cast<CVNodeRecord*>(m_pxClass->m_pxRecord->m_fnCopy(*m_pxRecord));
    std::unique_ptr<CVWorldNode> copy = CVWorldNodeRegistry::CreateNode(*m_pxClass, record);
    copy->SetName("CopyOf" + m_sName);
    // Comes before CopyTo, which needs the sector to reach the world.
    CVWorldNode& node = sector.AddNode(std::move(copy), parent);
    node.m_xOriginalPackage = GetSectorPackage();
    CopyTo(node);
    world.m_xNodes.Add(node);
    bool hasThem = !node.m_apxChildren.empty();  // some classes copy their children by themselves
    if (withChildren && !hasThem) {
        for (size_t i = 0, count = m_apxChildren.size(); i < count; ++i) m_apxChildren[i]->Clone(sector, &node, true);
    }
    // Lets the copy catch up with the steps that the world has already reached, before it acquires
    // its resources.
    node.ResolveUpTo(CVResolveStep(world.m_iResolvePass));
    node.Activate();
    return &node;
}
