// The movies of the disc, and one in the middle of the game, behind a loading screen.
#pragma once

#include <string>
#include <string_view>

// Each is there for both kinds of television, and a localised one for each language.
std::string CGetVideoPath(std::string_view name, bool localised = false);

struct CVideo {
    std::string m_sName;
    int m_iVolume = 255;
    bool m_bSkippable = true;
    int m_iTextWidth = 432;  // of its subtitles
};
void CPlayMovie(const CVideo& video);  // returns when it is over

class CGameVideo {
public:
    // Declined while another change of scene is under way.
    void RequestVideo(const CVideo& video);
    bool IsPlaying() const { return m_bPlays; }  // or about to

private:
    bool m_bPlays = false;
};
