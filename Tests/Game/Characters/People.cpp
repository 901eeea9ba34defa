/*
 * Builds a small world from text with one figure named Somebody, puts the girl near or far by
 * teleport, lets frames pass, and checks the figure's state, place and facing. BeginWith writes
 * the scene and finds the figure again as m_pxNPC, so it comes before anything that uses that
 * pointer; the test with the floor calls Begin itself and looks him up by name. Buttons and sticks
 * reach the girl through console scripts. Tests of saving pass records through m_xStore, and those
 * of animals read the rewards from m_xProgress.
 */
#include "Game/Characters/People/AnimalNPC.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/Photography/Pursuit.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

// The girl stands in the middle and looks along the negative z axis. Everybody has the girls' movements.
class People : public GirlTest {
protected:
    // The classes have to be known before a scene is begun, because its text names them under
    // entityClass.
    People() { CRegisterPeopleClasses({}); }

    // The settings go between the braces of entityClass and close the braces they open themselves.
    // The fields must start with a comma, as they follow MovesLikeAGirl within the same node,
    // while the last text holds whole nodes of its own.
    void BeginWith(const std::string& settings, const std::string& at = "[0, 0, -200]", const std::string& more = "",
                   const std::string& fields = "") {
        Begin("      - {keyword: simulation_object, name: Somebody, entityClass: {" + settings + "}" + MovesLikeAGirl +
              fields + ", placement: {position: " + at + "}}\n" + more);
        m_pxNPC = dynamic_cast<CNPC*>(m_pxWorld->FindNode("Somebody"));
        ASSERT_TRUE(m_pxNPC);
    }
    // The angle between his forward axis and the line from him to her: 0 when he faces her, 180
    // when she is behind him. Both vectors have length one, so their dot product is the cosine.
    // The line includes the height, so a girl who stands higher leaves an angle even when he has
    // turned fully. They must not stand on the same spot, where there is no direction to
    // normalise.
    float GetTurnFromGirl() const {  // degrees
        qmVector way = qmVectorNormalise(GetPlace() - GetPlace("Somebody"));
        return qmDegrees(std::acos(qmDot(qmQuatNegAxisZ(m_pxNPC->m_pxWorldTransform->m_xRotation), way)));
    }
    void PutGirl(const qmVector& place) const { m_pxGirl->Teleport(place, {}, nullptr, nullptr); }

    // The last brace is left open so that a test can add settings such as wanderGroup; whoever
    // uses it must close it.
    static constexpr const char* Walker = "NPC: {breathe: seg_breathe1, walk: seg_walk1, jog: seg_jog1";
    // The points differ in x alone, 0 and 400, so a figure's x tells which of the two it is
    // heading for.
    static constexpr const char* Places =
        "      - {keyword: node, name: Places, children: [{keyword: refpoint, name: Near, placement: {position: [0, 0, "
        "-1000]}}, {keyword: refpoint, name: Far, placement: {position: [400, 0, -1000]}}]}\n";

    // Collect and GetRecords take a save, SetRecords with nothing puts the state back to its
    // beginning, and SetRecords with the kept records loads it.
    CStateStore m_xStore;
    CProgress m_xProgress;
    CNPC* m_pxNPC = nullptr;
};

}  // namespace

TEST_F(People, TurnToTheGirlWhoIsNear) {
    BeginWith(Walker + std::string("}"), "[0, 0, 0]");
    // The cases lie one unit inside or outside two limits, 300 along the ground and 150 in height.
    // The third is 334 away in a straight line and still counts, so the two are measured apart.
    // The last is 200 along the ground, so its height alone rules it out.
    struct {
        qmVector m_xGirl;
        bool m_bTurns;
    } cases[] = {
        {{0, 0, 299}, true}, {{299, 0, 0}, true}, {{-299, 149, 0}, true}, {{0, 0, 301}, false}, {{0, 151, 200}, false}};
    for (const auto& c : cases) {
        // Without this he would still be turned from the case before, and a case where he must not
        // react could pass or fail by accident.
        m_pxNPC->Teleport({}, {}, nullptr, nullptr);
        PutGirl(c.m_xGirl);
        Run(600);  // first he gets up
        // At the start the angle is at least 90 in every case. The limit leaves room for height:
        // with 149 up and 299 along, about 26 degrees remain when he faces her squarely.
        EXPECT_EQ(GetTurnFromGirl() < 40, c.m_bTurns) << c.m_xGirl.x << " " << c.m_xGirl.y << " " << c.m_xGirl.z;
    }
    // She is behind him and within both limits, so nothing but the lock, which lasts to the end of
    // the test, keeps him from turning.
    PutGirl({0, 0, 200});
    m_pxNPC->Teleport({}, {}, nullptr, nullptr);
    CLock lock(CLocked::People);
    Run(200);
    EXPECT_GT(GetTurnFromGirl(), 90) << "nobody may react";
}

