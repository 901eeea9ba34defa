/*
 * Follows worlds from their template to their end and checks the order in which nodes, sectors and
 * the world itself hear of it. Witness, Captain and Diary write each call into one shared log, and
 * TakeLog returns and empties it, so an expectation covers what happened since the last one. Other
 * tests look at packages of sectors, priorities of conditions, and templates that are wrong or
 * damaged. Classes have to be registered before a world that names them is loaded.
 */
#include "Console/Machine.h"
#include "Tests/Damage.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/Nodes/RefPoint.h"

// Outlives the nodes, whose destructors still write here. What they leave behind is cleared by
// SetUp before the next test.
static std::string s_sLog;

// Writes down what happens to it.
class Witness : public CVWorldNodeRefPoint {
public:
    // Asks for updates and for the events of the sector, which the log is to show.
    Witness() { m_bWantsUpdate = m_bSectorEvents = true; }
    // The base class is still whole while this runs, so the name can be read.
    ~Witness() override { Note("deleted"); }

    void Load(CVNodeRecord& record) override {
        CVWorldNodeRefPoint::Load(record);
        Note("load");
    }
    void Activate() override {
        CVWorldNodeRefPoint::Activate();
        Note("activate");
    }
    // The log numbers the steps instead of naming them: Link is resolve0, Prepare resolve1 and
    // Resolve resolve2. On the way out, Unresolve is unresolve0 and Release unresolve1.
    void Link() override {
        CVWorldNodeRefPoint::Link();
        Note("resolve0");
    }
    void Prepare() override { Note("resolve1"); }
    void Resolve() override { Note("resolve2"); }
    void OnSectorLoaded() override { Note("sector"); }
    void OnWorldLoaded() override { Note("world"); }
    void Update() override {
        Note("update");
        // Set by "flags: 1" in a template. The node ends itself while the sector is still updating
        // its nodes.
        if (Has(1)) Destroy();
    }
    void Deactivate() override {
        CVWorldNodeRefPoint::Deactivate();
        Note("deactivate");
    }
    void Unresolve() override {
        CVWorldNodeRefPoint::Unresolve();
        Note("unresolve0");
    }
    void Release() override { Note("unresolve1"); }
    void RenderPass(CVPass pass, const CVPortalView*) override { Note("draw" + std::to_string(pass)); }

private:
    void Note(const std::string& what) { s_sLog += GetName() + " " + what + ", "; }
};

class Worlds : public WorldTest {
protected:
    Worlds() { m_pxEngine->m_xNodes.RegisterClass<Witness>("Witness"); }
    void SetUp() override { s_sLog.clear(); }

    static std::string TakeLog() { return std::exchange(s_sLog, ""); }
};

TEST_F(Worlds, NodesLiveInOrder) {
    // The package has the world's name.
    Pack("test", {{1, qkResourceKind::Any, {0}}});
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, class: Witness, name: A, children: [{keyword: refpoint, class: Witness, name: B}]}
)");
    EXPECT_EQ(world->GetLoadState(), CVLoadState::Running);
    // Each step is done for all nodes before the next one begins, parents before children. In
    // Link, a node can therefore count on every other node being activated.
    EXPECT_EQ(TakeLog(),
              "A load, B load, A activate, B activate, A resolve0, B resolve0, A resolve1, B resolve1, A resolve2, "
              "B resolve2, A sector, B sector, A world, B world, ");
    Run(1);
    EXPECT_EQ(TakeLog(), "A update, B update, ");
    world->QueueExit();
    Run(1);
    // The frame still updates the nodes before the world goes. Deactivating and unresolving run
    // backwards, children before parents.
    EXPECT_EQ(TakeLog(),
              "A update, B update, B deactivate, A deactivate, B unresolve0, A unresolve0, B unresolve1, "
              "A unresolve1, A deleted, B deleted, ");
    // The test's reference keeps the world alive after it has left, so its state can still be
    // asked.
    EXPECT_EQ(world->GetLoadState(), CVLoadState::NoTemplate);
}

