#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/Steps.h"
#include "Tests/Game/GirlIsFree.h"
#include "Tests/Game/Tasks/TaskTest.h"

namespace {

class Photography : public TaskTest {
protected:
    // The camera stands at the origin and looks along z; things look back at it.
    void Build(const std::string& nodes) {
        BuildCity(R"(
      - {keyword: simulation, name: Physics}
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Eye, entityClass: Static Camera}
      - {keyword: camera, name: photo camera, enabled: no, entityClass: {Photo Camera: {viewfinder: Frame}}}
      - {keyword: textureoverlay, name: Frame}
)" + nodes);
    }
    void Put(const char* node, const qmVector& place, float turned = 0) {
        CVWorldNode& thing = *m_pxCity->FindNode(node);
        thing.m_pxLocalTransform->m_xPosition = place;
        thing.m_pxLocalTransform->m_xRotation = qmQuatRotationY(turned);
        thing.m_pxLocalTransform->m_bRotated = true;
        thing.TransformChanged();
        Run(2);
    }
};

}  // namespace

TEST_F(Photography, JudgesWhatAPhotoShows) {
    Build(R"(
      - {keyword: simulation_object, name: Cat, body: {SimBodyBox: {moving: no, size: [40, 40, 40]}}}
      - {keyword: trigger_sphere, name: Target, triggerRadius: 50, entityClass: {Photography Target: {subject: Cat}}}
      - {keyword: trigger_sphere, name: Clock, triggerRadius: 50, placement: {position: [0, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: simulation_object, name: Wall, placement: {position: [0, -5000, 0]}, body: {SimBodyBox: {moving: no, size: [400, 400, 10]}}}
      - {keyword: simulation_object, name: Person, placement: {position: [0, -9000, 0]}, body: {SimBodyBox: {size: [60, 170, 60]}}})");
    auto score = [&](const char* target) {
        CLookThroughCityCamera();
        return dynamic_cast<CPhotographyTarget&>(*m_pxCity->FindNode(target)).Evaluate();
    };
    const struct {
        const char* m_sCase;
        qmVector m_xPlace;
        float m_fTurned, m_fLeast, m_fMost;
    } cases[] = {{"near", {0, 0, 200}, 0, 0.85f, 1},
                 {"far away", {0, 0, 5000}, 0, 0.4f, 0.5f},
                 {"at the edge", {110, 0, 200}, 0, 0.1f, 0.5f},
                 {"beside the picture", {400, 0, 200}, 0, 0, 0},
                 {"behind the camera", {0, 0, -200}, 0, 0, 0},
                 {"from an angle", {0, 0, 200}, qmPi / 4, 0.4f, 0.5f},
                 {"from its back", {0, 0, 200}, qmPi, 0, 0}};
    for (const auto& c : cases) {
        Put("Cat", c.m_xPlace, c.m_fTurned);
        EXPECT_GE(score("Target"), c.m_fLeast) << c.m_sCase;
        EXPECT_LE(score("Target"), c.m_fMost) << c.m_sCase;
    }
    Put("Cat", {0, 0, 200});
    Put("Person", {0, 0, 100});
    EXPECT_GT(score("Target"), 0.8f) << "people hide nobody";
    Put("Wall", {0, 0, 120});
    EXPECT_EQ(score("Target"), 0) << "walls do";
    EXPECT_EQ(score("Clock"), 0);
    Put("Wall", {0, 0, 170});
    EXPECT_GT(score("Clock"), 0.8f) << "it is itself a part of that wall";
    Put("Wall", {0, -5000, 0});
    m_pxCity->FindNode("Cat")->SetVisible(false);
    EXPECT_EQ(score("Target"), 0) << "she isn't there";
}

TEST_F(Photography, AListWantsEachLineOnce) {
    Build(R"(
      - {keyword: trigger_sphere, name: A, triggerRadius: 50, placement: {position: [20, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: trigger_sphere, name: B, triggerRadius: 50, placement: {position: [0, 0, 200]}, entityClass: {Photography Target: {angle: 180}}}
      - {keyword: trigger_sphere, name: C, triggerRadius: 50, placement: {position: [-30, 0, 200]}, entityClass: {Photography Target: {angle: 180, line: 1}}}
      - {keyword: group, name: Task, members: [A, B, C], entityClass: {Photography List Task: {groups: yes, minScore: 0.6, task: {task: 18, wantsPhotos: yes, showsResults: no, talksAtEnd: no}}}})");
    ASSERT_TRUE(CTaskManager::Find()->Start(Task));
    CHubPlayer& girl = *m_pxCity->GetPlayedGirl();
    EXPECT_TRUE(GetTask().IsPhotoTargetInView());
    EXPECT_GT(CTaskManager::Find()->FindTaskWantingPhoto()->m_fScore, 0.85f) << "the best of them";
    Run(2);
    EXPECT_TRUE(CTaskManager::Find()->IsActive(Task));
    girl.m_xCamera.Raise();
    EXPECT_TRUE(girl.m_xCamera.IsUp());
    Put("C", {3000, 0, 0});
    EXPECT_FALSE(CTaskManager::Find()->FindTaskWantingPhoto()) << "its other target is no longer wanted";
    girl.m_xCamera.Lower();
    Put("C", {-30, 0, 200});
    EXPECT_FALSE(CTaskManager::Find()->FindTaskWantingPhoto()) << "the first one was better, but this one counts";
    EXPECT_FALSE(girl.m_xCamera.IsUp());
    Run(3);
    EXPECT_FALSE(CTaskManager::Find()->IsActive(Task));
    EXPECT_EQ(m_xProgress.GetMoney(), 90);
}
