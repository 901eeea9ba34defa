/*
 * Packs short movies, plays them from a disc made for the test and compares pictures and sound
 * with the console's clock. The picture's number is hidden in its grey and each second begins with
 * a beep, so a test can tell from one texel or from the level of a recording where the movie
 * stands. A movie is opened, prepared and played, in this order, and then moves on only through
 * repeated steps, which give the current picture until there is none left.
 */
#include "Quessa/Display/Movies/ThpPlayer.h"

#include <gtest/gtest.h>

#include "Console/Jpeg.h"
#include "Console/Video.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/MovieFile.h"
#include "Quessa/Display/Movies/Subtitles.h"
#include "Quessa/Display/Movies/VideoPlayback.h"
#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Tests/Pictures.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tests/Sounds.h"
#include "Tools/Pack/MovieWriter.h"

constexpr int Width = 64, Height = 48, Rate = 30;

// Each picture has its own grey, and each second begins with a beep.
static PackedMovie MakeMovie(int frames, bool sound = true, int rate = Console::SoundRate) {
    PackedMovie movie{Width, Height, Rate};
    for (int i = 0; i < frames; ++i) {
        // The grey has to fit a byte, so numbers are distinct for up to 64 pictures; the last of
        // 60 has 236.
        auto grey = uint8_t(i * 4);
        Console::Picture picture{Width, Height, std::vector<qColour>(Width * Height, {grey, grey, grey, 255})};
        movie.m_axPictures.push_back(Console::WriteJpeg(picture, 90));
    }
    if (!sound) return movie;
    movie.m_xSound = MakeTone(880, double(frames) / Rate, rate);
    for (size_t i = 0; i < movie.m_xSound.m_aiSamples.size(); ++i) {
        // Only the first tenth of each second keeps its tone.
        if (i % size_t(rate) > size_t(rate) / 10) movie.m_xSound.m_aiSamples[i] = 0;
    }
    return movie;
}

static int FrameOf(const qdTexture& texture) {
    // Compression may shift the grey a little, and rounding to the nearest step of four makes up
    // for it: 118 to 121 all give 30.
    return (texture.m_aiTexels[0] + 2) / 4;
}

static qdMoviePtr Play(const std::string& name, bool loop = false) {
    // The ending of the name chooses the opener, so any other name is opened as THP.
    qdMoviePtr movie = name.ends_with(".h4m") ? qdHvqmOpen(name) : qdThpOpen(name);
    if (!movie || !qdThpPrepare(*movie, loop)) return nullptr;
    qdThpPlay(*movie);
    return movie;
}

class MovieTest : public DiscTest {
protected:
    MovieTest() {
        qdInit();
        Write("test.thp", WriteThp(MakeMovie(60)));
        Write("silent.thp", WriteThp(MakeMovie(60, false)));
        Write("test.h4m", WriteHvqm(MakeMovie(60)));
    }
    ~MovieTest() override { qdShutdown(); }
};

TEST_F(MovieTest, PicturesFollowTheTime) {
    for (const char* name : {"test.thp", "silent.thp", "test.h4m"}) {
        auto movie = Play(name);
        ASSERT_TRUE(movie) << name;
        Console::Ticks start = Console::Now();
        int steps = 0;
        for (; qdTexture* picture = qdThpStep(*movie); ++steps) {
            double due = double(Console::Now() - start) / Console::TicksPerSecond * Rate;
            EXPECT_NEAR(FrameOf(*picture), due, 1.5) << name;
            Console::WaitForRetrace();
        }
        // Sixty pictures at 30 a second last two seconds, which are 120 retraces.
        EXPECT_NEAR(steps, 120, 3) << name;
    }
}

