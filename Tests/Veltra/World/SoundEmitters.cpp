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
    EXPECT_LT(recording.Level(0, 0.6, 3.5), -60);
}