TEST_F(People, MoveAlsoWithLimbsOfTheirOwn) {
    // The bodies are packed along with the usual figures before the scene begins, since the
    // scene's data field asks for them by name.
    std::vector<PackedEntry> entries = ReadFigures();
    entries.push_back({Name("falling"), qkResourceKind::SimulationData,
                       ReadBodiesSource(HOUSE "/Disc/Packages/course/falling.bodies.yaml")});
    Pack("test", entries);
    BeginWith(Walker + std::string("}"), "[0, 0, -200]", {}, ", physics: system, data: falling, body: SimSystem");
    Run(10);
    // The system shows that his bodies were made from the data, and the segment that he is still
    // animated with them.
    EXPECT_TRUE(m_pxNPC->GetSystem() && m_pxNPC->IsPlayingSegment("seg_breathe1"));
}

// He doesn't see her and wants to go on.
TEST_F(People, PushNoGirlWhoStands) {
    // She stands at the origin, right on the line from his start at z 150 to Near at z -1000, so
    // he has to run into her.
    Begin(std::string(Floor) + "      - {keyword: simulation_object, name: Somebody, entityClass: {" + Walker +
              ", lookRange: -1}}, body: {SimBodyCapsule: {radius: 25, length: 80, offset: [0, 65, 0], mass: 150, "
              "noRotation: yes}}" +
              MovesLikeAGirl + ", placement: {position: [0, 0, 150]}}\n" + Places,
          true);
    dynamic_cast<CNPC&>(*m_pxWorld->FindNode("Somebody")).SetMoveTarget(*m_pxWorld->FindNode("Near"), false);
    Run(200);
    // The two limits belong together: the first shows that he did reach her, without which the
    // second would prove nothing.
    EXPECT_LT(qmDistance(GetPlace("Somebody"), GetPlace()), 60) << "he came up to her";
    EXPECT_LT(qmVectorLength(GetPlace()), 20);
}

// A quarter turn takes 44 frames, half a turn 66. By less than that the same movement blends in.
TEST_F(People, TurnByAsMuchAsIsMissing) {
    BeginWith("AnimTree NPC: {breathe: seg_breathe1, walk: seg_walk1}", "[0, 0, 0]");
    // Degrees to turn and frames expected for it. 45 is half of a quarter turn and still takes its
    // full 44 frames; 150 needs the half turn with 66.
    for (auto [degrees, frames] : {std::pair(45, 44), {150, 66}}) {
        const float angle = qmRadians(float(degrees));
        m_pxNPC->Teleport({}, {}, nullptr, nullptr);
        // On a circle of 200 around him, counted from his forward axis: 45 degrees give about
        // (141, 0, -141).
        PutGirl({200 * std::sin(angle), 0, -200 * std::cos(angle)});
        auto isTurning = [&] {
            return m_pxNPC->GetState() == CNPC::State::Facing && m_pxNPC->IsPlayingSegment("seg_breathe1");
        };
        // The turn may have begun already, so that is asked before any frames are counted; the
        // count below has to start with the turn.
        ASSERT_TRUE(isTurning() || CountFramesUntil(isTurning)) << degrees;
        EXPECT_NEAR(CountFramesUntil([&] { return m_pxNPC->GetState() == CNPC::State::Idle; }), frames, 5);
        EXPECT_LT(GetTurnFromGirl(), 12) << degrees;
    }
}