TEST_F(MovieTest, BeginsAnywhereAndStandsStillOnRequest) {
    EXPECT_EQ(qdThpGetAudioInfo(*qdThpOpen("silent.thp")).m_iChannels, 0);
    EXPECT_FALSE(qdThpPrepare(*qdHvqmOpen("test.h4m"), false, 30));
    // The pictures count from 0, so 60 is one behind the last.
    EXPECT_FALSE(qdThpPrepare(*qdThpOpen("test.thp"), false, 60));
    EXPECT_FALSE(qdThpPrepare(*qdThpOpen("test.thp"), false, 0, 1));

    Recording recording("movie-pause");
    qdMoviePtr movie = qdThpOpen("test.thp");
    EXPECT_EQ(qdThpGetVideoInfo(*movie).m_iWidth, Width);
    EXPECT_EQ(qdThpGetAudioInfo(*movie).m_iFrequency, uint32_t(Console::SoundRate));
    ASSERT_TRUE(qdThpPrepare(*movie, false, 30));  // with the second beep
    EXPECT_EQ(FrameOf(*qdThpStep(*movie)), 30);
    const auto run = [&](double seconds) { recording.Run(seconds, [&] { qdThpStep(*movie); }); };
    run(0.2);
    // A prepared movie shows its first picture but stands still until it is played.
    EXPECT_EQ(FrameOf(*qdThpStep(*movie)), 30);
    qdThpSetVolume(*movie, 127 / 2);
    qdThpPlay(*movie);
    run(0.05);
    qdThpPause(*movie);
    run(0.5);
    EXPECT_EQ(qdThpGetState(*movie), qdThpState::Paused);
    // It ran for 0.05 seconds, which is one and a half pictures beyond 30.
    EXPECT_NEAR(FrameOf(*qdThpStep(*movie)), 31, 1);
    qdThpPlay(*movie);
    // Less than a second was left, so the movie reaches its end here.
    run(1);
    EXPECT_EQ(qdThpGetState(*movie), qdThpState::Played);
    EXPECT_FALSE(qdThpPause(*movie));
    EXPECT_TRUE(qdThpStop(*movie));
    // After a stop the movie must be prepared again before it plays, and then it begins at picture
    // 0.
    EXPECT_FALSE(qdThpPlay(*movie));
    EXPECT_TRUE(qdThpPrepare(*movie));
    EXPECT_EQ(FrameOf(*qdThpStep(*movie)), 0);
    recording.End();
    // The recording follows the runs above: waiting until 0.2, playing until 0.25, paused until
    // 0.75, then the second half of the beep. The windows keep a little away from these borders.
    EXPECT_LT(recording.Level(0, 0, 0.19), -90);
    EXPECT_NEAR(recording.Level(0, 0.21, 0.24), -12 - 9, 4);  // half the volume is a quarter as loud
    EXPECT_LT(recording.Level(0, 0.27, 0.74), -90);
    EXPECT_GT(recording.Level(0, 0.76, 0.79), -30);
}

TEST_F(MovieTest, GoesOnWhenItsSoundIsOver) {
    PackedMovie early = MakeMovie(60);
    // The sound lasts half a second of the two, so the pictures have to find their time without
    // it.
    early.m_xSound.m_aiSamples.resize(early.m_xSound.m_aiSamples.size() / 4);
    Write("early.thp", WriteThp(early));
    auto movie = Play("early.thp", true);
    ASSERT_TRUE(movie);
    for (int step = 0; step < 360; ++step) {
        // The picture due is half the number of retraces, and the difference is taken round the
        // loop: with 0 due and 1 shown it is 59, which the next line counts as one picture early.
        int late = (step / 2 - FrameOf(*qdThpStep(*movie)) + 60) % 60;
        EXPECT_LT(std::min(late, 60 - late), 3) << step;
        Console::WaitForRetrace();
    }
}

TEST_F(MovieTest, ChangesInterlacedPicturesOnTheirFieldAlone) {
    std::vector<uint8_t> file = WriteThp(MakeMovie(20, false));
    // The header holds the place of the component list at byte 32.
    size_t components = ByteReader(file).At(32).Read<uint32_t>();
    file[components + 31] = 2;  // the lowest byte of the kind of its pictures: the second field
    Write("interlaced.thp", file);
    auto movie = Play("interlaced.thp");
    ASSERT_TRUE(movie);
    int shown = 0;
    while (qdTexture* picture = qdThpStep(*movie)) {
        if (std::exchange(shown, FrameOf(*picture)) != shown) EXPECT_EQ(Console::GetRetraceCount() % 2, 1u);
        Console::WaitForRetrace();
    }
    EXPECT_GT(shown, 15);

    // Who looks at every second retrace only may never see the right one.
    if (Console::GetRetraceCount() % 2 == 1) Console::WaitForRetrace();
    movie = Play("interlaced.thp");
    int steps = 0;
    // Each step waits for two retraces, the length of one picture, so 20 pictures take about 20
    // steps. The limit of 60 ends the loop if the movie never does.
    for (; qdThpStep(*movie) && steps < 60; ++steps) Console::WaitForRetrace(), Console::WaitForRetrace();
    EXPECT_NEAR(steps, 20, 2);
}

