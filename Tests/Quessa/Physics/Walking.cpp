/*
 * Sends a walking girl over the course, or through a passage built here, and follows her feet from
 * frame to frame. Course::Run moves both the world and her, sixty frames to the second, at the
 * speed she was made with. Her pace, her fall and her stops are compared with plain sums, and so
 * is what she does to things in her way.
 */
#include "Tests/Quessa/Physics/Course.h"

// Over the kerb, up and down the hill, and to the wall.
TEST(Walking, CrossesTheCourseAndStopsAtTheWall) {
    for (float speed : {83.0f, 196.0f}) {
        Course course;
        WalkingGirl girl(course, {0, 0, 0}, speed);
        int walked = 0, inTheAir = 0;
        float slowest = speed;
        for (int frame = 0; frame < 36 * 60; ++frame) {
            float before = girl.Feet().z;
            course.Run();
            // The first second is left out, as she is still getting up to speed.
            if (frame < 60 || girl.Feet().z > 2000) continue;  // behind it lies sand
            ++walked;
            inTheAir += !qcFindSupport(*girl.m_pxBody);
            slowest = std::min(slowest, (girl.Feet().z - before) * 60);
        }
        EXPECT_GT(slowest, speed * 0.7f);
        // On average she keeps 95 percent of her speed: at 83 the way may take 2000 / 78.85, about
        // 25.4 seconds.
        EXPECT_LT(float(walked) / 60, 2000 / (speed * 0.95f));
        EXPECT_LT(inTheAir, walked / 10);
        EXPECT_NEAR(girl.Feet().z, 2475, 8);
        EXPECT_NEAR(girl.Feet().y, 0, 2);
        EXPECT_NEAR(girl.m_xActor.m_xPosition.z, girl.Feet().z, 1);
    }
}

TEST(Walking, FallsAsFastAsAnythingElse) {
    Course course;
    WalkingGirl girl(course, {0, 400, 0}, 83);
    int frames = 0;
    while (girl.Feet().y > 0 && frames < 600) {
        course.Run();
        ++frames;
    }
    // The 400 units are 4 metres, which take about 0.9 seconds, or 54 frames.
    EXPECT_NEAR(frames, 60 * std::sqrt(2 * 4 / 9.8f), 2);
}

// Two walls of one mesh face each other. Whoever walks in between gets stuck at worst.
TEST(Walking, BearsNarrowPassages) {
    for (float width : {44.0f, 49.0f, 50.0f, 51.0f}) {
        CollisionPiece passage;
        // Both triangles share the edge from a to c. The order of the corners turns the floor's
        // face up and the walls' faces towards each other.
        auto addWall = [&](const qmVector& a, const qmVector& b, const qmVector& c, const qmVector& d) {
            auto first = uint32_t(passage.m_axVertices.size());
            passage.m_axVertices.insert(passage.m_axVertices.end(), {a, b, c, d});
            passage.m_axTriangles.push_back({{first, first + 1, first + 2}});
            passage.m_axTriangles.push_back({{first, first + 2, first + 3}});
        };
        float x = width / 2;
        addWall({-500, 0, -500}, {-500, 0, 500}, {500, 0, 500}, {500, 0, -500});
        addWall({-x, 0, 100}, {-x, 300, 100}, {-x, 300, 500}, {-x, 0, 500});
        addWall({x, 0, 100}, {x, 0, 500}, {x, 300, 500}, {x, 300, 100});
        Course course(passage);
        WalkingGirl girl(course, {0, 0, 0}, 196);
        // Two seconds at 196 take her to 392 at most, so she cannot leave the walls, which end at
        // 500.
        for (int frame = 0; frame < 120; ++frame) {
            course.Run();
            ASSERT_LT(girl.Feet().y, 20) << width << " wide, frame " << frame;
            ASSERT_LT(std::abs(girl.Feet().x), 20) << width << " wide, frame " << frame;
        }
    }
}

// A crate that stops her slides no further than her first push sends it.
TEST(Walking, PushesWhatDoesNotStopHer) {
    for (uint32_t flags : {0u, uint32_t(qcBodyStopsActors)}) {
        Course course;
        WalkingGirl girl(course, {0, 0, -100}, 196);
        qcBodyPtr crate = course.Add({qcGeometryType::Box, qcBoxData{{}, {30, 30, 30}}}, {0, 30, 0}, 30, 0, flags);
        course.Run(180);
        EXPECT_EQ(crate->m_xPosition.z > 250, flags == 0);
    }
}

// The ball is hit a little beside its middle, and rolls away.
TEST(Walking, KicksWhatIsLight) {
    constexpr int Glass = 9;
    Course course;
    WalkingGirl girl(course, {0, 0, -100}, 196);
    qcBodyPtr ball =
        course.Add({qcGeometryType::Sphere, qcSphereData{{}, 16}}, {15, 16, 0}, 2, Glass, qcBodyMovingCollisions);
    float pace = 0;
    for (int frame = 0; frame < 180; ++frame) {
        course.Run();
        // The highest speed is kept, as a rolling ball may slow down; above 196 it outruns her.
        pace = std::max(pace, qmVectorLength(ball->m_xVelocity));
    }
    EXPECT_GT(pace, 196);
    EXPECT_GT(qmDistance(ball->m_xPosition, {15, 16, 0}), 200);
    EXPECT_LT(ball->m_xPosition.y, 20);
    EXPECT_NEAR(girl.Feet().x, 0, 10);
}
