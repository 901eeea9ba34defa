/*
 * Plays background streams on named tracks, with at most two open at once. PlayStream only queues
 * a stream; Update opens queued ones when there is room, fades the open ones and refreshes the
 * emitters. The platform reports back through OnMessage. Streams end through Stop and Leave, which
 * close them and move the next one up. Calling PlayMusic again for a track puts a layer on top,
 * and queued streams of the layers below wait until StopMusic uncovers them.
 */
#include "Veltra/Sound/SoundManager.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Sound/Sound.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Core/Missing.h"
#include "Veltra/Resources/PackageManager.h"

// Streams point at their track, so it has to outlive them: a stopped track keeps its entry until
// Update finds no stream of it left. m_pxCurrent is the stream in front, m_pxNext one that was
// read ahead or fades in over it.
struct CVMusicTrack {
    Name m_xName;
    int m_iLayer = 1;  // 0: it has ended, and goes with its last stream
    int m_iVolume = 127;
    bool m_bPaused = false;
    Ref<CVPlayingStream> m_pxCurrent, m_pxNext;
};

constexpr float EmitterFade = 1;  // seconds between silent and loud

// Looked up each time: it may go with its package.
static qsStreamRecord* FindStream(Name name) {
    return qkFindResource<qsStreamRecord>(qkResourceKind::AudioStream, name);
}

CVSoundManager::CVSoundManager() = default;

CVSoundManager::~CVSoundManager() {
    // Goes over a copy, as Stop takes streams out of m_apxStreams. The packages are freed
    // afterwards because Leave still needs their records to close the streams.
    for (const Ref<CVPlayingStream>& stream : std::vector(m_apxStreams)) Stop(stream, false, 0);
    for (const StreamPackage& package : m_axPackages) qkFreePackageResources(*package.m_pxPackage);
}

// ---- Volume and pan of a stream

void CVPlayingStream::Slide::Set(float target, float seconds) {
    m_fTarget = target;
    if (seconds > 0) {
        // The rate is for a change of 1, so smaller changes finish sooner: from 0.5 to 1 with 2
        // seconds takes 1 second.
        m_fRate = 1 / seconds;
    } else {
        m_fValue = target;
    }
}

void CVPlayingStream::Slide::Update() {
    float step = m_fRate * g_fFrameTime;
    m_fValue += std::clamp(m_fTarget - m_fValue, -step, step);
}

void CVPlayingStream::SetVolume(int track, float volume, float seconds) {
    for (int i = 0; i < int(m_axVolumes.size()); ++i) {
        if (track < 0 || track == i) m_axVolumes[size_t(i)].Set(volume, seconds);
    }
}

void CVPlayingStream::SetPan(int track, float pan, float seconds) {
    for (int i = 0; i < int(m_axPans.size()); ++i) {
        if (track < 0 || track == i) m_axPans[size_t(i)].Set(pan, seconds);
    }
}

// ---- Packages

bool CVSoundManager::LoadStreamPackage(std::string_view name) {
    Name hash = name;
    // Loads aren't counted: a second one changes nothing, and a single unload frees the package.
    if (std::ranges::find(m_axPackages, hash, &StreamPackage::m_xName) != m_axPackages.end()) return true;
    std::unique_ptr<qkPackage> package = qkOpenPackage(name);
    if (!package) return false;
    qkLoadPackageResources(*package, 1u << int(qkResourceKind::AudioStream), qkNoUserTag);
    m_axPackages.push_back({hash, std::move(package)});
    return true;
}

bool CVSoundManager::UnloadStreamPackage(std::string_view name) {
    auto package = std::ranges::find(m_axPackages, Name(name), &StreamPackage::m_xName);
    if (package == m_axPackages.end()) return false;
    qkFreePackageResources(*package->m_pxPackage);
    m_axPackages.erase(package);
    return true;
}

// ---- Tracks

CVMusicTrack* CVSoundManager::FindMusic(Name name) {
    // A track at layer 0 is passed over, so PlayMusic can open a new one of the same name while
    // the old one still fades out.
    auto track =
        std::ranges::find_if(m_axTracks, [&](const CVMusicTrack& t) { return t.m_xName == name && t.m_iLayer > 0; });
    return track == m_axTracks.end() ? nullptr : &*track;
}

