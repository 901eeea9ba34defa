/*
 * Checks samples from their file to the sound that comes out: loading, the quality of the packed
 * formats, the rules for starting voices, and placing in space. A sample is written, loaded and
 * played, a Recording runs the sound for a given time, and its level and pitch are then measured
 * on side 0, the left, or side 1, the right. Starting a sample gives a voice number, or a negative
 * number if it does not start. Samples are owned by the tests, and a voice ends when its sample
 * goes.
 */
#include "Quessa/Sound/Sample.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Sound/Sound.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tests/Sounds.h"
#include "Tools/Pack/SampleWriter.h"

struct Samples : testing::Test {
    void SetUp() override { ASSERT_TRUE(qsInit()); }
    void TearDown() override { qsShutdown(); }

    // The result is null if the file is refused, so callers test it before they play.
    static std::unique_ptr<qsSampleRecord> Load(const std::vector<uint8_t>& file) {
        return As<qsSampleRecord>(qkReadResource(qkResourceKind::Sample, file));
    }
    static std::unique_ptr<qsSampleRecord> Pack(const Console::Wave& wave, PackedSampleSettings settings = {}) {
        return Load(WriteSample(wave, settings));
    }
};

// Four samples of 8 bits at 16,000 Hz, looping, of group 7.
static std::vector<uint8_t> MakeFourSamples() {
    ByteWriter file;
    file.Write(4u);
    file.Write(16000u);
    file.Write(uint16_t(8));
    file.Fill(2);
    file.Write(uint32_t(qsLoop));
    file.Write(7u);
    file.Fill(12);
    // One wave in four samples: 0, 64, 0, -64. At 16,000 samples a second this is a tone of 4,000
    // Hz, provided that the loop closes without a gap.
    file.WriteBytes(std::array<uint8_t, 4>{0, 64, 0, 0xc0});
    return file.Bytes();
}

TEST_F(Samples, ReadTheirFile) {
    auto sample = Load(MakeFourSamples());
    ASSERT_TRUE(sample);
    EXPECT_EQ(sample->m_iRate, 16000);
    EXPECT_EQ(sample->m_iUserTag, 7);
    EXPECT_EQ(sample->m_xData.m_eFormat, Console::SampleFormat::Pcm8);

    Recording recording("four-samples");
    int voice = qsPlaySample(*sample, 255);
    recording.Run(0.2);
    EXPECT_EQ(qsGetVoiceState(voice), qsVoiceState::Playing);
    recording.End();
    EXPECT_NEAR(recording.Pitch(0, 0.05, 0.15), 4000, 20);
}

// Whatever still loads can be played without leaving its data.
TEST_F(Samples, BearDamage) {
    Console::StartSound(false, {});
    // The time is kept outside the lambda so that it runs on from one damaged file to the next, 10
    // ms for each file that loads. The sound is advanced while the sample still exists, since its
    // voice ends with it.
    Console::Ticks now = Console::Now();
    auto play = [&](const std::vector<uint8_t>& file) {
        auto sample = Load(file);
        if (!sample) return;
        qsPlaySample(*sample, 255);
        Console::AdvanceSound(now += Console::TicksPerSecond / 100);
    };
    Damage(MakeFourSamples(), play);
    Damage(WriteSample(MakeTone(1000, 0.002), {}), play);
}

// The noise that each format adds, against the tone itself.
TEST_F(Samples, KeepTheirSound) {
    struct {
        const char* m_sName;
        PackedSampleFormat m_eFormat;
        double m_fNoise;
    } cases[] = {{"adpcm", PackedSampleFormat::Adpcm, -45},
                 {"pcm16", PackedSampleFormat::Pcm16, -80},
                 {"pcm8", PackedSampleFormat::Pcm8, -35}};
    Console::Wave melody = MakeTone(440, 1);
    Console::Wave fifth = MakeTone(660, 1), high = MakeTone(2333, 1);
    for (size_t i = 0; i < melody.m_aiSamples.size(); ++i) {
        // The sum is formed as int, so it can exceed 16 bits before it is halved.
        melody.m_aiSamples[i] = int16_t((melody.m_aiSamples[i] + fifth.m_aiSamples[i] + high.m_aiSamples[i] / 2) / 2);
    }
    for (const auto& c : cases) {
        auto sample = Pack(melody, {c.m_eFormat});
        ASSERT_TRUE(sample);
        Recording recording(std::string("format-") + c.m_sName);
        // Pan -255 sends the sound to side 0, the side that is compared with the melody.
        qsPlaySample(*sample, 255, -255);
        recording.Run(1);
        recording.End();
        EXPECT_LT(recording.Difference(0, melody.m_aiSamples), c.m_fNoise) << c.m_sName;
    }
}

TEST_F(Samples, KeepToTheirRules) {
    auto sample = Pack(MakeTone(440, 1)), other = Pack(MakeTone(440, 1));
    int first = qsPlaySample(*sample, 100);
    // A rule that forbids a second voice refuses with -1 and leaves the first alone, whereas the
    // restart rules end the older voice. The group rules work between two samples because both
    // have the same group.
    EXPECT_EQ(qsPlaySample(*sample, 100, 0, 0, qsSingle), -1);
    EXPECT_EQ(qsPlaySample(*other, 100, 0, 0, qsGroupSingle), -1);
    int second = qsPlaySample(*sample, 100, 0, 0, qsRestart);
    // The new voice must have a number of its own, or the old number would show it playing.
    EXPECT_EQ(qsGetVoiceState(first), qsVoiceState::Free);
    int third = qsPlaySample(*other, 100, 0, 0, qsGroupRestart);
    EXPECT_EQ(qsGetVoiceState(second), qsVoiceState::Free);

    qsSetVoicePaused(third, true);
    EXPECT_EQ(qsGetVoiceState(third), qsVoiceState::Paused);
    // This resumes the voice that was paused on its own, too.
    qsPauseAllVoices(false);
    EXPECT_EQ(qsGetVoiceState(third), qsVoiceState::Playing);
    qsStopVoice(third);

    int started = 0;
    while (qsPlaySample(*sample, 10) >= 0) ++started;
    // The earlier voices have ended by now, so 56 is the whole number that can be had this way.
    EXPECT_EQ(started, 56);
    EXPECT_EQ(qsStopSampleVoices(*sample), 56);

    int last = qsPlaySample(*sample, 10);
    sample.reset();
    EXPECT_EQ(qsGetVoiceState(last), qsVoiceState::Free);
}

