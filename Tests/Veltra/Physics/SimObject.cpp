#include "Veltra/Physics/SimObject.h"

#include "Quessa/Physics/Simulation.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Physics/Joint.h"

constexpr const char* Things = R"(
unitScale: 100
sectors:
  - name: World
    nodes:
      - {keyword: collision_node, name: Group}
      - {keyword: simulation_object, name: Ground, body: {SimBodyPlane: {moving: no}}}
      - {keyword: simulation_object, name: Ball, placement: {position: [0, 150, 0]}, body: {SimBodySphere: {radius: 30}}}
      - {keyword: simulation_object, name: Door, placement: {position: [500, 100, 0]}, body: {SimBodyBox: {size: [80, 160, 10]}}}
      - {keyword: joint, name: Hinge, kind: hinge, first: Door, anchor: [460, 100, 0], placement: {position: [460, 100, 0]}, axes: ["y", x, z]}
      - {keyword: simulation, name: Physics}
)";

struct SimObject : WorldTest {
    CVWorldNodeSimObject& Get(const char* name) {
        return dynamic_cast<CVWorldNodeSimObject&>(*m_pxWorld->FindNode(name));
    }

    void TearDown() override {
        m_pxWorld = nullptr;
        WorldTest::TearDown();
    }

    Ref<CVMode_World> m_pxWorld = Load(Things);
};

TEST_F(SimObject, FollowsItsBodyAndItsBodyFollowsIt) {
    CVWorldNodeSimObject& ball = Get("Ball");
    Run(180);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 30, 2);
    EXPECT_TRUE(ball.GetBody()->m_iState & qcBodyDisabled);  // it sleeps

    ball.Move({100, 70, 0});
    Run(1);
    EXPECT_FALSE(ball.GetBody()->m_iState & qcBodyDisabled);
    EXPECT_NEAR(ball.GetBody()->m_xPosition.x, 100, 1);
    Run(180);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.x, 100, 5);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 30, 2);

    ball.SetDetached(true);
    ball.Move({0, 70, 0});
    Run(60);
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.y, 100, 2);
}

TEST_F(SimObject, MeetsRays) {
    CVSector& sector = *m_pxWorld->GetGlobalSector();
    auto hit = sector.RayCast({0, 500, 0}, {0, -1000, 0});
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->m_pxBody, Get("Ball").GetBody());
    hit = sector.RayCast({0, 500, 0}, {0, -1000, 0}, &Get("Ball"));
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->m_pxBody, Get("Ground").GetBody());
    EXPECT_FALSE(sector.RayCast({0, 500, 0}, {0, 100, 0}));
}

// In any order; the memory checker watches.
TEST_F(SimObject, GoesBeforeOrAfterAllItHangsOn) {
    const char* orders[][4] = {{"Physics", "Door", "Hinge", "Ball"},
                               {"Hinge", "Physics", "Door", "Group"},
                               {"Door", "Hinge", "Ground", "Physics"}};
    for (const auto& order : orders) {
        for (const char* name : order) {
            m_pxWorld->FindNode(name)->Destroy();
            Run(2);
        }
        m_pxWorld = Load(Things);
    }
}
