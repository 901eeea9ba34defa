/*
 * Keeps one part of a world: it owns a tree of nodes, requests the package that belongs to them
 * and runs the passes of a frame over them. The nodes are also filed in lists by type, which
 * updates and conditions go by, while activation follows the tree. Activate, ResolveNodes and
 * OnWorldLoaded bring the nodes to life in steps; Deactivate and UnresolveNodes take them down
 * again. For drawing, nodes go to a CVRenderList, either directly or through the portal views that
 * show them.
 */
#include "Veltra/World/Sector.h"

#include "Quessa/Display/Display.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/Nodes/Condition.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/PortalView.h"
#include "Veltra/World/RenderList.h"
#include "Veltra/World/WorldMode.h"

CVSector::CVSector(CVMode_World& world, std::string_view name, const Ref<CECEntityClass>& entityClass)
    : CVResource(CVResourceType::Sector, Name(), Name(name)),
      m_xWorld(world),
      m_sName(name),
      m_pxEntityClass(entityClass) {
    m_bLate = true;  // its nodes are told when their own resources are there
    // A reference holds the handle and not the sector. The destructor clears this pointer, so that
    // whoever still has the handle finds null.
    m_pxHandle->m_pxSector = this;
    BuildPackageName();
}

void ECSectorRef::Set(CVSector* sector) {
    m_pxHandle = sector ? sector->GetHandle() : nullptr;
}

CVSector::~CVSector() {
    m_pxHandle->m_pxSector = nullptr;
    ReleasePackage();
}

// ---- Nodes

CVWorldNode* CVSector::FindNode(Name name) const {
    CVWorldNode* node = m_xWorld.FindNode(name);
    // Names are looked up in the whole world, so a node of another sector has to be turned away.
    return node && node->m_pxSector == this ? node : nullptr;
}

CVWorldNode& CVSector::AddNode(std::unique_ptr<CVWorldNode> node, CVWorldNode* parent, const CVWorldNode* previous) {
    CVWorldNode& added = *node;
    auto& siblings = parent ? parent->m_apxChildren : m_apxNodes;
    // A previous that is not among the siblings, such as null, puts the node at the end.
    auto place = std::ranges::find(siblings, previous, &std::unique_ptr<CVWorldNode>::get);
    siblings.insert(place == siblings.end() ? place : place + 1, std::move(node));
    added.m_pxParent = parent;
    added.FindRoom();
    if (parent) parent->FindRoom();
    LinkNode(added);
    return added;
}

void CVSector::LinkNode(CVWorldNode& node) {
    node.m_pxSector = this;
    m_axNodesOfType[size_t(node.m_eType)].Add(&node);
    if (node.m_pxEntityClass) m_xWorld.GetNodesOfClass(node.m_pxEntityClass->GetInfo()).Add(&node);
}

void CVSector::UnlinkNode(CVWorldNode& node) {
    // Type and class must still be those the node was linked with, or its old lists keep a pointer
    // to it.
    m_axNodesOfType[size_t(node.m_eType)].Remove(&node);
    if (node.m_pxEntityClass) m_xWorld.GetNodesOfClass(node.m_pxEntityClass->GetInfo()).Remove(&node);
}

static void ListNodes(const std::vector<std::unique_ptr<CVWorldNode>>& nodes, std::vector<CVWorldNode*>& list) {
    for (const auto& node : nodes) {
        // Parents come before their children, so a caller that goes through the list in reverse
        // meets the children first.
        list.push_back(node.get());
        ListNodes(node->GetChildren(), list);
    }
}

std::vector<CVWorldNode*> CVSector::ListNodes() const {
    // The list is a copy: nodes that are created while a caller goes through it are not visited.
    std::vector<CVWorldNode*> list;
    ::ListNodes(m_apxNodes, list);
    return list;
}

void CVSector::SortConditionNodes() {
    auto getPriority = [](const CVWorldNode* node) {
        return static_cast<const CVWorldNodeCondition*>(node)->GetPriority();
    };
    m_axNodesOfType[size_t(CVNodeType::Condition)].Sort(
        [&](const CVWorldNode* a, const CVWorldNode* b) { return getPriority(a) > getPriority(b); });
}

// ---- Its life

void CVSector::Configure(const CVSectorRecord& record) {
    // This assigns only the settings part of the record; the bounds are members of their own.
    static_cast<CVSectorSettings&>(*this) = record;
    m_xBoundsMinimum = record.m_xBoundsMinimum;
    m_xBoundsMaximum = record.m_xBoundsMaximum;
}

void CVSector::CopyTo(CVSector& target) const {
    static_cast<CVSectorSettings&>(target) = *this;
    // The copy goes on using the source's package, whatever its own name is.
    target.m_sPackageName = m_sPackageName;
    target.m_pxEntityClass = CECEntityClassRegistry::Get().CloneOrShare(m_pxEntityClass);
}

