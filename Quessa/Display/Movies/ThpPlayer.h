// Plays movies step by step, for a screen that goes on running. Those of the kind HVQM4 are played by the same
// functions.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "Quessa/Display/FlatPicture.h"

class qdMovie;
void qdThpClose(qdMovie* movie);
struct qdMovieCloser {
    void operator()(qdMovie* movie) const { qdThpClose(movie); }
};
using qdMoviePtr = std::unique_ptr<qdMovie, qdMovieCloser>;

// Null, with a line in the log, when the file is missing or damaged. Both '\' and '/' part folders.
qdMoviePtr qdThpOpen(std::string_view path);
qdMoviePtr qdHvqmOpen(std::string_view path);

struct qdThpVideoInfo {
    int m_iWidth = 0, m_iHeight = 0;
    std::optional<uint32_t> m_iField;  // of an interlaced movie: 0 or 1, the retraces on which its picture changes
};
struct qdThpAudioInfo {
    int m_iChannels = 0;  // 0: it is silent
    uint32_t m_iFrequency = 0, m_iSamples = 0, m_iTracks = 0;
};
qdThpVideoInfo qdThpGetVideoInfo(const qdMovie& movie);
qdThpAudioInfo qdThpGetAudioInfo(const qdMovie& movie);

// Waits for the first picture. False when that is damaged, or there is no such frame or track. It can begin later than
// with frame 0 only if its file tells where each frame lies.
bool qdThpPrepare(qdMovie& movie, bool loop = false, int startFrame = 0, int track = 0);

// Each of these answers whether it could be done.
bool qdThpPlay(qdMovie& movie);  // also after a pause
bool qdThpPause(qdMovie& movie);
bool qdThpStop(qdMovie& movie);  // it can be prepared again

enum class qdThpState { Stopped, Prepared, Playing, Played, Paused, Error };
qdThpState qdThpGetState(const qdMovie& movie);

// 0 to 127, at once or by and by. A movie begins at 127.
bool qdThpSetVolume(qdMovie& movie, int volume, int milliseconds = 0);  // false: it is silent

// Call it once a frame. The picture that is due now, or null when the movie has ended or cannot be read any further.
// Pictures follow the sound; without sound they follow the clock, which stands while the next one is still on its way.
qdTexture* qdThpStep(qdMovie& movie);

// Its number, or -1 when there is none.
int qdThpDrawCurrentFrame(const qdMovie& movie, const qdEdges& place, const qColour& colour = qWhite);