// He sits, and the others' ways to stand at ease are none for him.
TEST_F(People, StayAsTheyAreWhenTheyCantWalk) {
    BeginWith("NPC: {breathe: seg_breathe1, walk: ''}");
    // Forty seconds, long enough for a figure who could walk to change to another way of standing.
    Run(2400);
    EXPECT_TRUE(m_pxNPC->IsPlayingSegment("seg_breathe1"));
}

TEST_F(People, StrollAndHaltForTheGirl) {
    // He starts midway between the two points, 200 from either, and 1000 away from the girl, who
    // would otherwise hold him up.
    BeginWith(Walker + std::string(", wanderGroup: Places}"), "[200, 0, -1000]", Places);
    auto isWalking = [&] { return m_pxNPC->GetState() == CNPC::State::Walking; };
    ASSERT_TRUE(CountFramesUntil(isWalking));
    Run(60);
    // 200 is within the 300 at which he notices her, and two frames must be enough to stop him.
    PutGirl(GetPlace("Somebody") + qmVector{0, 0, 200});
    Run(2);
    EXPECT_FALSE(isWalking());
    Run(1200);
    EXPECT_FALSE(isWalking()) << "while she is there";
    PutGirl({0, 0, 5000});
    // The pause before the next stroll can outlast one count, so up to three are made, and the
    // first that succeeds ends the row.
    EXPECT_TRUE(CountFramesUntil(isWalking) || CountFramesUntil(isWalking) || CountFramesUntil(isWalking));
}

TEST_F(People, NeverTurnToWhoeverStealsAfterThem) {
    BeginWith(Walker + std::string("}"), "[0, 0, -1000]", Places);
    // She is 200 behind him, near enough that he would turn to her if she weren't after him.
    PutGirl({0, 0, -800});
    const CSurveillanceSettings distances{50, 100, 2000, 2500, 0, 90};
    CPursuit pursuit(m_pxNPC->GetRef(), distances, {{{}, {}, m_pxWorld->FindNode("Far")->GetRef()}});
    pursuit.Begin();
    // He is checked after every frame, because a short glance back would not show at the end.
    // Walking off towards Far he has her at 90 degrees or more, so 60 leaves room for the turn.
    for (int frame = 0; frame < 300; ++frame) {
        Run(1);
        pursuit.Update();
        ASSERT_GT(GetTurnFromGirl(), 60) << frame;
    }
    EXPECT_GT(GetPlace("Somebody").x, 100) << "he is on his way";
}

TEST_F(People, PlayWhatIsAskedForAndTellItsEndOnce) {
    BeginWith(Walker + std::string("}"));
    // Every end adds a letter: e when the segment ran out, s when it was cut off. The whole string
    // shows the order and also that nothing was told twice.
    std::string told;
    auto play = [&](Name segment, bool loop = false) {
        return m_pxNPC->PlaySegment(segment,
                                    {.m_bLoop = loop, .m_fnEnded = [&](bool end) { told += end ? "e" : "s"; }});
    };
    EXPECT_FALSE(play("seg_unknown"));
    EXPECT_TRUE(play("seg_wave1"));
    EXPECT_TRUE(m_pxNPC->IsPlayingSegment("seg_wave1"));
    Run(400);
    EXPECT_EQ(told, "e");
    EXPECT_FALSE(m_pxNPC->IsPlayingSegment());
    // The second takes the place of the first, which is told as cut off. Both loop, so no letter
    // is added in the 400 frames after that.
    EXPECT_TRUE(play("seg_talk1", true) && play("seg_talk2", true));
    Run(400);
    EXPECT_EQ(told, "es");
    m_pxNPC->StopSegment();
    EXPECT_EQ(told, "ess");
}

