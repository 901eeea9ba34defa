// Music and speech from the disc. Streams wait on named tracks, take over from one another with a fade, and can be
// heard from a place in the world.
#pragma once

#include <array>
#include <functional>
#include <list>
#include <memory>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Package.h"
#include "Quessa/Sound/Sample.h"
#include "Quessa/Sound/Stream.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Core/Transform.h"

class CVPlayingStream;
struct CVMusicTrack;

// When a stream begins, of those that are asked for on one track.
enum class CVStreamStart {
    CrossFade,   // as soon as the one before begins to fade out
    FadeIn,      // after the one before
    Immediate,   // the same, at once at its full volume
    OnceItEnds,  // the same, but read ahead, so that there is no silence between them
};

enum class CVStreamMessage { Started, Ended, Looped, Marker };

struct CVStreamOptions {
    CVStreamStart m_eStart = CVStreamStart::CrossFade;
    float m_fFade = 0;  // seconds, for this one and for those that it takes over from
    float m_fPitch = 1;
    bool m_bLoop = false;
    bool m_bPauses = false;      // the track, once it has started
    bool m_bKeepOthers = false;  // else the other streams of the track are faded out
    std::function<void(CVPlayingStream&, CVStreamMessage)> m_fnMessage;
};

// A stream on a track, from the moment that it was asked for.
class CVPlayingStream : public CVCounted {
public:
    bool IsOver() const { return m_eState == State::Over; }
    float GetDuration() const { return m_fDuration; }  // seconds
    float GetTimeLeft() const { return m_fDuration - m_fTime; }

    // For one of the platform's tracks in the stream, or for all (-1). A volume is a part of the full one, a pan lies
    // between -1 (left) and 1. "seconds" is the time for a change by 1.
    void SetVolume(int track, float volume, float seconds);
    void SetPan(int track, float pan, float seconds);

private:
    friend class CVSoundManager;

    enum class State { Queued, Priming, Ready, FadingIn, Playing, FadingOut, Over };
    bool IsOpen() const { return m_eState != State::Queued && m_eState != State::Over; }
    bool IsHeard() const { return m_eState >= State::FadingIn && m_eState <= State::FadingOut; }

    struct Slide {
        float m_fValue, m_fTarget = m_fValue, m_fRate = 0;
        void Set(float target, float seconds);
        void Update();
    };

    Name m_xStream;
    CVStreamOptions m_xOptions;
    CVMusicTrack* m_pxTrack = nullptr;
    int m_iLayer = 0;  // of the track, on which it was asked for
    State m_eState = State::Queued;
    bool m_bRequeue = false;  // when the stream has faded out it waits for its turn again
    float m_fDuration = 0, m_fTime = 0;
    float m_fLevel = 1, m_fFade = 0;  // part of the volume, and the seconds from none to all of it
    std::array<Slide, 4> m_axVolumes{{{1}, {1}, {1}, {1}}}, m_axPans{};
};

// A stream that plays while the listener is near.
struct CVStreamEmitter : CVCounted {
    Ref<CVTransform> m_pxPlace;
    Name m_xStream, m_xTrack;
    qsRange m_xRange{};
    float m_fVolume = 1;
    bool m_bEnabled = true;
    bool m_bFades = true;  // with the distance
    bool m_bPans = false;  // with the direction
    Ref<CVPlayingStream> m_pxStream;
};

class CVSoundManager : public CVSingleton<CVSoundManager> {
public:
    CVSoundManager();
    ~CVSoundManager();

    bool LoadStreamPackage(std::string_view name);
    bool UnloadStreamPackage(std::string_view name);

    // Null for an unknown stream or track.
    Ref<CVPlayingStream> PlayStream(Name name, Name track, const CVStreamOptions& options = {});
    void FadeOut(const Ref<CVPlayingStream>& stream, float seconds) { Stop(stream, false, seconds); }
    void Stop(const Ref<CVPlayingStream>& stream, bool requeue, float fade);  // "requeue": it waits for its turn again

    // Makes the track, or lays a new layer onto it: what plays there fades out, what waits there goes on when the layer
    // is taken off.
    void PlayMusic(std::string_view track, float fade = 0);
    // Takes the layer off again, and the track with its last one.
    bool StopMusic(Name track, float fade = 0);
    void RestartAllMusic(float fade);
    void StopAllMusic(float fade);

    void FadeOutTrack(Name track, float fade);
    void PauseMusic(Name track);
    void ResumeMusic(Name track);
    bool SetMusicVolume(Name track, int volume);  // 0 to 255

    // Its stream plays when there is a track of that name.
    void AddEmitter(const Ref<CVStreamEmitter>& emitter);
    void RemoveEmitter(const Ref<CVStreamEmitter>& emitter);

    void Update();

private:
    using State = CVPlayingStream::State;

    CVMusicTrack* FindMusic(Name name);
    void PushLayer(CVMusicTrack& track, float fade);
    void SetPaused(CVMusicTrack& track, bool paused);
    Ref<CVPlayingStream> FindQueued(const CVMusicTrack& track);

    bool IsFull() const;
    void StartQueued(CVMusicTrack& track);
    bool Open(const Ref<CVPlayingStream>& stream);
    void OnMessage(const Ref<CVPlayingStream>& stream, qsStreamRecord& record, qsStreamEvent event);
    bool FadesAtEnd(const CVPlayingStream& stream);
    void UpdateStream(const Ref<CVPlayingStream>& stream);
    void UpdateEmitter(CVStreamEmitter& emitter);
    void Leave(const Ref<CVPlayingStream>& stream, bool requeue);

    struct StreamPackage {
        Name m_xName;
        std::unique_ptr<qkPackage> m_pxPackage;
    };
    std::vector<StreamPackage> m_axPackages;
    std::list<CVMusicTrack> m_axTracks;              // listeners add some while these are walked
    std::vector<Ref<CVPlayingStream>> m_apxStreams;  // all that are not over, in the order of their requests
    std::vector<Ref<CVStreamEmitter>> m_apxEmitters;
};
