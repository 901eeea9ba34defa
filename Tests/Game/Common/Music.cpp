#include "Game/Common/Music.h"

#include "Quessa/Kernel/Reset.h"
#include "Tests/Sounds.h"
#include "Tests/Veltra/EngineTest.h"
#include "Tools/Pack/StreamWriter.h"

class Music : public EngineTest {};

TEST_F(Music, ComesBackAfterAReset) {
    Pack("music", {{HashOfName("low"), qkResourceKind::AudioStream, WriteAudioStream(MakeTone(300, 6, 24000), {})}});
    CMusicPlayer player;
    auto play = [&] {
        Recording recording("music-after-reset");
        for (int frame = 0; frame < 60; ++frame) {
            player.Update();
            Run(1);
        }
        recording.End();
        return recording.Pitch(0, 0.5, 0.9);
    };
    player.Set("low", 0);
    EXPECT_NEAR(play(), 300, 5);
    qkPrepareReset();
    EXPECT_NEAR(play(), 300, 5);
}
