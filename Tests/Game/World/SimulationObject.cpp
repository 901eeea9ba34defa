/*
 * Runs small worlds written as text and checks what objects with bodies do in them: falling,
 * meeting others, being pushed, frozen, saved and restored, and what ray and shape casts find.
 * Each test gives its sectors to Begin and looks nodes up by name, and where time matters it lets
 * frames pass with Run. Contacts are found while frames run, so a body changed by hand needs a
 * frame before its contacts are asked about. Packages are packed before Begin loads the world that
 * needs them.
 */
#include "Game/World/SimulationObject.h"

#include "Game/App/Classes.h"
#include "Game/Save/SavedPlace.h"
#include "Game/World/Classes.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Physics/Simulation.h"
#include "Tests/Quessa/Physics/SmallSystem.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/LightMatrixWriter.h"
#include "Veltra/Physics/CollisionNode.h"
#include "Veltra/Physics/Simulation.h"

namespace {

// Passes through whoever it names.
class Ghost : public CSimulationObject {
public:
    Ghost() { m_bHandlesContacts = m_bHandlesPairs = true; }
    // False lets the two pass through each other, true keeps the contact: only Crate is let
    // through, and each name is written down in the order of meeting.
    bool HandleContact(CVWorldNode* other) override {
        s_sMet += other->GetName() + " ";
        return other->GetName() != "Crate";
    }
    bool HandlePair(CVWorldNode* other) override {
        ++s_iTouches;
        return other->GetName() != "Crate";
    }

    using CSimulationObject::GetAmbientColour;

    // Shared by all Ghosts and kept between tests in one program, so a test that reads the names
    // clears them first.
    static inline std::string s_sMet;
    static inline int s_iTouches = 0;
};

class SimulationObject : public WorldTest {
protected:
    SimulationObject() {
        CRegisterWorldClasses({});
        m_pxEngine->m_xNodes.RegisterClass<Ghost>("Ghost");
    }
    // A failed ASSERT_TRUE leaves only this helper, and the test that called it goes on.
    void Begin(const std::string& sectors) {
        m_pxWorld = Load<CGameMode_World>("unitScale: 100\n" + sectors);
        ASSERT_TRUE(m_pxWorld->IsRunning());
    }
    CSimulationObject& Get(const char* name) { return dynamic_cast<CSimulationObject&>(*m_pxWorld->FindNode(name)); }

    Ref<CGameMode_World> m_pxWorld;
};

}  // namespace

// The ground goes and comes with the sector's package.
TEST_F(SimulationObject, StaysWhileItsSectorIsAway) {
    Pack("test_World", {{1, qkResourceKind::Any, {0}}});
    Pack("test_Park", {{1, qkResourceKind::Any, {0}}});
    Begin(R"(
streams: yes
sectors:
  - {name: World, nodes: [{keyword: simulation, name: Physics}, {keyword: collision_node, name: Group}]}
  - name: Park
    streamedIn: no
    nodes:
      - {keyword: simulation_object, class: CSimulationObject, name: Ground, body: {SimBodyPlane: {moving: no, streamed: yes}}}
      - {keyword: simulation_object, class: CSimulationObject, name: Ball, placement: {position: [0, 100, 0]}, body: {SimBodySphere: {radius: 30, noDisable: yes}}}
)");
    // Park is not streamed in, so the ground has no body and the ball hangs at its starting height
    // of 100 instead of falling.
    Run(30);
    EXPECT_FALSE(Get("Ground").GetBody());
    EXPECT_EQ(Get("Ball").GetBody()->m_xPosition.y, 100);
    auto& group = dynamic_cast<CVWorldNodeCollisionNode&>(*m_pxWorld->FindNode("Group"));
    // The group is given while the ground has no body yet, and has to reach the body that is made
    // once Park comes in.
    for (const char* name : {"Ground", "Ball"}) Get(name).SetCollisionGroup(group);
    CVSector& park = *m_pxWorld->FindSector("Park");
    park.SetAlwaysStreamed(true);
    Run(120);
    EXPECT_NEAR(Get("Ball").GetBody()->m_xPosition.y, 30, 2);
    for (const char* name : {"Ground", "Ball"})
        EXPECT_EQ(Get(name).GetBody()->m_pxNode->m_pxParent, group.GetCollisionNode()) << name;
    park.SetAlwaysStreamed(false);
    Run(60);
    EXPECT_FALSE(Get("Ground").GetBody());
    // The ball has to stay at 30 though it is given a speed: with the ground's body gone, a ball
    // left to gravity would drop away from there.
    Get("Ball").SetVelocity({0, 3, 0});
    Run(30);
    EXPECT_NEAR(Get("Ball").GetBody()->m_xPosition.y, 30, 2);
}

