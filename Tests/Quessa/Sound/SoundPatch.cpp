/*
 * Checks sound patches, which play samples from their slots or arrange other sounds in time as
 * sequences. Tests build patches in memory, pass them through the bank writer and reader, and find
 * the loaded ones by name. Starting one gives a handle, and qsUpdate, called once a frame, moves
 * it on, applies the rules of exclusivity and ends what is over. Patches name their samples by
 * hash, so the fixture loads two of these, a beep that plays once and a hum that loops. What comes
 * out is judged from recordings or from the state of the handle.
 */
#include "Quessa/Sound/SoundPatch.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Sound/Sound.h"
#include "Tests/Damage.h"
#include "Tests/Sounds.h"
#include "Tools/Pack/SampleWriter.h"
#include "Tools/Pack/SoundBankWriter.h"

using Patches = std::vector<std::unique_ptr<qsSoundPatch>>;

static uint32_t Hash(const char* name) {
    return qkStringCRCNoCase(name);
}

struct SoundPatches : testing::Test {
    void SetUp() override {
        ASSERT_TRUE(qsInit());
        AddSample("beep", 880, 0.25, 0);
        AddSample("hum", 440, 0.5, qsLoop);
    }
    void TearDown() override {
        // Resources are found by name across the program, so what stayed would be found by the
        // next test. They go while the sound system is still running.
        qkFreeResourcesOfKinds(qkAllKinds, qkAnyUserTag);
        qsShutdown();
    }

    static void AddSample(const char* name, double hertz, double seconds, uint32_t flags) {
        auto sample = WriteSample(MakeTone(hertz, seconds), {.m_iFlags = flags});
        qkAddResourceNode(qkReadResource(qkResourceKind::Sample, sample), qkResourceKind::Sample,
                          {nullptr, Hash(name)});
    }

    static qsSampleSlot Slot(const char* sample, float seconds) {
        qsSampleSlot slot;
        slot.m_iSampleName = Hash(sample);
        slot.m_iRate = Console::SoundRate;
        // Slots count time in milliseconds.
        slot.m_fLength = seconds * 1000;
        slot.m_iPitchScale = 1;
        return slot;
    }
    static std::unique_ptr<qsSoundPatch> Patch(const char* name, std::vector<qsSampleSlot> slots) {
        auto patch = std::make_unique<qsSoundPatch>();
        patch->m_iNameHash = Hash(name);
        patch->m_axSlots = std::move(slots);
        return patch;
    }
    static std::unique_ptr<qsSoundPatch> Sequence(const char* name, std::vector<qsSequenceGroup> groups) {
        auto patch = Patch(name, {});
        patch->m_axGroups = std::move(groups);
        return patch;
    }
    static void Load(const Patches& patches) {
        // The patches stay registered after the returned resource has been dropped at the end of
        // this statement; Find relies on it.
        ASSERT_TRUE(qkReadResource(qkResourceKind::SoundBank, WriteSoundBank(patches)));
    }
    static void Load(std::unique_ptr<qsSoundPatch> patch) {
        Patches patches;
        patches.push_back(std::move(patch));
        Load(patches);
    }
    static qsSoundPatch& Find(const char* name) {
        // The patch must be loaded, since the result is used without a test. It is the loaded
        // patch itself, so a change made through it counts for sounds started later.
        return *qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, name);
    }
};

