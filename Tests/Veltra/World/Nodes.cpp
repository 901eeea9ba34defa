/*
 * Loads nodes from short templates and checks how they are placed, moved, attached, reparented,
 * copied, created and destroyed, and what the special kinds do: groups, data tables, cameras,
 * controllers, splines and triggers. The fixture keeps the loaded world, and the tests fetch nodes
 * from it by name. A change to a node's local transform reaches its world transform and its
 * followers when frames are run, so most checks on places come after a Run.
 */
#include "Quessa/Sound/Listener.h"
#include "Tests/Quessa/Maths/Near.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Records/Classes/Cameras.h"
#include "Veltra/Records/Classes/Simulation.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/Nodes/Camera.h"
#include "Veltra/World/Nodes/Controller.h"
#include "Veltra/World/Nodes/DataTable.h"
#include "Veltra/World/Nodes/Group.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/Nodes/RefPoint.h"
#include "Veltra/World/Nodes/Spline.h"
#include "Veltra/World/Nodes/TextHolder.h"
#include "Veltra/World/Nodes/Triggers.h"

class Nodes : public WorldTest {
protected:
    // All nodes of one sector.
    void LoadNodes(const std::string& nodes) { m_pxWorld = Load("lights: 2\nsectors: [{nodes: [" + nodes + "]}]"); }

    // The name must belong to a node of type T, since the result of the cast is dereferenced at
    // once.
    template <class T = CVWorldNodeAdvanced>
    T& Get(const char* name) {
        return *dynamic_cast<T*>(m_pxWorld->FindNode(name));
    }

    // Keeps the world, and with it the nodes that Get returns references to, alive for the length
    // of the test.
    Ref<CVMode_World> m_pxWorld;
};

TEST_F(Nodes, HaveAPlace) {
    LoadNodes(R"(
{keyword: refpoint, name: Moving, placement: {position: [1, 2, 3], scale: [1, 2, 1]}, boundsMinimum: [-1, -2, -3],
 boundsMaximum: [4, 1, 1]},
{keyword: node, name: Plain, placement: {rotation: [0, 0, 0, -1]}},
{keyword: refpoint, name: Nowhere, placementKind: 0, boundsMaximum: [4, 1, 1]})");
    auto &moving = Get("Moving"), &nowhere = Get("Nowhere");
    EXPECT_NE(moving.m_pxWorldTransform, moving.m_pxLocalTransform);
    // The radius reaches the farthest corner, taking the larger extent on each axis: 4, 2 and 3.
    // It grows with the largest scale, 2, which gives about 10.8.
    EXPECT_FLOAT_EQ(moving.m_fRadius, std::sqrt(16.f + 4 + 9) * 2);
    // Without a placement the bounds do not count, and the radius is 1.
    EXPECT_EQ(nowhere.m_fRadius, 1);
    EXPECT_FALSE(nowhere.m_pxWorldTransform);

    auto& plain = Get<CVWorldNode>("Plain");
    EXPECT_TRUE(plain.Has(CVNodeStatic));
    // A node that never moves needs no second transform, so its local and world transforms are one
    // object.
    EXPECT_EQ(plain.m_pxWorldTransform, plain.m_pxLocalTransform);
    // The quaternion 0, 0, 0, -1 turns nothing, just like 0, 0, 0, 1, and must not count as a
    // rotation.
    EXPECT_FALSE(plain.m_pxWorldTransform->m_bRotated);
}

TEST_F(Nodes, MoveByTheirVelocity) {
    LoadNodes("{keyword: refpoint, name: A}, {keyword: refpoint, name: B, enabled: no}");
    for (const char* name : {"A", "B"}) {
        auto mover = RefCast<CVMovingTransform>(Get(name).m_pxWorldTransform);
        mover->m_xVelocity = {1, 0, 0};
        mover->m_xAcceleration = {0, 2, 0};
    }
    for (int frame = 0; frame < 3; ++frame) Run(1);
    // After a time of 3, velocity 1 gives x = 3 and acceleration 2 gives y = 2 * 3 * 3 / 2 = 9.
    // The disabled node below stays where it was.
    ExpectNear(Get("A").m_pxWorldTransform->m_xPosition, {3, 9, 0}, 0.03f);
    ExpectNear(Get("B").m_pxWorldTransform->m_xPosition, {});
}

