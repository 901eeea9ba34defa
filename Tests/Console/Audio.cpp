/*
 * Plays computed tones through the mixer and checks level, pitch and smoothness of what comes out.
 * StoreTone puts a tone into audio memory, a Voice plays it while Recording::Run lets time pass,
 * and the recording is examined after End. The measured windows keep clear of the moments at which
 * something changes. The last test does without a recording and lets a device mix in real time.
 */
#include "Console/Audio.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "Tests/Sounds.h"

using namespace Console;

// Stores samples with the high byte first, at the start of audio memory, so a second tone would
// overwrite the first. The end is counted in samples of two bytes, not in bytes.
static VoiceData StoreTone(double hertz, double seconds) {
    std::vector<uint8_t> bytes;
    for (int16_t sample : MakeTone(hertz, seconds).m_aiSamples) {
        bytes.push_back(uint8_t(sample >> 8));
        bytes.push_back(uint8_t(sample));
    }
    WriteAudioMemory(AudioMemoryStart, bytes);
    return {.m_iAddress = AudioMemoryStart, .m_iEnd = uint32_t(bytes.size() / 2)};
}

// A sine of half the full scale has -9 dB; in the middle each side gets 3 less.
TEST(Audio, PlacesVoicesBetweenLeftAndRight) {
    VoiceData tone = StoreTone(440, 0.5);
    Recording recording("left-centre-right");
    for (float pan : {-1.f, 0.f, 1.f}) {
        Voice voice(tone);
        voice.SetLevel({1, pan});
        voice.SetRunning(true);
        // A tenth of a second longer than the tone, so the voice has ended before the next one
        // starts.
        recording.Run(0.6);
        EXPECT_TRUE(voice.HasEnded());
    }
    recording.End();
    double expected[3][2] = {{-9, -100}, {-12, -12}, {-100, -9}};
    for (int place = 0; place < 3; ++place) {
        for (int side = 0; side < 2; ++side) {
            // Voice 1 starts at 0.6, so it is measured from 0.7 to 1.0, well inside its tone.
            double from = 0.6 * place + 0.1;
            // A silent side can lie far below -100 dB, so it is raised to that before the
            // comparison.
            EXPECT_NEAR(std::max(recording.Level(side, from, from + 0.3), -100.), expected[place][side], 0.2);
        }
    }
}

TEST(Audio, PlaysAtAnyPitch) {
    VoiceData tone = StoreTone(400, 1);
    // The four runs use up 3 seconds of a tone of one second, so it has to loop. It holds 400
    // whole waves, so the seam makes no jump.
    tone.m_iLoop = 0;
    Recording recording("pitches");
    Voice voice(tone);
    voice.SetRunning(true);
    const float ratios[] = {1, 0.5f, 1.5f, 3};
    for (float ratio : ratios) {
        voice.SetRate(SoundRate * ratio);
        recording.Run(0.5);
    }
    recording.End();
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR(recording.Pitch(0, i * 0.5 + 0.1, i * 0.5 + 0.4), 400 * ratios[i], 5);
    }
    // The steepest step of a sine is its amplitude times 2 pi times frequency / rate. The fastest
    // part has 1200 Hz; a jump at a loop or a change of rate would exceed the tenth that is
    // allowed on top.
    EXPECT_LT(recording.LargestStep(0, 0, 2), 16384 * 2 * M_PI * 1200 / SoundRate * 1.1);
}

TEST(Audio, RoomAnswersAfterTheSound) {
    VoiceData tone = StoreTone(440, 0.2);
    Recording recording("reverb");
    SetReverb(ReverbSettings{.m_fTime = 1, .m_fMix = 0.5f});
    Voice voice(tone);
    voice.SetLevel({1, 0, 1});
    voice.SetRunning(true);
    recording.Run(2);
    SetReverb(std::nullopt);
    recording.Run(0.2);
    recording.End();
    // The tone is over at 0.2, so both windows hear the room alone. They lie half a second apart,
    // which makes 30 dB.
    double early = recording.Level(0, 0.25, 0.35), late = recording.Level(0, 0.75, 0.85);
    EXPECT_GT(early, -40);
    EXPECT_NEAR(early - late, 30, 6);  // 60 dB in a second
    EXPECT_LT(recording.Level(0, 2.1, 2.2), -100);
}

