// The movies of the disc, and one in the middle of the game, behind a loading screen.
#pragma once

#include <string>
#include <string_view>

#include "Quessa/Display/Movies/VideoPlayback.h"

// Each is there for both kinds of television, and a localised one for each language.
std::string CGetVideoPath(std::string_view name, bool localised = false);

struct CVideo {
    std::string m_sName;
    int m_iVolume = 255;
    uint32_t m_iPads = 1;    // whose A ends it: a bit for each
    int m_iTextWidth = 432;  // of its subtitles
    bool m_bLocalised = false;
};
struct CVideoEnd {
    qdVideoResult m_eResult;
    int m_iPad = -1;  // that ended it, or -1
};
CVideoEnd CPlayMovie(const CVideo& video);  // returns when it is over

class CGameVideo {
public:
    // Declined while another change of scene is under way.
    void RequestVideo(const CVideo& video);
    bool IsPlaying() const { return m_bPlays; }         // or about to
    const CVideoEnd& GetEnd() const { return m_xEnd; }  // of the last one

private:
    CVideoEnd m_xEnd{};
    bool m_bPlays = false;
};