TEST_F(Nodes, FollowOthers) {
    // The attachment says cart and the node is called Cart: names are matched without regard to
    // case.
    LoadNodes(R"(
{keyword: refpoint, name: Cart, placement: {position: [10, 0, 0]}},
{keyword: refpoint, name: Load, placement: {position: [0, 5, 0]}, attachment: {node: cart, rotation: no, offset: {position: [0, 1, 0]}}},
{keyword: refpoint, name: Rope, placement: {position: [10, 0, 7]}})");
    auto &cart = Get("Cart"), &load = Get("Load"), &rope = Get("Rope");
    // Keeps the distance the two have at this moment, 0, 0, 7, as the offset. It turns with the
    // cart from here on.
    rope.AttachTo(cart, {}, {.m_bKeepOffset = true});
    cart.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmPi / 2);
    cart.m_pxLocalTransform->m_xPosition = {20, 0, 0};
    Run(2);
    // The load sits at the cart plus its offset of 0, 1, 0. Its own placement of 0, 5, 0 plays no
    // part, and with rotation switched off it does not turn with the cart.
    ExpectNear(load.m_pxWorldTransform->m_xPosition, {20, 1, 0});
    EXPECT_EQ(load.m_pxWorldTransform->m_xRotation, qmQuat());
    qmVector behind = qmMatrixTransformPoint(cart.m_pxWorldTransform->GetMatrix(), {0, 0, 7});
    ExpectNear(rope.m_pxWorldTransform->m_xPosition, behind);

    load.SetOffsetTransform(nullptr);
    Run(1);
    // With no offset the load sits exactly on the cart.
    ExpectNear(load.m_pxWorldTransform->m_xPosition, {20, 0, 0});

    // What follows a cart that is destroyed on its way stays where that has carried it.
    cart.m_pxLocalTransform->m_xPosition.x += 5;
    Run(1);
    cart.Destroy();
    Run(2);
    EXPECT_FALSE(load.IsAttached());
    // The rope keeps the 5 units it was carried in the frame before the cart went, and does not
    // fall back to its own placement.
    ExpectNear(rope.m_pxWorldTransform->m_xPosition, behind + qmVector{5, 0, 0});
}

TEST_F(Nodes, ChangeTheirParents) {
    m_pxWorld = Load(R"(
sectors:
  - nodes: [{keyword: refpoint, name: A, children: [{keyword: refpoint, name: B, children: [{keyword: refpoint, name: C}]}]}]
  - {name: Park, nodes: [{keyword: room, name: Hut, placement: {position: [5, 5, 5]}, children: [{keyword: refpoint, name: D}]}]}
  - {name: Empty}
)");
    auto &a = Get("A"), &b = Get("B"), &c = Get("C"), &d = Get("D");
    b.PlaceAtNode(d, false, false);
    // Placing b at d makes it a sibling of d, below the same parent, and not a child of d. What
    // hangs below b changes room and sector along with it.
    EXPECT_EQ(b.GetParent(), m_pxWorld->FindNode("Hut"));
    EXPECT_EQ(b.GetRoom(), d.GetRoom());
    EXPECT_EQ(c.GetRoom(), d.GetRoom());
    EXPECT_EQ(c.GetSector(), m_pxWorld->FindSector("park"));
    EXPECT_TRUE(a.GetChildren().empty());

    b.SetParent(&c);  // below itself: nothing happens
    EXPECT_EQ(b.GetParent(), d.GetParent());
    b.SetParent(&a);
    EXPECT_EQ(c.GetSector(), a.GetSector());
    // A is in no room, so coming back to it must clear the room of the whole branch, not only that
    // of b.
    EXPECT_EQ(c.GetRoom(), nullptr);
    b.SetParent(nullptr);
    // Without a parent a node joins the top level of its sector, at the end of the list.
    EXPECT_EQ(a.GetSector()->GetNodes().back().get(), &b);
    b.SetSector(*m_pxWorld->FindSector("Empty"));
    EXPECT_EQ(c.GetSector(), m_pxWorld->FindSector("Empty"));
    EXPECT_EQ(c.GetSector()->GetNodes()[0].get(), &b);
}