TEST_F(SimulationObject, AsksWhomItMeets) {
    Begin(R"(
sectors:
  - nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, class: CSimulationObject, name: Ground, body: {SimBodyPlane: {moving: no}}}
      - {keyword: simulation_object, name: Crate, placement: {position: [0, 150, 0]}, body: {SimBodyBox: {moving: no, size: [200, 20, 200]}}}
      - {keyword: simulation_object, class: Ghost, name: Ghost, placement: {position: [0, 250, 0]}, body: {SimBodySphere: {radius: 30}}}
)");
    Ghost::s_sMet.clear();
    Run(120);
    // The crate is a fixed box from 140 to 160, in the way of a fall from 250. Coming to rest at
    // 30, the sphere's radius, means that the ghost went through it and was stopped by the ground.
    EXPECT_NEAR(Get("Ghost").GetBody()->m_xPosition.y, 30, 2);
    EXPECT_EQ(Ghost::s_sMet.find("Crate "), 0u);
    EXPECT_NE(Ghost::s_sMet.find("Ground "), std::string::npos);
    EXPECT_GT(Ghost::s_iTouches, 0);
}

TEST_F(SimulationObject, IsPushed) {
    Begin(R"(
sectors:
  - nodes:
      - {keyword: simulation, name: Physics, gravity: [0, 0, 0]}
      - {keyword: simulation_object, class: CSimulationObject, name: Ball, body: {SimBodySphere: {radius: 30, mass: 2}}}
)");
    CSimulationObject& ball = Get("Ball");
    ball.AddImpulse({200, 0, 0});
    // An impulse of 200 on a mass of 2 gives a speed of 100, and without a point there is no
    // turning.
    EXPECT_EQ(ball.GetBodyVelocity(), (qmVector{100, 0, 0}));
    EXPECT_EQ(ball.GetBody()->m_xAngularVelocity, qmVector());
    const qmVector far{0, 5000, 0}, near{0, 30, 0};
    ball.AddImpulse({200, 0, 0}, nullptr, &far);  // as if on its surface
    const float turn = ball.GetBody()->m_xAngularVelocity.z;
    EXPECT_NE(turn, 0);
    // The opposite push at 30, the ball's radius, undoes the whole turn, so the point at 5000 must
    // have counted as one at 30. The speed is back at 100 as well.
    ball.AddImpulse({-200, 0, 0}, nullptr, &near);
    EXPECT_NEAR(ball.GetBody()->m_xAngularVelocity.z, 0, 1e-3f);
    Run(30);
    // Half a second at a speed of 100, as 30 frames are run at 60 a second, leads to 50.
    EXPECT_NEAR(ball.m_pxWorldTransform->m_xPosition.x, 50, 5);
    EXPECT_TRUE(ball.SetFrozen(true));
    EXPECT_FALSE(ball.SetFrozen(true));
    // Detaching, attaching again and changing the parent must not wake a frozen body.
    for (bool detached : {true, false}) ball.SetDetached(detached);
    ball.SetParent(m_pxWorld->FindNode("Physics"));
    EXPECT_TRUE(ball.GetBody()->m_iState & qcBodyHeld) << "it is still frozen";
}

TEST_F(SimulationObject, KnowsWhatItStandsOn) {
    Begin(R"(
sectors:
  - nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Ground, body: {SimBodyPlane: {moving: no}}}
      - {keyword: simulation_object, class: CSimulationObject, name: Ball, placement: {position: [0, 31, 0]}, body: {SimBodySphere: {radius: 30, noDisable: yes}}}
)");
    Run(60);
    qcBody& ground = *dynamic_cast<CVWorldNodeSimObject&>(*m_pxWorld->FindNode("Ground")).GetBody();
    // Materials map to surfaces: 3, 12, 20 and 22 stay themselves, while 0, 13 and 23 come out as
    // 15. The ball's contact and the ray have to agree on it.
    for (auto [material, surface] : {std::pair{0, 15}, {3, 3}, {12, 12}, {13, 15}, {20, 20}, {22, 22}, {23, 15}}) {
        ground.m_iMaterial = material;
        // One frame lets the ball's contact be found anew with the material just set.
        Run(1);
        EXPECT_EQ(Get("Ball").GetGroundSurface(), surface);
        // x = 200 is well beside the ball of radius 30, so the ray from 50 meets just the plane,
        // after 50 of its 100.
        std::vector<CHit> hits = CRayCast(*m_pxWorld, {200, 50, 0}, {0, -100, 0});
        ASSERT_EQ(hits.size(), 1u);
        EXPECT_EQ(hits[0].m_iSurface, surface);
        EXPECT_EQ(hits[0].m_pxBody, &ground);
        EXPECT_NEAR(hits[0].m_fDistance, 50, 0.1f);
    }
    EXPECT_TRUE(CRayCast(*m_pxWorld, {200, 50, 0}, {0, -100, 0}, {.m_pxIgnoredBody = &ground}).empty());
    Get("Ball").GetBody()->m_xPosition.y = 500;
    Run(1);
    EXPECT_FALSE(Get("Ball").GetGroundSurface());
}

