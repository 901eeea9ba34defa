/*
 * Turns a movie file into one texture that changes as time passes and a stream of sound. Parts are
 * read some pictures ahead: pictures go to the JPEG decoder and wait in a queue sorted by frame,
 * while samples gather until a step hands them to the sound. A step while playing reads, hands
 * over sound, works out the time from what was played or from the clock, and shows the pictures
 * that are due. The state decides what is allowed: prepare when stopped, then play, and stop
 * before preparing again. The functions at the end check it for their callers.
 */
#include "Quessa/Display/Movies/ThpPlayer.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <utility>

#include "Console/Audio.h"
#include "Console/Graphics.h"
#include "Console/Jpeg.h"
#include "Console/Video.h"
#include "Quessa/Display/Movies/MovieFile.h"
#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Timer.h"

class qdMovie {
public:
    // The texture is made from the format's size, which works because m_pxFormat is declared, and
    // so moved in, before m_pxTexture.
    qdMovie(std::unique_ptr<qdMovieFile> file, std::unique_ptr<qdMovieFormat> format)
        : m_pxFile(std::move(file)),
          m_pxFormat(std::move(format)),
          m_pxTexture(
              qdCreateTexture(m_pxFormat->m_xVideo.m_iWidth, m_pxFormat->m_xVideo.m_iHeight, qdTextureFormat::RGBA8)) {}

    // Reads ahead up to the first picture.
    bool Prepare(bool loop, int startFrame, int track) {
        try {
            m_pxFormat->Begin(*m_pxFile, startFrame, track);
            m_bLoop = loop;
            // Counting from the start frame lets the turn end at the movie's last frame.
            m_iStart = m_iPicturesRead = startFrame;
            while (m_axPictures.size() < Ahead && !HasReadAll()) {
                if (!ReadPart()) qkWaitForDisc();
            }
            // The first picture is put in the texture now, so that Step has something to give
            // before Play.
            ShowPicture();
        } catch (const qkDamagedData&) {
            Stop();
            return false;
        }
        m_eState = qdThpState::Prepared;
        return true;
    }

    void Play() {
        m_eState = qdThpState::Playing;
        // Both counters start afresh, so that the time spent in a pause does not count as passed.
        m_iLastStep = qkGetTicks();
        m_iLastRetrace = Console::GetRetraceCount();
        if (m_pxSound) m_pxSound->SetRunning(true);
    }

    void Pause() {
        m_eState = qdThpState::Paused;
        if (m_pxSound) m_pxSound->SetRunning(false);
    }

    void Stop() {
        m_eState = qdThpState::Stopped;
        m_pxSound = nullptr;
        m_axPictures.clear();
        m_aiSamples.clear();
        m_iFramesBefore = m_iShown = 0;
        m_iSamplesRead = 0;
        m_dTime = 0;
        m_fVolume = m_fTarget;
    }

    void SetVolume(int volume, int milliseconds) {
        m_fTarget = float(std::clamp(volume, 0, 127));
        const int time = std::clamp(milliseconds, 0, 60000);
        // In steps of volume per second: from 127 to 27 in 500 milliseconds makes 200. The lower
        // bound of 1 avoids a division by zero.
        m_fVolumeRate = std::abs(m_fTarget - m_fVolume) * 1000 / float(std::max(time, 1));
        if (time == 0) m_fVolume = m_fTarget;
        if (m_pxSound) m_pxSound->SetVolume(GetGain());
    }

    qdTexture* Step() {
        if (m_eState == qdThpState::Prepared || m_eState == qdThpState::Paused) return m_pxTexture.get();
        if (m_eState != qdThpState::Playing) return nullptr;
        try {
            while (m_axPictures.size() < Ahead && !HasReadAll() && ReadPart()) continue;
            // Comes before GetTime, which asks how much sound is waiting.
            HandOverSound();
            // At 30 pictures a second, half a second after starting with frame 0, frame 15 is due.
            // Frames count on through the turns of a loop.
            int due = m_iStart + int(GetTime() * m_pxFormat->m_dFramesPerSecond);
            const bool isHeard = m_pxSound && m_pxSound->GetWaiting() > 0;
            // The last picture stands for its full time, since due must have passed it, and sound
            // that is left is played out first.
            if (m_axPictures.empty() && HasReadAll() && due > m_iShown && !isHeard) {
                m_eState = qdThpState::Played;
                return nullptr;
            }
            // An interlaced movie keeps its picture until a retrace of the right field. After a
            // delay, several pictures are then taken in one step and the last one stays.
            if (!HasFieldPassed()) return m_pxTexture.get();
            while (!m_axPictures.empty() && m_axPictures.front().m_iFrame <= due) ShowPicture();
            return m_pxTexture.get();
        } catch (const qkDamagedData& damage) {
            qkPrintf("The movie ends early: %s\n", damage.what());
            m_eState = qdThpState::Error;
            return nullptr;
        }
    }