TEST_F(People, GoWhereTheyAreSent) {
    // The breathing segment doesn't exist, and he has to get along without it.
    BeginWith("NPC: {breathe: seg_unknown, walk: seg_walk1, jog: seg_jog1}", "[600, 0, -1000]", Places);
    CVWorldNode &near = *m_pxWorld->FindNode("Near"), &far = *m_pxWorld->FindNode("Far");
    std::string told;
    EXPECT_TRUE(m_pxNPC->PlaySegment("seg_wave1", {.m_fnEnded = [&](bool end) { told += end ? "e" : "s"; }}));
    m_pxNPC->SetMoveTarget(near, true);
    // No frame has passed, so the order to go cuts the wave off and tells it within the call.
    EXPECT_EQ(told, "s");
    EXPECT_TRUE(CountFramesUntil([&] { return GetPlace("Somebody").x < 100; }));
    m_pxNPC->ResetMotion();
    // The actor's events are called by hand, as if its resource went and a part of it came back;
    // he must be able to walk after them.
    for (CVResourceEvent event : {CVResourceEvent::Unloading, CVResourceEvent::ChildLoaded})
        m_pxNPC->GetActor()->m_fnEvent(event, *m_pxNPC->GetActor(), nullptr);
    // The target is set again with each question, and that must not make him start over.
    auto isThere = [&] {
        m_pxNPC->SetMoveTarget(far);  // he turns without a movement for it
        return GetPlace("Somebody").x > 300;
    };
    EXPECT_TRUE(CountFramesUntil(isThere));
}

TEST_F(People, KeepTheirShops) {
    BeginWith("Shopkeeper NPC: {breathe: seg_breathe1, walk: seg_walk1, jog: seg_jog1}", "[600, 0, -1000]", Places);
    // The same call sends a plain figure on his way at once; a shopkeeper stays idle.
    m_pxNPC->SetMoveTarget(*m_pxWorld->FindNode("Near"), true);
    EXPECT_EQ(m_pxNPC->GetState(), CNPC::State::Idle);
}

TEST_F(People, KeepTheirState) {
    BeginWith(Walker + std::string("}"), "[0, 0, -900]");
    m_pxNPC->m_iTasks = 2;
    m_pxNPC->Teleport({50, 0, -700}, qmQuatRotationY(1), nullptr, nullptr);
    m_pxNPC->SetVisible(false);
    Run(1);
    // The second round saves while a scene has him: his transform is put away, he stands at the
    // origin and is visible. The records must still hold the z of -700 and the hidden state from
    // before the scene. It builds on the first round, whose load left him in just that state.
    for (bool inScene : {false, true}) {
        if (inScene) {
            m_pxNPC->SaveTransform();
            m_pxNPC->Teleport({}, {}, nullptr, nullptr);
            m_pxNPC->SetVisible(true);
        }
        m_xStore.Collect();
        auto blocks = m_xStore.GetRecords();
        if (inScene) m_pxNPC->RestoreTransform();
        m_xStore.SetRecords({});
        EXPECT_EQ(m_pxNPC->m_iTasks, 0);
        // Place and visibility are set to something else first, so that the checks below can pass
        // by the load alone.
        m_pxNPC->Teleport({}, {}, nullptr, nullptr);
        m_pxNPC->SetVisible(true);
        m_xStore.SetRecords(blocks);
        EXPECT_EQ(m_pxNPC->m_iTasks, 2);
        EXPECT_FALSE(m_pxNPC->Has(CVNodeVisible)) << inScene;
        EXPECT_EQ(m_pxNPC->m_pxLocalTransform->m_xPosition.z, -700) << inScene;
    }
}

TEST_F(People, ComeHomeWhoFellOutOfTheWorld) {
    BeginWith(Walker + std::string("}"), "[0, 0, -900]");
    // One unit below -10000. Within three frames he has to be back where the scene placed him.
    m_pxNPC->Teleport({3000, -10001, 0}, {}, nullptr, nullptr);
    Run(3);
    EXPECT_NEAR(GetPlace("Somebody").y, 0, 10);
    EXPECT_NEAR(GetPlace("Somebody").z, -900, 10);
}

TEST_F(People, GoWithTheirWorldOutOfAScene) {
    BeginWith(Walker + std::string("}"));
    // The pointer is of no use once the world has gone, but the reference can still be asked and
    // then turns false.
    ECNodeRef person = m_pxNPC->GetRef();
    m_pxNPC->SaveTransform();
    m_pxHub = nullptr;
    m_pxWorld->QueueExit();
    Run(3);
    EXPECT_FALSE(person);
}

