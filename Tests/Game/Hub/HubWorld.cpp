/*
 * Builds small cities from text and checks what they do to the state around them: the save store,
 * progress, phone, locks, cameras and sectors of other worlds. Many tests open a city, change
 * something, collect it into the store, close the city and open it again, so that the second one
 * can know it only from the store. Others let the girls walk, swap or teleport for some frames and
 * then read the result. Collecting has to come before closing, while the city is still there to be
 * asked.
 */
#include "Game/Hub/HubWorld.h"

#include <cmath>

#include "Game/App/Classes.h"
#include "Game/Cameras/CameraManager.h"
#include "Game/Cameras/StaticCamera.h"
#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/EventListener.h"
#include "Game/Common/Help.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/OverlaysMode.h"
#include "Game/Hub/LineUp.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Classes.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/TaskBook.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/World/Nodes/RefPoint.h"

namespace {

// Takes the place of the real photo camera: it stands still but reports the kind Photo, so no
// aiming is needed.
struct PhotoCamera : CStaticCameraNode {
    Ref<CVCamera> CreateCamera() const override { return new CStaticCamera("CPhotoCamera", CCameraKind::Photo); }
};
// Counts as seen whenever it is visible, wherever the camera looks. It can raise the flag but
// doesn't lower it, so several targets wouldn't cancel each other.
struct PhotoTarget : CVWorldNodeRefPoint {
    void Update() override { CHub::Get().m_bSeesPhotoTarget |= Has(CVNodeVisible); }
};

class HubWorld : public WorldTest {
protected:
    HubWorld() { CRegisterGameClasses(); }

    // The given nodes are pasted behind the last entry of the list, so they need the same
    // indentation of six spaces. Both girls start at the origin, within reach of each other, with
    // Mirel as the first one. Three frames run before it returns, so scripts among the nodes have
    // had time to act.
    void Begin(const std::string& nodes) {
        m_pxHub = Load<CGameMode_HubWorld>(R"(
sectors:
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel}}
    nodes:
      - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}}
      - {keyword: prop, name: Tavi, entityClass: {Hub Player: {girl: 1}}}
      - {keyword: refpoint, name: Park, placement: {position: [900, 0, 0]}}
      - {keyword: datatable, entityClass: Location Manager, rows: [{Location DT Header: {location: 3, places: [Park, Park, Park, Park]}}]}
)" + nodes);
        ASSERT_TRUE(m_pxHub->IsRunning());
        Run(3);
    }
    void End() { Close(m_pxHub); }

    // Store and progress belong to the fixture and not to the city, so they last while a test
    // closes one city and opens the next.
    CStateStore m_xStore;
    CProgress m_xProgress;
    Ref<CGameMode_HubWorld> m_pxHub;
};

}  // namespace

TEST_F(HubWorld, ForgetsThatOthersStayWhenItGoes) {
    const std::string move =
        "      - {keyword: node, runsScript: yes, script: [TeleportCharacterExceptCurrentToLocation: {location: 3}]}\n";
    // The third round is the one that matters: without a lock of its own it would fail if the lock
    // of the second round had outlived its city. The lock's node is put before the move, so that
    // it is in force when the move runs.
    for (bool locks : {false, true, false}) {
        Begin(
            (locks
                 ? "      - {keyword: node, runsScript: yes, script: [LockNonMainCharacterTeleportation: {lock: 1}]}\n"
                 : "") +
            move);
        // Park lies at x 900. Unlocked, Tavi is sent there; locked, she stays at 0.
        EXPECT_EQ(m_pxHub->FindNode("Tavi")->m_pxWorldTransform->m_xPosition.x, locks ? 0 : 900);
        End();
    }
}

// Older saves don't tell that she has been paid.
TEST_F(HubWorld, PaysNothingToWhoHasPlayedItBefore) {
    Begin("");
    EXPECT_GT(m_xProgress.GetMoney(), 0);
    m_xStore.Collect();
    CStateRecords blocks = m_xStore.GetRecords();
    // Taking this block out of a fresh save makes it look like an older one. Loading it must leave
    // her with no money, and not pay the first sum a second time.
    std::erase_if(blocks, [](const auto& block) { return block.m_xName == Name("__gamedata_options__"); });
    m_xStore.SetRecords(std::move(blocks));
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
}