TEST_F(MovieTest, BeginsAnewBehindADamagedPicture) {
    PackedMovie packed = MakeMovie(60);
    // A hundred zeros are no JPEG, so the movie cannot begin here, yet the same movie must still
    // begin at a later picture.
    packed.m_axPictures[0].assign(100, 0);
    Write("scratched.thp", WriteThp(packed));
    qdMoviePtr movie = qdThpOpen("scratched.thp");
    EXPECT_FALSE(qdThpPrepare(*movie));
    ASSERT_TRUE(qdThpPrepare(*movie, false, 30));
    EXPECT_EQ(FrameOf(*qdThpStep(*movie)), 30);
}

// A picture may be larger than what is read ahead.
TEST_F(MovieTest, WaitsForLargePictures) {
    PackedMovie movie = MakeMovie(3);
    // The zeros are added behind the picture's own data, which still decodes.
    for (auto& picture : movie.m_axPictures) picture.resize(2 << 20);
    Write("large.thp", WriteThp(movie));
    auto large = Play("large.thp");
    ASSERT_TRUE(large);
    EXPECT_TRUE(qdThpStep(*large));
}

TEST_F(MovieTest, StandsStillWhileTheDiscIsLookedAfter) {
    auto movie = Play("silent.thp");
    for (int i = 0; i < 10; ++i) Console::WaitForRetrace(), qdThpStep(*movie);
    // Two seconds without a step are as long as the whole movie. It must go on from where it stood
    // and not skip what it missed.
    for (int i = 0; i < 120; ++i) Console::WaitForRetrace();
    ASSERT_TRUE(qdThpStep(*movie));
    EXPECT_LT(FrameOf(*qdThpStep(*movie)), 10);
}

TEST_F(MovieTest, BeepsWithItsPictures) {
    Recording recording("movie");
    auto movie = Play("test.thp", true);
    recording.Run(4.5, [&] { qdThpStep(*movie); });
    movie = nullptr;
    recording.End();
    // It loops after two seconds.
    for (double second : {0, 1, 2, 3, 4}) {
        EXPECT_GT(recording.Level(0, second + 0.04, second + 0.09), -15) << second;
        if (second < 4) EXPECT_LT(recording.Level(0, second + 0.2, second + 0.9), -60) << second;
    }
}

TEST_F(MovieTest, PlaysTheSoundBehindItsLastPicture) {
    std::vector<uint8_t> file = WriteHvqm(MakeMovie(1));
    constexpr uint32_t FirstRecord = 68 + 20;
    // A record has a head of eight bytes with the size of its content at 4, so the next record
    // begins at 8 plus that size. Rotating puts the first record, the sound, behind the picture.
    auto sound = file.begin() + FirstRecord, picture = sound + 8 + ByteReader(file).At(FirstRecord + 4).Read<int32_t>();
    std::rotate(sound, picture, file.end());
    Write("late.h4m", file);
    Recording recording("movie-late");
    auto movie = Play("late.h4m");
    ASSERT_TRUE(movie);
    recording.Run(0.1, [&] { qdThpStep(*movie); });
    recording.End();
    EXPECT_GT(recording.Level(0, 0, 0.03), -30);
}

TEST_F(MovieTest, BringsItsSoundToTheOutputsRate) {
    Write("fine.thp", WriteThp(MakeMovie(60, true, 48000)));
    Recording recording("movie-48000");
    auto movie = Play("fine.thp");
    ASSERT_TRUE(movie);
    recording.Run(1.5, [&] { qdThpStep(*movie); });
    movie = nullptr;
    recording.End();
    // If the samples were played without conversion, the beep would change its pitch and come at
    // another time.
    EXPECT_NEAR(recording.Pitch(0, 1.02, 1.09), 880, 30);
    EXPECT_LT(recording.Level(0, 0.2, 0.9), -60);
}

