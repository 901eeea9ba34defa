/*
 * Writes sound sources into a folder, converts them as the packer does and loads the bytes with
 * the engine's own reader, so both sides must agree on the format. The fixture starts the sound
 * system, provides a tone of half a second and clears everything away afterwards. Load is the path
 * that samples, banks and lip movements share.
 */
#include "Tools/Pack/SoundSources.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Sound/LipSync.h"
#include "Quessa/Sound/Sound.h"
#include "Quessa/Sound/SoundPatch.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tests/Sounds.h"

namespace fs = std::filesystem;

struct SoundSources : testing::Test {
    // The process id keeps test processes that run at the same time out of each other's folders.
    fs::path m_xFolder = fs::path(testing::TempDir()) / ("sound-sources-" + std::to_string(getpid()));

    void SetUp() override {
        ASSERT_TRUE(qsInit());
        fs::create_directories(m_xFolder);
        Console::WavWriter(m_xFolder / "tone.wav", Console::SoundRate, 1).Write(MakeTone(440, 0.5).m_aiSamples);
    }
    void TearDown() override {
        // Resources are freed while the sound system is still running, and none remain for the
        // next test to find by name.
        qkFreeResourcesOfKinds(qkAllKinds, qkAnyUserTag);
        qsShutdown();
        fs::remove_all(m_xFolder);
    }

    // Without a text the file must already be there, as tone.wav is. The settings stand for what a
    // package would say about the file.
    template <class Read>
    std::unique_ptr<qkResource> Load(qkResourceKind kind, Read read, const std::string& file,
                                     const char* text = nullptr, const char* settings = "{}") {
        if (text) std::ofstream(m_xFolder / file) << text;
        Settings own(YAML::Load(settings));
        auto data = read(m_xFolder / file, own);
        // This comes after reading, because only then is it known which settings were asked for;
        // one left over, such as "loops", raises an error.
        own.CheckAllKnown();
        return qkReadResource(kind, data);
    }
};

TEST_F(SoundSources, SamplesTakeTheirSettings) {
    auto sample = As<qsSampleRecord>(Load(qkResourceKind::Sample, ReadSampleSource, "tone.wav", nullptr,
                                          "{format: pcm8, flags: [loop, group restart], group: 12}"));
    ASSERT_TRUE(sample);
    EXPECT_EQ(sample->m_xData.m_eFormat, Console::SampleFormat::Pcm8);
    EXPECT_EQ(sample->m_iPlayFlags, uint32_t(qsLoop | qsGroupRestart));
    EXPECT_EQ(sample->m_iUserTag, 12);
    // Half a second at 32000 samples per second.
    EXPECT_EQ(sample->m_xData.m_iEnd, 16000u);
    EXPECT_THROW(Load(qkResourceKind::Sample, ReadSampleSource, "tone.wav", nullptr, "{loops: true}"),
                 std::runtime_error);
}

