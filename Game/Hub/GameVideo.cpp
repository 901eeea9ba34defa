/*
 * Plays films over the game, with subtitles, sound and a button to end them. CPlayMovie does the
 * whole job and returns only when the film is over, with the result and the pad that ended it.
 * RequestVideo is the way in from the city: it hands CPlayMovie to the loading screen as a job,
 * keeps the end in m_xEnd and then tells the hub world to go on.
 */
#include "Game/Hub/GameVideo.h"

#include <algorithm>
#include <array>

#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Display/Display.h"
#include "Quessa/Display/Movies/Subtitles.h"
#include "Quessa/Input/InputMap.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Package.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Sound/SoundManager.h"

// The ending follows the refresh rate: a localised "intro" with language code "en" becomes
// "Videos/intro_en_n.thp", or "_p.thp" at 50.
std::string CGetVideoPath(std::string_view name, bool localised) {
    std::string path = "Videos/" + std::string(name);
    if (localised) path += "_" + std::string(qkLanguageCode(qkGetLanguage()));
    return path + (qdGetRefreshRate() == 50 ? "_p.thp" : "_n.thp");
}

// ---- Subtitles: a package beside the movie tells when each is due, a table of all movies what it says

static std::unique_ptr<qkResource> LoadSubtitles(const std::string& video) {
    // Gives null if the package or both entries are missing; the film then runs without subtitles.
    std::unique_ptr<qkPackage> package = qkOpenPackage(video + "_sub");
    const std::string name = "subtitles.wav", own = name + "_" + std::string(qkLanguageCode(qkGetLanguage()));
    auto data = package ? qkLoadPackageEntry(*package, name) : std::nullopt;
    if (package && !data) data = qkLoadPackageEntry(*package, own);  // with voices of its own
    return data ? qkReadResource(qkResourceKind::Subtitles, *data) : nullptr;
}

static void ShowSubtitles(const qdSubtitles* subtitles, float width) {
    auto texts = MakeRef<CVStringTableResource>(CVAnyPackage, Name("VideoSub"));
    CVResourceManager::Get().Request(texts, nullptr, false);
    // The lambda holds its own reference to the table, since it is called after this function has
    // returned. An unknown name gives an empty text.
    auto find = [texts](const qdSubtitleEvent& subtitle) {
        const std::u16string* text = texts->FindString(Name(subtitle.m_sFirst));
        return text ? *text : std::u16string();
    };
    qdSetSubtitles(subtitles, qkFindResource<qdFont>(qkResourceKind::Font, "small"), find);
    qdSetSubtitleStyle(-1, -1, -1, 48, -width / 2, -64, width, 128);
}

CVideoEnd CPlayMovie(const CVideo& video) {
    constexpr uint32_t PadCount = 8;
    qiMap map;
    std::array<qiChannel*, PadCount> quit{};
    for (uint32_t pad = 0; pad < PadCount; ++pad) {
        // One bit for each pad: 5 lets pads 0 and 2 end the film. The others keep a null channel,
        // which the search below must skip.
        if (!(video.m_iPads >> pad & 1)) continue;
        quit[pad] = &qiCreateChannel(map, "QUIT_0" + std::to_string(pad) + "_00", qiChannelType::Digital, qiOneShot);
        qiBindInput(*quit[pad], {qiButtonA, pad});
        qiResetChannel(*quit[pad]);
    }
    // Stays -1 if no button ended the film. If several are pressed at once, the lowest pad counts.
    int endedBy = -1;
    const auto goesOn = [&](qdVideoMessage message, const qdVideoInfo&) {
        if (message != QVIDEOMSG_UPDATE) return true;
        const auto pressed = std::ranges::find_if(quit, [](const qiChannel* each) { return each && each->m_iValue; });
        if (pressed != quit.end()) endedBy = int(pressed - quit.begin());
        return endedBy < 0;
    };
    // Must outlive the playback, as the display is given only a plain pointer to it; it is cleared
    // from there before this goes.
    std::unique_ptr<qkResource> subtitles;
    if (CProgress::Find() && CProgress::Get().GetSubtitleSetting()) subtitles = LoadSubtitles(video.m_sName);
    ShowSubtitles(dynamic_cast<qdSubtitles*>(subtitles.get()), float(video.m_iTextWidth));
    qkPrintf("Film \"%s\"\n", video.m_sName.c_str());
    CVSoundManager& sound = CVSoundManager::Get();
    sound.RestartAllMusic(0);  // with a layer on which nothing plays
    // Raised by three tenths and capped: 100 becomes 130, while 200 would be 260 and becomes 255.
    const int volume = std::min(video.m_iVolume * 13 / 10, 255);
    const qdVideoResult result =
        qdVideoPlayStream(CGetVideoPath(video.m_sName, video.m_bLocalised),
                          QVIDEOPLAY_THP | QVIDEOPLAY_NOQUIT | QVIDEOPLAY_SHAREINPUT, goesOn, volume);
    sound.StopAllMusic(0);  // takes that layer off again
    qdClearSubtitles();
    return {result, endedBy};
}

// ---- In the city

void CGameVideo::RequestVideo(const CVideo& video) {
    // A city may begin with one: its first frames fall into the last fade of the loading screen.
    const bool isShown =
        !CLoadingScreen::IsUp() || CLoadingScreen::Get().GetState() == CLoadingScreen::State::Brightening;
    // A request that comes at the wrong time is dropped, not queued, so the caller has to ask
    // again.
    if (m_bPlays || !isShown || !CHub::Get().IsReady()) return;
    m_bPlays = true;
    // The video is copied into the job, which therefore does not depend on the caller's object.
    auto play = [this, video] {
        m_xEnd = CPlayMovie(video);
        // Cleared before the hub world is told, so that a film asked for from there is not turned
        // away as a second one.
        m_bPlays = false;
        CGameMode_HubWorld::Find()->OnHubReady();
        return true;
    };
    CLoadingScreen::Get().LoadSectorGeneric(play, {.m_fSeconds = 0});
}
