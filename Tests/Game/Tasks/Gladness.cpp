/*
 * Follows the moment of joy before the results: it takes over camera and steering a few frames
 * after it is created, reports when it has been seen, and gives both back after End.
 */
#include "Game/Tasks/Gladness.h"

#include "Game/Characters/HubPlayer.h"
#include "Tests/Game/Tasks/TaskTest.h"

using Gladness = TaskTest;

TEST_F(Gladness, IsSeenBeforeTheResults) {
    BuildCity(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Mirel}}}
      - {keyword: camera, name: Greeting Camera, enabled: no, entityClass: Conversation Camera}
)");
    CCameraManager& cameras = *CCameraManager::Find(*m_pxCity);
    ASSERT_TRUE(cameras.Activate("Eye"));
    Run(3);
    CGladness gladness;
    EXPECT_FALSE(gladness.IsSeen());
    Run(3);
    EXPECT_EQ(cameras.GetKind(), CCameraKind::Conversation);
    EXPECT_TRUE(CLock::IsLocked(CLocked::Steering));
    // Stops at 100 frames so that a failure can't hang the test. Between 25 and 45 are accepted.
    int frames = 0;
    while (!gladness.IsSeen() && ++frames < 100) Run(1);
    EXPECT_NEAR(frames, 35, 10);

    gladness.End();
    Run(3);
    EXPECT_EQ(cameras.GetKind(), CCameraKind::Hint);
    EXPECT_FALSE(CLock::IsLocked(CLocked::Steering));
}