    qdThpState GetState() const { return m_eState; }
    const qdMovieFormat& GetFormat() const { return *m_pxFormat; }
    qdTexture* GetPicture() const { return m_pxTexture.get(); }
    // m_iShown goes on growing over the turns, so the remainder gives the number within the movie.
    int GetFrame() const { return m_iShown % m_pxFormat->m_iFrames; }

private:
    static constexpr size_t Ahead = 10;

    struct ComingPicture {
        int m_iFrame;
        std::future<std::optional<Console::Picture>> m_xPicture;
    };

    // Of an interlaced movie: whether there was a retrace since the last step on which its picture may change.
    bool HasFieldPassed() {
        const uint32_t now = Console::GetRetraceCount(), passed = now - std::exchange(m_iLastRetrace, now);
        const std::optional<uint32_t> field = m_pxFormat->m_xVideo.m_iField;
        // More than one retrace must have included the right field: from 7 to 9 with field 0,
        // retrace 8 was the one.
        return !field || now % 2 == *field || passed > 1;
    }

    bool HasReadTurn() const { return m_iPicturesRead >= m_pxFormat->m_iFrames && !m_pxFormat->HasMoreSound(); }
    bool HasReadAll() const { return !m_bLoop && HasReadTurn(); }

    // Reads the next part. False while its bytes are on their way.
    bool ReadPart() {
        if (HasReadTurn()) {
            m_pxFormat->Rewind(*m_pxFile);
            m_iPicturesRead = 0;
            m_iFramesBefore += m_pxFormat->m_iFrames;
            if (m_iSamplesRead > 0) FillSound();  // the next turn's sound begins with its first picture
        }
        std::optional<qdMoviePart> part = m_pxFormat->Next(*m_pxFile);
        // After a rewind the count of pictures is 0 already, so trying again does not rewind
        // twice.
        if (!part) return false;
        m_aiSamples.insert(m_aiSamples.end(), part->m_aiSamples.begin(), part->m_aiSamples.end());
        m_iSamplesRead += part->m_aiSamples.size();
        // A negative frame number marks sound alone.
        if (part->m_iFrame < 0) return true;
        ++m_iPicturesRead;
        int frame = m_iFramesBefore + part->m_iFrame;
        // A format may give pictures in another order than they are shown in, and Step looks only
        // at the front.
        auto place = std::ranges::upper_bound(m_axPictures, frame, {}, &ComingPicture::m_iFrame);
        m_axPictures.insert(place, {frame, Console::ReadJpegAhead(std::move(part->m_axPicture), m_pxTexture->m_iWidth,
                                                                  m_pxTexture->m_iHeight)});
        return true;
    }

    bool WaitsForDisc() const { return m_axPictures.size() < Ahead && !HasReadAll(); }

    // With silence, up to the end of the pictures that were read.
    void FillSound() {
        const int frames = m_iFramesBefore + m_iPicturesRead - m_iStart;
        // 60 frames at 30 a second are 2 seconds, so 4 times SoundRate samples. Doubling after the
        // cast keeps left and right in whole pairs.
        auto due = uint64_t(frames / m_pxFormat->m_dFramesPerSecond * Console::SoundRate) * 2;
        if (m_iSamplesRead >= due) return;
        m_aiSamples.resize(m_aiSamples.size() + size_t(due - m_iSamplesRead));
        m_iSamplesRead = due;
    }

    // What was read before the first step waits for it, so that the sound begins with the first picture. The time
    // follows the sound, so one that is over before the pictures goes on in silence.
    void HandOverSound() {
        constexpr size_t NearlyOver = Console::SoundRate / 10;
        // Not while the disc is behind, or silence would get in before sound that is still to be
        // read.
        if (m_pxSound && m_pxSound->GetWaiting() < NearlyOver && !WaitsForDisc()) FillSound();
        if (m_aiSamples.empty()) return;
        // A movie without samples never gets here, so m_pxSound stays null and the clock keeps the
        // time.
        if (!m_pxSound) m_pxSound = std::make_unique<Console::MovieSound>(GetGain());
        m_pxSound->Add(m_aiSamples);
        m_aiSamples.clear();
    }

    float GetGain() const { return m_pxFormat->GetGain(int(m_fVolume)); }

    void GlideVolume(double seconds) {
        if (m_fVolume == m_fTarget) return;
        const float step = m_fVolumeRate * float(seconds);
        // Clamped to one step either way, so that the volume meets its target without passing it.
        m_fVolume += std::clamp(m_fTarget - m_fVolume, -step, step);
        if (m_pxSound) m_pxSound->SetVolume(GetGain());
    }