TEST_F(HubWorld, NamesTheNewestTaskAgainWhenItIsLoaded) {
    struct : TaskBook {
        std::u16string GetTaskTitle(int task) const override { return task == 18 ? u"Songs" : u"Photos"; }
    } tasks;
    CPhoneStore phone;
    // 18 is added last and so is the newest, which makes Songs the title to expect. Photos would
    // mean that the wrong entry was taken.
    for (int task : {9, 18}) phone.AddTaskEntry(task);
    const char* name = "      - {keyword: overlayset, children: [{keyword: stringoverlay, name: Current Task Name}]}";
    const auto getName = [&] {
        return dynamic_cast<CVWorldNodeStringOverlay*>(m_pxHub->FindNode("Current Task Name"))->GetText();
    };
    // The empty name must stay empty although the phone still lists task 18: the newest title may
    // be fetched only if one was shown when the game was saved.
    for (bool isNamed : {true, false}) {
        Begin(name);
        m_pxHub->SetTaskName(isNamed ? u"Songs" : u"");
        m_xStore.Collect();
        End();
        Begin(name);
        EXPECT_EQ(getName(), isNamed ? u"Songs" : u"");
        End();
    }
}

TEST_F(HubWorld, HasWhatPetsPoseWithOnlyWhileItIsThere) {
    auto pets = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: datatable, rowClass: Pet Part DT Header, entityClass: {Pet Part Manager: {species: Species}}}
      - {keyword: datatable, name: Species, rows: [{Pet Species DT Header: {modelSector: Tricks}}]}
  - {name: Tricks, streamedIn: no}
)");
    // The sector belongs to the pets' world, which stays open all the time. Closing the hub
    // doesn't take it along, so the hub has to stream it out itself.
    const CVSector& tricks = *pets->FindSector("Tricks");
    CPetPartManager::Get().SelectKind(CPetKind::Cat);
    // The second season shows that the hub can ask for the sector again after having let it go.
    for (int season = 0; season < 2; ++season) {
        Begin("");
        EXPECT_TRUE(tricks.m_bStreamedIn);
        End();
        EXPECT_FALSE(tricks.m_bStreamedIn);
    }
    Close(pets);
}

TEST_F(HubWorld, KeepsThePhonesWayHomeShutInASave) {
    // Both values are tried, because one of them is what a new city starts with anyway and would
    // pass without being saved.
    for (bool isShut : {true, false}) {
        Begin("");
        m_pxHub->m_bWayHomeShut = isShut;
        m_xStore.Collect();
        End();
        Begin("");
        EXPECT_EQ(m_pxHub->m_bWayHomeShut, isShut);
        End();
    }
}

TEST_F(HubWorld, KeepsWhatWasDoneInASaveAlsoBehindANodeWithoutAName) {
    // The nameless child stands before First Photo, so a save that stops at it, or mixes up the
    // two, loses the state checked below.
    const std::string nodes =
        "      - {keyword: refpoint, name: Done, entityClass: GameState Manager, children: [{keyword: node}, "
        "{keyword: node, name: First Photo}]}";
    Begin(nodes);
    // The node starts enabled. If it is disabled in the second city, that can only come from the
    // save.
    EXPECT_TRUE(m_pxHub->FindNode("First Photo")->Has(CVNodeEnabled));
    m_pxHub->FindNode("First Photo")->SetEnabled(false);
    // A negative count has to come back with its sign.
    m_pxHub->FindNode("First Photo")->m_iCounter = -1;
    m_xStore.Collect();
    End();
    Begin(nodes);
    EXPECT_FALSE(m_pxHub->FindNode("First Photo")->Has(CVNodeEnabled));
    EXPECT_EQ(m_pxHub->FindNode("First Photo")->m_iCounter, -1);
    End();
}

