#include "Quessa/Display/Movies/Movie.h"

#include <gtest/gtest.h>

#include "Console/Jpeg.h"
#include "Console/Video.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/MovieFile.h"
#include "Quessa/Display/Movies/Subtitles.h"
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
        auto grey = uint8_t(i * 4);
        Console::Picture picture{Width, Height, std::vector<qColour>(Width * Height, {grey, grey, grey, 255})};
        movie.m_axPictures.push_back(Console::WriteJpeg(picture, 90));
    }
    if (!sound) return movie;
    movie.m_xSound = MakeTone(880, double(frames) / Rate, rate);
    for (size_t i = 0; i < movie.m_xSound.m_aiSamples.size(); ++i) {
        if (i % size_t(rate) > size_t(rate) / 10) movie.m_xSound.m_aiSamples[i] = 0;
    }
    return movie;
}

static int FrameOf(const qdTexture& texture) {
    return (texture.m_aiTexels[0] + 2) / 4;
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
    struct {
        const char* m_sName;
        uint32_t m_iKind;
    } cases[] = {{"test.thp", QVIDEOPLAY_THP}, {"silent.thp", QVIDEOPLAY_THP}, {"test.h4m", 0}};
    for (const auto& c : cases) {
        auto movie = qdMovie::Open(c.m_sName, c.m_iKind, false, 255);
        ASSERT_TRUE(movie) << c.m_sName;
        Console::Ticks start = Console::Now();
        int steps = 0;
        for (; qdTexture* picture = movie->Step(); ++steps) {
            double due = double(Console::Now() - start) / Console::TicksPerSecond * Rate;
            EXPECT_NEAR(FrameOf(*picture), due, 1.5) << c.m_sName;
            Console::WaitForRetrace();
        }
        EXPECT_NEAR(steps, 120, 3) << c.m_sName;
    }
}

TEST_F(MovieTest, GoesOnWhenItsSoundIsOver) {
    PackedMovie early = MakeMovie(60);
    early.m_xSound.m_aiSamples.resize(early.m_xSound.m_aiSamples.size() / 4);
    Write("early.thp", WriteThp(early));
    auto movie = qdMovie::Open("early.thp", QVIDEOPLAY_THP, true, 255);
    ASSERT_TRUE(movie);
    for (int step = 0; step < 360; ++step) {
        int late = (step / 2 - FrameOf(*movie->Step()) + 60) % 60;
        EXPECT_LT(std::min(late, 60 - late), 3) << step;
        Console::WaitForRetrace();
    }
}

TEST_F(MovieTest, ChangesInterlacedPicturesOnTheirFieldAlone) {
    std::vector<uint8_t> file = WriteThp(MakeMovie(20, false));
    size_t components = ByteReader(file).At(32).Read<uint32_t>();
    file[components + 31] = 2;  // the lowest byte of the kind of its pictures: the second field
    Write("interlaced.thp", file);
    auto movie = qdMovie::Open("interlaced.thp", QVIDEOPLAY_THP, false, 255);
    ASSERT_TRUE(movie);
    int shown = 0;
    while (qdTexture* picture = movie->Step()) {
        if (std::exchange(shown, FrameOf(*picture)) != shown) EXPECT_EQ(Console::GetRetraceCount() % 2, 1u);
        Console::WaitForRetrace();
    }
    EXPECT_GT(shown, 15);
}

// A picture may be larger than what is read ahead.
TEST_F(MovieTest, WaitsForLargePictures) {
    PackedMovie movie = MakeMovie(3);
    for (auto& picture : movie.m_axPictures) picture.resize(2 << 20);
    Write("large.thp", WriteThp(movie));
    auto large = qdMovie::Open("large.thp", QVIDEOPLAY_THP, false, 255);
    ASSERT_TRUE(large);
    EXPECT_TRUE(large->Step());
}

TEST_F(MovieTest, StandsStillWhileTheDiscIsLookedAfter) {
    auto movie = qdMovie::Open("silent.thp", QVIDEOPLAY_THP, false, 255);
    for (int i = 0; i < 10; ++i) Console::WaitForRetrace(), movie->Step();
    for (int i = 0; i < 120; ++i) Console::WaitForRetrace();
    ASSERT_TRUE(movie->Step());
    EXPECT_LT(FrameOf(*movie->Step()), 10);
}

TEST_F(MovieTest, BeepsWithItsPictures) {
    Recording recording("movie");
    auto movie = qdMovie::Open("test.thp", QVIDEOPLAY_THP, true, 255);
    recording.Run(4.5, [&] { movie->Step(); });
    movie = nullptr;
    recording.End();
    // It loops after two seconds.
    for (double second : {0, 1, 2, 3, 4}) {
        EXPECT_GT(recording.Level(0, second + 0.04, second + 0.09), -15) << second;
        if (second < 4) EXPECT_LT(recording.Level(0, second + 0.2, second + 0.9), -60) << second;
    }
}

TEST_F(MovieTest, BringsItsSoundToTheOutputsRate) {
    Write("fine.thp", WriteThp(MakeMovie(60, true, 48000)));
    Recording recording("movie-48000");
    auto movie = qdMovie::Open("fine.thp", QVIDEOPLAY_THP, false, 255);
    ASSERT_TRUE(movie);
    recording.Run(1.5, [&] { movie->Step(); });
    movie = nullptr;
    recording.End();
    EXPECT_NEAR(recording.Pitch(0, 1.02, 1.09), 880, 30);
    EXPECT_LT(recording.Level(0, 0.2, 0.9), -60);
}

TEST_F(MovieTest, FillsTheScreenUntilSomethingEndsIt) {
    qdOpenDisplay(512, 448, qdDisplayNTSC);
    auto play = [](const char* path, uint32_t flags, const qdVideoCallback& callback = {}) {
        return qdVideoPlayStream(path, flags | QVIDEOPLAY_THP, callback);
    };
    std::vector<int> messages;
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
    EXPECT_EQ(messages, (std::vector<int>{QVIDEOMSG_START, QVIDEOMSG_END}));
    EXPECT_EQ(play("nothing.thp", 0), QVIDEORESULT_FAILED);
    Console::FollowScript("frames 20\npress B");
    EXPECT_EQ(play("test.thp", 0), QVIDEORESULT_QUIT);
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
        if (message == QVIDEOMSG_UPDATE && frame.m_iFrame == 61) shown = Console::GetShownPicture();
        return true;
    });
    qdClearSubtitles();
    for (qColour& pixel : shown.m_axPixels) pixel.a = 255;
    ExpectPicture("movie-subtitles", shown.m_axPixels, shown.m_iWidth, shown.m_iHeight);
}

TEST_F(MovieTest, BearsDamage) {
    // Whole movies take long, so the parts that describe the rest are changed, and the file is cut in some places.
    auto play = [&](const std::vector<uint8_t>& file, uint32_t kind) {
        Write("damaged", file);
        auto movie = qdMovie::Open("damaged", kind, false, 255);
        for (int i = 0; movie && i < 20 && movie->Step(); ++i) Console::WaitForRetrace();
    };
    for (uint32_t kind : {uint32_t(QVIDEOPLAY_THP), 0u}) {
        std::vector<uint8_t> file = kind ? WriteThp(MakeMovie(6)) : WriteHvqm(MakeMovie(6));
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
