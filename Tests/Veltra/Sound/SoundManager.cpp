/*
 * Plays streams on music tracks, streams at a place in the world and repeated sound patches, and
 * checks them by their state or by the pitch and level of a recording. The fixture packs three
 * streams of 6 seconds, each with a pitch of its own, so the pitch tells which one is heard. It
 * also opens a first layer on the music track, without which Play would return nothing. Time
 * passes only through Run and Wait, at 60 frames a second.
 */
#include "Veltra/Sound/SoundManager.h"

#include "Tests/Streams.h"
#include "Tests/Veltra/EngineTest.h"
#include "Tools/Pack/SampleWriter.h"
#include "Veltra/Sound/SoundContext.h"

constexpr Name Music = "music";

class Sounds : public EngineTest {
protected:
    Sounds() {
        Pack("songs", {MakeStream("low", 6, 300), MakeStream("high", 6, 900), MakeStream("middle", 6, 600)});
        Pack("effects", {{HashOfName("beep"), qkResourceKind::Sample, WriteSample(MakeTone(500, 0.25), {})}});
        EXPECT_TRUE(m_xSound.LoadStreamPackage("songs"));
        m_xSound.PlayMusic("music");
        m_xSound.SetMusicVolume(Music, 255);
    }
    Ref<CVPlayingStream> Play(const char* name, const CVStreamOptions& options) {
        return m_xSound.PlayStream(Name(name), Music, options);
    }
    void Wait(double seconds) { Run(int(seconds * 60)); }

    CVSoundManager& m_xSound = m_pxEngine->m_xSound;
};

TEST_F(Sounds, FadeFromOnePieceOfMusicToTheNext) {
    Recording recording("cross-fade");
    Ref<CVPlayingStream> low = Play("low", {.m_fFade = 1});
    Wait(3);
    // Low fades out while this one fades in, from 3 to 4 seconds. The stretches from 1.5 to 2.5
    // and from 4.5 to 5.5 lie outside both fades, so their levels can be compared.
    Ref<CVPlayingStream> high = Play("high", {.m_fFade = 1});
    Wait(3);
    recording.End();

    EXPECT_TRUE(low->IsOver());
    EXPECT_NEAR(recording.Pitch(0, 1.5, 2.5), 300, 5);
    EXPECT_NEAR(recording.Pitch(0, 4.5, 5.5), 900, 5);
    EXPECT_NEAR(recording.Level(0, 1.5, 2.5), recording.Level(0, 4.5, 5.5), 1);
    EXPECT_LT(recording.Level(0, 0.05, 0.2), recording.Level(0, 1.5, 2.5) - 10);
    EXPECT_GT(recording.Level(0, 3.3, 3.8), recording.Level(0, 1.5, 2.5) - 8);  // both are heard on the way
}

TEST_F(Sounds, FollowWithoutSilence) {
    std::string events;
    // Writes one letter for each message, picked by its number: S for a start and E for an end.
    auto listen = [&](CVPlayingStream&, CVStreamMessage message) { events += "SELM"[int(message)]; };
    Recording recording("one-after-another");
    Play("low", {.m_eStart = CVStreamStart::Immediate, .m_fnMessage = listen});
    // Waits for low to end at 6 seconds and leaves it playing until then. Hence "SES" after 8
    // seconds: low starts and ends, then high starts and is still playing.
    Play("high", {.m_eStart = CVStreamStart::OnceItEnds, .m_bKeepOthers = true, .m_fnMessage = listen});
    Wait(8);
    recording.End();
    EXPECT_EQ(events, "SES");
    // A fade of 0 ends the stream within the call, so its message is there without another frame.
    m_xSound.FadeOutTrack(Music, 0);
    EXPECT_EQ(events, "SESE") << "who is stopped ends, too";
    EXPECT_NEAR(recording.Pitch(0, 6.5, 7.5), 900, 5);
    // Measured across the change at 6 seconds, where a gap would lower the level.
    EXPECT_GT(recording.Level(0, 5.9, 6.2), recording.Level(0, 2, 3) - 3);
}

TEST_F(Sounds, ComeBackWhenALayerIsTakenOff) {
    Play("low", {.m_eStart = CVStreamStart::Immediate});
    Ref<CVPlayingStream> next = Play("high", {.m_eStart = CVStreamStart::Immediate, .m_bKeepOthers = true});
    Wait(1);
    // Puts a second layer on the same track, as names don't depend on capitals. What plays on the
    // first layer is held back until this one is taken off.
    m_xSound.PlayMusic("Music");
    Ref<CVPlayingStream> above = Play("middle", {.m_bLoop = true});
    Wait(1);
    EXPECT_NEAR(above->GetTimeLeft(), 5, 0.1);
    m_xSound.PauseMusic(Music);
    Wait(1);
    m_xSound.ResumeMusic(Music);
    // The second spent paused doesn't count, so 5 of the 6 seconds are still left.
    EXPECT_NEAR(above->GetTimeLeft(), 5, 0.1);
    // Below the other layer the stream has its full 6 seconds left, although a second passed
    // before it was covered. A second after it is uncovered 5 are left, not 4.
    EXPECT_EQ(next->GetTimeLeft(), 6);

    EXPECT_TRUE(m_xSound.StopMusic(Music));
    EXPECT_TRUE(above->IsOver());
    Wait(1);
    EXPECT_NEAR(next->GetTimeLeft(), 5, 0.1);
    EXPECT_TRUE(m_xSound.StopMusic(Music));
    EXPECT_TRUE(next->IsOver());
    // After a few frames the last layer is gone as well, so there is nothing to stop and no place
    // for a new stream.
    Wait(0.1);
    EXPECT_FALSE(m_xSound.StopMusic(Music));
    EXPECT_FALSE(Play("low", {}));
}

