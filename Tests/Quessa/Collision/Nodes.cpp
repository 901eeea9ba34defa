/*
 * Checks which collision nodes a group reports as near each other, in the path of a moving node or
 * along a ray. Named nodes carry their name as owner pointer, so callbacks can append names to a
 * string for the tests to compare, which pins down the order of visits as well as the hits.
 * Between two searches the tests change flags, boxes or parents and see which names come and go.
 */
#include "Quessa/Collision/Node.h"

#include <gtest/gtest.h>

#include <string>

// A node with a name, one unit large.
static qcCollisionNodePtr Node(const char* name, float x, uint32_t flags = qcNodeMoving) {
    auto node = qcCreateCollisionNode(flags, const_cast<char*>(name));
    // A unit cube's corners lie 0.866 from its middle, so a radius of 0.9 just covers it.
    qcSetCollisionNodeData(*node, qcAABoxData{{x - 0.5f, -0.5f, -0.5f}, {x + 0.5f, 0.5f, 0.5f}}, {}, 0.9f);
    qcSetCollisionNodeBox(*node, {x, 0, 0}, {0, 0, 0});
    return node;
}

// Gives null for a node made without an owner. A std::string can't be built from that, so
// callbacks that may meet such a node check first.
static const char* NameOf(const qcCollisionNode& node) {
    return static_cast<const char*>(node.m_pxOwner);
}

static std::string FindPairs(qcCollisionGroup& group, qcNext next = qcNext::Children) {
    std::string pairs;
    qcCollideGroupPairs(group, [&](qcCollisionNode& a, qcCollisionNode& b) {
        pairs += std::string(NameOf(a)) + NameOf(b) + " ";
        return next;
    });
    return pairs;
}

TEST(CollisionNodes, FindTheirNeighbours) {
    qcCollisionGroup group;
    // a covers 2 to 3, d 1.1 to 2.1 and e 1.9 to 2.9, so a meets both; d and e overlap too, but
    // neither moves.
    auto a = Node("a", 2.5f), b = Node("b", 0), c = Node("c", 0.8f), d = Node("d", 1.6f, 0), e = Node("e", 2.4f, 0);
    for (auto* node : {&a, &b, &c, &d, &e}) qcAddCollisionNode(group, **node);
    EXPECT_EQ(FindPairs(group), "ad ae bc cd ") << "what stands still doesn't meet its like";
    EXPECT_EQ(FindPairs(group, qcNext::Stop), "ad ");

    // The braces hold a mask and the value for its bits. It is enough that d excludes a group of
    // a; a needn't exclude d.
    qcSetCollisionNodeFlags(*a, {qcGroupUser1, qcGroupUser1}, {}, false, false);
    qcSetCollisionNodeFlags(*d, {}, {qcGroupUser1, qcGroupUser1}, false, false);
    EXPECT_EQ(FindPairs(group), "ae bc cd ");

    qcSetCollisionNodeMode(*b, {qcNodeNoSiblingCollision, qcNodeNoSiblingCollision});
    EXPECT_EQ(FindPairs(group), "ae cd ");
}

TEST(CollisionNodes, AreSweptAlongTheirMotion) {
    qcCollisionGroup group;
    auto ball = Node("ball", 0, qcNodeMoving | qcNodeMovingCollision), wall = Node("wall", 5, 0);
    qcAddCollisionNode(group, *ball);
    qcAddCollisionNode(group, *wall);
    qcSetCollisionNodeBox(*ball, {0, 0, 0}, {10, 0, 0});
    EXPECT_EQ(FindPairs(group), "ballwall ");
    EXPECT_TRUE(ball->m_iFlags & qcNodeWasSwept);
    qcCollisionGroup other;
    auto family = qcCreateCollisionNode(qcNodeMoving | qcNodeAutoUpdateBounds, nullptr);
    auto child = qcCreateCollisionNode(qcNodeMoving | qcNodeMovingCollision, const_cast<char*>("child"));
    // Without a shape the radius alone gives the bounds: 1 around a path from 0 to 10 makes -1 to
    // 11, which the family takes over on adding.
    qcSetCollisionNodeData(*child, {}, {}, 1);
    qcSetCollisionNodeBox(*child, {0, 0, 0}, {10, 0, 0});
    qcAddCollisionNode(other, *family);
    qcAddCollisionNode(other, *child, family.get());
    EXPECT_EQ(family->m_xBox->m_xMinimum.x, -1);
    EXPECT_EQ(family->m_xBox->m_xMaximum.x, 11);
    group.m_bSweeps = false;
    EXPECT_EQ(FindPairs(group), "");

    auto floor = qcCreateCollisionNode(0, const_cast<char*>("floor"));
    // The plane lies at y = -3. The ball's box reaches down to -0.5 at first, and to -3 once it is
    // moved to -2.5.
    qcSetCollisionNodeData(*floor, {}, qmVector{0, 1, 0, -3}, 1e18f);
    qcAddCollisionNode(group, *floor);
    EXPECT_EQ(FindPairs(group), "");
    qcSetCollisionNodeBox(*ball, {0, -2.5f, 0}, {0, 0, 0});
    EXPECT_EQ(FindPairs(group), "ballfloor ");
}