TEST_F(Nodes, AreCopied) {
    LoadNodes(R"(
{keyword: refpoint, name: A, counter: 5, farDistance: 10, entityClass: {SimBody: {mass: 7}},
 children: [{keyword: refpoint, name: B}, {keyword: refpoint, name: C}]})");
    auto& a = Get("A");
    // The far distance is kept squared: 10 becomes 100.
    EXPECT_EQ(a.m_fFarDistance, 100);
    EXPECT_EQ(m_pxWorld->GetNodesOfClass(CECSimBody::Info).GetFirst(), &a);
    CVWorldNode* copy = a.Clone(*a.GetSector(), nullptr, true);
    EXPECT_EQ(copy, m_pxWorld->FindNode("CopyOfA"));
    EXPECT_TRUE(copy->Has(CVNodeActive));
    EXPECT_EQ(copy->m_iCounter, 5);
    ASSERT_EQ(copy->GetChildren().size(), 2);
    EXPECT_EQ(copy->GetChildren()[0]->GetName(), "CopyOfB");
    // The copy has an entity class object of its own with the same values, so changing one node
    // leaves the other alone. The same goes for the transform below.
    EXPECT_NE(copy->GetEntityClass(), a.GetEntityClass());
    EXPECT_EQ(copy->GetEntityClass<CECSimBody>()->m_fMass, 7);
    copy->m_pxLocalTransform->m_xPosition = {1, 1, 1};
    ExpectNear(a.m_pxLocalTransform->m_xPosition, {});
}

struct RecordOf : CVWorldNode {
    static std::string Write(const CVWorldNode& node) {
        // The pointer is taken through the derived struct, as C++ demands for a protected member,
        // but its type lets it be called on any CVWorldNode.
        CVNodeRecord& (CVWorldNode::*get)() const = &RecordOf::GetRecord<CVNodeRecord>;
        CVNodeRecord& record = (node.*get)();
        std::vector<uint8_t> bytes;
        // The text form makes two records comparable as strings and lets a test search them for a
        // name.
        CVWriteTokens(bytes, CVTokenForm::Text, record);
        return {bytes.begin(), bytes.end()};
    }
};

// Nothing that a template can say is lost on the way, but for what some kinds begin without.
TEST_F(Nodes, HandTheirRecordsToCopies) {
    m_pxWorld = Load(R"(
sectors:
  - spriteBatches: [{texture: leaves, sprites: [{width: 2}]}]
    nodes:
      - {keyword: node, name: N, placementKind: 0}
      - {keyword: controller, channels: [{name: Jump, bindings: [{input: 223}]}, {name: X}], sticks: [{xChannel: 1}]}
      - {keyword: group, capacity: 9, members: [N]}
      - {keyword: camera, fieldOfView: 1.5, near: 7}
      - {keyword: dynamic_light, kind: spot, colour: [1, 2, 3], zone: N}
      - {keyword: prop, meshes: [{name: tree, distance: 10}], channelCount: 2, startAnimation: sway}
      - {keyword: room, portals: [N], enterScript: [vaSetNodeCounter: {node: N}]}
      - {keyword: portal, destination: N, fadeNear: 3, firstRoom: N, colour: [3, 4, 5]}
      - {keyword: spline, pointClass: SimBody, points: [{x: 1, values: {mass: 7}}], segments: [{curved: 1}]}
      - {keyword: trigger_plane, width: 33}
      - {keyword: condition, conditions: [any: [vfNodeExists: {node: N}]], actions: [vaSetNodeCounter: {node: N}]}
      - {keyword: skybox, sun: yes, sunTexture: sun}
      - {keyword: sound_emitter, sound: bell, volume: 9}
      - {keyword: cellarray, lastColumn: 1, lastRow: 0, cellClass: SimBody, cells: [{marks: [1]}, {values: {mass: 5}}]}
      - {keyword: effect, duration: 3}
)");
    CVSector& sector = *m_pxWorld->GetGlobalSector();
    // The list is made before the loop adds copies to the same sector, so no copy is copied in
    // turn.
    std::vector<CVWorldNode*> nodes = sector.ListNodes();
    // The template lists 15 nodes, and the sprite batch adds one more.
    EXPECT_EQ(nodes.size(), 16u);
    for (CVWorldNode* node : nodes) {
        std::string written = RecordOf::Write(*node);
        CVWorldNode* copy = node->Clone(sector, nullptr);
        using enum CVNodeType;
        const CVNodeType type = node->GetType();
        // The records of these four kinds must come out different in the copy, so the comparison
        // below checks for a difference too.
        const bool isWhole = type != Group && type != Room && type != Portal && type != Condition;
        EXPECT_EQ(RecordOf::Write(*copy) == written, isWhole) << written;
    }
    // Counted from N at 0, the node at 8 is the spline, whose record must still name the class of
    // its points.
    EXPECT_NE(RecordOf::Write(*nodes[8]).find("SimBody"), std::string::npos);
    // Originals and copies must also get through a few frames together.
    Run(2);
}

