/*
 * Loads one small world of rooms joined by portals and checks which rooms are drawn, which room a
 * node or the camera is in, and how far a light reaches. Lamps append their names to a shared
 * string when they are drawn, so its text gives both what was seen and in which order. The fixture
 * registers the lamp's class, loads the world and puts the camera's start in the hall. Tests then
 * move nodes or change portals, run some frames, and compare.
 */
#include "Tests/Quessa/Maths/Near.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/Nodes/Room.h"

static std::string s_sSeen;

// Tells when it is drawn.
class Lamp : public CVWorldNodeRefPoint {
public:
    // One pass, so that a lamp drawn once leaves its name once.
    Lamp() { m_iPasses = CVPassSolid; }
    void RenderPass(CVPass, const CVPortalView*) override { s_sSeen += GetName() + " "; }
};

// A hall; a kitchen 1000 before it, and a cellar behind that. The kitchen door lies 500 before the camera, with a hatch
// beside it that is shut. A window in the hall's right wall shows an island far away.
static const char FourRooms[] = R"(
sectors:
  - nodes:
      - {keyword: camera, name: Camera}
      - keyword: room
        name: Hall
        portals: [Hatch, Kitchen Door, Window]
        children:
          - {keyword: refpoint, class: Lamp, name: hall, placement: {position: [0, 0, 300]}}
          - keyword: refpoint
            name: Ball
            crossesPortals: yes
            placement: {position: [0, 0, 400]}
            children: [{keyword: refpoint, name: Ribbon, attachment: {node: Ball}}]
      - keyword: room
        name: Kitchen
        portals: [Hatch, Kitchen Door, Cellar Door]
        atmosphere: {ownFogAndClearColour: yes, clearColour: [9, 8, 7]}
        children:
          - {keyword: refpoint, class: Lamp, name: kitchen, placement: {position: [0, 0, 1000]}}
          - {keyword: refpoint, class: Lamp, name: hidden, placement: {position: [600, 0, 1000]}}
          - {keyword: dynamic_light, name: Oven, kind: point, falloff: 0.01, placement: {position: [0, 0, 600]}}
      - keyword: room
        name: Cellar
        portals: [Cellar Door]
        children: [{keyword: refpoint, class: Lamp, name: cellar, placement: {position: [0, 0, 2000]}}]
      - keyword: room
        name: Island
        children: [{keyword: refpoint, class: Lamp, name: island, placement: {position: [90000, 0, 300]}}]
      # Their fronts face the room that the camera comes from.
      - {keyword: portal, name: Kitchen Door, firstRoom: Kitchen, secondRoom: Hall, placement: {position: [0, 0, 500]}}
      - keyword: portal
        name: Hatch
        firstRoom: Kitchen
        secondRoom: Hall
        transparentFromSecond: no
        placement: {position: [-300, 0, 500]}
      - {keyword: portal, name: Cellar Door, firstRoom: Cellar, secondRoom: Kitchen, passed: {maximumV: 20}, placement: {position: [0, 0, 1500]}}
      - keyword: portal
        name: Window
        axis: 2
        firstRoom: Hall
        secondRoom: Island
        destination: Shore
        placement: {position: [300, 0, 300]}
      - {keyword: refpoint, name: Shore, placement: {position: [89900, 0, 300]}}
  - {name: Attic, nodes: [{keyword: room, name: Loft}]}
)";

class Rooms : public WorldTest {
protected:
    Rooms() {
        // Must precede loading, as the template names this class; a node of an unknown class would
        // still load, but write nothing.
        m_pxEngine->m_xNodes.RegisterClass<Lamp>("Lamp");
        m_pxWorld = Load(FourRooms);
        m_pxWorld->SetCurrentRoom(Get<CVWorldNodeRoom>("Hall"));
    }
    // Gives null if the name is unknown or the node is of another class. The tests use the result
    // unchecked.
    template <class T = CVWorldNodeAdvanced>
    T* Get(const char* name) {
        return dynamic_cast<T*>(m_pxWorld->FindNode(name));
    }
    // The angle is in radians around the vertical axis: 0 looks along z, and pi / 2 gives (1, 0,
    // 0), along x.
    std::string Look(const qmVector& from, float angle) {
        const qmVector ahead{std::sin(angle), 0, std::cos(angle)};
        Get("Camera")->m_pxLocalTransform->PlaceLookingAt(from, from + ahead);
        // These frames let the camera's new place take effect; what they draw is thrown away, so
        // that the result holds one frame's names.
        Run(2);
        s_sSeen.clear();
        Run(1);
        return s_sSeen;
    }

    Ref<CVMode_World> m_pxWorld;
};

TEST_F(Rooms, AreSeenThroughPortals) {
    // The line to the hidden lamp at (600, 0, 1000) meets the door's plane z = 500 at x = 300, too
    // far beside the door to be seen through it.
    EXPECT_EQ(Look({}, 0), "hall kitchen cellar ");
    EXPECT_EQ(Look({}, qmPi), "");
    // The hatch comes first and shows the kitchen, too, but not what lies behind it.
    Get<CVWorldNodePortal>("Hatch")->SetTransparent(true);
    // The kitchen is now seen through two portals, yet its lamp is drawn once.
    EXPECT_EQ(Look({}, 0), "hall kitchen hidden cellar ");
    Get<CVWorldNodePortal>("Hatch")->SetTransparent(false);
    // Portals shut from the farthest to the nearest, so each step takes away just one room.
    Get<CVWorldNodePortal>("Cellar Door")->SetTransparent(false);
    EXPECT_EQ(Look({}, 0), "hall kitchen ");
    Get<CVWorldNodePortal>("Kitchen Door")->SetTransparent(false);
    EXPECT_EQ(Look({}, 0), "hall ");

    // What lies behind the window stands somewhere else.
    EXPECT_EQ(Look({0, 0, 300}, qmPi / 2), "hall island ");
}