TEST_F(Worlds, ANodeMayEndItself) {
    auto world = Load(R"(
sectors:
  - nodes:
      - keyword: refpoint
        class: Witness
        name: A
        flags: 1
        children: [{keyword: refpoint, class: Witness, name: B}]
      - {keyword: refpoint, class: Witness, name: C, target: A}
)");
    const CVWorldNode* other = world->FindNode("C");
    EXPECT_TRUE(other->m_xTarget);
    EXPECT_NE(TakeLog().find("A sector, "), std::string::npos);  // though the world has no package
    Run(1);
    // Unlike at a world's end, a node goes through all its steps before its child begins. B gets
    // no update any more, C still does, and the deletions wait until the updates are over.
    EXPECT_EQ(TakeLog(),
              "A update, A deactivate, A unresolve0, A unresolve1, B deactivate, B unresolve0, B unresolve1, C update, "
              "B deleted, A deleted, ");
    // The reference empties itself when its node is gone; nobody has to clear it.
    EXPECT_FALSE(other->m_xTarget);
    EXPECT_EQ(world->FindNode("a"), nullptr);
    // Names are found whatever their case, so the null for "a" above means that the node is gone,
    // not that the name was spelled wrongly.
    EXPECT_EQ(world->FindNode("c"), other);
}

// Takes its target along when it goes.
class Captain : public Witness {
public:
    ~Captain() override {
        // The target may have gone before, which leaves the reference empty.
        if (m_xTarget) m_xTarget->Destroy();
    }
};

TEST_F(Worlds, ANodeMayEndOthersWithItself) {
    m_pxEngine->m_xNodes.RegisterClass<Captain>("Captain");
    // The targets form a ring: A, B, C and A again. With 1, A ends itself in its first update, its
    // destructor takes B along, and B's takes C. With 0, all three last until the world exits.
    for (int flags : {0, 1}) {  // with its world, or before
        auto world = Load("sectors: [{nodes: [{keyword: refpoint, class: Captain, name: A, target: B, flags: " +
                              std::to_string(flags) +
                              "}, {keyword: refpoint, class: Captain, name: B, target: C}, "
                              "{keyword: refpoint, class: Witness, name: C, target: A}]}]",
                          "world" + std::to_string(flags));
        Run(1);
        // One frame is enough for the whole chain.
        EXPECT_EQ(world->FindNode("C") == nullptr, flags == 1);
        world->QueueExit();
        Run(1);
        std::string log = TakeLog();
        // The order is left open; what counts is that each one was deleted.
        for (const char* name : {"A deleted, ", "B deleted, ", "C deleted, "}) EXPECT_NE(log.find(name), log.npos);
    }
}

TEST_F(Worlds, KnowWhatIsMissing) {
    auto world = Load("sectors: [{nodes: [{keyword: refpoint, class: CNobody, name: A, counter: 3}]}]");
    ASSERT_TRUE(world->FindNode("A"));
    // The node is made without its class and still gets the values of its record.
    EXPECT_EQ(world->FindNode("A")->m_iCounter, 3);
}

