/*
 * Plays sounds through a node's script and measures a recording of them. The bell and the hum
 * differ in pitch, and the delays keep the sounds apart, so that each measured stretch of time
 * holds one of them.
 */
#include "Tests/Sounds.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/SampleWriter.h"

class SoundActions : public WorldTest {
protected:
    SoundActions() {
        auto tone = [](const char* name, double hertz, double seconds) {
            return PackedEntry{HashOfName(name), qkResourceKind::Sample, WriteSample(MakeTone(hertz, seconds), {})};
        };
        // The hum lasts 8 seconds, so when it falls silent after 7 that is due to the stop at 6
        // and not to its own end.
        Pack("test", {tone("bell", 900, 0.5), tone("hum", 300, 8)});
    }
};

TEST_F(SoundActions, AreHeard) {
    Recording recording("actions");
    auto world = Load(R"(
sectors:
  - nodes:
      - {keyword: camera, name: Ear}
      - {keyword: refpoint, name: Near, placement: {position: [0, 0, 100]}}
      - {keyword: refpoint, name: Far, placement: {position: [0, 0, 5000]}}
      - keyword: node
        runsScript: yes
        script:
          - vaPlaySound2D: {sound: bell, delay: 1}
          - vaPlaySound3D: {sound: bell, emitter: Near, delay: 2}
          - vaPlaySound3D: {sound: bell, emitter: Far, delay: 3}
          - vaStartAmbientSound: {sound: hum, fadeTime: 1, delay: 4}
          - vaStopAmbientSound: {sound: hum, fadeTime: 1, delay: 6}
)");
    Run(8 * 60);
    world = nullptr;
    recording.End();

    double bell = recording.Level(0, 1.2, 1.4);
    EXPECT_GT(bell, -30);
    EXPECT_NEAR(recording.Pitch(0, 1.2, 1.4), 900, 20);
    EXPECT_NEAR(recording.Level(0, 2.2, 2.4), bell, 3);
    // Far is 5000 away, where the bell must be at least 40 decibels quieter than the one without a
    // place.
    EXPECT_LT(recording.Level(0, 3.2, 3.4), bell - 40);
    double hum = recording.Level(0, 5.3, 5.9);
    EXPECT_NEAR(recording.Pitch(0, 5.3, 5.9), 300, 10);
    // The hum fades in from 4 to 5 and out from 6 to 7. It must be clearly quieter near the start
    // of the one and the end of the other than in between.
    EXPECT_LT(recording.Level(0, 4.1, 4.3), hum - 6);
    EXPECT_LT(recording.Level(0, 6.7, 6.9), hum - 6);
    EXPECT_LT(recording.Level(0, 7.3, 7.8), hum - 40);
}