TEST_F(Nodes, AreCreatedByCode) {
    LoadNodes("{keyword: refpoint, name: A}");
    CVSector& sector = *Get("A").GetSector();
    auto rows = MakeRef<CVDataTableRecord>();
    rows->m_axRows.resize(3);
    auto* table = dynamic_cast<CVWorldNodeDataTable*>(m_pxWorld->CreateNodeAtRuntime(
        sector, &Get("A"), {.m_xNodeClass = "CVWorldNodeDataTable", .m_sName = "T", .m_pxRecord = rows}));
    ASSERT_TRUE(table);
    // The table takes its rows from the record handed over, even when they are empty.
    EXPECT_EQ(table->m_apxRows.size(), 3);
    EXPECT_EQ(table->GetParent(), &Get("A"));
    // A node made this way has its name and parent but is not found by name.
    EXPECT_EQ(m_pxWorld->FindNode("T"), nullptr);

    // The entity class says which node it needs.
    CVWorldNode* text =
        m_pxWorld->CreateNodeAtRuntime(sector, nullptr, {.m_xEntityClass = "WorldNodeTextHolderRefPoint"});
    EXPECT_TRUE(dynamic_cast<CVWorldNodeTextHolderRefPoint*>(text));
    EXPECT_TRUE(text->Has(CVNodeEnabled | CVNodeVisible)) << "as if a template had it";
    // An unknown class gives null instead of a node.
    EXPECT_EQ(m_pxWorld->CreateNodeAtRuntime(sector, nullptr, {.m_xNodeClass = "CNobody"}), nullptr);
}

TEST_F(Nodes, KeepWhatTheirTemplateSays) {
    LoadNodes(R"(
{keyword: group, name: G, capacity: 2, members: [A, B]}, {keyword: node, name: A}, {keyword: node, name: B},
{keyword: datatable, name: T, rows: [{DefaultVeltraFollowCamera: {targetNode: A}}]},
{keyword: refpoint, name: Text, entityClass: {WorldNodeTextHolderRefPoint: {text: Hello}}},
{keyword: camera, name: C, fieldOfView: 1, placement: {position: [1, 2, 3]}},
{keyword: controller, name: Pad, port: 0, channels: [{name: Left, bindings: [{input: 227}]}, {name: Up, repeats: 1,
 repeatDelay: 0.25, bindings: [{input: 1}]}], sticks: [{yChannel: 1, damping: 0.5}]})");
    auto& group = Get<CVWorldNodeGroup>("G");
    // The group stands before its members in the template, so names can only be resolved once all
    // nodes are there.
    EXPECT_EQ(group.GetMembers()[1].Get(), m_pxWorld->FindNode("B"));
    Get<CVWorldNode>("A").Destroy();
    // The place of a destroyed member stays in the list, but empty. T takes it below, so the
    // members go from A, B to none, B to T, B.
    EXPECT_FALSE(group.GetMembers()[0]);
    group.AddMember(Get<CVWorldNode>("T"));
    group.AddMember(Get<CVWorldNode>("Text"));  // it is full
    EXPECT_EQ(group.GetMembers().size(), 2u);
    EXPECT_EQ(group.GetMembers()[0].Get(), m_pxWorld->FindNode("T"));

    auto* row = dynamic_cast<CECDefaultVeltraFollowCamera*>(Get<CVWorldNodeDataTable>("T").m_apxRows[0].Get());
    EXPECT_FALSE(row->m_pxTargetNode);  // it was A
    // The text is held as UTF-16, whatever the template is written in.
    EXPECT_EQ(Get<CVWorldNodeTextHolderRefPoint>("Text").m_sText, u"Hello");

    const CVCamera& camera = *Get<CVWorldNodeCamera>("C").GetCamera();
    // Nobody picks a camera here: the one in the template becomes the current one, and the sound
    // listener goes where it is.
    EXPECT_EQ(m_pxWorld->m_pxCameraContext->GetCamera(), &camera);
    ExpectNear(camera.GetView().m_xPosition, {1, 2, 3});
    ExpectNear(qsGetListener().m_xPosition, {1, 2, 3});

    const CVController& pad = *Get<CVWorldNodeController>("Pad").GetController();
    EXPECT_EQ(pad.GetChannel(0).m_axBindings.size(), 1);
    EXPECT_EQ(pad.GetChannel(1).m_axBindings.size(), 0);  // no key of a pad
    // The delay is given in seconds and kept in ticks, so 0.25 is a quarter of a second's ticks.
    EXPECT_EQ(pad.GetChannel(1).m_iRepeatDelay, qkTicksPerSecond / 4);
    EXPECT_EQ(pad.m_axSticks[0].m_fSmoothing, 0.5f);
    // A stick that the template leaves out is tied to no channel, which is written as -1.
    EXPECT_EQ(pad.m_axSticks[1].m_iXChannel, -1);
}