void CVSoundManager::PlayMusic(std::string_view name, float fade) {
    Name hash = name;
    if (CVMusicTrack* track = FindMusic(hash)) {
        PushLayer(*track, fade);
    } else {
        m_axTracks.push_back({hash});
    }
}

void CVSoundManager::PushLayer(CVMusicTrack& track, float fade) {
    ++track.m_iLayer;
    // A stream behind which another one waits is queued again, before that one.
    bool waits = track.m_pxNext && !track.m_pxNext->IsHeard();
    // The next stream goes first. If the current one left at once before it, Leave would move the
    // next one up into its place.
    Stop(track.m_pxNext, true, 0);
    Stop(track.m_pxCurrent, waits, fade);
}

bool CVSoundManager::StopMusic(Name name, float fade) {
    CVMusicTrack* track = FindMusic(name);
    if (!track) return false;
    // Has to come before the layer is lowered, as it stops just the streams whose layer equals the
    // track's. When the layer goes from 2 to 1, those queued in layer 1 stay for FindQueued.
    FadeOutTrack(name, fade);
    --track->m_iLayer;
    for (const Ref<CVPlayingStream>& stream : m_apxStreams) {
        if (stream->m_pxTrack != track || stream->m_iLayer < track->m_iLayer) continue;
        stream->m_iLayer = track->m_iLayer;  // what still fades out gives way to the next stream here
        stream->m_bRequeue = false;
    }
    return true;
}

void CVSoundManager::RestartAllMusic(float fade) {
    for (CVMusicTrack& track : m_axTracks) {
        if (track.m_iLayer > 0) PushLayer(track, fade);
    }
}

void CVSoundManager::StopAllMusic(float fade) {
    for (const CVMusicTrack& track : m_axTracks) {
        // Takes one layer off the track, so one that was pushed goes on with the layer below.
        // Tracks leave the list in Update, not here, which keeps this loop valid.
        if (track.m_iLayer > 0) StopMusic(track.m_xName, fade);
    }
}

void CVSoundManager::FadeOutTrack(Name name, float fade) {
    CVMusicTrack* track = FindMusic(name);
    if (!track) return;
    for (const Ref<CVPlayingStream>& stream : std::vector(m_apxStreams)) {
        if (stream->m_pxTrack == track && stream->m_iLayer == track->m_iLayer) Stop(stream, false, fade);
    }
    // Update passes over paused tracks, so without this neither the fade nor the next queued
    // stream would get under way.
    track->m_bPaused = false;
}

void CVSoundManager::PauseMusic(Name name) {
    if (CVMusicTrack* track = FindMusic(name)) SetPaused(*track, true);
}

void CVSoundManager::ResumeMusic(Name name) {
    if (CVMusicTrack* track = FindMusic(name)) SetPaused(*track, false);
}

void CVSoundManager::SetPaused(CVMusicTrack& track, bool paused) {
    track.m_bPaused = paused;
    if (paused && track.m_pxNext && !track.m_pxNext->IsHeard())
        Stop(track.m_pxNext, true, 0);  // another track may need its place
    for (const Ref<CVPlayingStream>& stream : {track.m_pxCurrent, track.m_pxNext}) {
        qsStreamRecord* record = stream && stream->IsHeard() ? FindStream(stream->m_xStream) : nullptr;
        if (!record) continue;
        if (paused) {
            qsStreamFlagsSet(*record, qsStreamHalted);
        } else {
            qsStreamFlagsClear(*record, qsStreamHalted);
        }
    }
}

bool CVSoundManager::SetMusicVolume(Name name, int volume) {
    CVMusicTrack* track = FindMusic(name);
    if (track) track->m_iVolume = volume;
    return track;
}

// ---- Streams that begin

Ref<CVPlayingStream> CVSoundManager::PlayStream(Name name, Name trackName, const CVStreamOptions& options) {
    CVMusicTrack* track = FindMusic(trackName);
    const qsStreamRecord* record = FindStream(name);
    if (!record) CVTellMissing("stream", name);
    if (!track || !record) return nullptr;
    // Done before the new stream joins the list, or the fade would take it along.
    if (!options.m_bKeepOthers) FadeOutTrack(trackName, options.m_fFade);

    auto stream = MakeRef<CVPlayingStream>();
    stream->m_xStream = name;
    stream->m_xOptions = options;
    stream->m_pxTrack = track;
    stream->m_iLayer = track->m_iLayer;
    // From milliseconds to seconds at the given pitch: 90000 at a pitch of 1.5 gives 60.
    stream->m_fDuration = record->m_fLength / 1000 / options.m_fPitch;
    m_apxStreams.push_back(stream);
    return stream;
}

