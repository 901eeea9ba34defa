/*
 * Plays one song at a time on a channel of its own, chosen from a stack of levels. Set changes the
 * bottom level, while a CMusicLevel pushes and pops its own above it; the topmost decides, and
 * Play compares it with what is playing. Update has to run in each frame: it starts a song again
 * that ended though it should loop, moves the two volume slides and follows the lock and the
 * player's setting. The free functions do nothing when there is no CMusicPlayer.
 */
#include "Game/Common/Music.h"

#include <algorithm>

#include "Game/Common/Locks.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Sound/Stream.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"

constexpr Name Channel = "__music__";

void CSetMusicTrack(Name track, float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Set(track, fade);
}
void CFadeMusic(int volume, float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->SetVolume(volume, fade);
}

CMusicPlayer::CMusicPlayer() {
    CVSoundManager& sound = CVSoundManager::Get();
    if (!CVOptions::Get().Find("nomusic")) sound.LoadStreamPackage("music");
    sound.PlayMusic("__music__", 1);
}

CMusicPlayer::~CMusicPlayer() {
    CVSoundManager& sound = CVSoundManager::Get();
    sound.StopMusic(Channel, 1);
    sound.UnloadStreamPackage("music");
    qsSetStreamMasterVolume(255);
}

// ---- Tracks

void CMusicLevel::Push(Name track, float fade, bool once) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Push(this, {track, once}, fade);
}

void CMusicLevel::Pop(float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Pop(this, fade);
}

// Holds for the topmost level alone, and for a track that plays once: a loop has no end to wait
// for.
bool CMusicLevel::IsOver() const {
    const CMusicPlayer* player = CMusicPlayer::Find();
    if (!player || player->m_axLevels.back().m_pxHolder != this || !player->m_xPlaying.m_bOnce) return false;
    return !player->m_pxStream || player->HasEnded();  // the disc may lack it
}

void CMusicPlayer::Set(Name track, float fade) {
    m_axLevels.front().m_xTrack = {track};
    Play(fade);
}

void CMusicPlayer::Push(const CMusicLevel* holder, const Track& track, float fade) {
    // A holder that pushes again keeps its place in the stack and changes its track there.
    auto level = std::ranges::find(m_axLevels, holder, &Level::m_pxHolder);
    if (level == m_axLevels.end()) level = m_axLevels.insert(level, {holder});
    level->m_xTrack = track;
    if (level == m_axLevels.end() - 1 && HasEnded()) m_xPlaying = {};  // the same once more
    Play(fade);
}

void CMusicPlayer::Pop(const CMusicLevel* holder, float fade) {
    // Without a level of that holder nothing is erased, and the music isn't touched.
    if (std::erase_if(m_axLevels, [&](const Level& level) { return level.m_pxHolder == holder; })) Play(fade);
}

void CMusicPlayer::Play(float fade) {
    // A song that plays once goes on when the same one is now wanted as a loop. After its end
    // Update clears m_xPlaying, and Play starts it looping.
    const Track& track = m_axLevels.back().m_xTrack;
    // The same song goes on, unless it loops and somebody waits for its end.
    const bool waitsInVain = track.m_bOnce && !m_xPlaying.m_bOnce;
    if (track.m_xName == m_xPlaying.m_xName && !waitsInVain) return;
    m_xPlaying = track;
    CVSoundManager& sound = CVSoundManager::Get();
    if (!track.m_xName) {
        if (m_pxStream) sound.FadeOut(std::exchange(m_pxStream, nullptr), fade);
        return;
    }
    m_pxStream = sound.PlayStream(track.m_xName, Channel,
                                  {.m_eStart = fade > 0 ? CVStreamStart::FadeIn : CVStreamStart::Immediate,
                                   .m_fFade = fade,
                                   .m_bLoop = !track.m_bOnce});
}

float CMusicPlayer::GetPosition() const {
    return m_pxStream && !m_pxStream->IsOver() ? m_pxStream->GetDuration() - m_pxStream->GetTimeLeft() : 0;
}

// ---- Volumes

void CMusicPlayer::Slide::FadeTo(float target, float seconds) {
    m_fTarget = target;
    if (seconds <= 0) m_fValue = target;
    // From 255 to 0 in 2 seconds the rate is 127.5, or 2.125 in a frame of 1/60 second. A new fade
    // sets out from the value reached so far.
    m_fRate = seconds > 0 ? std::abs(target - m_fValue) / seconds : 0;
}

void CMusicPlayer::Slide::Update() {
    float step = m_fRate * g_fFrameTime;
    m_fValue = m_fValue < m_fTarget ? std::min(m_fValue + step, m_fTarget) : std::max(m_fValue - step, m_fTarget);
}

void CMusicPlayer::Update() {
    // The reset button closed it, or who wanted it once is gone.
    if (HasEnded() && !m_axLevels.back().m_xTrack.m_bOnce) {
        m_xPlaying = {};
        Play(0);
    }
    m_xVolume.Update();
    m_xMaster.Update();
    qsSetStreamMasterVolume(int(m_xMaster.m_fValue));

    const CProgress* progress = CProgress::Find();
    const int level = progress ? CScaleSetting(uint8_t(progress->GetMusicVolume())) : 255;
    CVSoundManager& sound = CVSoundManager::Get();
    // Slide and setting multiply: 128 and 128 give 128 times 128 / 255, cut to 64.
    sound.SetMusicVolume(Channel, int(m_xVolume.m_fValue * float(level) / 255));

    bool paused = CLock::IsLocked(CLocked::Music);
    if (paused == std::exchange(m_bPaused, paused)) return;
    paused ? sound.PauseMusic(Channel) : sound.ResumeMusic(Channel);
}