TEST(CollisionNodes, FormFamilies) {
    qcCollisionGroup group;
    auto family = qcCreateCollisionNode(qcNodeMoving | qcNodeAutoUpdateBounds, nullptr);
    qcAddCollisionNode(group, *family);
    auto arm = Node("arm", 0), leg = Node("leg", 3), ball = Node("ball", 3.5f), far = Node("far", 9);
    qcAddCollisionNode(group, *arm, family.get());
    qcAddCollisionNode(group, *leg, family.get());
    qcAddCollisionNode(group, *ball);
    qcAddCollisionNode(group, *far);
    qcUpdateAllCollisionNodeBounds(group);
    EXPECT_EQ(family->m_xBox->m_xMinimum.x, -0.5f);
    EXPECT_EQ(family->m_xBox->m_xMaximum.x, 3.5f);
    EXPECT_EQ(family->m_iOwners, 2);
    // The family's box overlaps the ball's too, but only its leg is reported, which covers 2.5 to
    // 3.5 against the ball's 3 to 4.
    EXPECT_EQ(FindPairs(group), "legball ");

    std::string found;
    qcCollideNodeWithGroup(group, *far, [&](qcCollisionNode&, qcCollisionNode& b) {
        found += NameOf(b);
        return qcNext::Children;
    });
    EXPECT_EQ(found, "");

    constexpr qcMaskedBits Asleep{qcGroupDisabled, qcGroupDisabled};
    qcSetCollisionNodeFlags(*family, Asleep, {}, false, false);
    for (const auto& [onlyAwake, visited] : {std::pair(true, "ball far "), {false, "arm leg family ball far "}}) {
        found = "";
        auto visit = [&](qcCollisionNode& node) { found += std::string(NameOf(node) ? NameOf(node) : "family") + " "; };
        // A disabled parent hides its children as well. Otherwise children are visited before
        // their parent.
        qcForEachCollisionNode(group, visit, onlyAwake);
        EXPECT_EQ(found, visited);
    }

    // Its children take its place, and everybody outlives the group.
    qcRemoveCollisionNode(*family);
    ASSERT_EQ(group.m_apxNodes.size(), 4u);
    EXPECT_EQ(group.m_apxNodes[0], arm.get());
    EXPECT_EQ(leg->m_pxParent, nullptr);
    qcMoveCollisionNode(*leg, ball.get());
    EXPECT_EQ(ball->m_iOwners, 2);
    // Destroying a node takes it off its parent's count, so no explicit removal is needed first.
    leg.reset();
    EXPECT_EQ(ball->m_iOwners, 1);
}

TEST(CollisionNodes, StopMeetingWhatStandsStill) {
    auto node = Node("post", 0, 0);
    EXPECT_EQ(node->m_iGroups, qcGroupStatic);
    EXPECT_EQ(node->m_iExcludedGroups, qcGroupStatic | qcGroupDisabled);
    // What it excludes while it moves comes back when it moves again, however often it is told to stand still.
    for (uint32_t excluded : {0u, uint32_t(qcGroupStatic)}) {
        qcSetCollisionNodeMode(*node, {qcNodeMoving, qcNodeMoving});
        qcSetCollisionNodeFlags(*node, {}, {qcGroupStatic, excluded}, false, false);
        // The second call finds the node already still. If it kept the current exclusions again,
        // those of a still node would replace the ones to be restored.
        for (int time = 0; time < 2; ++time) qcSetCollisionNodeMode(*node, {qcNodeMoving, 0});
        qcSetCollisionNodeMode(*node, {qcNodeMoving, qcNodeMoving});
        EXPECT_EQ(node->m_iGroups, qcGroupMoving);
        EXPECT_EQ(node->m_iExcludedGroups, excluded);
    }
}

TEST(CollisionNodes, AreMetByRays) {
    qcCollisionGroup group;
    auto near = Node("near", 2), far = Node("far", 6), above = Node("above", 4), floor = Node("floor", 0, 0);
    qcSetCollisionNodeData(*above, qcAABoxData{{3, 5, 0}, {4, 6, 1}}, {}, 0.9f);
    qcSetCollisionNodeBox(*above, {3.5f, 5.5f, 0.5f}, {0, 0, 0});
    qcSetCollisionNodeData(*floor, {}, qmVector{0, 1, 0, -2}, 1e18f);
    for (auto* node : {&far, &above, &near, &floor}) qcAddCollisionNode(group, **node);
    auto find = [&](const qmVector& delta, bool nearestOnly) {
        std::string found;
        qcRay ray{{0, 0, 0}, delta};
        qcQueryCollisionGroup(group, ray, [&](qcCollisionNode& node) {
            found += NameOf(node) + std::string(" ");
            // Shortening the ray during the query affects the nodes still to be visited, since the
            // ray is the one that the query works with. Hits come in the group's order, not by
            // distance.
            if (nearestOnly) ray.m_xDelta = {node.m_xPosition.x, 0, 0};
            return qcNext::Children;
        });
        return found;
    };
    EXPECT_EQ(find({10, 0, 0}, false), "far near ");
    EXPECT_EQ(find({0, -3, 0}, false), "floor ");
    // Moving far to the top level again puts it behind near. So near cuts the ray to a length of 2
    // before far, which starts at 5.5, has its turn.
    qcMoveCollisionNode(*far, nullptr);
    EXPECT_EQ(find({10, 0, 0}, true), "near ");
}