Ref<CVPlayingStream> CVSoundManager::FindQueued(const CVMusicTrack& track) {
    // Streams keep their place in the list even when they are requeued, so the first match is the
    // next to play.
    for (const Ref<CVPlayingStream>& stream : m_apxStreams) {
        if (stream->m_pxTrack == &track && stream->m_iLayer == track.m_iLayer && stream->m_eState == State::Queued)
            return stream;
    }
    return nullptr;
}

void CVSoundManager::StartQueued(CVMusicTrack& track) {
    Ref<CVPlayingStream> stream = FindQueued(track);
    if (!stream) return;
    // Beside a current stream just two kinds may open: a cross-fading one once the current one
    // fades out, and one for OnceItEnds, which is read ahead and waits. The rest stay queued until
    // the current stream has left.
    if (const CVPlayingStream* before = track.m_pxCurrent.Get()) {
        CVStreamStart start = stream->m_xOptions.m_eStart;
        bool crosses = start == CVStreamStart::CrossFade && before->m_eState == State::FadingOut;
        if (!crosses && start != CVStreamStart::OnceItEnds) return;
    }
    if (Open(stream)) (track.m_pxCurrent ? track.m_pxNext : track.m_pxCurrent) = stream;
}

bool CVSoundManager::Open(const Ref<CVPlayingStream>& stream) {
    CVPlayingStream& s = *stream;
    qsStreamRecord* record = FindStream(s.m_xStream);
    if (!record) {
        Stop(stream, false, 0);
        return false;
    }
    CVStreamStart start = s.m_xOptions.m_eStart;
    bool isPrimed = start == CVStreamStart::OnceItEnds;
    s.m_fFade = start == CVStreamStart::Immediate ? 0 : s.m_xOptions.m_fFade;
    // A stream read ahead starts at full level, since it comes in when the one before has gone.
    // Others start at 0 if they fade in.
    s.m_fLevel = s.m_fFade > 0 && !isPrimed ? 0 : 1;
    s.m_fTime = 0;
    // Set before qsPlayStream, because OnMessage ignores Ready for a stream that isn't open.
    s.m_eState = isPrimed ? State::Priming : State::FadingIn;

    // Opens it halted. The Ready message or, after priming, UpdateStream lets it sound.
    uint32_t flags = qsStreamPrimeOnly;
    if (s.m_xOptions.m_bLoop != record->m_bLoops) flags |= qsStreamLoop;
    int volume = int(s.m_fLevel * float(s.m_pxTrack->m_iVolume));
    auto onMessage = [this, stream](qsStreamRecord& r, qsStreamEvent event, float) { OnMessage(stream, r, event); };
    if (qsPlayStream(*record, flags, volume, 0, int(s.m_xOptions.m_fPitch * float(record->m_iRate)), onMessage))
        return true;
    // Back in the queue, so that a later Update tries again.
    s.m_eState = State::Queued;
    return false;
}

void CVSoundManager::OnMessage(const Ref<CVPlayingStream>& given, qsStreamRecord& record, qsStreamEvent event) {
    Ref<CVPlayingStream> stream = given;  // the platform's own goes when the stream is closed
    // After Leave the stream is queued or over, and late messages about it are dropped. Closed
    // still passes, so that the listener hears of the end.
    if (!stream->IsOpen() && event != qsStreamEvent::Closed) return;
    auto tell = [&](CVStreamMessage message) {
        if (stream->m_xOptions.m_fnMessage) stream->m_xOptions.m_fnMessage(*stream, message);
    };
    switch (event) {
        case qsStreamEvent::Ready:
            if (stream->m_eState == State::Priming) {
                stream->m_eState = State::Ready;
            } else {
                if (!stream->m_pxTrack->m_bPaused) qsStreamFlagsClear(record, qsStreamHalted);
                tell(CVStreamMessage::Started);
                if (stream->m_xOptions.m_bPauses) SetPaused(*stream->m_pxTrack, true);
            }
            break;
        case qsStreamEvent::Closed:
            tell(CVStreamMessage::Ended);
            // A stream that is still open here ended by itself. One that Leave closes has changed
            // its state already and isn't stopped twice.
            if (stream->IsOpen()) Stop(stream, false, 0);
            break;
        case qsStreamEvent::Looped:
            tell(CVStreamMessage::Looped);
            break;
        case qsStreamEvent::Marker:
            tell(CVStreamMessage::Marker);
            break;
    }
}

