#include "Game/Hub/GameVideo.h"

#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/Movie.h"

void CPlayVideo(const CVideo& video) {
    std::string path = "Videos\\" + video.m_sName + (qdGetRefreshRate() == 50 ? "_p.thp" : "_n.thp");
    uint32_t flags = QVIDEOPLAY_THP | (video.m_bSkippable ? 0u : uint32_t(QVIDEOPLAY_NOQUIT));
    qdVideoPlayStream(path, flags, {}, video.m_iVolume);
}

void CGameVideo::Request(const CVideo& video) {
    CLoadingScreen* screen = CLoadingScreen::Find();
    const CHub* hub = CHub::Find();
    bool isBusy = !screen || screen->GetState() != CLoadingScreen::State::Idle || !hub || !hub->IsReady();
    if (m_bPlays || isBusy) return;
    m_bPlays = true;
    auto play = [this, video] {
        CPlayVideo(video);
        CLoadingScreen::Get().End([this] { m_bPlays = false; });
        return true;
    };
    screen->Begin(play, {.m_fSeconds = 0});
}