void CVSector::Activate() {
    Name globalPackage = m_xWorld.GetGlobalPackage();
    SetPackage(m_xWorld.GetSettings().m_bStreams ? GetOwnPackage() : globalPackage);
    CVResourceManager::Get().Request(Ref<CVSector>(this), &m_xWorld, false);
    if (m_pxEntityClass) m_pxEntityClass->AcquireResources(&m_xWorld, globalPackage, GetOwnPackage());
    for (CVWorldNode* node : ListNodes()) {
        if (!node->m_bDestroyed && !node->Has(CVNodeActive)) node->Activate();
    }
}

// A node may create others meanwhile, and find them resolved when it looks at them in the next pass.
void CVSector::ResolveNodes(int pass) {
    // The class is linked in the first pass only, before the nodes here take their step.
    if (pass == 0 && m_pxEntityClass) m_pxEntityClass->LinkNodes(&m_xWorld);
    bool isDone = false;
    // Rounds go on until one finds nothing to do. In pass 0 a node at step 0 is taken up to step 1
    // and skipped in the next round. ResolveUpTo has to move m_eNextStep past the pass, or this
    // would not end.
    while (!isDone) {
        isDone = true;
        for (CVNodeList& nodes : m_axNodesOfType) {
            nodes.ForEach([&](CVWorldNode& node) {
                if (node.m_bDestroyed || node.m_eNextStep > CVResolveStep(pass)) return;
                node.ResolveUpTo(CVResolveStep(pass + 1));
                isDone = false;
            });
        }
    }
}

void CVSector::OnWorldLoaded() {
    // The sector's own IsLoaded is also true when the world doesn't stream or the package cannot
    // load, so the two answers can differ.
    if (IsLoaded() && !CVResource::IsLoaded()) TellLoaded();  // no package will come that does
    for (CVWorldNode* node : ListNodes()) {
        if (!node->m_bDestroyed) node->OnWorldLoaded();
    }
}

void CVSector::Deactivate() {
    // Children go before their parents, the reverse of Activate.
    for (CVWorldNode* node : ListNodes() | std::views::reverse) {
        if (node->Has(CVNodeActive)) node->Deactivate();
    }
    CVResourceManager::Get().Remove(*this);
    if (m_pxEntityClass) m_pxEntityClass->ReleaseResources(&m_xWorld);
}

void CVSector::UnresolveNodes(int pass) {
    for (CVWorldNode* node : ListNodes() | std::views::reverse) {
        if (node->m_bDestroyed) continue;
        if (pass == 0) {
            node->Unresolve();
        } else {
            node->Release();
        }
    }
}

// Nothing is read from the package here. Its arrival is passed on to the nodes that have
// m_bSectorEvents set.
bool CVSector::Load(const qkPackage&) {
    TellLoaded();
    return true;
}

void CVSector::TellLoaded() {
    for (CVNodeList& nodes : m_axNodesOfType) {
        nodes.ForEach([](CVWorldNode& node) {
            if (node.m_bSectorEvents) node.OnSectorLoaded();
        });
    }
}

void CVSector::Unload() {
    for (CVNodeList& nodes : m_axNodesOfType) {
        nodes.ForEach([](CVWorldNode& node) {
            if (node.m_bSectorEvents) node.OnSectorUnloaded();
        });
    }
}

// ---- The passes of a frame

bool CVSector::IsUpdated(const CVWorldNode& node) const {
    if (!node.Has(CVNodeEnabled)) return false;
    const CVWorldNodeRoom* room = node.GetRoom();
    if (node.Has(CVNodeUpdatesInCurrentSector) && this != m_xWorld.GetCurrentSector()) return false;
    if (node.Has(CVNodeUpdatesInCurrentRoom) && room != m_xWorld.GetCurrentRoom()) return false;
    if (node.Has(CVNodeUpdatesInShownSector) && !IsSeen()) return false;
    // A node without a room is not held back by this flag. The one for the current room is
    // stricter: such a node passes it only while there is no current room.
    if (node.Has(CVNodeUpdatesInShownRoom) && room && !room->m_bShown) return false;
    if (node.Has(CVNodeUpdatesInView) && !node.m_bInView) return false;
    return !node.Has(CVNodeUpdatesWhileLoaded) || IsLoaded();
}

void CVSector::UpdateNodes() {
    for (CVNodeList& nodes : m_axNodesOfType) {
        nodes.ForEach([&](CVWorldNode& node) {
            if (node.m_bWantsUpdate && IsUpdated(node)) node.Update();
        });
    }
}

void CVSector::EvaluateConditions(int pass) {
    m_axNodesOfType[size_t(CVNodeType::Condition)].ForEach([&](CVWorldNode& node) {
        auto& condition = static_cast<CVWorldNodeCondition&>(node);
        if (condition.GetPass() == pass) condition.Check();
    });
}

void CVSector::ApplyVelocities() {
    ForEachAdvanced([&](CVWorldNodeAdvanced& node) {
        if (node.m_pxWorldTransform && node.m_pxWorldTransform->m_bSeparate && IsUpdated(node)) node.ApplyVelocity();
    });
}