TEST_F(HubWorld, WhoPushesTheStickWalksOnWhenAMenuCloses) {
    Begin("");
    // A reference, so each check below reads the value of that moment.
    const int& pushed = m_pxHub->GetPad().GetChannel(size_t(CPadKey::StickY)).m_iValue;
    // Sixty frames outlast the two and three run below, so the stick is still held when the menu
    // closes.
    Console::FollowScript("stick 1 0 1 60");
    Run(2);
    EXPECT_NE(pushed, 0);
    auto menu = Push<CVMode>("Menu");
    menu->SetBlockedServices(CVServiceInput, CVServiceInput);
    Run(3);
    EXPECT_EQ(pushed, 0);
    Close(menu);
    // No frame is run by the test after closing: the push must be back at once, not after the
    // stick has been moved anew.
    EXPECT_NE(pushed, 0);
    End();
}

TEST_F(HubWorld, MayBeginWithAFilm) {
    Push<CGameMode_Overlays>();
    auto common =
        Load<CGameMode_CommonWorld>("sectors: [{name: World}, {name: Load Sector Generic mi, shown: no}]", "common");
    int count = 0;
    // Listens before the city is loaded, or the first event could be missed.
    CEventListener shown("hubloaded", [&](const qkEvent&) { ++count; });
    CLoadingScreen::Get().LoadSectorGeneric([] { return true; });
    Begin("      - {keyword: condition, completion: once, actions: [ShowVideo: {video: city}]}");
    Run(300);
    EXPECT_EQ(count, 2) << "before the film and after it";
    End();
}

TEST_F(HubWorld, ItsSectorsTakeTurnsInFourSlots) {
    // A package is named after its world and sector, so they must exist before the world named
    // city looks for them.
    for (const char* sector : {"World", "Shared", "A", "B", "C", "D", "E"})
        Pack(std::string("city_") + sector, {{1, qkResourceKind::Any, {0}}});
    m_pxHub = Load<CGameMode_HubWorld>(R"(
streams: yes
sectorPackageMode: 3
sectorPackage: hubsectors
sectors:
  - {name: World, entityClass: Hub World Sector}
  - {name: Shared, usesSlots: yes, entityClass: Common Asset Sector}
  - {name: A, usesSlots: yes, entityClass: Pose Animation Sector}
  - {name: B, usesSlots: yes}
  - {name: C, usesSlots: yes}
  - {name: D, usesSlots: yes}
  - {name: E, streamedIn: no, usesSlots: yes}
)",
                                       "city");
    auto isLoaded = [&](const char* sector) { return m_pxHub->FindSector(sector)->IsLoaded(); };
    // A, B, C and D fill the four slots. Shared is loaded beside them although it is marked
    // usesSlots too, so it must not take one of theirs.
    for (const char* sector : {"Shared", "A", "B", "C", "D"}) EXPECT_TRUE(isLoaded(sector)) << sector;
    EXPECT_TRUE(m_pxHub->IsPoseAnimationSectorLoaded());
    EXPECT_EQ(m_pxHub->GetPoseAnimationPackage(), Name("city_A"));
    // E finds no slot and has to wait, however many frames pass. It comes by itself once A has
    // gone, without being asked for again.
    m_pxHub->FindSector("E")->SetStreamedIn(true);
    Run(10);
    EXPECT_FALSE(isLoaded("E"));
    m_pxHub->FindSector("A")->SetStreamedIn(false);
    Run(10);
    EXPECT_TRUE(isLoaded("E"));
    // A was the pose animation sector, so its leaving must be noticed here as well, though E now
    // has the slot.
    EXPECT_FALSE(m_pxHub->IsPoseAnimationSectorLoaded());
}

TEST_F(HubWorld, BeginsWithTheFirstFixedCameraOfHerSector) {
    // Follower is listed first but is no fixed camera and has to be passed over. Second is there
    // to show that the first fixed one is taken and not the last.
    Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Follower, entityClass: {Hint Camera: {target: Mirel}}}
      - {keyword: camera, name: First, entityClass: Static Camera}
      - {keyword: camera, name: Second, entityClass: Static Camera})");
    CCameraManager* cameras = CCameraManager::Find(*m_pxHub);
    ASSERT_TRUE(cameras);
    EXPECT_EQ(cameras->GetCamera(), dynamic_cast<CStaticCameraNode&>(*m_pxHub->FindNode("First")).GetCamera());
}