TEST_F(Rooms, HoldThemselvesAndTheirLight) {
    Run(2);
    EXPECT_EQ(Get("Kitchen")->GetRoom(), Get("Kitchen"));
    EXPECT_EQ(Get("Loft")->GetRoom(), nullptr);  // empty
    EXPECT_TRUE(m_pxWorld->GetGlobalSector()->IsSeen());
    // No portal of this world leads to the attic's one room.
    EXPECT_FALSE(m_pxWorld->FindSector("Attic")->IsSeen());

    // The oven stands behind the kitchen door, and far from the cellar's.
    auto& oven = *Get<CVWorldNodeLight>("Oven");
    // From the oven it is 100 to the kitchen door and 900 to the cellar's. The first pair is
    // spelled out because the list's type is deduced from it.
    for (auto [room, isLit] : {std::pair("Kitchen", true), {"Hall", true}, {"Cellar", false}, {"Island", false}})
        EXPECT_EQ(oven.ReachesRoom(*Get<CVWorldNodeRoom>(room)), isLit) << room;
}

TEST_F(Rooms, GetNewPortals) {
    auto portal = MakeRef<CVPortalRecord>();
    portal->m_pxFirstRoom = Get("Loft")->GetRef();
    portal->m_pxSecondRoom = Get("Hall")->GetRef();
    portal->m_xPlacement.m_xPosition = {0, 0, 350};
    m_pxWorld->CreateNodeAtRuntime(*m_pxWorld->GetGlobalSector(), nullptr,
                                   {.m_xNodeClass = "CVWorldNodePortal", .m_pxRecord = portal});
    // The ball starts at 400, already past the new portal's plane at 350 but still in the hall. It
    // goes back to 300 first, so that the next move is a passage from the hall's side.
    auto* ball = Get("Ball");
    ball->m_pxLocalTransform->m_xPosition = {0, 0, 300};
    ball->TransformChanged();
    Run(1);
    EXPECT_EQ(ball->GetRoom(), Get("Hall"));
    ball->m_pxLocalTransform->m_xPosition = {0, 0, 400};
    Run(2);
    EXPECT_EQ(ball->GetRoom(), Get("Loft"));

    // The way back leads into a sector that has had its turn in the frame: what hangs on the ball comes along at once.
    ball->m_pxLocalTransform->m_xPosition = {0, 0, 300};
    Run(1);
    EXPECT_EQ(ball->GetRoom(), Get("Hall"));
    // The ribbon hangs on the ball without an offset, so it must be at the ball's own place; one
    // frame late, it would still be at 400.
    ExpectNear(Get("Ribbon")->m_pxWorldTransform->m_xPosition, {0, 0, 300});
}

TEST_F(Rooms, ArePassedThroughPortals) {
    const auto& door = *Get<CVWorldNodePortal>("Cellar Door");  // out of the cellar
    // Both points lie 100 from the door's plane at z = 1500 and at height 30, above the door's
    // maximumV of 20. Subtracting the step brings them down to height 0.
    const qmVector behind{0, 30, 1600}, before{0, 30, 1400}, step{0, 30, 0};
    EXPECT_TRUE(door.Crosses(behind - step, before - step));
    EXPECT_FALSE(door.Crosses(before - step, behind - step));
    // The third argument admits the way from the second room to the first, too.
    EXPECT_TRUE(door.Crosses(before - step, behind - step, true));
    EXPECT_FALSE(door.Crosses(behind, before)) << "one only sees through up there";
    // The fourth argument lifts the limit of height.
    EXPECT_TRUE(door.Crosses(behind, before, false, true));

    auto* ball = Get("Ball");
    ball->m_pxLocalTransform->m_xPosition = {0, 0, 500};
    // A step that ends on the plane does not pass it, but one that starts there does, so a stop at
    // 500 neither loses the passage nor counts it twice.
    Run(1);
    EXPECT_EQ(ball->GetRoom(), Get("Hall")) << "on the threshold, from where it gets through as well";
    ball->m_pxLocalTransform->m_xPosition = {0, 0, 600};
    Run(1);
    EXPECT_EQ(ball->GetRoom(), Get("Kitchen"));
    // The way from (0, 0, 600) meets the plane at x = 100, outside the door. The ball ends on the
    // hall's side and stays in the kitchen all the same: passages decide the room, not positions.
    ball->m_pxLocalTransform->m_xPosition = {200, 0, 400};  // beside the door
    Run(1);
    EXPECT_EQ(ball->GetRoom(), Get("Kitchen"));

    Look({}, 0);
    EXPECT_EQ(m_pxWorld->GetCurrentRoom(), Get("Hall"));
    Look({0, 0, 700}, 0);
    EXPECT_EQ(m_pxWorld->GetCurrentRoom(), Get("Kitchen"));
    EXPECT_EQ(m_pxWorld->m_pxDisplayContext->GetClearColour().r, 9);
    // The step from 700 to 1700 goes right through the cellar door at a height that would let it
    // pass, so the room stays the same because of this call.
    Get<CVWorldNodePortal>("Cellar Door")->SetPassable(false);
    Look({0, 0, 1700}, 0);
    EXPECT_EQ(m_pxWorld->GetCurrentRoom(), Get("Kitchen"));
}
