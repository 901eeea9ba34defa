// Movies that fill the screen until they end.
#pragma once

#include <functional>
#include <string_view>

#include "Quessa/Display/Textures/Texture.h"

enum qdVideoFlag : uint32_t {
    QVIDEOPLAY_NOQUIT = 0x01,      // no button ends it
    QVIDEOPLAY_SHOWINFO = 0x02,    // its size goes to the log
    QVIDEOPLAY_SHAREINPUT = 0x04,  // the caller's input maps go on
    QVIDEOPLAY_TOTEXTURE = 0x10,   // the callback may draw each picture itself; for HVQM4 movies
    QVIDEOPLAY_THP = 0x40          // else the file is an HVQM4 movie
};

enum qdVideoResult {
    QVIDEORESULT_ENDED = 0,
    QVIDEORESULT_QUIT = 3,
    QVIDEORESULT_CANCELLED = 4,
    QVIDEORESULT_DECLINED = 5,
    QVIDEORESULT_FAILED = 6
};

enum qdVideoMessage {
    QVIDEOMSG_START,    // false declines
    QVIDEOMSG_END,      // whenever START was sent
    QVIDEOMSG_DRAW,     // false: the callback has drawn the picture itself
    QVIDEOMSG_OVERLAY,  // draw over the picture now
    QVIDEOMSG_UPDATE    // false stops
};

struct qdVideoInfo {
    int m_iFrame;  // retraces since the start
    int m_iWidth, m_iHeight;
    qdTexture* m_pxTexture;  // null before the first picture and after the last
};
using qdVideoCallback = std::function<bool(qdVideoMessage, const qdVideoInfo&)>;

// Plays a movie in the middle of the screen, and returns when it is over. The game's voices stand still meanwhile.
qdVideoResult qdVideoPlayStream(std::string_view path, uint32_t flags, const qdVideoCallback& callback = {},
                                int volume = 255);

// Ends the movie that qdVideoPlayStream plays, as a button does.
void qdVideoStop();

// The sound of movies stands while the player looks after the disc. Their pictures do, as nobody steps them.
void qdVideoPause();
void qdVideoResume();