TEST_F(SimulationObject, ShapesWithoutAnInsideArentCast) {
    Begin(R"(
sectors:
  - nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Ground, body: {SimBodyPlane: {moving: no}}}
)");
    using enum qcGeometryType;
    // Both spheres sweep from 50 down to -50 and would touch the plane after 40; the shell alone
    // reports nothing.
    for (auto [type, hits] : {std::pair{Sphere, 1u}, {SphereShell, 0u}})
        EXPECT_EQ(CShapeCast(*m_pxWorld, {type, qcSphereData{{}, 10}}, {0, 50, 0}, {0, -100, 0}).size(), hits);
}

TEST_F(SimulationObject, StandsStillWithAllItsBodies) {
    Pack("test_World", {{Name("chain"), qkResourceKind::SimulationData, SmallSystemFile()}});
    Begin(R"(
streams: yes
sectors:
  - name: World
    nodes:
      - {keyword: simulation, name: Physics, gravity: [0, 0, 0]}
      - {keyword: simulation_object, class: CSimulationObject, name: Chain, physics: system, data: chain, body: SimSystem}
)");
    // The chain's data comes from the sector's streamed package, so some frames pass before its
    // system is there.
    Run(10);
    CSimulationObject& chain = Get("Chain");
    ASSERT_TRUE(chain.GetSystem());
    for (const qcBodyPtr& body : chain.GetSystem()->m_apxBodies) body->m_xAngularVelocity = {0, 5, 0};
    chain.ResetMotion();
    for (const qcBodyPtr& body : chain.GetSystem()->m_apxBodies) EXPECT_EQ(body->m_xAngularVelocity, qmVector());
    for (auto state : {qcDriveMode::Pulled, qcDriveMode::Physics}) {
        chain.SetSystemState(state);
        EXPECT_EQ(chain.GetSystem()->m_eDriveMode, state);
    }
}

TEST_F(SimulationObject, WorldsMayLeaveOutPlacesAndSettings) {
    CRegisterGameClasses();
    Begin(R"(
sectors:
  - name: World
    nodes:
      - {keyword: prop, name: Nowhere, class: CNPC, placementKind: 0}
      - {keyword: group, name: Menu, class: COverlayMenu}
      - {keyword: refpoint, name: Sale, class: CFakeSale, timerRuns: yes}
      - {keyword: refpoint, name: Clothes, class: CEventClothes, timerRuns: yes}
      - {keyword: datatable, name: Beats, class: CBringBackTheBeatz, timerRuns: yes}
)");
    Run(3);
    EXPECT_TRUE(m_pxWorld->IsRunning());
}

TEST_F(SimulationObject, IsWhereItsSaveHasIt) {
    Begin(R"(
sectors:
  - {name: World, nodes: [{keyword: simulation_object, name: Crate, entityClass: Simulation Object}, {keyword: refpoint, name: Cart}]}
)");
    // NaN makes every ordered comparison false, so a range check that merely looks for values too
    // large would let it through.
    constexpr float Nowhere = std::numeric_limits<float>::quiet_NaN();
    const struct {
        qmVector m_xPosition;
        qmQuat m_xRotation;
        bool m_bFits;
    } cases[] = {{{-20000, 90, 15}, {}, true},
                 {{0, 0, 1e9f}, {}, false},
                 {{0, Nowhere, 0}, {}, false},
                 {{}, {0, Nowhere, 0, 1}, false}};
    for (const auto& [position, rotation, fits] : cases) {
        CSimulationObject::Place place = Get("Crate").GetOwnPlace();
        place.m_xPosition = position;
        place.m_xRotation = rotation;
        place.m_xParent = m_pxWorld->FindNode("Cart")->GetRef();
        ByteWriter writer;
        CWritePlace(writer, place);
        ByteReader reader(writer.Bytes());
        // Reading, not writing, turns a bad place away: it throws before GoTo could move the
        // crate.
        if (!fits) {
            EXPECT_THROW(CReadPlace(reader, *m_pxWorld), qkDamagedData);
            continue;
        }
        Get("Crate").GoTo(CReadPlace(reader, *m_pxWorld));
        EXPECT_EQ(Get("Crate").GetParent(), m_pxWorld->FindNode("Cart"));
        EXPECT_EQ(Get("Crate").m_pxLocalTransform->m_xPosition, position);
    }
}