// Who walks on meanwhile frightens it. Where it flees to it turns as after a stroll.
TEST_F(People, GreetAnAnimal) {
    BeginWith(
        "Animal NPC: {breathe: seg_breathe1, walk: seg_walk1, jog: seg_jog1, greet: seg_wave1, wanderGroup: Places}",
        "[0, 0, -150]", Places);
    const int money = m_xProgress.GetMoney();
    for (bool walksOn : {true, false}) {
        m_pxNPC->Teleport({0, 0, -150}, {}, nullptr, nullptr);
        // Otherwise it could stroll off before she greets it.
        m_pxNPC->m_bWanders = false;
        PutGirl({});
        Run(5);
        Console::FollowScript("press A");
        Run(5);
        ASSERT_EQ(m_pxNPC->GetState(), CNPC::State::Greeting);
        if (walksOn) Console::FollowScript("stick 1 0 1 10");
        EXPECT_TRUE(CountFramesUntil([&] { return m_pxNPC->GetState() != CNPC::State::Greeting; }));
        EXPECT_EQ(m_pxNPC->GetState() == CNPC::State::Walking, walksOn);
        // The reward of 5 comes with a greeting that is seen through. The round in which she walks
        // on comes first and adds nothing, so both can be compared with the money from the start.
        EXPECT_EQ(m_xProgress.GetMoney(), money + (walksOn ? 0 : 5));
        Run(30);
        if (!walksOn) continue;
        EXPECT_TRUE(CountFramesUntil([&] { return m_pxNPC->GetState() == CNPC::State::Idle; }));
        // It began looking along negative z; more than 0.9 means that it now looks the other way,
        // within about 26 degrees.
        EXPECT_GT(qmQuatNegAxisZ(m_pxNPC->m_pxWorldTransform->m_xRotation).z, 0.9f);
    }
}

TEST_F(People, LeadAnAnimalHome) {
    // Outside has its point at the origin and Inside has one at z -1900, deep in the pen, so its
    // place later tells which group it strolls in.
    BeginWith(
        "Animal NPC: {breathe: seg_breathe1, walk: seg_walk1, jog: seg_jog1, greet: seg_wave1, pen: Pen, "
        "wanderGroup: Outside, penWanderGroup: Inside}",
        "[0, 0, -150]",
        "      - {keyword: trigger_box, name: Pen, minimum: [-500, -50, -2000], maximum: [500, 50, -1000]}\n"
        "      - {keyword: node, name: Outside, children: [{keyword: refpoint, name: Far}]}\n"
        "      - {keyword: node, name: Inside, children: [{keyword: refpoint, name: In, placement: {position: [0, "
        "0, -1900]}}]}\n");
    auto* animal = dynamic_cast<CAnimalNPC*>(m_pxNPC);
    ASSERT_TRUE(animal);
    int money = m_xProgress.GetMoney();
    Run(5);
    Console::FollowScript("press A");
    EXPECT_TRUE(CountFramesUntil([&] { return animal->IsFollowing(); }));
    EXPECT_EQ(m_xProgress.GetMoney(), money + 5);
    PutGirl({0, 0, -1500});
    EXPECT_TRUE(CountFramesUntil([&] { return !animal->IsFollowing(); }));
    // 5 for the greeting and 15 more for coming into the pen.
    EXPECT_EQ(m_xProgress.GetMoney(), money + 20);

    m_xStore.Collect();
    auto blocks = m_xStore.GetRecords();
    // The empty records wipe out that it is home, so what follows can come from the loaded ones
    // alone.
    m_xStore.SetRecords({});
    m_xStore.SetRecords(blocks);
    PutGirl({5000, 0, 0});
    Run(14 * 60);  // the longest pause, and a start on the way, which takes nine seconds more
    EXPECT_TRUE(CountFramesUntil([&] { return GetPlace("Somebody").z < -1800; }))
        << "there it lives, also after a load";
}
