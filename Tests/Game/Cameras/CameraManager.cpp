#include "Game/Cameras/CameraManager.h"

#include "Game/App/Classes.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/View/CameraContext.h"

namespace {

class Cameras : public WorldTest {
protected:
    Cameras() { CRegisterGameClasses(); }

    void Load(const std::string& nodes) {
        m_pxWorld =
            WorldTest::Load<CGameMode_World>("sectors: [{name: World, nodes: [" + nodes +
                                             "{keyword: refpoint, name: Manager, entityClass: Camera Manager}]}]");
        m_pxManager = CCameraManager::Find(*m_pxWorld);
    }
    void TearDown() override {
        m_pxWorld = nullptr;
        WorldTest::TearDown();
    }
    std::string GetCurrent() const { return m_pxManager->GetCurrent() ? m_pxManager->GetCurrent()->GetName() : "none"; }

    Ref<CGameMode_World> m_pxWorld;
    CCameraManager* m_pxManager = nullptr;
};

}  // namespace

TEST_F(Cameras, APopBringsBackWhatWasThereBefore) {
    Load(
        "{keyword: camera, name: A, entityClass: Static Camera, enabled: no}, "
        "{keyword: camera, name: B, entityClass: Static Camera}, {keyword: camera, name: C, entityClass: Static "
        "Camera},");
    EXPECT_EQ(GetCurrent(), "B") << "the first that is enabled";
    EXPECT_FALSE(m_pxManager->Pop());
    EXPECT_TRUE(m_pxManager->Push("A"));
    EXPECT_FALSE(m_pxManager->Push("missing"));
    EXPECT_EQ(GetCurrent(), "A");
    EXPECT_TRUE(m_pxManager->Push("C"));
    EXPECT_EQ(m_pxWorld->m_pxCameraContext->GetCamera(), m_pxManager->GetCamera());
    EXPECT_TRUE(m_pxManager->Pop() && m_pxManager->Pop());
    EXPECT_EQ(GetCurrent(), "A");
    EXPECT_TRUE(m_pxManager->Pop());
    EXPECT_EQ(GetCurrent(), "B");
    EXPECT_FALSE(m_pxManager->Pop());
    m_pxWorld->FindNode("B")->Destroy();
    EXPECT_EQ(GetCurrent(), "none");
}

TEST_F(Cameras, TheHintCameraGoesBehindWhoWalks) {
    Load("{keyword: prop, name: Girl}, {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Girl}}},");
    CVWorldNode& girl = *m_pxWorld->FindNode("Girl");
    auto eye = [&] {
        return m_pxManager->GetCamera()->GetTransform()->m_xPosition - girl.m_pxWorldTransform->m_xPosition;
    };
    // Figures look along their negative z axis.
    EXPECT_NEAR(eye().z, 240, 5);
    EXPECT_NEAR(eye().x, 0, 1);

    girl.m_pxLocalTransform->m_xRotation = qmQuatRotationY(qmPi / 6);
    qmVector step = qmQuatRotateVector(girl.m_pxLocalTransform->m_xRotation, {0, 0, -3});
    for (int frame = 0; frame < 200; ++frame) {
        girl.Move(step);
        Run(1);
    }
    EXPECT_GT(qmDot(qmVectorNormalise({eye().x, 0, eye().z}), qmVectorNormalise(-step)), 0.98f);

    // Put elsewhere, she is followed at once.
    girl.m_pxLocalTransform->m_xPosition = {5000, 0, 0};
    girl.TransformChanged();
    Run(2);
    EXPECT_LT(qmVectorLength(eye()), 300);
    m_pxManager->GetCamera()->ResetView(true);
    Run(1);
    EXPECT_GT(qmDot(eye(), step), 0);
}