TEST_F(SoundPatches, FollowAMovingPoint) {
    auto patch = Patch("car", {Slot("hum", 0.5)});
    // A siren on top: two semitones up and down, three times a second.
    patch->m_axSlots[0].m_axModulators[qsPitch] = {.m_bOscillates = true, .m_fRate = 3, .m_fDepth = 2};
    Load(std::move(patch));

    qmMatrix view;
    qsSetListenerMatrix(&view);
    qmVector position;
    Recording recording("moving-patch");
    qsSoundHandle car = qsPlaySound(Find("car"), &position, 255, 0, {50, 1000});
    double time = 0;
    recording.Run(4, [&] {
        // It passes from left to right in 4 seconds, from x = -800 to 800, and is straight ahead
        // at 2 seconds. There it is about 100 away, against some 400 to 600 between 0.5 and 1
        // second, so even the left side is louder than before.
        position = {float(-800 + 400 * time), 0, 100};
        time += 1 / 60.;
        qsUpdate();
        qsUpdateListener();
    });
    EXPECT_EQ(qsGetSoundStatus(car), qsSoundStatus::Playing);
    EXPECT_EQ(qsStopSounds(car), 1);
    // The handle is dead at once, without waiting for an update.
    EXPECT_EQ(qsGetSoundStatus(car), qsSoundStatus::None);
    recording.Run(0.5, qsUpdate);
    recording.End();
    EXPECT_GT(recording.Level(0, 0.5, 1), recording.Level(1, 0.5, 1) + 15);
    EXPECT_GT(recording.Level(1, 3, 3.5), recording.Level(0, 3, 3.5) + 15);
    EXPECT_GT(recording.Level(0, 1.9, 2.1), recording.Level(0, 0.5, 1) + 2);
    EXPECT_LT(recording.Level(1, 4.1, 4.4), -90);
}

// A curve lies along the sample, so a sound that plays an octave lower takes twice as long to reach its middle.
TEST_F(SoundPatches, CurvesFollowThePitch) {
    auto cut = Patch("cut", {Slot("hum", 0.5)});
    // Two points at the same place make a step: full volume up to the middle, then none.
    cut->m_axSlots[0].m_axModulators[qsVolume].m_axCurve = {{0, 255}, {0.5f, 255}, {0.5f, 0}, {1, 0}};
    Load(std::move(cut));
    const struct {
        float m_fSemitones;
        // The hum lasts 0.5 seconds, so its middle is at 0.25; an octave lower it is at 0.5, an
        // octave higher at 0.125.
        double m_fMiddle;
    } cases[] = {{0, 0.25}, {-12, 0.5}, {12, 0.125}};
    Recording recording("curves");
    for (const auto& c : cases) {
        qsSetSoundPitch(qsStartSoundPatch(Find("cut"), 255), c.m_fSemitones);
        // Stopped at nine tenths of the sample, before it can begin again at full volume.
        recording.Run(c.m_fMiddle * 1.8, qsUpdate);
        qsStopAllSounds();
        recording.Run(0.1, qsUpdate);
    }
    recording.End();
    double start = 0;
    for (const auto& c : cases) {
        EXPECT_GT(recording.Level(0, start + c.m_fMiddle * 0.5, start + c.m_fMiddle * 0.9), -20) << c.m_fSemitones;
        EXPECT_LT(recording.Level(0, start + c.m_fMiddle * 1.4, start + c.m_fMiddle * 1.8), -60) << c.m_fSemitones;
        // The same times as in the loop that played them. The first case takes 0.25 * 1.8 + 0.1 =
        // 0.55 seconds, so the second begins at 0.55.
        start += c.m_fMiddle * 1.8 + 0.1;
    }
}

