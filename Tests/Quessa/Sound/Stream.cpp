/*
 * Checks music that is read from the disc while it plays: loops, markers, tracks, halting and
 * closing. The fixture writes three streams into a package on a test disc, starts the sound, then
 * opens the package and loads its records, from which the tests play. qsUpdate has to run once a
 * frame so that a stream can load, go on and send its events. Each channel holds a tone of its own
 * pitch, so a recording shows which one is heard and whether it breaks off.
 */
#include "Quessa/Sound/Stream.h"

#include <gtest/gtest.h>

#include <numbers>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Package.h"
#include "Quessa/Sound/Sound.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tests/Sounds.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StreamWriter.h"

constexpr int Rate = 24000;
// 144,004 samples at 24,000 a second are 6.0002 seconds.
constexpr size_t SongSamples = 14 * 10286;  // a little over 6 seconds, and a whole number of blocks

// Each channel a tone of its own that goes on smoothly when the song begins again.
static Console::Wave MakeSong(size_t samples, std::vector<int> rounds) {
    Console::Wave wave{Rate, int(rounds.size()), {}};
    for (size_t i = 0; i < samples; ++i) {
        for (int r : rounds) {
            // A whole number of rounds brings the phase back to its start at the end. 2000 rounds
            // in 6.0002 seconds are a tone of about 333 Hz.
            double phase = 2 * std::numbers::pi * r * double(i) / double(samples);
            wave.m_aiSamples.push_back(int16_t(10000 * std::sin(phase)));
        }
    }
    return wave;
}

struct Streams : DiscTest {
    void SetUp() override {
        std::vector<PackedEntry> entries;
        auto add = [&](const char* name, const Console::Wave& wave, const PackedStreamSettings& settings) {
            entries.push_back({HashOfName(name), qkResourceKind::AudioStream, WriteAudioStream(wave, settings)});
        };
        // One track of two channels, looping, with markers at 0, 1.5 and 5.9 seconds. The layers
        // below have three tracks of one channel each.
        add("song", MakeSong(SongSamples, {2000, 3000}), {1, true, {0, 1.5, 5.9}});
        add("layers", MakeSong(SongSamples, {2000, 3000, 4000}), {.m_iTracks = 3});
        add("short", MakeSong(1400, {30}), {.m_bLoops = true});
        Write("music.gcp", WritePackage("music", entries));
        ASSERT_TRUE(qsInit());
        m_pxPackage = qkOpenPackage("music");
        ASSERT_TRUE(m_pxPackage);
        EXPECT_EQ(qkLoadPackageResources(*m_pxPackage, qkAllKinds, qkNoUserTag), 3);
    }
    void TearDown() override {
        // The records belong to the package and are freed while the sound still runs.
        qkFreePackageResources(*m_pxPackage);
        qsShutdown();
    }

    qsStreamRecord& Find(const char* name) {
        return *qkFindResource<qsStreamRecord>(qkResourceKind::AudioStream, name);
    }

    std::unique_ptr<qkPackage> m_pxPackage;
};

TEST_F(Streams, LoopWithoutAClick) {
    qsStreamRecord& song = Find("song");
    EXPECT_EQ(song.m_iChannels, 2);
    EXPECT_NEAR(song.m_fLength, 6000.2, 0.1);

    std::string events;
    auto listen = [&](qsStreamRecord&, qsStreamEvent event, float time) {
        // The letters stand in the order of the events' values: ready, closed, looped, marker. A
        // marker adds its whole seconds, so 5.9 gives M5.
        events += "RCLM"[int(event)];
        if (event == qsStreamEvent::Marker) events += std::to_string(int(time / 1000));
    };
    Recording recording("song");
    ASSERT_TRUE(qsPlayStream(song, 0, 255, 0, 0, listen));
    EXPECT_EQ(qsGetStreamState(song), qsStreamState::Priming);
    recording.Run(8, qsUpdate);
    qsStreamFlagsClear(song, qsStreamLoop);  // the beginning of the third time was read already
    recording.Run(12, qsUpdate);
    recording.End();

    // Three times through make 18 seconds, even though the loop was switched off at 8: the third
    // was already on its way.
    EXPECT_EQ(events, "M0M1M5LM0M1M5LM0M1M5C");
    EXPECT_EQ(qsGetStreamState(song), qsStreamState::Closed);
    // A tone of 10,000 cannot go faster than this.
    const double hertz[] = {2000 / 6.0002, 3000 / 6.0002};
    for (int side : {0, 1}) {
        // The steepest step of a sine is its amplitude times 2 pi times its pitch, divided by the
        // output rate; 200 is allowed on top. The span takes in both joins, at 6 and 12 seconds,
        // where a click would exceed this.
        EXPECT_LT(recording.LargestStep(side, 0.3, 17.9), 10000 * 2 * M_PI * hertz[side] / Console::SoundRate + 200);
        EXPECT_NEAR(recording.Pitch(side, 1, 17), hertz[side], 0.2);
        EXPECT_LT(recording.Level(side, 18.3, 19.9), -90);
    }
}