TEST_F(Worlds, SectorsHavePackagesOfTheirOwn) {
    // A sector's package is named after the world and the sector; the sector without a name is
    // called World.
    Pack("test_World", {{1, qkResourceKind::Any, {0}}});
    Pack("test_Park", {{1, qkResourceKind::Any, {0}}});
    auto world = Load(R"(
streams: yes
sectors:
  - nodes: [{keyword: refpoint, class: Witness, name: A}]
  - {name: Park, streamedIn: no, nodes: [{keyword: refpoint, class: Witness, name: B, updatesWhileLoaded: yes}]}
  - name: Lake
    streamedIn: no
    updatedWhileLoaded: yes
    nodes:
      - {keyword: condition, conditions: [vfNodeExists: {node: N}], actions: [vaSetNodeCounter: {node: N, value: 1}]}
      - {keyword: node, name: N}
)");
    EXPECT_EQ(world->FindNode("N")->m_iCounter, 0);  // nobody asks there
    CVSector& park = *world->FindSector("Park");
    EXPECT_TRUE(world->GetGlobalSector()->IsLoaded());
    EXPECT_FALSE(park.IsLoaded());
    // Throws away what loading wrote.
    TakeLog();
    Run(1);
    // B exists already but waits for its sector's package, although it wants updates.
    EXPECT_EQ(TakeLog(), "A update, ");

    park.SetAlwaysStreamed(true);
    // Loading a package takes some frames, while dropping it below takes effect at once.
    Run(5);
    EXPECT_TRUE(park.IsLoaded());
    EXPECT_NE(TakeLog().find("B sector, A update, B update, "), std::string::npos);
    park.SetAlwaysStreamed(false);
    EXPECT_FALSE(park.IsLoaded());
    // Where the camera is, and what the whole world needs, stays.
    park.SetAlwaysStreamed(true);
    Run(5);
    world->SetCurrentSector(&park);
    for (CVSector* sector : {&park, world->GetGlobalSector()}) {
        sector->SetAlwaysStreamed(false);
        EXPECT_TRUE(sector->IsLoaded()) << sector->GetName();
    }
}

// Writes down what it is told.
class Diary : public CVMode_World {
public:
    Diary() { m_sExtraPackage = "extra"; }

protected:
    void ActivateSector(size_t index) override {
        CVMode_World::ActivateSector(index);
        Note("activate");
    }
    // Tells whether the extra package is really there at the time of this call.
    void OnPackagesLoaded() override { Note(CVPackageManager::Get().IsLoaded("extra") ? "loaded" : "too early"); }
    void OnLoadFailed() override { Note("failed"); }
    void OnCloseBegin() override { Note("closing"); }
    void OnCloseEnd(int pass) override { Note("closed" + std::to_string(pass)); }
    void RenderLoadingTemplate() override { Note("draws template"); }
    void RenderWaitingForPackages() override { Note("draws packages"); }
    void RenderLoadFailed() override { Note("draws failure"); }

private:
    void Note(const std::string& what) {
        // Loading takes a varying number of frames, each of which draws. Repetitions in a row are
        // left out, so that the log does not depend on that number.
        if (!s_sLog.ends_with(what + ", ")) s_sLog += what + ", ";
    }
};

TEST_F(Worlds, HearWhatBecomesOfThem) {
    Pack("extra", {{1, qkResourceKind::Any, {0}}});
    auto world = Load<Diary>("sectors: [{}]");
    Close(world);
    EXPECT_EQ(TakeLog(), "draws template, activate, draws packages, loaded, closing, closed0, closed1, ");
    // Empty bytes make the load fail. The result is dropped, but the world stays among the
    // engine's modes and draws in the next frame.
    LoadTemplate<Diary>({}, "nothing");
    Run(1);
    EXPECT_EQ(TakeLog(), "draws template, draws failure, failed, draws failure, ");
}

TEST_F(Worlds, SectorsShareTheirSettings) {
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: condition, conditions: [vfNodeExists: {node: N}], actions: [vaSetNodeCounter: {node: N, value: 1}]}
      - {keyword: condition, priority: 9, conditions: [vfNodeExists: {node: N}], actions: [vaSetNodeCounter: {node: N, value: 2}]}
      - {keyword: node, name: N}
  - {name: Night, shown: no, atmosphere: {ambientColour: [9, 9, 20]}}
)");
    CVSector &day = *world->GetGlobalSector(), &night = *world->FindSector("Night");
    Run(1);
    // The condition with priority 9 runs first and sets 2; the one without a priority follows and
    // sets 1.
    EXPECT_EQ(world->FindNode("N")->m_iCounter, 1);  // the last one counts

    night.CopyTo(day);
    EXPECT_FALSE(day.m_bShown);
    // The template gives three parts; 127 is what the fourth becomes without being named.
    EXPECT_EQ(day.m_xAtmosphere.GetAmbientColour(), (qColour{9, 9, 20, 127}));
}