TEST_F(HubWorld, TintsTheViewfinderWhenAPhotoIsWanted) {
    // These classes take over the names that the text below refers to, so they must be registered
    // before the city is loaded.
    const CClassTables tables;
    tables.m_xNodes.RegisterClass<PhotoCamera>("CPhotoCameraNode");
    tables.m_xNodes.RegisterClass<PhotoTarget>("CPhotographyTarget");
    Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Camera, entityClass: {Photo Camera: {viewfinder: Viewfinder}}}
      - {keyword: textureoverlay, name: Viewfinder}
      - {keyword: refpoint, name: Target, entityClass: Photography Target, visible: no})");
    auto& viewfinder = dynamic_cast<CVWorldNodeOverlay&>(*m_pxHub->FindNode("Viewfinder"));
    CVWorldNode& target = *m_pxHub->FindNode("Target");
    target.m_bWantsUpdate = true;
    // Seen comes first, so that the second round also shows that the tint goes away again. One
    // frame has to be enough each time.
    for (bool isSeen : {true, false}) {
        target.SetVisible(isSeen);
        Run(1);
        EXPECT_EQ(viewfinder.m_axChannels[CVOverlayGreen].Get() > 0.5f, !isSeen);
    }
}

// She looks as her place does, not to whom she looked before. The screen brightens again, even when she has gone.
TEST_F(HubWorld, SwapsGirlsBehindBlack) {
    Push<CGameMode_Overlays>();
    for (bool leaves : {false, true}) {
        Begin(R"(
      - {keyword: trigger_box, name: Box, minimum: [-200, -50, -200], maximum: [200, 50, 200]}
      - {keyword: refpoint, name: Stage, placement: {position: [50, 0, 50]}}
      - {keyword: refpoint, name: Swapper, entityClass: {Character Swapper: {trigger: Box, otherPlace: Stage}}})");
        CVWorldNode* tavi = m_pxHub->FindNode("Tavi");
        // Away from Mirel but still inside the box, which reaches to 200, so the swapper can offer
        // her.
        tavi->m_pxLocalTransform->m_xPosition = {150, 0, 0};
        Run(3);
        Console::FollowScript("press A");
        Run(30);
        // Halfway through, the screen is fully black and the played girl has already changed, so
        // nobody sees the change.
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 1);
        EXPECT_EQ(m_pxHub->GetPlayedGirl(), tavi);
        // Destroyed under black, she can't finish the swap any more. The fade must not wait for
        // her, or the screen would stay black.
        if (leaves) tavi->Destroy();
        Run(60);
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
        // The stage has no rotation, so looking as it does means along negative z. Facing Mirel at
        // the origin would give another direction.
        if (!leaves) EXPECT_LT(qmQuatNegAxisZ(tavi->m_pxWorldTransform->m_xRotation).z, -0.99f);
        End();
    }
}

TEST_F(HubWorld, AStandingHelpKeepsNobodyFromGoingOnAsAnother) {
    // Set before the city begins, as a loaded game would have it, so the help is already standing
    // when she is first played.
    m_xProgress.m_xStandingHelp = "HELLO";
    Begin("      - {keyword: overlayset, children: [{keyword: stringoverlay, entityClass: ContextHelpOverlay}]}");
    Run(60);
    EXPECT_TRUE(CIsContextHelpInFront("HELLO"));
    Console::FollowScript("press A");
    Run(5);
    // The two girls start at the same spot, so A is enough to go on as Tavi. The help in front
    // must not swallow that press.
    EXPECT_EQ(m_pxHub->GetPlayedGirl(), m_pxHub->FindNode("Tavi"));
}

TEST_F(HubWorld, APlaceThatIsSwitchedOffTakesItsPromptAlong) {
    Begin(R"(
      - {keyword: overlayset, children: [{keyword: stringoverlay, entityClass: ContextHelpOverlay}]}
      - {keyword: trigger_box, name: Box, minimum: [-200, -50, -200], maximum: [200, 50, 200]}
      - {keyword: refpoint, name: Swapper, entityClass: {Character Swapper: {trigger: Box, prompt: SWAP}}})");
    m_pxHub->FindNode("Tavi")->Move({900, 0, 0});  // else Mirel could go on as her
    // The last round shows that the prompt comes back when the place is switched on again, and
    // isn't lost for good.
    for (bool enabled : {true, false, true}) {
        m_pxHub->FindNode("Swapper")->SetEnabled(enabled);
        Run(60);
        EXPECT_EQ(CIsContextHelpInFront("SWAP"), enabled);
    }
}