TEST_F(SoundPatches, ArrangeSoundsInTime) {
    auto entry = [](float time, const char* sound) {
        qsSequenceEntry entry;
        entry.m_fTime = time;
        entry.m_aiNames = {Hash(sound)};
        return entry;
    };
    Patches patches;
    qsSequenceGroup melody{
        .m_fStart = 500,
        .m_axLayers = {{0, 0, {entry(0, "one"), entry(230, "two"), entry(600, "one")}}, {250, 250, {entry(0, "one")}}}};
    patches.push_back(Sequence("tune", {melody}));
    patches.push_back(Patch("one", {Slot("beep", 0.25)}));
    patches.push_back(Patch("two", {Slot("beep", 0.25)}));
    // 120 makes an octave, so it counts tenths of a semitone. It is set before Load because the
    // bank is written from these patches.
    patches[2]->m_axSlots[0].m_iTransposition = 120;
    Load(patches);

    Recording recording("sequence");
    qsSoundHandle tune = qsStartSoundPatch(Find("tune"), 255);
    recording.Run(2.4, qsUpdate);
    EXPECT_EQ(qsGetSoundStatus(tune), qsSoundStatus::None);
    recording.End();
    // Beeps at 0.5, 0.73 and 1.1 seconds, the second an octave higher and half as long; a frame or two late. The next
    // layer does not wait for an entry that comes after a silence.
    const struct {
        // Entry times are added to the start of the group: 500 + 230 gives the beep at 0.73. Spans
        // leave out the edges of the beeps, and a pitch of 0 stands for silence.
        double m_fFrom, m_fTo, m_fPitch;
    } cases[] = {{0, 0.48, 0},    {0.55, 0.7, 880},  {0.77, 0.84, 1760},
                 {0.91, 1.08, 0}, {1.17, 1.32, 880}, {1.43, 2.3, 0}};
    for (const auto& c : cases) EXPECT_NEAR(recording.Pitch(0, c.m_fFrom, c.m_fTo), c.m_fPitch, 20) << c.m_fFrom;
}

TEST_F(SoundPatches, KeepToTheirRules) {
    // The sound rules look only at the same patch, so "first" and "other" play together under
    // SingleSound. The group rules hold between them as well, as both have the same group.
    const struct {
        qsExclusivity m_eRule;
        const char* m_sSecond;
        bool m_bFirstPlays, m_bSecondPlays;
    } cases[] = {
        {qsExclusivity::None, "first", true, true},          {qsExclusivity::SingleSound, "first", true, false},
        {qsExclusivity::RestartSound, "first", false, true}, {qsExclusivity::SingleSound, "other", true, true},
        {qsExclusivity::SingleGroup, "other", true, false},  {qsExclusivity::RestartGroup, "other", false, true},
    };
    Patches patches;
    patches.push_back(Patch("first", {Slot("hum", 0.5)}));
    patches.push_back(Patch("other", {Slot("hum", 0.5)}));
    Load(patches);
    for (const auto& c : cases) {
        Find("first").m_eExclusivity = Find("other").m_eExclusivity = c.m_eRule;
        qsSoundHandle first = qsStartSoundPatch(Find("first"), 255);
        qsUpdate();
        qsSoundHandle second = qsStartSoundPatch(Find(c.m_sSecond), 255);
        // A sound that a rule forbids still starts and gives a handle; the next update decides
        // which of the two goes on.
        EXPECT_EQ(qsGetSoundStatus(second), qsSoundStatus::Playing);
        qsUpdate();
        EXPECT_EQ(qsGetSoundStatus(first) != qsSoundStatus::None, c.m_bFirstPlays) << int(c.m_eRule) << c.m_sSecond;
        EXPECT_EQ(qsGetSoundStatus(second) != qsSoundStatus::None, c.m_bSecondPlays) << int(c.m_eRule) << c.m_sSecond;
        // Nothing may be left over for the next case, where it would count as an older sound.
        qsStopAllSounds();
        qsUpdate();
    }
}

