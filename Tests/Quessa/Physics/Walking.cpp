#include "Tests/Quessa/Physics/Course.h"

// Over the kerb, up and down the hill, and to the wall.
TEST(Walking, CrossesTheCourseAndStopsAtTheWall) {
    for (float speed : {83.0f, 196.0f}) {
        Course course;
        Walker girl(course, {0, 0, 0}, speed);
        int walked = 0, inTheAir = 0;
        float slowest = speed;
        for (int frame = 0; frame < 36 * 60; ++frame) {
            float before = girl.Feet().z;
            qcStepSimulation(*course.m_pxWorld, 1 / 60.0f);
            if (frame < 60 || girl.Feet().z > 2000) continue;  // behind it lies sand
            ++walked;
            inTheAir += !qcFindSupport(*girl.m_pxBody);
            slowest = std::min(slowest, (girl.Feet().z - before) * 60);
        }
        EXPECT_GT(slowest, speed * 0.7f);
        EXPECT_LT(float(walked) / 60, 2000 / (speed * 0.95f));
        EXPECT_LT(inTheAir, walked / 10);
        EXPECT_NEAR(girl.Feet().z, 2475, 8);
        EXPECT_NEAR(girl.Feet().y, 0, 2);
        EXPECT_NEAR(girl.m_xActor.m_xPosition.z, girl.Feet().z, 1);
    }
}

TEST(Walking, FallsAsFastAsAnythingElse) {
    Course course;
    Walker girl(course, {0, 400, 0}, 83);
    int frames = 0;
    while (girl.Feet().y > 0 && frames < 600) {
        qcStepSimulation(*course.m_pxWorld, 1 / 60.0f);
        ++frames;
    }
    EXPECT_NEAR(frames, 60 * std::sqrt(2 * 4 / 9.8f), 2);
}
