/*
 * Plays one movie from beginning to end and returns only when it is over. The movie is opened,
 * prepared and started; then a loop steps it, draws, flips the screen and looks for reasons to
 * stop, such as a request, a button or the callback's answer. The callback hears of the start, the
 * updates and the end, and can turn the movie down or break it off. A stop request is kept in a
 * static flag, which other code may set while the loop runs.
 */
#include "Quessa/Display/Movies/VideoPlayback.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "Console/Audio.h"
#include "Console/Console.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/Subtitles.h"
#include "Quessa/Display/Movies/ThpPlayer.h"
#include "Quessa/Input/InputMap.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Reset.h"

static bool s_bStop = false;
// Pauses do not add up: one resume ends them, since there is just one halt.
static std::optional<Console::SoundHalt> s_xPause;

void qdVideoStop() {
    s_bStop = true;
}

void qdVideoPause() {
    if (!s_xPause) s_xPause.emplace(true);
}

void qdVideoResume() {
    s_xPause.reset();
}

namespace {

class QuitButtons {
public:
    explicit QuitButtons(uint32_t flags) {
        // Without channels IsPressed stays false, and the exclusive map is left alone.
        if (flags & QVIDEOPLAY_NOQUIT) return;
        for (qiKey key :
             {qiAnalogueA, qiAnalogueB, qiButtonX, qiButtonY, qiButtonZ, qiStart, qiAnalogueL, qiAnalogueR}) {
            qiChannel& channel = qiCreateChannel(m_xMap, "Quit", qiChannelType::Digital, qiOneShot);
            qiBindInput(channel, {key, qiInputCode::FirstTwoPorts});
            qiResetChannel(channel);
        }
        if (!(flags & QVIDEOPLAY_SHAREINPUT)) qiExclusiveMap = &m_xMap;
    }
    ~QuitButtons() {
        // Another map may have become the exclusive one in the meantime, and that must stay.
        if (qiExclusiveMap == &m_xMap) qiExclusiveMap = nullptr;
    }
    QuitButtons(const QuitButtons&) = delete;
    QuitButtons& operator=(const QuitButtons&) = delete;

    bool IsPressed() const {
        return std::ranges::any_of(m_xMap.m_axChannels, [](const qiChannel& channel) { return channel.m_iValue != 0; });
    }

private:
    qiMap m_xMap;
};

class qdVideo {
public:
    qdVideo(qdMovie& movie, uint32_t flags, const qdVideoCallback& callback)
        : m_xMovie(movie), m_iFlags(flags), m_fnCallback(callback) {}

    qdVideoResult Run() {
        QuitButtons buttons(m_iFlags);
        Console::SoundHalt halt(false);
        qdClear({0, 0, 0, 0}, qdClearColour | qdClearDepth);
        // Null also comes after a damaged part, so that gives QVIDEORESULT_ENDED as well.
        while ((m_xFrame.m_pxTexture = qdThpStep(m_xMovie))) {
            Draw();
            ++m_xFrame.m_iFrame;
            qdFlip({0, 0, 0, 0}, false);
            // The screen that told of the error may have taken the place of the subtitles.
            if (qkCheckDiskError() && qdHasSubtitles()) break;
            qkCheckReset();
            if (std::exchange(s_bStop, false) || Console::IsClosing()) return QVIDEORESULT_QUIT;
            // The channels are brought up to date here, so this comes before IsPressed.
            qiUpdateMaps(1 / 60.0f);
            if (buttons.IsPressed()) return QVIDEORESULT_QUIT;
            if (!Tell(QVIDEOMSG_UPDATE)) return QVIDEORESULT_CANCELLED;
        }
        return QVIDEORESULT_ENDED;
    }

    // Without a callback the answer is yes.
    bool Tell(qdVideoMessage message) const { return !m_fnCallback || m_fnCallback(message, m_xFrame); }

    qdVideoInfo m_xFrame{};

private:
    void Draw() {
        qdFlatDrawing flat;
        // The callback is asked only when a movie that is not THP plays to a texture; answering
        // false leaves the drawing out.
        bool draws = !(m_iFlags & QVIDEOPLAY_TOTEXTURE) || m_iFlags & QVIDEOPLAY_THP || Tell(QVIDEOMSG_DRAW);
        if (draws) {
            qdThpDrawCurrentFrame(m_xMovie, qdEdgesAround(0, 0, float(m_xFrame.m_iWidth), float(m_xFrame.m_iHeight)));
        }
        if (!(m_iFlags & QVIDEOPLAY_THP)) return;
        Tell(QVIDEOMSG_OVERLAY);
        qkTicks now = qkGetTicks();
        qdDrawSubtitles(qkTicksToMilliseconds(now - std::exchange(m_iLastPicture, now)));
    }

    qdMovie& m_xMovie;
    uint32_t m_iFlags;
    const qdVideoCallback& m_fnCallback;
    qkTicks m_iLastPicture = qkGetTicks();
};

}  // namespace

qdVideoResult qdVideoPlayStream(std::string_view path, uint32_t flags, const qdVideoCallback& callback, int volume) {
    // A request from before this movie must not end it.
    s_bStop = false;
    qdMoviePtr movie = flags & QVIDEOPLAY_THP ? qdThpOpen(path) : qdHvqmOpen(path);
    if (!movie) {
        std::string name(path);
        std::ranges::replace(name, '\\', '/');
        qkPrintf("qdVideoPlayStream: Unable to load %.*s [as %s]\n", int(path.size()), path.data(), name.c_str());
        return QVIDEORESULT_FAILED;
    }
    if (!qdThpPrepare(*movie)) {
        qkPrintf("qdVideoPlayStream: Preload failed\n");
        return QVIDEORESULT_FAILED;
    }
    // Halved to fit the movie's range: 254 gives 127.
    qdThpSetVolume(*movie, volume / 2);
    qdThpPlay(*movie);
    qdVideo playback(*movie, flags, callback);
    const auto [width, height, field] = qdThpGetVideoInfo(*movie);
    playback.m_xFrame.m_iWidth = width;
    playback.m_xFrame.m_iHeight = height;
    if (flags & QVIDEOPLAY_SHOWINFO) qkPrintf("qdVideoPlayStream:   Dimensions : %d x %d\n", width, height);
    if (flags & QVIDEOPLAY_TOTEXTURE && !(flags & QVIDEOPLAY_THP)) qkPrintf("QVIDEOPLAY_TOTEXTURE ...\n");
    // The end is told even after a refusal here, but not when opening or preparing failed, which
    // returned above.
    qdVideoResult result = playback.Tell(QVIDEOMSG_START) ? playback.Run() : QVIDEORESULT_DECLINED;
    // The texture belongs to the movie, so the pointer goes before the movie does, and the
    // callback at the end sees none.
    playback.m_xFrame.m_pxTexture = nullptr;
    movie = nullptr;
    playback.Tell(QVIDEOMSG_END);
    return result;
}