// ---- The step of each frame

void CVSoundManager::Update() {
    for (const CVMusicTrack& track : m_axTracks) {
        if (track.m_bPaused) continue;
        // The braces copy both references before the loop. If the current stream leaves in its
        // turn, the next one has already moved up when its own turn comes, and can start in the
        // same frame.
        for (const Ref<CVPlayingStream>& stream : {track.m_pxCurrent, track.m_pxNext}) {
            if (stream) UpdateStream(stream);
        }
    }
    for (CVMusicTrack& track : m_axTracks) {
        if (IsFull()) break;
        if (!track.m_bPaused && !track.m_pxNext) StartQueued(track);
    }
    for (const Ref<CVStreamEmitter>& emitter : m_apxEmitters) UpdateEmitter(*emitter);
    m_axTracks.remove_if([this](const CVMusicTrack& track) {
        return track.m_iLayer == 0 &&
               std::ranges::find(m_apxStreams, &track, &CVPlayingStream::m_pxTrack) == m_apxStreams.end();
    });
}

// The platform plays two at a time, and while a package is being read the disc has time for one.
bool CVSoundManager::IsFull() const {
    auto open = std::ranges::count_if(m_apxStreams, [](const auto& stream) { return stream->IsOpen(); });
    return open >= (CVPackageManager::Get().IsBusy() ? 1 : 2);
}

// What was read ahead does so only for the next one to fade in.
bool CVSoundManager::FadesAtEnd(const CVPlayingStream& stream) {
    if (stream.m_fFade <= 0 || stream.m_xOptions.m_bLoop) return false;
    if (stream.m_xOptions.m_eStart != CVStreamStart::OnceItEnds) return true;
    const Ref<CVPlayingStream> queued = FindQueued(*stream.m_pxTrack);
    return !stream.m_pxTrack->m_pxNext && queued && queued->m_xOptions.m_eStart == CVStreamStart::CrossFade;
}

void CVSoundManager::UpdateStream(const Ref<CVPlayingStream>& stream) {
    CVPlayingStream& s = *stream;
    qsStreamRecord* record = FindStream(s.m_xStream);
    if (!record) return Stop(stream, false, 0);
    bool isCurrent = s.m_pxTrack->m_pxCurrent == stream;
    if (s.m_eState == State::Ready && isCurrent) {
        qsStreamFlagsClear(*record, qsStreamHalted);
        s.m_eState = State::Playing;
        if (s.m_xOptions.m_fnMessage) s.m_xOptions.m_fnMessage(s, CVStreamMessage::Started);
    }
    if (!s.IsHeard()) return;

    if (qsGetStreamState(*record) == qsStreamState::Playing) s.m_fTime += g_fFrameTime;
    // With a fade of 2 seconds, a frame of 0.05 moves the level by 0.025, so a full fade takes 40
    // frames. Without a fade the step is 1, the whole way at once.
    float step = s.m_fFade > 0 ? g_fFrameTime / s.m_fFade : 1;
    if (s.m_eState == State::FadingIn) {
        s.m_fLevel = std::min(s.m_fLevel + step, 1.0f);
        if (s.m_fLevel == 1) s.m_eState = State::Playing;
    } else if (s.m_eState == State::FadingOut) {
        s.m_fLevel -= step;
        // Returns here because Leave has closed the stream, and no volume may be set on it any
        // more.
        if (s.m_fLevel <= 0) return Leave(stream, s.m_bRequeue);
    } else if (isCurrent && FadesAtEnd(s) && s.GetTimeLeft() <= s.m_fFade + 1) {
        // Begins a second early: with a fade of 3, at 4 seconds left. From now on StartQueued may
        // open a cross-fading stream beside this one.
        s.m_eState = State::FadingOut;
    }

    float volume = s.m_fLevel * float(s.m_pxTrack->m_iVolume);
    for (int i = 0; i < record->m_iTracks; ++i) {
        CVPlayingStream::Slide &part = s.m_axVolumes[size_t(i)], &pan = s.m_axPans[size_t(i)];
        part.Update();
        pan.Update();
        const float side = record->m_iTracks > 1 ? pan.m_fValue : 0;
        qsStreamSetVolume(*record, int(volume * part.m_fValue), int(side * 255), i);
    }
}

