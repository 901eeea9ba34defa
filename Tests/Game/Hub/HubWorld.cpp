#include "Game/Hub/HubWorld.h"

#include <cmath>

#include "Game/App/Classes.h"
#include "Game/Cameras/CameraManager.h"
#include "Game/Cameras/StaticCamera.h"
#include "Game/Common/OverlaysMode.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Game/World/Classes.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/World/Nodes/RefPoint.h"

namespace {

struct PhotoCamera : CStaticCameraNode {
    Ref<CVCamera> CreateCamera() const override { return new CStaticCamera("CPhotoCamera", CCameraKind::Photo); }
};
struct PhotoTarget : CVWorldNodeRefPoint {
    void Update() override { CHub::Get().m_bSeesPhotoTarget |= Has(CVNodeVisible); }
};

class HubWorld : public WorldTest {
protected:
    HubWorld() { CRegisterGameClasses(); }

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
    void End() {
        m_pxEngine->m_xModes.QueueRemove(*m_pxHub);
        m_pxHub = nullptr;
        Run(2);
    }
    void TearDown() override {
        m_pxHub = nullptr;
        WorldTest::TearDown();
    }

    CStateStore m_xStore;
    CProgress m_xProgress;
    Ref<CGameMode_HubWorld> m_pxHub;
};

}  // namespace

TEST_F(HubWorld, ForgetsThatOthersStayWhenItGoes) {
    const std::string move =
        "      - {keyword: node, runsScript: yes, script: [TeleportCharacterExceptCurrentToLocation: {location: 3}]}\n";
    for (bool locks : {false, true, false}) {
        Begin(
            (locks
                 ? "      - {keyword: node, runsScript: yes, script: [LockNonMainCharacterTeleportation: {lock: 1}]}\n"
                 : "") +
            move);
        EXPECT_EQ(m_pxHub->FindNode("Tavi")->m_pxWorldTransform->m_xPosition.x, locks ? 0 : 900);
        End();
    }
}

// Older saves don't tell that she has been paid.
TEST_F(HubWorld, PaysNothingToWhoHasPlayedItBefore) {
    Begin("");
    EXPECT_GT(m_xProgress.GetMoney(), 0);
    m_xStore.Collect();
    CStateStore::Blocks blocks = m_xStore.GetBlocks();
    std::erase_if(blocks, [](const auto& block) { return block.m_xId.m_xName == Name("__gamedata_options__"); });
    m_xStore.SetBlocks(std::move(blocks));
    EXPECT_EQ(m_xProgress.GetMoney(), 0);
    End();
}

TEST_F(HubWorld, BeginsWithTheFirstFixedCameraOfHerSector) {
    Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Follower, entityClass: {Hint Camera: {target: Mirel}}}
      - {keyword: camera, name: First, entityClass: Static Camera}
      - {keyword: camera, name: Second, entityClass: Static Camera})");
    CCameraManager* cameras = CCameraManager::Find(*m_pxHub);
    ASSERT_TRUE(cameras);
    EXPECT_EQ(cameras->GetCamera(), dynamic_cast<CStaticCameraNode&>(*m_pxHub->FindNode("First")).GetCamera());
    End();
}

TEST_F(HubWorld, TintsTheViewfinderWhenAPhotoIsWanted) {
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
    for (bool isSeen : {true, false}) {
        target.SetVisible(isSeen);
        Run(1);
        EXPECT_EQ(viewfinder.m_axChannels[CVOverlayGreen].Get() > 0.5f, !isSeen);
    }
    End();
}

// The screen brightens again, even when the girl who has taken over is no longer there.
TEST_F(HubWorld, SwapsGirlsBehindBlack) {
    Push<CGameMode_Overlays>();
    for (bool leaves : {false, true}) {
        Begin(R"(
      - {keyword: trigger_box, name: Box, minimum: [-200, -50, -200], maximum: [200, 50, 200]}
      - {keyword: refpoint, name: Stage, placement: {position: [50, 0, 50]}}
      - {keyword: refpoint, name: Swapper, entityClass: {Character Swapper: {trigger: Box, otherPlace: Stage}}})");
        CVWorldNode* tavi = m_pxHub->FindNode("Tavi");
        tavi->m_pxLocalTransform->m_xPosition = {150, 0, 0};
        Run(3);
        Console::FollowScript("press A");
        Run(30);
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 1);
        EXPECT_EQ(m_pxHub->GetPlayedGirl(), tavi);
        if (leaves) tavi->Destroy();
        Run(60);
        EXPECT_EQ(CScreenFade::Get().GetLevel(), 0);
        End();
    }
}

TEST_F(HubWorld, ScattersStylePointsWhereSheWalks) {
    Begin(R"(
      - {keyword: simulation, name: Physics}
      - {keyword: simulation_object, name: Ground, body: {SimBodyBox: {moving: no, size: [9000, 10, 9000], offset: [0, -5, 0]}}}
      - {keyword: navmesh, name: Street, areas: [[-4500, -4500, 4500, 4500, 0]]}
      - {keyword: refpoint, name: Points, entityClass: {Style Point Spawner: {radius: 150}}})");
    CHubPlayer& girl = *m_pxHub->GetPlayedGirl();
    auto walkTo = [&](float x, float z) {
        girl.m_pxLocalTransform->m_xPosition = {x, 0, z};
        girl.TransformChanged();
        Run(2);
    };
    walkTo(0, 2000);  // she looks along the negative z axis
    int money = m_xProgress.GetMoney();
    for (int side : {-1, 1}) {
        for (float way = 300; way <= 1000; way += 100) {
            constexpr float Aside = 28 * qmPi / 180;
            walkTo(float(side) * way * std::sin(Aside), 2000 - way * std::cos(Aside));
        }
    }
    EXPECT_EQ(m_xProgress.GetMoney(), money + 1);
    End();
}

TEST_F(HubWorld, TellsOfTokensWhenSheKnowsHerWay) {
    CPhoneStore phone;
    Begin(R"(
      - {keyword: refpoint, name: Steps, entityClass: GameState Manager}
      - {keyword: refpoint, name: Tokens, entityClass: Token Manager}
      - {keyword: refpoint, name: First, entityClass: {Token: {girl: 0}}, placement: {position: [0, 0, 3000]}}
      - {keyword: refpoint, name: Second, entityClass: {Token: {girl: 0}}, placement: {position: [0, 0, 6000]}})");
    m_pxHub->GetPlayedGirl()->Teleport({0, 0, 3000}, {}, nullptr, nullptr);
    Run(2);
    EXPECT_EQ(m_xProgress.GetTokens(), 1);
    EXPECT_EQ(phone.m_xInbox.m_iCount, 0u);
    m_pxHub->FindNode("Steps")->m_iCounter = 0;
    m_pxHub->GetPlayedGirl()->Teleport({0, 0, 6000}, {}, nullptr, nullptr);
    Run(2);
    EXPECT_EQ(m_xProgress.GetTokens(), 2);
    EXPECT_EQ(phone.m_xInbox.m_iCount, 1u);
    End();
}