TEST_F(SimulationObject, ReturnsFromASceneUnlessItIsToStay) {
    Begin("sectors: [{nodes: [{keyword: simulation_object, class: CSimulationObject, name: Crate}]}]");
    CSimulationObject& crate = Get("Crate");
    // True has to come first: it puts the crate back at 0, the value that it saved. After false
    // the crate stays at 70, which a following true would save and return to.
    for (bool returns : {true, false}) {
        crate.SaveTransform(returns);
        crate.SetPosition({70, 0, 0});
        crate.RestoreTransform();
        EXPECT_EQ(crate.m_pxLocalTransform->m_xPosition.x, returns ? 0 : 70);
    }
}

TEST_F(SimulationObject, ALightMatrixShinesOnItWhereItIs) {
    Pack("lamps", {{Name("Lamps"), qkResourceKind::LightMatrix, WriteLightMatrix({2, 1, {{20}, {120}}}, 1)}});
    m_pxEngine->m_xPackages.RequestByName("lamps", 4, nullptr);
    Begin(R"(
sectors:
  - nodes:
      - {keyword: light_matrix, name: Lamps, maximum: [100, 100, 100]}
      - {keyword: simulation_object, class: Ghost, name: Ghost, placement: {position: [50, 5, 5]}}
)");
    Run(10);
    auto& ghost = dynamic_cast<Ghost&>(Get("Ghost"));
    // 50 lies halfway between the two lights: (20 + 120) / 2 = 70, of which half, 35, arrives.
    // Beyond the edge 120 alone counts and gives 60.
    EXPECT_EQ(ghost.GetAmbientColour(), (qColour{35, 0, 0, 127}));
    ghost.Teleport({500, 5, 5}, {});
    Run(1);
    EXPECT_EQ(ghost.GetAmbientColour(), (qColour{60, 0, 0, 127})) << "as at the edge";
}

TEST_F(SimulationObject, LiesOnNobodysHead) {
    Begin(R"(
sectors:
  - name: World
    nodes:
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Floor, body: {SimBodyBox: {moving: no, size: [400, 40, 400], offset: [0, -20, 0]}}}
      - {keyword: simulation_object, name: Somebody, body: {SimBodyBox: {size: [40, 160, 40], offset: [0, 80, 0]}}}
)");
    Run(2);
    // The floor's top is at 0, as its height of 40 is centred on -20. Somebody fills 0 to 160
    // around the starting point at 50, and must be looked through.
    std::optional<CHit> ground = CFindGround(*m_pxWorld, {0, 50, 0}, 400, 400);
    ASSERT_TRUE(ground);
    EXPECT_NEAR(ground->m_xPoint.y, 0, 1);
}

// Twice as much gravity needs springs that are twice as hard, or everybody would sink deeper into the ground.
TEST_F(SimulationObject, MeetsHarderSpringsThanThoseOfTheEngine) {
    Begin(R"(
sectors:
  - {name: World, nodes: [{keyword: simulation, name: Earth}, {keyword: simulation, name: Heavy, gravity: [0, -19.6, 0]}]}
)");
    auto get = [&](const char* name) -> const qcSimulation& {
        return *dynamic_cast<CVWorldNodeSimulation&>(*m_pxWorld->FindNode(name)).GetSimulation();
    };
    // Spring and gravity keep their ratio: 3920 / 9.8 = 400 and 7840 / 19.6 = 400.
    EXPECT_FLOAT_EQ(get("Earth").m_fContactSpring, 3920);
    EXPECT_FLOAT_EQ(get("Heavy").m_fContactSpring, 7840);
    EXPECT_FLOAT_EQ(get("Earth").m_fJointSpring, 2000);
    EXPECT_FLOAT_EQ(get("Earth").m_fJointErrorGain, 72);
}

TEST_F(SimulationObject, TurnsAndRests) {
    Begin(R"(
sectors:
  - nodes:
      - {keyword: simulation_object, name: Sign, physics: none, entityClass: {Simulation Object: {spinAngle: 90, spinTime: 0.5, spinRest: 1, spinAxis: 1}}}
)");
    const CVTransform& sign = *Get("Sign").m_pxWorldTransform;
    // The angle between the z axis at the start and now lies between 0 and 180, so a turn of 190
    // would read as 170.
    auto turned = [&] { return qmDegrees(qmAngleBetween(qmQuatAxisZ({}), qmQuatAxisZ(sign.m_xRotation))); };
    // At 60 frames a second a turn takes 30 frames and the rest 60. Frames 40 and 80 both lie in
    // the first rest, and 125 is just past the second turn, which ends at 120.
    Run(40);
    EXPECT_NEAR(turned(), 90, 8);
    Run(40);
    EXPECT_NEAR(turned(), 90, 8);
    Run(45);
    EXPECT_NEAR(turned(), 180, 16);
}