void CVSoundManager::Stop(const Ref<CVPlayingStream>& stream, bool requeue, float fade) {
    if (!stream || stream->IsOver()) return;
    if (stream->m_eState == State::FadingOut) requeue = false;  // who stops it once more wants it gone
    // What isn't heard needs no fade, so queued and primed streams leave at once.
    if (fade <= 0 || !stream->IsHeard()) return Leave(stream, requeue);
    stream->m_eState = State::FadingOut;
    stream->m_fFade = fade;
    stream->m_bRequeue = requeue;
}

// The stream makes room for the next one. Requeued, it waits until its layer is the uppermost again.
void CVSoundManager::Leave(const Ref<CVPlayingStream>& given, bool requeue) {
    Ref<CVPlayingStream> stream = given;  // the track's own is about to change
    CVMusicTrack& track = *stream->m_pxTrack;
    bool wasOpen = stream->IsOpen();
    // Changed before the stream is closed, so that a Closed message sent by the closing finds it
    // no longer open and doesn't lead back here.
    stream->m_eState = requeue ? State::Queued : State::Over;
    if (!requeue) std::erase(m_apxStreams, stream);
    if (track.m_pxNext == stream) track.m_pxNext = nullptr;
    if (track.m_pxCurrent == stream) {
        track.m_pxCurrent = std::exchange(track.m_pxNext, nullptr);
        const bool isWaiting = track.m_pxCurrent && !track.m_pxCurrent->IsHeard();
        // The stream that moved up would otherwise start in the next UpdateStream. After one that
        // pauses, it waits for ResumeMusic.
        if (isWaiting && stream->m_xOptions.m_bPauses) track.m_bPaused = true;
    }
    if (!wasOpen) return;
    if (qsStreamRecord* record = FindStream(stream->m_xStream)) qsCloseBackgroundStream(*record);
}

// ---- Emitters

void CVSoundManager::AddEmitter(const Ref<CVStreamEmitter>& emitter) {
    m_apxEmitters.push_back(emitter);
}

void CVSoundManager::RemoveEmitter(const Ref<CVStreamEmitter>& given) {
    Ref<CVStreamEmitter> emitter = given;  // the list's own is about to go
    FadeOut(emitter->m_pxStream, EmitterFade);
    std::erase(m_apxEmitters, emitter);
}

void CVSoundManager::UpdateEmitter(CVStreamEmitter& emitter) {
    Ref<CVPlayingStream>& stream = emitter.m_pxStream;
    qmVector place = qmMatrixTransformPoint(qsGetListener().m_xViewMatrix, emitter.m_pxPlace->m_xPosition);
    float distance = qmVectorLength(place);
    auto [nearest, farthest] = emitter.m_xRange;
    if (!emitter.m_bEnabled || distance >= farthest) {
        Stop(stream, false, 0);
        // Dropped, so that coming back into range starts the stream afresh.
        stream = nullptr;
        return;
    }
    // Full up to the nearest distance, then falling in a straight line: with a range of 10 to 30,
    // a distance of 15 gives 0.75 of the volume. If both ends are equal the division isn't
    // reached, as farther places have returned above.
    const float level = emitter.m_fVolume * (distance <= nearest ? 1 : (farthest - distance) / (farthest - nearest));
    if (!stream || stream->IsOver()) {
        stream = PlayStream(emitter.m_xStream, emitter.m_xTrack,
                            {.m_eStart = CVStreamStart::Immediate, .m_fFade = EmitterFade});
        if (!stream) return;
        stream->SetVolume(-1, level, EmitterFade);
        return;
    }
    if (emitter.m_bFades) stream->SetVolume(-1, level, EmitterFade);
    float sideways = std::hypot(place.x, place.z);
    // The sideways part of the level direction, from -1 to 1: an x of 3 and a z of 4 give 0.6.
    // Straight above or below there is no such direction, and the pan stays as it was.
    if (emitter.m_bPans && sideways > 0) stream->SetPan(-1, place.x / sideways, EmitterFade);
}
