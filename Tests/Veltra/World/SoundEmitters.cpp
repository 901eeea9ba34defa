/*
 * Plays emitters through the whole engine, records the sound and compares its level in decibels
 * over spans of seconds. The tone's package is requested and given some frames before the world
 * loads, and the emitter starts disabled, so the recording begins before the sound.
 */
#include "Tests/Sounds.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/SampleWriter.h"

// It beeps for a quarter of a second as soon as it is switched on, and then never again while somebody stays near.
TEST_F(WorldTest, AnEmitterRingsOnce) {
    Pack("effects", {{HashOfName("beep"), qkResourceKind::Sample, WriteSample(MakeTone(500, 0.25), {})}});
    m_pxEngine->m_xPackages.RequestByName("effects", 4, nullptr);
    Run(10);
    auto world = Load(R"(
sectors: [{nodes: [{keyword: camera, name: C},
                   {keyword: sound_emitter, name: E, enabled: no, sound: beep, repeatCount: 0, near: 500,
                    far: 1000}]}]
)");
    ASSERT_TRUE(world->IsRunning());
    Recording recording("rings-once");
    world->FindNode("E")->SetEnabled(true);
    Run(240);
    recording.End();
    EXPECT_GT(recording.Level(0, 0.05, 0.2), -60);
    // The tone ends after 0.25 seconds, so a repetition would show in this span.
    EXPECT_LT(recording.Level(0, 0.6, 3.5), -60);
}

TEST_F(WorldTest, AnEmitterThatComesNearerGrowsLouderInOddModesOnly) {
    Pack("effects", {{HashOfName("hum"), qkResourceKind::Sample, WriteSample(MakeTone(500, 3), {})}});
    m_pxEngine->m_xPackages.RequestByName("effects", 4, nullptr);
    Run(10);
    for (const int mode : {2, 3}) {
        auto world = Load(
            "sectors: [{nodes: [{keyword: camera}, {keyword: sound_emitter, name: E, enabled: no, sound: hum, near: 0, "
            "far: 1000, placement: {position: [0, 0, 750]}, repeatCount: 0, mode: " +
            std::to_string(mode) + "}]}]");
        Recording recording("comes-nearer" + std::to_string(mode));
        world->FindNode("E")->SetEnabled(true);
        Run(60);
        world->FindNode("E")->Move({0, 0, -750});
        Run(60);
        recording.End();
        const double grown = recording.Level(0, 1.2, 1.8) - recording.Level(0, 0.2, 0.8);
        // At 750 of 1000 a linear fall leaves a quarter, at 0 the whole: four times the amplitude
        // is 12 decibels.
        EXPECT_NEAR(grown, mode == 3 ? 12 : 0, 0.5) << "mode " << mode;
        // The hum lasts 3 seconds and would run into the next recording.
        Close(world);
    }
}
