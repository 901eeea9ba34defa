// Collision nodes: what may meet what, kept in a tree of boxes so that most pairs are never tried.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "Quessa/Collision/Shape.h"

struct qcCollisionGroup;

enum qcNodeFlag : uint32_t {
    qcNodeMoving = 0x1,
    qcNodeMovingCollision = 0x2,   // swept along its motion
    qcNodeNoChildCollision = 0x4,  // its descendants don't meet each other
    qcNodeAlwaysCollide = 0x8,
    qcNodeNoCallback = 0x10,
    qcNodeWasSwept = 0x20,          // the last test took its motion into account
    qcNodeAutoUpdateBounds = 0x40,  // its box is that of its children
    qcNodeOnlyChildCollision = 0x80,
    qcNodeNoSiblingCollision = 0x100,
    qcNodeOnlySiblingCollision = 0x200,
    qcNodeCreateAABox = 0x400,
    qcNodeAutoUpdateGroups = 0x800,
    qcNodeMeetsWhole = 0x1000  // when both nodes of a pair have children, only those of the other one are searched
};

enum qcNodeGroup : uint32_t {
    qcGroupStatic = 0x1,
    qcGroupMoving = 0x2,
    qcGroupMesh = 0x4,
    qcGroupNonMesh = 0x8,
    qcGroupDisabled = 0x10,
    qcGroupCamera = 0x20,
    qcGroupMetStatic = 0x40,  // while the node stands still: it excludes static nodes when it moves, too
    qcGroupNotThisRay = 0x8000,
    qcGroupUser1 = 0x10000  // the first of sixteen groups that are free for the game
};

struct qcCollisionNode {
    qcCollisionGroup* m_pxGroup = nullptr;
    qcCollisionNode* m_pxParent = nullptr;
    std::vector<qcCollisionNode*> m_apxChildren;
    void* m_pxOwner = nullptr;  // the body or object that the node stands for
    int m_iOwners = 0;          // how many nodes of its subtree have an owner
    uint32_t m_iFlags = 0;
    uint32_t m_iGroups = 0, m_iExcludedGroups = 0;

    std::optional<qcAABoxData> m_xBox;
    std::optional<qmVector> m_xPlane;  // a half-space: the solid side of the plane
    qmVector m_xPosition, m_xMotion{0, 0, 0};
    float m_fRadius = 0;
};

// Two nodes, or a node and a ray, meet only when neither excludes a group that the other belongs to.
template <class A, class B>
bool qcMayMeet(const A& a, const B& b) {
    return !(a.m_iGroups & b.m_iExcludedGroups) && !(b.m_iGroups & a.m_iExcludedGroups);
}

void qcDeleteCollisionNode(qcCollisionNode* node);  // takes it out of its group first
struct qcNodeDeleter {
    void operator()(qcCollisionNode* node) const { qcDeleteCollisionNode(node); }
};
using qcCollisionNodePtr = std::unique_ptr<qcCollisionNode, qcNodeDeleter>;

struct qcCollisionGroup {
    qcCollisionGroup() = default;
    qcCollisionGroup(const qcCollisionGroup&) = delete;
    ~qcCollisionGroup();  // the nodes live on, without a group

    std::vector<qcCollisionNode*> m_apxNodes;  // those without a parent
    bool m_bSweeps = true;
};

qcCollisionNodePtr qcCreateCollisionNode(uint32_t flags, void* owner, const std::optional<qcAABoxData>& box = {});
void qcAddCollisionNode(qcCollisionGroup& group, qcCollisionNode& node, qcCollisionNode* parent = nullptr);
void qcRemoveCollisionNode(qcCollisionNode& node);  // its children go to its parent
void qcMoveCollisionNode(qcCollisionNode& node, qcCollisionNode* newParent);

// Children come before their parents. "onlyAwake" leaves out who sleeps or stands for nothing, with all below him.
void qcForEachCollisionNode(qcCollisionGroup& group, const std::function<void(qcCollisionNode&)>& visit,
                            bool onlyAwake = false);

// Changes only those bits that are in the mask.
struct qcMaskedBits {
    uint32_t m_iMask = 0, m_iValue = 0;

    uint32_t ApplyTo(uint32_t bits) const { return (bits & ~m_iMask) | (m_iValue & m_iMask); }
};
void qcSetCollisionNodeFlags(qcCollisionNode& node, qcMaskedBits groups, qcMaskedBits excluded, bool updateParent,
                             bool descendants);
void qcSetCollisionNodeMode(qcCollisionNode& node, qcMaskedBits flags);

void qcSetCollisionNodeData(qcCollisionNode& node, const std::optional<qcAABoxData>& box,
                            const std::optional<qmVector>& plane, float radius);
void qcSetCollisionNodeBox(qcCollisionNode& node, const qmVector& position, const qmVector& motion);

qcAABoxData qcGetNodeBox(const qcCollisionNode& node);  // around its sphere when it has no box of its own

enum qcNodeUpdate : uint32_t { qcUpdateBox = 1, qcUpdateGroups = 2, qcUpdateParents = 4, qcUpdateAll = 7 };
void qcUpdateCollisionNodeBounds(qcCollisionNode& node, uint32_t parts);
void qcUpdateAllCollisionNodeBounds(qcCollisionGroup& group);

// ---- Who may touch whom. Nodes neither join nor leave a group while it is searched.

// How the search goes on after a pair was found: with the children of the two nodes, without them, or not at all.
enum class qcNext { Children, Others, Stop };

using qcPairCallback = std::function<qcNext(qcCollisionNode& a, qcCollisionNode& b)>;
void qcCollideGroupPairs(qcCollisionGroup& group, const qcPairCallback& found);

// The given node need not belong to the group. The callback gets it as A.
void qcCollideNodeWithGroup(qcCollisionGroup& group, qcCollisionNode& node, const qcPairCallback& found);

// The callback may shorten the ray, so that nodes beyond its new end are skipped.
struct qcRay {
    qmVector m_xStart, m_xDelta;
    uint32_t m_iGroups = 0, m_iExcludedGroups = 0;
};
void qcQueryCollisionGroup(qcCollisionGroup& group, qcRay& ray, const std::function<qcNext(qcCollisionNode&)>& found);