TEST_F(Streams, KeepTheirTracksApart) {
    qsStreamRecord& layers = Find("layers");
    EXPECT_EQ(layers.m_iTracks, 3);
    Recording recording("layers");
    // It starts silent, and then one track at a time is turned up for 1.5 seconds, the middle one
    // on the right and the others on the left.
    ASSERT_TRUE(qsPlayStream(layers, 0, 0));
    for (int track = 0; track < 3; ++track) {
        EXPECT_TRUE(qsStreamSetVolume(layers, 255, track == 1 ? 255 : -255, track));
        recording.Run(1.5, qsUpdate);
        qsStreamSetVolume(layers, 0, 0, track);
    }
    // Tracks count from 0, so 3 is one too many.
    EXPECT_FALSE(qsStreamSetVolume(layers, 255, 0, 3));
    recording.End();
    EXPECT_NEAR(recording.Pitch(0, 0.5, 1.4), 333, 3);
    EXPECT_NEAR(recording.Pitch(1, 2, 2.9), 500, 3);
    EXPECT_NEAR(recording.Pitch(0, 3.5, 4.4), 667, 3);
}

TEST_F(Streams, HaltAndGoOn) {
    qsStreamRecord &song = Find("song"), &other = Find("short"), &third = Find("layers");
    int ready = 0;
    Recording recording("halted");
    // It loads, says once that it is ready, and then stays halted until the flag is cleared.
    ASSERT_TRUE(qsPlayStream(song, qsStreamPrimeOnly, 255, 0, 0, [&](qsStreamRecord&, qsStreamEvent event, float) {
        ready += event == qsStreamEvent::Ready;
    }));
    ASSERT_TRUE(qsPlayStream(other, 0, 0));
    qsStreamFlagsClear(song, qsStreamHalted);  // as long as they load, this changes nothing
    qsStreamFlagsSet(other, qsStreamHalted);
    EXPECT_FALSE(qsPlayStream(third, 0, 255)) << "only two at a time";
    recording.Run(1, qsUpdate);
    EXPECT_EQ(ready, 1);
    EXPECT_EQ(qsGetStreamState(song), qsStreamState::Halted);
    EXPECT_EQ(qsGetStreamState(other), qsStreamState::Playing);
    qsStreamFlagsClear(song, qsStreamHalted);
    // Twice the rate raises the tone from 333 to 667 Hz.
    qsStreamSetFrequency(song, 2 * Rate);
    recording.Run(1, qsUpdate);
    qsCloseAllStreams();
    recording.End();
    // One stream is halted and the other plays at volume 0, so nothing may be heard in the first
    // second.
    EXPECT_LT(recording.Level(0, 0.1, 0.9), -90);
    EXPECT_NEAR(recording.Pitch(0, 1.1, 1.9), 667, 3);
}

// Music that begins its next piece whenever one has closed ends nevertheless when all is closed.
TEST_F(Streams, AreAllClosed) {
    qsStreamRecord& song = Find("song");
    int played = 0;
    std::function<void(qsStreamRecord&, qsStreamEvent, float)> again = [&](qsStreamRecord&, qsStreamEvent event,
                                                                           float) {
        if (event == qsStreamEvent::Closed) played += qsPlayStream(song, 0, 255, 0, 0, again);
    };
    ASSERT_TRUE(qsPlayStream(song, 0, 255, 0, 0, again));
    qsCloseAllStreams();
    // No play was accepted during the closing, or the music would have gone on.
    EXPECT_EQ(played, 0);
    EXPECT_EQ(qsGetStreamState(song), qsStreamState::Closed);
    // Playing is possible again afterwards. This one runs on into TearDown, when the callback and
    // its counter no longer exist, so it is given none.
    EXPECT_TRUE(qsPlayStream(song, 0, 255));
}

// Records one after another, and a last one that is named as the whole.
TEST_F(Streams, ComeInArrays) {
    constexpr uint32_t recordSize = 0x110 + 96;
    ByteWriter array;
    for (uint32_t name : {111u, 222u}) {
        std::vector<uint8_t> record = WriteAudioStream(MakeSong(1400, {30}), {});
        // Keeps the header of 0x110 bytes and the 96 of its one channel, and drops the sound, so
        // that the records lie 368 bytes apart.
        record.resize(recordSize);
        uint32_t place = array.Position();
        array.WriteBytes(record);
        array.WriteAt(place + 12, name);
    }
    array.Fill(recordSize);
    array.WriteAt(2 * recordSize + 12, qkStreamArray.GetHash());
    // The records are added to this package, where they are looked for below and with which
    // TearDown frees them.
    ASSERT_TRUE(qkReadResource(qkResourceKind::AudioStream, array.Bytes(), {m_pxPackage.get(), qkStreamArray}));
    for (uint32_t name : {111u, 222u}) {
        auto* stream =
            qkFindResource<qsStreamRecord>(qkResourceKind::AudioStream, Name::FromHash(name), m_pxPackage.get());
        ASSERT_TRUE(stream);
        EXPECT_EQ(stream->m_axChannels.size(), 1u);
    }
}

TEST_F(Streams, BearDamage) {
    std::vector<uint8_t> file = WriteAudioStream(MakeSong(1400, {30, 40}), {.m_afMarkers = {0.01f}});
    file.resize(32 * (0x110 + 64 + 2 * 96 + 31) / 32);
    // Only the reading is tried; nothing is played.
    Damage(file, [](const std::vector<uint8_t>& data) { qkReadResource(qkResourceKind::AudioStream, data); });
}