TEST_F(Worlds, FailsWhole) {
    // The first three differ from a good template in one thing each: the version 111, the kind 3,
    // the absent end. The last has a word that means nothing and runs all the same, without
    // sectors.
    struct {
        const char* m_sName;
        std::string_view m_sTemplate;
        CVLoadState m_eState;
    } cases[] = {
        {"version", "#\n111 tool 2 0 end", CVLoadState::Failed},
        {"kind", "#\n112 tool 3 0 end", CVLoadState::Failed},
        {"noend", "#\n112 tool 2 0", CVLoadState::Failed},
        {"empty", "#\n112 tool 2 0 whatever end", CVLoadState::Running},
    };
    for (const auto& c : cases) {
        auto world = LoadTemplate({c.m_sTemplate.begin(), c.m_sTemplate.end()}, c.m_sName);
        EXPECT_EQ(world->GetLoadState(), c.m_eState) << c.m_sName;
        EXPECT_TRUE(world->GetSectors().empty());

        // For one frame, a wrong kind of template shows by its colour.
        auto isGreen = [&] { return world->m_pxDisplayContext->GetClearColour().g == 255; };
        EXPECT_EQ(isGreen(), std::string(c.m_sName) == "kind");
        Run(1);
        EXPECT_FALSE(isGreen());
    }
    EXPECT_TRUE(HasFailed(*LoadTemplate({}, "nothing")));
    EXPECT_TRUE(Console::HasComplained()) << "the program ends as a failure";
}

TEST_F(Worlds, BearsDamage) {
    // Holds many kinds of nodes with unusual fields, so that damage reaches as many readers as it
    // can.
    std::vector<uint8_t> bytes = WriteWorld("damaged.yaml", YAML::Load(R"(
lights: 4
renderCallbacks: [{priority: 3}]
sectors:
  - spriteBatches: [{texture: leaves, sprites: [{width: 2}]}]
    nodes:
      - {keyword: node, name: N, placementKind: 0}
      - {keyword: advancednode, placementKind: 2, splineRide: {spline: N}, attachment: {node: N, offset: {}}}
      - {keyword: controller, channels: [{name: Jump, bindings: [{input: 223}]}, {name: X}], sticks: [{xChannel: 1}]}
      - {keyword: datatable, rows: [{DefaultVeltraFollowCamera: {targetNode: N}}]}
      - {keyword: group, capacity: 9, members: [N]}
      - {keyword: camera, children: [{keyword: dynamic_light, kind: 3}]}
      - {keyword: prop, meshes: [{name: tree, distance: 10}], channelCount: 2, startAnimation: sway}
      - {keyword: room, sectors: [World], children: [{keyword: dummy}]}
      - {keyword: portal, destination: N, fadeNear: 3}
      - {keyword: spline, points: [[1, 2, 3]], segments: [{}, {curved: 1}]}
      - {keyword: trigger_plane}
      - {keyword: overlayset, children: [{keyword: stringoverlay, name: O, font: text, key: A}, {keyword: textureoverlay}]}
      - {keyword: condition, conditions: [any: [vfNodeExists: {node: N}]], actions: [vaAlterPosition: {node: O, time: 1}]}
      - {keyword: skybox, sun: yes, sunTexture: sun}
      - {keyword: sound_emitter, sound: bell}
  - {name: Second, nodes: []}
)"));
    // Nothing is compared: the test is passed if no damaged copy brings the program down.
    Damage(bytes, [](const std::vector<uint8_t>& damaged) {
        Ref<CVMode_World> world = LoadDamaged(damaged);
        for (const Ref<CVSector>& sector : world->GetSectors()) {
            // The engine does not run these worlds, so the steps of a frame are taken by hand,
            // after the event that comes before a node's first update. Sectors may be half loaded,
            // as LoadDamaged keeps what was read before the damage was noticed.
            sector->OnWorldLoaded();
            sector->UpdateNodes();
            sector->ApplyVelocities();
            sector->UpdateSimulation();
            CVRenderList list;
            sector->FillRenderList(list);
        }
    });
}
