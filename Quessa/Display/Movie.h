// Movies with sound: a blocking call for those that fill the screen, and a stepwise one for a screen that goes on
// running.
#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "Quessa/Display/Texture.h"

enum qdVideoFlag : uint32_t {
    QVIDEOPLAY_NOQUIT = 0x01,
    QVIDEOPLAY_SHOWINFO = 0x02,
    QVIDEOPLAY_SHAREINPUT = 0x04,
    QVIDEOPLAY_TOTEXTURE = 0x10,
    QVIDEOPLAY_THP = 0x40
};

enum qdVideoResult {
    QVIDEORESULT_ENDED = 0,
    QVIDEORESULT_QUIT = 3,
    QVIDEORESULT_CANCELLED = 4,
    QVIDEORESULT_DECLINED = 5,
    QVIDEORESULT_FAILED = 6
};

enum qdVideoMessage {
    QVIDEOMSG_START,  // false declines
    QVIDEOMSG_END,
    QVIDEOMSG_DRAW,     // false: the callback has drawn the picture itself
    QVIDEOMSG_OVERLAY,  // draw over the picture now
    QVIDEOMSG_UPDATE,   // false stops
};

struct qdVideoFrame {
    int m_iFrame, m_iWidth, m_iHeight;
    qdTexture* m_pxTexture;
};
using qdVideoCallback = std::function<bool(qdVideoMessage, const qdVideoFrame&)>;

qdVideoResult qdVideoPlayStream(std::string_view path, uint32_t flags, const qdVideoCallback& callback = {},
                                int volume = 255);

class qdMovie {
public:
    static std::unique_ptr<qdMovie> Open(std::string_view path, bool loop, int volume);
    virtual ~qdMovie() = default;

    // The picture that is due now, or null when the movie has ended.
    virtual qdTexture* Step() = 0;
};