TEST_F(MovieTest, FillsTheScreenUntilSomethingEndsIt) {
    qdOpenDisplay(512, 448, qdDisplayNTSC);
    auto play = [](const char* path, uint32_t flags, const qdVideoCallback& callback = {}) {
        return qdVideoPlayStream(path, flags | QVIDEOPLAY_THP, callback);
    };
    std::vector<int> messages;
    // Makes a callback that says no to one message and notes each message once for a run of equal
    // ones; -1 refuses none. The number is captured by value because the callback outlives this
    // call.
    auto refuse = [&](int refused) {
        return [&messages, refused](qdVideoMessage message, const qdVideoInfo& frame) {
            EXPECT_EQ(frame.m_iWidth, Width);
            if (messages.empty() || messages.back() != message) messages.push_back(message);
            return message != refused;
        };
    };
    EXPECT_EQ(play("test.thp", 0, refuse(-1)), QVIDEORESULT_ENDED);
    EXPECT_EQ(play("test.thp", 0, refuse(QVIDEOMSG_UPDATE)), QVIDEORESULT_CANCELLED);
    messages.clear();
    EXPECT_EQ(play("test.thp", 0, refuse(QVIDEOMSG_START)), QVIDEORESULT_DECLINED);
    // Even a movie that is declined at its start gets its end message.
    EXPECT_EQ(messages, (std::vector<int>{QVIDEOMSG_START, QVIDEOMSG_END}));
    EXPECT_EQ(play("nothing.thp", 0), QVIDEORESULT_FAILED);
    Console::FollowScript("frames 20\npress B");
    EXPECT_EQ(play("test.thp", 0), QVIDEORESULT_QUIT);
    // The same key as before, which this flag keeps from ending the movie.
    Console::FollowScript("frames 20\npress B");
    EXPECT_EQ(play("test.thp", QVIDEOPLAY_NOQUIT), QVIDEORESULT_ENDED);
}

TEST_F(MovieTest, ShowsSubtitlesOverItsPictures) {
    qdOpenDisplay(512, 448, qdDisplayNTSC);
    qdSubtitles subtitles;
    subtitles.m_axEntries = {{.m_fStart = 500, .m_fDuration = 1000}};
    qdSetSubtitles(&subtitles, qLoadROMFont(18), [](const qdSubtitleEvent&) { return u"It is getting brighter"; });
    Console::Picture shown;
    qdVideoPlayStream("test.thp", QVIDEOPLAY_THP, [&](qdVideoMessage message, const qdVideoInfo& frame) {
        // The movie has only 60 pictures, so this number counts frames of the display: 61 is about
        // a second in, while the subtitle stands.
        if (message == QVIDEOMSG_UPDATE && frame.m_iFrame == 61) shown = Console::GetShownPicture();
        return true;
    });
    // The subtitles were handed over by address, so they are taken back before the local object
    // goes.
    qdClearSubtitles();
    for (qColour& pixel : shown.m_axPixels) pixel.a = 255;
    ExpectPicture("movie-subtitles", shown.m_axPixels, shown.m_iWidth, shown.m_iHeight);
}

TEST_F(MovieTest, BearsDamage) {
    // Whole movies take long, so the parts that describe the rest are changed, and the file is cut in some places.
    auto play = [&](const std::vector<uint8_t>& file, uint32_t kind) {
        // The name decides how the file is opened, so the second kind needs its ending.
        Write(kind ? "damaged" : "damaged.h4m", file);
        auto movie = Play(kind ? "damaged" : "damaged.h4m");
        // Twenty steps at most, as a damaged movie may not come to an end by itself.
        for (int i = 0; movie && i < 20 && qdThpStep(*movie); ++i) Console::WaitForRetrace();
    };
    for (uint32_t kind : {uint32_t(QVIDEOPLAY_THP), 0u}) {
        std::vector<uint8_t> file = kind ? WriteThp(MakeMovie(6)) : WriteHvqm(MakeMovie(6));
        // Cuts lie close together in the first 200 bytes, where the headers are, and far apart
        // behind them. The first one leaves an empty file.
        for (size_t length = 0; length < file.size(); length += length < 200 ? 7 : 997) {
            play({file.begin(), file.begin() + ptrdiff_t(length)}, kind);
        }
        for (size_t place = 0; place < 200; ++place) {
            for (uint8_t value : {0x00, 0x7f, 0xff}) {
                std::vector<uint8_t> changed = file;
                changed[place] = value;
                play(changed, kind);
            }
        }
    }
}