template <class Add>
void CVSector::ForEachDrawn(Add add) {
    uint32_t view = m_xWorld.GetCurrentViewBit();
    ForEachAdvanced([&](CVWorldNodeAdvanced& node) {
        if (node.m_iPasses == 0 || !node.Has(CVNodeVisible) || !(node.m_iViewMask & view)) return;
        // CVRenderList::Add sets it again if the node passes its test there, and IsUpdated reads
        // it. A node that isn't culled is left as it is.
        if (node.m_bCulled) node.m_bInView = false;
        if (node.Has(CVNodeDrawnInCurrentRoom) && node.GetRoom() != m_xWorld.GetCurrentRoom()) return;
        add(node);
    });
}

void CVSector::FillRenderList(CVRenderList& list) {
    ForEachDrawn([&](CVWorldNodeAdvanced& node) { list.Add(node); });
}

void CVSector::FillRenderListWithPortalViews(CVRenderList& list, const std::deque<CVPortalView>& views) {
    ForEachDrawn([&](CVWorldNodeAdvanced& node) { AddThroughPortals(list, node, views); });
}

void CVSector::AddThroughPortals(CVRenderList& list, CVWorldNodeAdvanced& node,
                                 const std::deque<CVPortalView>& views) const {
    const CVWorldNodeRoom* room = node.GetRoom();
    const auto* second = node.m_xTarget.As<CVWorldNodeRoom>();  // of something that stands in a doorway
    // A thing in a doorway is seen through its second room when its own is not shown.
    if ((!room || !room->m_bShown) && second && second->m_bShown) room = second;
    if (room) {
        for (const CVPortalView* view : room->m_apxViews) list.Add(node, view);
        return;
    }
    // Outside of all rooms it is seen once from here, and once through each portal to elsewhere.
    bool isListed = false;
    for (const CVPortalView& view : views) {
        if (!m_bEverywhere && view.m_pxRoom->GetSector() != this) continue;
        // Of the views that aren't transferred the first is enough; a transferred one counts only
        // if its last portal leads elsewhere. Two plain views, one through a transferring portal
        // and one further on in the same sector give two entries.
        if (view.m_bTransferred ? view.m_bLeadsElsewhere : !isListed) list.Add(node, &view);
        if (!view.m_bTransferred) isListed = true;
    }
}

// ---- Its package

void CVSector::BuildPackageName() {
    m_sPackageName = m_xWorld.GetPackagePath() + m_xWorld.GetWorldName();
    // Without streaming all sectors build the same name and so share one package.
    if (m_xWorld.GetSettings().m_bStreams) m_sPackageName += "_" + m_sName;
}

bool CVSector::IsLoaded() const {
    if (!m_xWorld.GetSettings().m_bStreams) return true;
    // A package that cannot load counts as loaded, so that waiting for the sector ends even then.
    return m_pxPackage && (m_pxPackage->IsLoaded() || m_pxPackage->CannotLoad());
}

void CVSector::SetStreamedIn(bool on) {
    // The flag is kept even in a world that doesn't stream; only the package is left alone.
    m_bStreamedIn = on;
    if (!m_xWorld.GetSettings().m_bStreams) return;
    if (on) {
        RequestPackage();
    } else {
        ReleasePackage();
    }
}

void CVSector::RequestPackage() {
    CVPackageManager& packages = CVPackageManager::Get();
    CVPackage& package = packages.FindOrAddPackage(m_sPackageName);
    package.m_bLocalised = m_xWorld.GetSettings().m_bLocalisedPackages;
    const bool usesSlots = m_bUsesSlots || !m_xWorld.GetSettings().m_bStreams;  // one package for all has its own
    // The slot group is set only with the first request, while m_pxPackage is still null, so this
    // has to come before the assignment below.
    if (!m_pxPackage && usesSlots) package.m_xSlotGroup = GetSlotGroup();
    m_pxPackage = &package;
    packages.Request(package, CVAwaited, &m_xWorld);
}

void CVSector::ReleasePackage() {
    // The exchange empties the pointer, so a second release, such as the destructor's, does
    // nothing.
    if (m_pxPackage) CVPackageManager::Get().Request(*std::exchange(m_pxPackage, nullptr), 0, &m_xWorld, true);
}

Name CVSector::GetSlotGroup() const {
    // A group of the sector's own goes first; 0 means that it has none.
    return m_iSlotGroup ? m_iSlotGroup : m_xWorld.GetSlotGroup(this == m_xWorld.GetGlobalSector());
}

void CVSector::SetAlwaysStreamed(bool on) {
    if (on == m_bAlwaysStreamed || this == m_xWorld.GetGlobalSector()) return;  // without it nothing would be seen
    m_bAlwaysStreamed = on;
    if (on) return SetStreamedIn(true);
    const CVWorldNodeRoom* room = m_xWorld.GetCurrentRoom();
    // Once the flag is off, the sector stays only if it is needed now. The current room decides
    // that; without one, it stays if it is the current sector.
    if (room ? !room->Needs(*this) : this != m_xWorld.GetCurrentSector()) SetStreamedIn(false);
}