TEST_F(Nodes, RideOnSplines) {
    // Three sides of a square, the last one bent outwards and twice as fast.
    LoadNodes(R"(
{keyword: spline, name: S, length: 25, points: [[0, 0, 0], [10, 0, 0], [10, 10, 0], [0, 10, 0]], segments: [
 {start: 0, end: 1, control: [10, 0, 0], length: 10}, {start: 1, end: 2, control: [0, 10, 0], length: 10, roll: 30},
 {curved: 1, start: 2, end: 3, control: [10, 14, 0], secondControl: [0, 14, 0], length: 10, speed: 2}]},
{keyword: refpoint, name: Rider, placementKind: 2, splineRide: {spline: S, distance: 5}})");
    const CVSplinePath& path = *Get<CVWorldNodeSpline>("S").GetPath();
    // The ride's distance counts from the start of the path, so 5 is the middle of the first side.
    ExpectNear(Get("Rider").m_pxWorldTransform->m_xPosition, {5, 0, 0});

    using enum CVSplineUnit;
    using enum CVSplineWrap;
    // The whole path is 25 long, because the last side, at speed 2, counts for 5 instead of 10.
    // Looping, 30 becomes 5. In ping-pong 27.5 turns back to 22.5, the middle of the bend. Segment
    // units are thousandths of a segment: 1500 is halfway along the second, and 4500 comes back
    // from 3000 to the same point. As thousandths of the path, 600 is distance 15. A distance that
    // is not a number gives the start.
    struct {
        float m_fDistance;
        CVSplineUnit m_eUnit;
        CVSplineWrap m_eWrap;
        qmVector m_xPosition;
    } cases[] = {
        {5, Distance, Loop, {5, 0, 0}},          {30, Distance, Loop, {5, 0, 0}},
        {-5, Distance, Clamp, {0, 0, 0}},        {99, Distance, Clamp, {0, 10, 0}},
        {27.5f, Distance, PingPong, {5, 13, 0}}, {1500, Segment, Loop, {10, 5, 0}},
        {4500, Segment, PingPong, {10, 5, 0}},   {600, Thousandth, Loop, {10, 5, 0}},
        {NAN, Segment, Loop, {0, 0, 0}},
    };
    for (const auto& c : cases)
        ExpectNear(path.Evaluate(c.m_fDistance, c.m_eUnit, c.m_eWrap).m_xPosition, c.m_xPosition);
    EXPECT_FLOAT_EQ(path.Evaluate(1500, Segment, Loop).m_fRoll, qmRadians(30));
    // Where two segments meet, the roll is the mean of both: 0 and 30 give 15. The full 30 is
    // reached in the middle of the segment.
    EXPECT_FLOAT_EQ(path.Evaluate(1000, Segment, Loop).m_fRoll, qmRadians(15));
}

