// Actions that switch nodes, make them, and take them away.
#include "Veltra/Records/EngineFunctions.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/ScriptCall.h"
#include "Veltra/World/WorldMode.h"

namespace {

// ---- Switches

struct vaEnableNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableNode", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bEnable); }
    void Run() override {
        // A reference that doesn't resolve makes the action do nothing, and the same holds for the
        // other switches below.
        if (m_pxNode) m_pxNode->SetEnabled(m_bEnable);
    }
};

struct vaShowNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaShowNode", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bShow = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bShow); }
    void Run() override {
        if (m_pxNode) m_pxNode->SetVisible(m_bShow);
    }
};

// Base of the actions that treat a whole group alike. It holds the group and the loop, while each
// derived action lists m_pxGroup among its own fields and supplies the change to make.
struct GroupAction : CVActionListEntry {
    ECNodeRef m_pxGroup;

protected:
    template <class Change>
    void ForEachMember(Change change) const {
        // Null when the reference is empty or names a node that isn't a group, and then no node is
        // touched.
        const auto* group = m_pxGroup.As<CVWorldNodeGroup>();
        if (!group) return;
        // The loop walks a copy of the member list, so a change that adds or removes members on
        // the way can't invalidate the iteration. Members added meanwhile are not visited.
        for (const ECNodeRef& member : std::vector(group->GetMembers())) {
            // A member is looked up only when its turn comes, so one that no longer resolves by
            // then is skipped and the rest still get the change.
            if (member) change(*member.Get());
        }
    }
};

struct vaEnableGroupParms : GroupAction {
    static constexpr CVScriptInfo Info{"vaEnableGroup", 0x597147b2};

    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxGroup, m_bEnable); }
    void Run() override {
        // Each member gets the same value, whatever its state was before: this sets and doesn't
        // toggle.
        ForEachMember([&](CVWorldNode& node) { node.SetEnabled(m_bEnable); });
    }
};

struct vaShowGroupParms : GroupAction {
    static constexpr CVScriptInfo Info{"vaShowGroup", 0x597147b2};

    uint8_t m_bShow = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxGroup, m_bShow); }
    void Run() override {
        ForEachMember([&](CVWorldNode& node) { node.SetVisible(m_bShow); });
    }
};

// Changes only whether the node runs its script. Whether the node is enabled or visible is left to
// vaEnableNode and vaShowNode.
struct vaEnableActionListParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaEnableActionList", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bEnable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bEnable); }
    void Run() override {
        // SetFlag sets the one named flag or clears it, depending on m_bEnable.
        if (m_pxNode) m_pxNode->SetFlag(CVNodeRunsScript, m_bEnable);
    }
};

struct vaResetConditionParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaResetCondition", 0x59724eb8};

    ECNodeRef m_pxNode;

    void Fields(CVFieldList& list) override { LIST(m_pxNode); }
    void Run() override {
        if (m_pxNode) m_pxNode->Reset();
    }
};

struct vaMakePortalPassableParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaMakePortalPassable", 0x597147b2};

    ECNodeRef m_pxPortal;
    uint8_t m_bPassable = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxPortal, m_bPassable); }
    void Run() override {
        // A node of another class gives null here, just as a missing one does, so naming the wrong
        // node has no effect.
        auto* portal = dynamic_cast<CVWorldNodePortal*>(CVFindScriptNode(m_pxPortal));
        if (portal) portal->SetPassable(m_bPassable);
    }
};

// Passable and transparent are set apart from each other, so a portal can be seen through and
// still be closed, or the other way round.
struct vaMakePortalTransparentParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaMakePortalTransparent", 0x597147b2};

    ECNodeRef m_pxPortal;
    uint8_t m_bTransparent = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxPortal, m_bTransparent); }
    void Run() override {
        auto* portal = dynamic_cast<CVWorldNodePortal*>(CVFindScriptNode(m_pxPortal));
        if (portal) portal->SetTransparent(m_bTransparent);
    }
};

// ---- New ones, and their end

struct vaDeleteNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaDeleteNode", 0x59724eb8};

    ECNodeRef m_pxNode;

    void Fields(CVFieldList& list) override { LIST(m_pxNode); }
    void Run() override {
        // The node is looked up at the moment the action runs, so a second deletion that finds
        // nothing simply ends.
        if (CVWorldNode* node = CVFindScriptNode(m_pxNode)) node->Destroy();
    }
};

// The parent's sector when none is named.
CVSector* ChooseSector(const ECSectorRef& sector, const ECNodeRef& parent) {
    // The condition groups as (sector || !parent). A named sector wins, a parent alone lends its
    // own, and with neither the result is the null of the empty reference, which callers have to
    // test for.
    return sector || !parent ? sector.Get() : parent->GetSector();
}

// Makes a node from class names while the world runs. A sector is required, named or taken from
// the parent, but a parent is not.
struct vaCreateNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaCreateNode", 0x082b154a};

    ECEntityClassName m_iEntityClass;
    ClassName m_iNodeClass;  // none: the one that goes with the entity class
    ECNodeRef m_pxParent;
    ECSectorRef m_pxSector;

    void Fields(CVFieldList& list) override { LIST(m_iEntityClass, m_iNodeClass, m_pxParent, m_pxSector); }
    void Run() override {
        CVSector* sector = ChooseSector(m_pxSector, m_pxParent);
        // The world is reached through the sector, so without one there is nowhere to make the
        // node.
        if (!sector) return;
        // Without a parent, a null pointer is passed in its place. The empty node class is passed
        // on as well, so the choice by entity class happens in the call and not here.
        CVWorldNode* node = sector->GetWorld().CreateNodeAtRuntime(
            *sector, m_pxParent.Get(), {.m_xEntityClass = m_iEntityClass, .m_xNodeClass = m_iNodeClass});
        // Creation can fail and return null. A node that was made is activated only here, once it
        // has its sector and parent.
        if (node) node->Activate();
    }
};

// Copies a node that exists, where vaCreateNode starts from class names. The copy goes to the
// chosen sector, which need not be that of the original.
struct vaReplicateNodeParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaReplicateNode", 0x9b8356fd};

    ECNodeRef m_pxNode, m_pxParent;
    ECSectorRef m_pxSector;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxParent, m_pxSector); }
    void Run() override {
        CVSector* sector = ChooseSector(m_pxSector, m_pxParent);
        // Source and sector are both needed. The parent may be missing when a sector is named, and
        // Clone is then given null for it.
        if (m_pxNode && sector) m_pxNode->Clone(*sector, m_pxParent.Get());
    }
};

}  // namespace

void CVRegisterNodeActions(CVScriptTables& tables) {
    // The group actions are registered one by one, since GroupAction is only their base and has no
    // Info of its own.
    tables.Register<vaEnableNodeParms, vaShowNodeParms, vaEnableGroupParms, vaShowGroupParms, vaEnableActionListParms,
                    vaResetConditionParms, vaMakePortalPassableParms, vaMakePortalTransparentParms, vaDeleteNodeParms,
                    vaCreateNodeParms, vaReplicateNodeParms>();
}
