// Keeps the things below it together in the search for what touches what, and says which of them may touch at all.
#pragma once

#include "Quessa/Collision/Node.h"
#include "Veltra/World/Node.h"

struct CVCollisionNodeRecord : CVNodeRecord {
    bool m_bMoving = false, m_bUpdatesBounds = true;
    bool m_bNoCollisionBelow = false, m_bOnlyCollisionBelow = false;      // among the things below this node
    bool m_bNoSiblingCollision = false, m_bOnlySiblingCollision = false;  // with others that have the same parent
    int32_t m_iBranches = 0;  // the things below are split into so many groups, and each group again; 0: no groups

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_bMoving, m_bUpdatesBounds, m_bNoCollisionBelow, m_bOnlyCollisionBelow, m_bNoSiblingCollision,
             m_bOnlySiblingCollision, m_iBranches);
    }
};

class CVWorldNodeCollisionNode : public CVWorldNode {
public:
    using Record = CVCollisionNodeRecord;

    CVWorldNodeCollisionNode() : CVWorldNode(CVNodeType::CollisionNode) {}

    void Load(CVNodeRecord& record) override;
    void Link() override;
    void Prepare() override;
    void Resolve() override { BuildSubgroups(); }
    void Unresolve() override;
    void OnMoved() override;
    void OnSectorLoaded() override { BuildSubgroups(); }
    void OnSectorUnloaded() override { FreeSubgroups(); }
    void CopyTo(CVWorldNode& target) const override;

    qcCollisionNode* GetCollisionNode() const { return m_pxNode.get(); }

    // The nearest collision node above a node and within the same simulation, or null. The node's own collision node or
    // body belongs below it. That of a system is not for single bodies: what a figure holds passes through it.
    static qcCollisionNode* FindAbove(const CVWorldNode& node);
    // Puts what hangs below a system, and was there before it, into the system's own.
    static void TakeBelow(const CVWorldNode& system);

private:
    void Create(uint32_t flags);
    void BuildSubgroups();
    void FreeSubgroups() { m_apxSubgroups.clear(); }
    void Split(qcCollisionNode& node, size_t branches);

    qcCollisionNodePtr m_pxNode;
    std::vector<qcCollisionNodePtr> m_apxSubgroups;  // while the sector's package is loaded
};