TEST_F(HubWorld, ScattersStylePointsWhereSheWalks) {
    Begin(R"(
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Ground, body: {SimBodyBox: {moving: no, size: [9000, 10, 9000], offset: [0, -5, 0]}}}
      - {keyword: navmesh, name: Street, areas: [[-4500, -4500, 4500, 4500, 0]]}
      - {keyword: refpoint, name: Points, entityClass: {Style Point Spawner: {radius: 150}}})");
    CHubPlayer& girl = *m_pxHub->GetPlayedGirl();
    // Puts her there without walking and reports the change, so that her world position follows.
    // Two frames give the points time to appear or be picked up.
    auto walkTo = [&](float x, float z) {
        girl.m_pxLocalTransform->m_xPosition = {x, 0, z};
        girl.TransformChanged();
        Run(2);
    };
    walkTo(0, 2000);  // she looks along the negative z axis
    // Read after the first step, so that money she had before doesn't count.
    int money = m_xProgress.GetMoney();
    for (int side : {-1, 1}) {
        for (float way = 300; way <= 1000; way += 100) {
            constexpr float Aside = qmRadians(28);
            // Goes along two rays, 28 degrees to either side of where she looks, in eight steps
            // each. At way 1000 she is about 469 aside and 883 ahead, at z 1117. On all these
            // stops together she must find just one point.
            walkTo(float(side) * way * std::sin(Aside), 2000 - way * std::cos(Aside));
        }
    }
    EXPECT_EQ(m_xProgress.GetMoney(), money + 1);
}

// It ends after each of its moves.
TEST_F(HubWorld, LineUpLeavesAllAsItWas) {
    Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: First, entityClass: Static Camera}
      - {keyword: camera, name: Stage, entityClass: Static Camera, placement: {position: [0, 0, 500]}}
      - {keyword: refpoint, name: Backstage Halo, enabled: no, visible: no}
      - {keyword: refpoint, name: Place, placement: {position: [0, 0, 100]}}
      - {keyword: refpoint, name: Step, placement: {position: [0, 0, 200]}})");
    m_pxHub->GetPlayedGirl()->m_bMaySwap = false;  // with the other one, who stands beside her
    // Puts all that a line-up may change into one string: played girl, camera, the z of both
    // girls, the halo and each held lock. Positions are cut to whole numbers, so a first tiny step
    // still reads as 100.
    auto describe = [&] {
        std::string state = m_pxHub->GetPlayedGirl()->GetName();
        state += " " + CCameraManager::Find(*m_pxHub)->GetCurrent()->GetName();
        for (const char* girl : {"Mirel", "Tavi"}) {
            const CVWorldNode& node = *m_pxHub->FindNode(girl);
            state += " " + std::to_string(int(node.m_pxWorldTransform->m_xPosition.z));
        }
        state += m_pxHub->FindNode("Backstage Halo")->Has(CVNodeVisible) ? " halo" : "";
        for (int what = 0; what < int(CLocked::Count); ++what) state += CLock::IsLocked(CLocked(what)) ? " lock" : "";
        return state;
    };
    const std::string before = describe();
    CLineUp::Places places, steps;  // Mirel has none
    places[size_t(CGirl::Tavi)] = m_pxHub->FindNode("Place")->GetRef();
    steps[size_t(CGirl::Tavi)] = m_pxHub->FindNode("Step")->GetRef();
    std::unique_ptr<CLineUp> lineUp;
    const struct {
        std::function<void()> m_fnDo;
        int m_iFrames;
        // Tavi's place is at z 100 and her step at 200. Mirel has neither, so asking her to step
        // leaves her at 0. Dressing Tavi makes her the played girl.
        const char* m_sState;
    } moves[] = {{[] {}, 1, "Mirel Stage 0 100"},
                 {[&] { lineUp->Step(CGirl::Tavi, true); }, 1, "Mirel Stage 0 100"},
                 {[] {}, 200, "Mirel Stage 0 200"},
                 {[&] { lineUp->Step(CGirl::Mirel, true); }, 200, "Mirel Stage 0 200"},
                 {[&] { lineUp->Mark(0, CGirl::Tavi); }, 1, "Mirel Stage 0 200 halo"},
                 {[&] { lineUp->Dress(CGirl::Tavi, {0}); }, 1, "Tavi Stage 0 200 halo"},
                 {[&] { lineUp->Step(CGirl::Tavi, false); }, 200, "Tavi Stage 0 100 halo"}};
    // Each round plays one move more than the last and then breaks off, so the line-up has to
    // clean up from every stage, with the halo lit or Tavi being played.
    for (size_t last = 0; last < std::size(moves); ++last) {
        lineUp = std::make_unique<CLineUp>(places, steps, Name("Stage"));
        for (size_t i = 0; i <= last; ++i) {
            moves[i].m_fnDo();
            for (int frame = 0; frame < moves[i].m_iFrames; ++frame) {
                lineUp->Update();
                Run(1);
            }
            // Only the beginning is compared, since the locks held meanwhile follow at the end of
            // the string.
            EXPECT_TRUE(describe().starts_with(moves[i].m_sState)) << describe();
        }
        lineUp = nullptr;
        // Two frames after its end even the locks and the camera must be as before, so here the
        // whole string is compared.
        Run(2);
        EXPECT_EQ(describe(), before) << last;
    }
    // Stands after the loop because it makes her walk, which would spoil the comparison with the
    // first state.
    EXPECT_TRUE(GirlIsFree(*m_pxEngine));
    lineUp = std::make_unique<CLineUp>(places, steps, Name("Stage"));
    // Shows that the check notices a running line-up, so its success above means something.
    EXPECT_FALSE(GirlIsFree(*m_pxEngine));
    End();  // it may outlive its city
}