    // Seconds into the movie.
    double GetTime() {
        constexpr qkTicks LongestFrame = qkTicksPerSecond / 10;  // while the player mends a disc error it stands still
        qkTicks now = qkGetTicks(), passed = std::min(now - std::exchange(m_iLastStep, now), LongestFrame);
        GlideVolume(double(passed) / qkTicksPerSecond);
        // While the disc is behind and the sound has run dry, the time stands still with the count
        // of what was played, and the pictures wait too. Keeping it in m_dTime lets the clock go
        // on from there when the sound is over.
        if (m_pxSound && (m_pxSound->GetWaiting() > 0 || WaitsForDisc())) {
            m_dTime = double(m_pxSound->GetPlayed()) / Console::SoundRate;
        } else if (!WaitsForDisc()) {
            m_dTime += double(passed) / qkTicksPerSecond;
        }
        return m_dTime;
    }

    void ShowPicture() {
        ComingPicture next = std::move(m_axPictures.front());
        m_axPictures.pop_front();
        // Waits here when the decoder has not finished.
        std::optional<Console::Picture> picture = next.m_xPicture.get();
        ByteReader::Check(picture.has_value(), "a damaged picture");
        m_iShown = next.m_iFrame;
        std::memcpy(m_pxTexture->m_aiTexels.data(), picture->m_axPixels.data(), m_pxTexture->m_aiTexels.size());
        Console::TexelsChange(m_pxTexture->m_aiTexels);
    }

    std::unique_ptr<qdMovieFile> m_pxFile;
    std::unique_ptr<qdMovieFormat> m_pxFormat;
    qdThpState m_eState = qdThpState::Stopped;
    bool m_bLoop = false;
    int m_iStart = 0;                                           // the frame that it began with
    float m_fVolume = 127, m_fTarget = 127, m_fVolumeRate = 0;  // the last one for a second

    std::deque<ComingPicture> m_axPictures;
    int m_iPicturesRead = 0, m_iFramesBefore = 0;  // in this turn, and in those before it
    int m_iShown = 0;
    std::unique_ptr<qdTexture> m_pxTexture;

    std::vector<int16_t> m_aiSamples;  // that were read but not handed over yet
    uint64_t m_iSamplesRead = 0;
    std::unique_ptr<Console::MovieSound> m_pxSound;
    double m_dTime = 0;
    qkTicks m_iLastStep = qkGetTicks();
    uint32_t m_iLastRetrace = 0;  // before the last step
};

template <class Format>
static qdMoviePtr Open(std::string_view path, Format open) {
    std::string name(path);
    std::ranges::replace(name, '\\', '/');
    std::unique_ptr<qdMovieFile> file = qdMovieFile::Open(name);
    if (!file) {
        qkPrintf("Movie %s is missing\n", name.c_str());
        return nullptr;
    }
    try {
        std::unique_ptr<qdMovieFormat> format = open(*file);
        // The format was only lent the file while reading the header; from here on the movie owns
        // both.
        return qdMoviePtr(new qdMovie(std::move(file), std::move(format)));
    } catch (const qkDamagedData& damage) {
        qkPrintf("Movie %s is damaged: %s\n", name.c_str(), damage.what());
        return nullptr;
    }
}

qdMoviePtr qdThpOpen(std::string_view path) {
    return Open(path, qdReadThp);
}

qdMoviePtr qdHvqmOpen(std::string_view path) {
    return Open(path, qdReadHvqm);
}

void qdThpClose(qdMovie* movie) {
    delete movie;
}

qdThpVideoInfo qdThpGetVideoInfo(const qdMovie& movie) {
    return movie.GetFormat().m_xVideo;
}

qdThpAudioInfo qdThpGetAudioInfo(const qdMovie& movie) {
    return movie.GetFormat().m_xAudio;
}

bool qdThpPrepare(qdMovie& movie, bool loop, int startFrame, int track) {
    return movie.GetState() == qdThpState::Stopped && movie.Prepare(loop, startFrame, track);
}

bool qdThpPlay(qdMovie& movie) {
    const bool isReady = movie.GetState() == qdThpState::Prepared || movie.GetState() == qdThpState::Paused;
    if (isReady) movie.Play();
    return isReady;
}

bool qdThpPause(qdMovie& movie) {
    const bool isPlaying = movie.GetState() == qdThpState::Playing;
    if (isPlaying) movie.Pause();
    return isPlaying;
}

bool qdThpStop(qdMovie& movie) {
    if (movie.GetState() == qdThpState::Stopped) return false;
    movie.Stop();
    return true;
}

qdThpState qdThpGetState(const qdMovie& movie) {
    return movie.GetState();
}

bool qdThpSetVolume(qdMovie& movie, int volume, int milliseconds) {
    if (movie.GetFormat().m_xAudio.m_iChannels == 0) return false;
    movie.SetVolume(volume, milliseconds);
    return true;
}

qdTexture* qdThpStep(qdMovie& movie) {
    return movie.Step();
}

int qdThpDrawCurrentFrame(const qdMovie& movie, const qdEdges& place, const qColour& colour) {
    // After Played and Error there is still the last picture to draw.
    if (movie.GetState() == qdThpState::Stopped) return -1;
    qdDrawPicture(movie.GetPicture(), place, colour);
    return movie.GetFrame();
}
