#include "Game/Common/Music.h"

#include <algorithm>

#include "Game/Common/Locks.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Sound/Stream.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Options.h"

constexpr Name Channel = "__music__";

void CPushMusic(Name track, float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Push(track, fade);
}
void CPopMusic(float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Pop(fade);
}
void CSetMusic(Name track, float fade) {
    if (CMusicPlayer* player = CMusicPlayer::Find()) player->Set(track, fade);
}
void CSetMusicVolume(int volume, float fade) {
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

void CMusicPlayer::Push(Name track, float fade) {
    m_axTracks.push_back(track);
    Play(fade);
}

void CMusicPlayer::Pop(float fade) {
    if (m_axTracks.size() > 1) m_axTracks.pop_back();
    Play(fade);
}

void CMusicPlayer::Set(Name track, float fade) {
    m_axTracks.back() = track;
    Play(fade);
}

void CMusicPlayer::Play(float fade) {
    Name track = m_axTracks.back();
    if (track == m_xPlaying && !WasClosed()) return;
    m_xPlaying = track;
    CVSoundManager& sound = CVSoundManager::Get();
    if (!track) {
        if (m_pxStream) sound.FadeOut(std::exchange(m_pxStream, nullptr), fade);
        return;
    }
    m_pxStream = sound.PlayStream(
        track, Channel,
        {.m_eStart = fade > 0 ? CVStreamStart::FadeIn : CVStreamStart::Immediate, .m_fFade = fade, .m_bLoop = true});
}

float CMusicPlayer::GetPosition() const {
    return m_pxStream && !m_pxStream->IsOver() ? m_pxStream->GetDuration() - m_pxStream->GetTimeLeft() : 0;
}

// ---- Volumes

void CMusicPlayer::Slide::FadeTo(float target, float seconds) {
    m_fTarget = target;
    if (seconds <= 0) m_fValue = target;
    m_fRate = seconds > 0 ? std::abs(target - m_fValue) / seconds : 0;
}

void CMusicPlayer::Slide::Update() {
    float step = m_fRate * g_fFrameTime;
    m_fValue = m_fValue < m_fTarget ? std::min(m_fValue + step, m_fTarget) : std::max(m_fValue - step, m_fTarget);
}

void CMusicPlayer::Update() {
    if (WasClosed()) Play(0);
    m_xVolume.Update();
    m_xMaster.Update();
    bool isBehind = CIsSpeaking();
    if (isBehind != std::exchange(m_bBehind, isBehind)) m_xBalance.FadeTo(isBehind ? BehindVoices : BesideSounds, 0.5f);
    m_xBalance.Update();
    qsSetStreamMasterVolume(int(m_xMaster.m_fValue));

    const CProgress* progress = CProgress::Find();
    int level = progress ? progress->m_xSettings.m_iMusic / 5 * 5 : 255;  // in steps of five
    CVSoundManager& sound = CVSoundManager::Get();
    sound.SetMusicVolume(Channel, int(m_xVolume.m_fValue * m_xBalance.m_fValue) * level / 255);

    bool paused = CLock::IsLocked(CLocked::Music);
    if (paused != std::exchange(m_bPaused, paused)) sound.PauseMusic(Channel, paused);
}