TEST_F(Samples, AreHeardFromWhereTheyStand) {
    qmMatrix view;
    qsSetListenerMatrix(&view);
    const qsRange range{100, 1100};
    struct {
        qmVector m_xPosition;
        int m_iVolume, m_iPan;
    } cases[] = {
        {{0, 0, 50}, 255, 0},      {{0, 0, 0}, 255, 0},  {{0, 0, 600}, 128, 0}, {{600, 0, 0}, 128, 255},
        {{-600, 0, 0}, 128, -255}, {{0, 0, 1100}, 0, 0}, {{2000, 0, 0}, 0, 0},  {{137.5f, 0, 0}, 246, 127},
    };
    // Volume falls evenly from full at 100 to nothing at 1100: at 600 half is left, at 137.5 it is
    // 0.9625, which gives 246. Pan is weaker near the listener: a sound straight to the right has
    // 255 at a distance of 600 but only 127 at 137.5.
    for (const auto& c : cases) {
        qsAttenuation heard = qsComputeAttenuation(c.m_xPosition, range);
        EXPECT_EQ(heard.m_iVolume, c.m_iVolume) << c.m_xPosition.x << " " << c.m_xPosition.z;
        EXPECT_EQ(heard.m_iPan, c.m_iPan) << c.m_xPosition.x << " " << c.m_xPosition.z;
    }
    auto sample = Pack(MakeTone(440, 1));
    // Out of range gives -2, unlike the -1 of the rules.
    EXPECT_EQ(qsPlaySample3D(*sample, {2000, 0, 0}, 255, 0, range), -2);
}

// It goes round the listener, from ahead to the right.
TEST_F(Samples, FollowTheirPosition) {
    auto sample = Pack(MakeTone(440, 1), {.m_iFlags = qsLoop});
    Recording recording("round-the-listener");
    qmVector position;
    float angle = 0;
    qsPlaySample3DTracked(*sample, &position, 255, 0, {100, 1000});
    // The voice keeps the address of position and looks there again when qsUpdateListener runs, so
    // the position is moved first.
    recording.Run(4, [&] {
        position = {400 * std::sin(angle), 0, 400 * std::cos(angle)};
        // 240 steps at 60 a second make one round in 4 seconds: right at 1, behind at 2, left at
        // 3. The distance stays 400, so differences between the sides come from the direction
        // alone.
        angle += 2 * float(M_PI) / 240;
        qsUpdateListener();
    });
    recording.End();
    EXPECT_GT(recording.Level(1, 0.9, 1.1), recording.Level(0, 0.9, 1.1) + 15);
    EXPECT_GT(recording.Level(0, 2.9, 3.1), recording.Level(1, 2.9, 3.1) + 15);
    EXPECT_NEAR(recording.Level(0, 1.95, 2.05), recording.Level(1, 1.95, 2.05), 1);
}

// Whom it followed may be gone when it has ended.
TEST_F(Samples, AskNoMoreWhereTheyAreWhenTheyHaveEnded) {
    auto sample = Pack(MakeTone(440, 0.2));
    int asked = 0;
    auto ask = [&] {
        ++asked;
        return qmVector();
    };
    qsPlaySample3DTracked(*sample, nullptr, 255, 0, {100, 1000}, ask);
    Recording recording("ended");
    recording.Run(0.5, qsUpdateListener);
    // 0.2 seconds are 12 frames, while the recording runs for 30. About 12 questions mean that
    // they stop with the sound.
    EXPECT_GT(asked, 10);
    EXPECT_LT(asked, 15);
}

// A room rings on after the sound.
TEST_F(Samples, SoundAsTheRoomAndTheOutputLetThem) {
    auto sample = Pack(MakeTone(440, 0.2));
    auto play = [&](const char* name) {
        Recording recording(name);
        qsPlaySample(*sample, 255, -255);
        recording.Run(0.6);
        recording.End();
        return recording;
    };
    qsSetReverb({20, 255, 3, 4});
    // The sample is over at 0.2 seconds, so only the room can be heard from 0.4 on.
    EXPECT_GT(play("hall").Level(0, 0.4, 0.6), -60);
    qsSetReverb();
    EXPECT_EQ(qsGetReverb().m_iValue2, 4);
    EXPECT_LT(play("dry-room").Level(0, 0.4, 0.6), -90);

    qsSetOutputMode(qsOutputMode::Mono);
    Recording mono = play("mono");
    // The sample is panned fully to the left, so equal sides show that the output has been mixed
    // into one.
    EXPECT_NEAR(mono.Level(0, 0, 0.2), mono.Level(1, 0, 0.2), 0.1);
    qsShutdown();
    qsInit();
    EXPECT_EQ(qsGetOutputMode(), qsOutputMode::Mono) << "the console keeps it";
    // The mode outlives qsShutdown, so it has to be put back or later tests would run in mono.
    qsSetOutputMode(qsOutputMode::Stereo);
}