TEST_F(HubWorld, TellsOfTokensWhenSheKnowsHerWay) {
    CPhoneStore phone;
    Begin(R"(
      - {keyword: refpoint, name: Steps, entityClass: GameState Manager}
      - {keyword: refpoint, name: Tokens, entityClass: Token Manager}
      - {keyword: refpoint, name: First, entityClass: {Token: {girl: 0}}, placement: {position: [0, 0, 3000]}}
      - {keyword: refpoint, name: Second, entityClass: {Token: {girl: 0}}, placement: {position: [0, 0, 6000]}}
      - {keyword: refpoint, name: Last, entityClass: {Token: {girl: 0}}, placement: {position: [0, 0, 9000]}})");
    // Sets her right on the token. It counts, but with the steps not yet begun no message may
    // reach the phone.
    m_pxHub->GetPlayedGirl()->Teleport({0, 0, 3000}, {}, nullptr, nullptr);
    Run(2);
    EXPECT_EQ(m_xProgress.GetTokens(), 1);
    EXPECT_EQ(phone.m_xInbox.m_iCount, 0u);
    // From a counter of 0 on she is taken to know her way, and the next token brings the first
    // message.
    m_pxHub->FindNode("Steps")->m_iCounter = 0;
    m_pxHub->GetPlayedGirl()->Teleport({0, 0, 6000}, {}, nullptr, nullptr);
    Run(2);
    EXPECT_EQ(m_xProgress.GetTokens(), 2);
    EXPECT_EQ(phone.m_xInbox.m_iCount, 1u);

    // The last one of all, though some are spent.
    constexpr int Each = 25;
    // Mirel has found two, so 22 more make 24 and the token at z 9000 is her 25th. The others have
    // all of theirs already.
    m_xProgress.AddGirlTokens(CGirl::Mirel, Each - 3);
    for (CGirl other : {CGirl::Tavi, CGirl::Quila, CGirl::Elowa}) m_xProgress.AddGirlTokens(other, Each);
    // Spending lowers what she has but not what she has found. If the message went by the purse,
    // it would not come.
    m_xProgress.AddTokens(-8);
    m_pxHub->GetPlayedGirl()->Teleport({0, 0, 9000}, {}, nullptr, nullptr);
    Run(2);
    EXPECT_EQ(phone.m_xInbox.Items().back().m_xTextKey, Name("GLIMZ_GIRL_TOKENS_ALL"));
    End();
}