TEST_F(SoundSources, BanksSayAllThatAPatchCanDo) {
    ASSERT_TRUE(Load(qkResourceKind::SoundBank, ReadSoundBankSource, "all.bank.yaml", R"(
steps:
  samples:
    tone.wav: {volume: 200, pitch: -2, pan: 40, vary volume: -20, vary pitch: +1.5, pitch curve: [[0, 0], [1, -3]],
               volume wave: {shape: saw, rate: 4, depth: 0.1, delay: 0.25, negated: true}, maybe: [volume wave]}
  exclusive: restart sound
  priority: 3
  dry: true
  group: 7
park:
  groups:
    - {start: 0.5, volume: 100, layers: [{delay: [0, 2], entries: [{time: 1, sounds: [steps, bird], silent: 1}]}]}
)"));
    // The bank returned by Load is already gone at this point, yet its patches can still be found
    // by name.
    auto find = [](const char* name) { return qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, name); };
    qsSoundPatch *steps = find("steps"), *park = find("park");
    ASSERT_TRUE(steps && park);
    EXPECT_EQ(steps->m_eExclusivity, qsExclusivity::RestartSound);
    EXPECT_EQ(steps->m_iPriority, 3);
    EXPECT_EQ(steps->m_iUserTag, 7);
    EXPECT_TRUE(steps->m_bDry);
    ASSERT_EQ(steps->m_axSlots.size(), 1u);
    const qsSampleSlot& slot = steps->m_axSlots[0];
    // Sources speak of seconds and the engine of milliseconds, so the tone's 0.5 becomes 500.
    EXPECT_EQ(slot.m_fLength, 500);
    EXPECT_EQ(slot.m_iVolume, 200);
    // Pitch is kept in tenths: -2 becomes -20, and the variation of +1.5 becomes a range of 15
    // upwards. The sign of a variation sets its direction, not its range.
    EXPECT_EQ(slot.m_iTransposition, -20);
    EXPECT_EQ(slot.m_iPan, 40);
    EXPECT_EQ(slot.m_axVariations[qsVolume].m_iRange, 20);
    EXPECT_EQ(slot.m_axVariations[qsVolume].m_eDirection, qsVariation::Direction::Down);
    EXPECT_EQ(slot.m_axVariations[qsPitch].m_iRange, 15);
    EXPECT_EQ(slot.m_axVariations[qsPitch].m_eDirection, qsVariation::Direction::Up);
    // Halfway along the curve from 0 to -3.
    EXPECT_EQ(slot.m_axModulators[qsPitch].Curve(0.5f), -1.5f);
    // The wave waits 0.25 seconds: at 200 ms there is no value yet, and at 250 ms it begins with
    // its full depth of 0.1.
    EXPECT_FALSE(slot.m_axModulators[qsVolume].Oscillate(200));
    EXPECT_NEAR(*slot.m_axModulators[qsVolume].Oscillate(250), 0.1f, 0.001f);
    EXPECT_TRUE(slot.m_abMaybeWave[qsVolume]);
    EXPECT_FALSE(slot.m_abMaybeCurve[qsPitch]);

    ASSERT_EQ(park->m_axGroups.size(), 1u);
    const qsSequenceLayer& layer = park->m_axGroups[0].m_axLayers.at(0);
    EXPECT_EQ(park->m_axGroups[0].m_fStart, 500);
    EXPECT_EQ(layer.m_fLongestDelay, 2000);
    EXPECT_EQ(layer.m_axEntries.at(0).m_iSilentChoices, 1);
    // The layer refers to patches weakly. "steps" leads to the patch of the same bank, while
    // "bird", which nobody defines, is no error and simply stays empty.
    EXPECT_EQ(layer.m_axEntries.at(0).m_apxPatches.at(0).lock().get(), steps);
    EXPECT_TRUE(layer.m_axEntries.at(0).m_apxPatches.at(1).expired());
}

TEST_F(SoundSources, LipsFollowASpeech) {
    std::vector<int16_t> syllables = MakeTone(440, 0.5).m_aiSamples;
    // Samples 6000 to 9999 become four times quieter, which is a pause from about 0.19 to 0.31
    // seconds.
    for (int16_t& sample : std::span(syllables).subspan(6000, 4000)) sample /= 4;
    Console::WavWriter(m_xFolder / "two.wav", Console::SoundRate, 1).Write(syllables);
    auto lipSync = As<qsLipSync>(Load(qkResourceKind::LipSync, ReadLipSyncSource, "line.lips.yaml",
                                      "{speech: two.wav, scale: 200, feeling: happy}"));
    ASSERT_TRUE(lipSync);
    EXPECT_EQ(lipSync->m_iScale, 200);
    // Half a second at 60 frames per second, with both ends counted.
    EXPECT_EQ(lipSync->m_iFrames, 31u);
    EXPECT_EQ(lipSync->m_aaiWeights.at(30), (std::array<uint8_t, 8>{0, 255}));
    // Frame 15 is at 0.25 seconds, within the pause; frames 5 and 25 lie in the loud parts before
    // and after it.
    for (auto [frame, isOpen] : {std::pair(5, true), {15, false}, {25, true}})
        EXPECT_EQ(lipSync->m_aiOpenings.at(size_t(frame)) > 0, isOpen) << frame;
}
