#include "Tools/Worlds/NavMeshSource.h"

#include <gtest/gtest.h>

static std::string Print(const SourceTree& tree) {
    if (tree.m_eKind == SourceTree::Kind::Text) return tree.m_sText;
    std::string text;
    for (const SourceTree& item : tree.m_axItems) text += (text.empty() ? "" : " ") + Print(item);
    return "(" + text + ")";
}

// Two areas beside each other, the second one higher up and longer; a third one out of reach above the first.
TEST(NavMeshSource, JoinsAreasThatTouch) {
    SourceTree tree = ReadSourceTree("test", YAML::Load(R"(
- {keyword: navmesh, areas: [[0, 0, 10, 10, 0], [10, 4, 20, 14, 5, 3], [0, 10, 10, 20, 300]]}
- {keyword: prop, areas: [1]}
)"));
    MakeNavMeshes(tree);
    const SourceTree& mesh = tree.m_axItems[0];
    EXPECT_FALSE(mesh.Find("areas"));
    EXPECT_TRUE(tree.m_axItems[1].Find("areas"));
    ASSERT_EQ(Print(*mesh.Find("innerEdgeCount")), "1");
    std::string a = Print(mesh.Find("innerEdges")->m_axItems[0].m_axItems[0]);
    std::string b = Print(mesh.Find("innerEdges")->m_axItems[0].m_axItems[1]);
    EXPECT_EQ(Print(mesh.Find("vertices")->m_axItems[std::stoul(a)]), "(10 4)");
    EXPECT_EQ(Print(mesh.Find("vertices")->m_axItems[std::stoul(b)]), "(10 10)");

    // Around the first: left, far, right with the way through and a wall before it, near.
    EXPECT_EQ(Print(*mesh.Find("rectangles")->m_axItems[0].Find("sides")), "((1) (2) (0 3) (4))");
    EXPECT_EQ(Print(*mesh.Find("rectangles")->m_axItems[1].Find("height")), "5");
    EXPECT_EQ(Print(*mesh.Find("rectangles")->m_axItems[0].Find("cost")), "1");
    EXPECT_EQ(Print(*mesh.Find("rectangles")->m_axItems[1].Find("cost")), "3");
    EXPECT_EQ(Print(*mesh.Find("wallCount")), "12");
}

// The road ends beside both: one area of the yard is only a step away, the other one too far.
TEST(NavMeshSource, LinksMeshesThatAreAStepApart) {
    SourceTree tree = ReadSourceTree("test", YAML::Load(R"(
- {keyword: navmesh, name: Road, areas: [[0, 0, 100, 500, 0]]}
- {keyword: navmesh, name: Yard, areas: [[200, 0, 300, 100, 0], [120, 100, 300, 300, 0]]}
)"));
    MakeNavMeshes(tree);
    // The road's second edge to the right, after the wall before it.
    EXPECT_EQ(Print(*tree.m_axItems[0].Find("rectangles")->m_axItems[0].Find("sides")), "((1) (2) (4 0 3) (5))");
    const SourceTree* neighbour = tree.m_axItems[0].Find("walls")->m_axItems[0].Find("values");
    ASSERT_TRUE(neighbour);
    EXPECT_EQ(Print(*neighbour), "(Yard)");
    EXPECT_FALSE(tree.m_axItems[0].Find("walls")->m_axItems[1].Find("values"));
}

TEST(NavMeshSource, RefusesWhatIsNoArea) {
    for (const char* areas : {"[1]", "[[0, 0, 1, 1]]", "[[1, 0, 0, 1, 0]]", "[[0, 0, 1, x, 0]]"}) {
        SourceTree tree = ReadSourceTree("test", YAML::Load("{keyword: navmesh, areas: " + std::string(areas) + "}"));
        EXPECT_THROW(MakeNavMeshes(tree), std::runtime_error) << areas;
    }
}