// A group of half the volume is half as loud wherever its sounds come from.
TEST_F(SoundPatches, GroupsHaveTheirVolume) {
    qsSequenceEntry hum;
    hum.m_aiNames = {Hash("hum")};
    Patches patches;
    // The second number is the volume of the group, of which 256 is the whole.
    patches.push_back(Sequence("full", {{0, 256, {{0, 0, {hum}}}}}));
    patches.push_back(Sequence("half", {{0, 128, {{0, 0, {hum}}}}}));
    patches.push_back(Patch("hum", {Slot("hum", 0.5)}));
    Load(patches);
    const qmVector ahead{0, 0, 100};
    for (bool isPlaced : {false, true}) {
        Recording recording(isPlaced ? "placed-groups" : "groups");
        for (const char* name : {"full", "half"}) {
            if (isPlaced) {
                // At 100 the point is well inside the near distance of 1000, so distance takes
                // nothing away and only the group's volume differs.
                qsPlaySound(Find(name), &ahead, 255, 0, {1000, 2000});
            } else {
                qsStartSoundPatch(Find(name), 255);
            }
            recording.Run(0.5, [] {
                qsUpdate();
                qsUpdateListener();
            });
            qsStopAllSounds();
        }
        recording.End();
        // Half the amplitude is 20 * log10(2), about 6 decibels less. The full group plays in the
        // first half second, the half one in the second.
        EXPECT_NEAR(recording.Level(0, 0.2, 0.4) - recording.Level(0, 0.7, 0.9), 6, 0.5) << isPlaced;
    }
}

// Each step of a sequence ends the one before, and the whole ends with its handle.
TEST_F(SoundPatches, RestartWithinASequence) {
    qsSequenceEntry first, second;
    first.m_aiNames = second.m_aiNames = {Hash("step")};
    second.m_fTime = 200;
    Patches patches;
    patches.push_back(Sequence("steps", {{0, 255, {{0, 0, {first, second}}}}}));
    patches.push_back(Patch("step", {Slot("hum", 0.5)}));
    patches[1]->m_eExclusivity = qsExclusivity::RestartSound;
    Load(patches);
    Recording recording("restarts");
    qsSoundHandle steps = qsStartSoundPatch(Find("steps"), 255);
    // The second step begins at 0.2 seconds and would last until 0.7. Playing at 0.5 means that
    // ending the first step has not ended the sequence.
    recording.Run(0.5, qsUpdate);
    EXPECT_EQ(qsGetSoundStatus(steps), qsSoundStatus::Playing);
    qsStopSounds(steps);
    recording.Run(0.5, qsUpdate);
    recording.End();
    EXPECT_GT(recording.Level(0, 0.3, 0.45), -20);
    // Without the stop, the second step would still be heard up to 0.7 seconds.
    EXPECT_LT(recording.Level(0, 0.6, 0.9), -90);
}

// What has been stopped makes room at once, and what nobody would hear takes none.
TEST_F(SoundPatches, ShareTheirPlaces) {
    Load(Patch("hum", {Slot("hum", 0.5)}));
    for (int turn = 0; turn < 2; ++turn) {
        for (int i = 0; i < 32; ++i) EXPECT_TRUE(qsStartSoundPatch(Find("hum"), 255)) << turn << " " << i;
        // There are 32 places, and the next start gives an empty handle. The second turn fills
        // them again with no qsUpdate in between, so stopping alone must free them.
        EXPECT_FALSE(qsStartSoundPatch(Find("hum"), 255));
        qsStopAllSounds();
    }
    qsSoundHandle heard = qsStartSoundPatch(Find("hum"), 255);
    qsUpdate();
    auto* sample = qkFindResource<qsSampleRecord>(qkResourceKind::Sample, Name("beep"));
    while (qsHasFreeVoice()) qsPlaySample(*sample, 0, 0, 0, qsKeepVoice);
    qmMatrix view;
    qsSetListenerMatrix(&view);
    // With a range of 10 to 1000 only 0.1 / 990 of the volume is left at 999.9. As no voice is
    // free, this sound could only play by taking the voice of the one that is heard.
    qsPlaySoundAt(Find("hum"), {0, 0, 999.9f}, 255, 0, {10, 1000});
    qsUpdate();
    EXPECT_EQ(qsGetSoundStatus(heard), qsSoundStatus::Playing);
}

TEST_F(SoundPatches, OutliveTheirData) {
    Load(Patch("hum", {Slot("hum", 0.5)}));
    qsSoundHandle handle = qsStartSoundPatch(Find("hum"), 255);
    qsUpdate();
    qsPauseSounds(handle, true);
    EXPECT_EQ(qsGetSoundStatus(handle), qsSoundStatus::Paused);
    // The patch goes while its sound is paused. The handle may still be asked afterwards, and the
    // next update ends the sound.
    qkFreeResource(&Find("hum"));
    qsUpdate();
    EXPECT_EQ(qsGetSoundStatus(handle), qsSoundStatus::None);
}

