#include "Game/Hub/ShownWay.h"

#include "Tests/Game/Characters/GirlTest.h"

namespace {
// An enclosure with one gap, at x 300 to 500 of its wall at z 200. Beside it a counter, a block that can be passed on
// both sides, and a flower box.
struct ShownWay : GirlTest {
    void SetUp() override {
        GirlTest::SetUp();
        std::string text = Floor;
        int number = 0;
        auto wall = [&](const char* place, const char* size) {
            text += "      - {keyword: simulation_object, name: Wall " + std::to_string(++number) +
                    ", placement: {position: [" + place + "]}, body: {SimBodyBox: {moving: no, size: [" + size +
                    "]}}}\n";
        };
        wall("-100, 0, 200", "800, 100, 20");
        wall("600, 0, 200", "200, 100, 20");
        wall("-500, 0, -150", "20, 100, 700");
        wall("700, 0, -150", "20, 100, 700");
        wall("100, 0, -500", "1200, 100, 20");
        wall("0, 0, 1200", "300, 180, 100");
        wall("1300, 0, 0", "20, 100, 600");
        wall("-900, 0, 1200", "100, 180, 60");
        Begin(text);
    }

    // Where she is led from there, within a second.
    qmVector FindWay(const qmVector& place, const qmVector& goal) {
        m_pxGirl->m_pxWorldTransform->m_xPosition = place;
        std::optional<qmVector> next;
        for (int frame = 0; frame < 60; ++frame) next = m_xWay.FindNext(*m_pxGirl, goal);
        return qmVectorNormalise(next.value_or(place) - place);
    }

    CShownWay m_xWay;
};
}  // namespace

TEST_F(ShownWay, LeadsToTheFirstCorner) {
    struct {
        qmVector m_xFrom, m_xTo, m_xCorner;
        bool m_bStraight;
    } cases[] = {
        {{-200, 0, 0}, {500, 0, -300}, {500, 0, -300}, true},
        {{0, 0, 0}, {0, 0, 500}, {330, 0, 200}, false},  // out through the gap, not over the wall
        {{0, 0, 500}, {0, 0, 0}, {330, 0, 200}, false},
        {{400, 0, 0}, {400, 0, 600}, {400, 0, 600}, true},
        {{-880, 0, 1000}, {-900, 0, 1500}, {-900, 0, 1500}, true},  // round the flower box she finds by herself
        {{1100, 0, 0}, {1300, 0, 0}, {1300, 0, 0}, true},           // to what stands in the way itself
    };
    for (const auto& c : cases) {
        m_xWay = {};
        const qmVector way = FindWay(c.m_xFrom, c.m_xTo);
        EXPECT_GT(qmDot(way, qmVectorNormalise(c.m_xCorner - c.m_xFrom)), 0.98f) << c.m_xFrom.x << " " << c.m_xTo.z;
        EXPECT_EQ(m_xWay.GetDetour() < 1.1f, c.m_bStraight) << c.m_xFrom.x << " " << c.m_xTo.z;
    }
}

// Before the block she goes a little to and fro.
TEST_F(ShownWay, KeepsToOneSideUntilTheOtherIsClearlyShorter) {
    const qmVector goal{0, 0, 1600};
    EXPECT_GT(FindWay({40, 0, 1050}, goal).x, 0);
    EXPECT_GT(FindWay({-20, 0, 1050}, goal).x, 0);
    FindWay({-260, 0, 1050}, goal);
    EXPECT_LT(m_xWay.GetDetour(), 1.1f);
}