TEST(Audio, VoicesWaitForTheMovie) {
    VoiceData tone = StoreTone(400, 0.3);
    std::vector<int16_t> movie;
    // The movie sounds on the left and the voice is placed on the right, so the sides tell them
    // apart.
    for (int16_t sample : MakeTone(1000, 0.5).m_aiSamples) movie.insert(movie.end(), {sample, 0});

    Recording recording("movie");
    Voice voice(tone);
    voice.SetLevel({1, 1});
    voice.SetRunning(true);
    recording.Run(0.1);
    {
        // Holds the voice for the length of this block. It has played 0.1 of its 0.3 seconds, so
        // the rest is heard from 0.7 to 0.9.
        SoundHalt halt(false);
        MovieSound sound;
        sound.Add(movie);
        recording.Run(0.6);
        // Counted in pairs of left and right, hence the half.
        EXPECT_EQ(sound.GetPlayed(), movie.size() / 2);
        EXPECT_EQ(sound.GetWaiting(), 0u);
    }
    recording.Run(0.4);
    recording.End();
    EXPECT_NEAR(recording.Pitch(0, 0.2, 0.5), 1000, 5);
    EXPECT_LT(recording.Level(1, 0.2, 0.6), -90);
    EXPECT_NEAR(recording.Level(1, 0.75, 0.85), -9, 1);
    EXPECT_TRUE(voice.HasEnded());
}

// Another room, none at all, and a movie that is left in mid-wave: no step is much larger than those of the tone.
TEST(Audio, NothingClicks) {
    constexpr double Hertz = 200, LargestStep = 2 * M_PI * Hertz / SoundRate * 16384;
    VoiceData tone = StoreTone(Hertz, 1);
    tone.m_iLoop = 0;
    Recording recording("no-clicks");
    {
        Voice voice(tone);
        voice.SetLevel({0.5f, 0, 1});
        voice.SetRunning(true);
        for (float time : {0.3f, 2.0f, 0.5f}) {
            SetReverb(ReverbSettings{.m_fTime = time, .m_fMix = 0.5f});
            recording.Run(0.3);
        }
        SetReverb(std::nullopt);
        recording.Run(0.3);
    }
    std::vector<int16_t> movie;
    for (int16_t sample : MakeTone(Hertz, 1).m_aiSamples) movie.insert(movie.end(), 2, sample);
    {
        MovieSound sound;
        sound.Add(movie);
        // That is 60.25 waves, so the movie is cut off at a peak, where a hard stop would make the
        // largest jump.
        recording.Run(0.30125);  // a quarter of a wave more than whole ones
    }
    recording.Run(0.1);
    recording.End();
    // The four runs of the voice end at 1.2, where the movie begins. It is left just after 1.5 and
    // has to be silent by 1.55.
    EXPECT_LT(recording.LargestStep(0, 0, 1.2), LargestStep * 1.5);
    EXPECT_LT(recording.LargestStep(0, 1.2, 1.6), LargestStep * 1.5);
    EXPECT_GT(recording.Level(0, 1.3, 1.4), -12);
    EXPECT_LT(recording.Level(0, 1.55, 1.6), -90);
}

// As in a window, but into a device that nobody hears.
TEST(Audio, DeviceMixesByItself) {
    // SDL reads this when it opens its audio, so it has to be set before StartSound.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    VoiceData tone = StoreTone(400, 0.1);
    StartSound(true, {});
    {
        // The block ends the voice before the sound is stopped.
        Voice voice(tone);
        voice.SetRunning(true);
        // If the device does not mix, the test fails after five seconds instead of hanging.
        auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (!voice.HasEnded() && std::chrono::steady_clock::now() < end) {
            // Keeps changing the voice from this thread while the device is playing it.
            voice.SetRate(SoundRate + float(voice.GetPlace()));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(voice.HasEnded());
    }
    StopSound();
}