TEST_F(SoundPatches, EndWithoutALengthToo) {
    // With a length of 0 there is no span to measure progress against, yet the sound must be over
    // within three frames.
    Load(Patch("nothing", {Slot("beep", 0)}));
    const qsSoundHandle handle = qsStartSoundPatch(Find("nothing"), 255);
    for (int frame = 0; frame < 3; ++frame) {
        Console::Wait();
        qsUpdate();
    }
    EXPECT_EQ(qsGetSoundStatus(handle), qsSoundStatus::None);
}

TEST_F(SoundPatches, BearDamage) {
    Patches patches;
    patches.push_back(Patch("simple", {Slot("beep", 0.25)}));
    patches[0]->m_axSlots[0].m_axModulators[qsVolume].m_axCurve = {{0, 0}, {1, 255}};
    qsSequenceEntry entry;
    // Besides a patch that exists, the sequence names one that does not and itself, so starting it
    // must cope with both.
    entry.m_aiNames = {Hash("simple"), Hash("missing"), Hash("sequence")};
    patches.push_back(Sequence("sequence", {{0, 255, {{0, 100, {entry}}}}}));
    Damage(WriteSoundBank(patches), [](const std::vector<uint8_t>& file) {
        if (!qkReadResource(qkResourceKind::SoundBank, file)) return;
        for (const char* name : {"simple", "sequence"}) {
            // Find would use a null result here, as damage may have changed a name.
            auto* patch = qkFindResource<qsSoundPatch>(qkResourceKind::SoundPatch, name);
            if (patch) qsStartSoundPatch(*patch, 255);
        }
        Console::Wait();
        qsUpdate();
        // Only patches are freed, so that the next file does not find those of this one; the
        // samples are needed again.
        qkFreeResourcesOfKinds(1u << int(qkResourceKind::SoundPatch), qkAnyUserTag);
    });
}

// Of several that matter as little, the oldest falls silent.
TEST_F(SoundPatches, TakeTheVoiceOfWhatMattersLess) {
    Patches patches;
    const struct {
        const char* m_sName;
        int m_iPriority;
    } sounds[] = {{"rain", 1}, {"wind", 2}, {"alarm", 3}, {"whisper", 0}};
    for (const auto& sound : sounds) {
        patches.push_back(Patch(sound.m_sName, {Slot("hum", 0.5)}));
        patches.back()->m_iPriority = sound.m_iPriority;
    }
    Load(patches);
    Recording recording("voices");
    auto start = [&](const char* name) {
        qsSoundHandle handle = qsStartSoundPatch(Find(name), 1);
        recording.Run(0.02, qsUpdate);
        return handle;
    };
    auto isHeard = [](qsSoundHandle handle) { return qsGetSoundStatus(handle) == qsSoundStatus::Playing; };
    // These start from left to right, each 0.02 seconds after the one before, so the first rain is
    // older than the drizzle.
    const qsSoundHandle wind = start("wind"), rain = start("rain"), drizzle = start("rain");
    while (qsHasFreeVoice()) qsPlaySample(*qkFindResource<qsSampleRecord>(qkResourceKind::Sample, "hum"), 1);
    EXPECT_FALSE(isHeard(start("whisper")));
    // With no voice free, the whisper ranks below the others and gets none. The alarm takes the
    // voice of the first rain: the wind is older but matters more, and the drizzle matters as
    // little but is younger.
    EXPECT_TRUE(isHeard(start("alarm")));
    EXPECT_TRUE(isHeard(wind));
    EXPECT_FALSE(isHeard(rain));
    EXPECT_TRUE(isHeard(drizzle));
    recording.End();
}