TEST_F(Nodes, CamerasMoveByThemselves) {
    LoadNodes(R"(
{keyword: refpoint, name: Hero, placement: {position: [0, 0, 1000]}},
{keyword: camera, name: Chaser, entityClass: {DefaultVeltraFollowCamera: {targetNode: Hero, heightOffset: 100,
 heightTolerance: 0}}},
{keyword: camera, name: Guard, entityClass: {DefaultVeltraSecurityCamera: {sweepTime: 0.5, pauseTime: 0.5}}},
{keyword: camera, name: Fan, entityClass: {DefaultVeltraTrackingCamera: {targetNode: Hero}}})");
    // The direction a camera looks in is the z axis of its rotation.
    auto look = [&](const char* name) {
        return qmQuatAxisZ(Get<CVWorldNodeCamera>(name).GetCamera()->GetView().m_xRotation);
    };
    // The tracking camera must face its target as soon as the world is loaded, before this test
    // runs a frame itself.
    ExpectNear(look("Fan"), {0, 0, 1});
    Run(1);
    qmVector first = look("Guard");
    Run(60);
    EXPECT_LT(qmDot(first, look("Guard")), 0.1f);  // a quarter turn later

    Get("Chaser").Reset();
    Run(1);
    qmVector chaser = Get("Chaser").m_pxWorldTransform->m_xPosition;
    // The distance of 750 is not in the template, so it is the class's default. It is measured on
    // the ground only, as the height of 100 is checked by itself.
    EXPECT_NEAR(std::hypot(chaser.x, chaser.z - 1000), 750, 1);
    EXPECT_NEAR(chaser.y, 100, 1);
    // A dot product above 0.99 allows about 8 degrees between the view and the line to the hero.
    EXPECT_GT(qmDot(look("Chaser"), qmVectorNormalise(qmVector{0, 0, 1000} - chaser)), 0.99f);
}

TEST_F(Nodes, TellWhatIsInThem) {
    LoadNodes(R"(
{keyword: trigger_box, name: Box, minimum: [0, 0, 0], maximum: [1, 1, 1], placement: {scale: [2, 2, 2]}},
{keyword: trigger_sphere, name: Sphere, triggerRadius: 2, placement: {position: [10, 0, 0]}},
{keyword: trigger_beam, name: Beam, end: [0, 0, 10], triggerRadius: 1, placement: {position: [20, 0, 0]}},
{keyword: group, name: Both, capacity: 9, members: [Box, Sphere, Plane]},
{keyword: trigger_plane, name: Plane, axis: 1, width: 4, height: 6})");
    // Scale 2 makes the box reach from 0 to 2, and its upper edge is already outside, as is the
    // rim of the sphere at 12. The beam of radius 1 still holds a point 0.5 past its end, but not
    // one 2 past it. A group holds what any of its members holds, and a plane holds no point, not
    // even one that lies on it.
    struct {
        const char* m_sNode;
        qmVector m_xPoint;
        bool m_bInside;
    } cases[] = {
        {"Box", {1.9f, 1, 1}, true},   {"Box", {2, 1, 1}, false},         {"Sphere", {11.9f, 0, 0}, true},
        {"Sphere", {12, 0, 0}, false}, {"Beam", {20, 0.5f, 10.5f}, true}, {"Beam", {20, 0.5f, 12}, false},
        {"Both", {11, 0, 0}, true},    {"Both", {1, 1, 1}, true},         {"Both", {5, 0, 0}, false},
        {"Plane", {0, 0, 0}, false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(m_pxWorld->FindNode(c.m_sNode)->Contains(c.m_xPoint), c.m_bInside) << c.m_sNode;
    auto& plane = Get<CVWorldNodeTriggerPlane>("Plane");
    // With this axis the distance is measured along z.
    EXPECT_EQ(plane.SignedDistance({1, 2, 3}), 3);
    // Width 4 and height 6 reach 2 and 3 to each side, edges included. How far the point is from
    // the plane does not matter, as z = 9 shows.
    EXPECT_TRUE(plane.IsWithinExtents({2, 3, 9}));
    EXPECT_FALSE(plane.IsWithinExtents({2, 3.1f, 0}));
}