TEST_F(Sounds, GiveWayToTheLayerBelow) {
    m_xSound.PlayMusic("music");
    Ref<CVPlayingStream> above = Play("low", {});
    Wait(0.5);
    m_xSound.StopMusic(Music, 5);
    Wait(0.5);
    EXPECT_FALSE(above->IsOver());
    // The upper layer is only half a second into its fade of 5. Playing something on the layer
    // below cuts the rest of that fade short.
    Play("high", {});
    EXPECT_TRUE(above->IsOver());
}

TEST_F(Sounds, AreHeardNearTheirEmitter) {
    auto emitter = MakeRef<CVStreamEmitter>();
    emitter->m_pxPlace = MakeRef<CVTransform>();
    emitter->m_pxPlace->m_xPosition = {0, 0, 200};
    emitter->m_xStream = Name("low");
    emitter->m_xTrack = Music;
    // Full volume up to a distance of 10 and silence from 100 on. At 55 the volume is (100 - 55) /
    // (100 - 10) = 0.5, which is 6 decibels below the full volume at 5. At 200 no stream is even
    // started.
    emitter->m_xRange = {10, 100};
    m_xSound.AddEmitter(emitter);
    Wait(0.5);
    EXPECT_FALSE(emitter->m_pxStream);

    Recording recording("emitter");
    emitter->m_pxPlace->m_xPosition = {0, 0, 55};
    Wait(1);
    emitter->m_pxPlace->m_xPosition = {0, 0, 5};
    Wait(2);
    emitter->m_bEnabled = false;
    Wait(1);
    recording.End();
    EXPECT_NEAR(recording.Level(0, 2, 3) - recording.Level(0, 0.5, 0.9), 6, 1.5);
    // Disabled at 3 seconds, the emitter must be silent soon after, though it is still well within
    // range.
    EXPECT_LT(recording.Level(0, 3.3, 3.9), -80);
    m_xSound.RemoveEmitter(emitter);
}

TEST_F(Sounds, FindNoTrackThatHasEnded) {
    for (const char* track : {"two", "three"}) m_xSound.PlayMusic(track);
    Play("low", {});
    m_xSound.PlayStream("high", "two");
    Run(20);
    m_xSound.StopMusic("three");
    // The track is refused directly after it is stopped, with no frame in between.
    EXPECT_FALSE(m_xSound.PlayStream("middle", "three"));
    Run(5);
    m_xSound.StopMusic("two", 1);
    m_xSound.RestartAllMusic(0);
    EXPECT_FALSE(m_xSound.PlayStream("high", "two")) << "while its last stream fades out";
    // This stops what is playing but leaves the music track open, so the next stream is accepted
    // at once.
    m_xSound.StopAllMusic(0);
    EXPECT_TRUE(m_xSound.PlayStream("low", Music));
}

TEST_F(Sounds, RepeatAfterADelay) {
    CVSoundContext context;
    Ref<CVSoundPatchResource> beep = context.CreatePatch(CVAnyPackage, Name("beep"), nullptr, 255);
    // The delay comes before the first beep, too. With one repeat that makes a quarter second each
    // of silence, beep, silence and beep, and then silence again.
    beep->m_fMinimumDelay = 0.25f;
    beep->m_iRepeats = 1;
    beep->Play();  // before its data is there
    m_pxEngine->m_xPackages.RequestByName("effects", 4, nullptr);
    Run(10);

    Recording recording("beeps");
    beep->Play();
    for (int i = 0; i < 90; ++i) {
        Run(1);
        // This context belongs to the test and not to the engine, so it has to be updated by hand
        // in each frame for the repeat to come.
        context.Update();
    }
    recording.End();
    EXPECT_FALSE(beep->IsPlaying());
    bool isHeard[] = {false, true, false, true, false};  // in each quarter of a second
    // The steps are 0.27 seconds and not 0.25, since beeps start only at a frame and fall behind a
    // little each time.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(recording.Level(0, 0.06 + i * 0.27, 0.2 + i * 0.27) > -40, isHeard[i]) << i;

    EXPECT_TRUE(context.PlaySample(Name("beep"), 255));
    EXPECT_FALSE(context.PlaySample(Name("unknown"), 255));
    // The beep is no longer playing, but the context still has its patch and can stop it. The
    // second call finds none.
    EXPECT_TRUE(context.StopPatchByName(beep->GetId()));
    EXPECT_FALSE(context.StopPatchByName(beep->GetId()));

    const CVWorldNode emitter, other;
    // Nobody keeps the returned patches, so the context must hold them itself. Three of the four
    // belong to emitter, and the one of the other node isn't counted.
    for (const CVWorldNode* node : {&emitter, &other, &emitter, &emitter})
        context.CreatePatch(CVAnyPackage, Name("beep"), node, 255);
    EXPECT_EQ(context.StopPatchesOf(emitter), 3);
}
