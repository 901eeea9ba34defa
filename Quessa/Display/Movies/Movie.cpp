/*
 * Plays a movie step by step into one texture. Open reads ahead and shows the first picture; from
 * then on each Step reads what has arrived, hands over sound, works out the time and shows the
 * pictures that are due. The sound is the clock as long as there is some, otherwise the timer is.
 * Damaged data is thrown from wherever it is found and turns into null in Open or Step.
 */
#include "Quessa/Display/Movies/Movie.h"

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

namespace {

class Movie : public qdMovie {
public:
    // The format is opened from m_pxFile, so that member must stay declared before m_pxFormat.
    // Volume 255 gives 1 for both kinds; 128 gives 64 * 64 / 16129, about 0.25, for THP, and 65 /
    // 128, about 0.51, for the other.
    Movie(std::unique_ptr<qdMovieFile> file, uint32_t kind, bool loop, int volume)
        : m_pxFile(std::move(file)),
          m_pxFormat(kind & QVIDEOPLAY_THP ? qdThpOpen(*m_pxFile) : qdHvqmOpen(*m_pxFile)),
          m_bLoop(loop),
          // Only one of the two kinds is as loud as its volume says; the other one grows by its square.
          m_fVolume(kind & QVIDEOPLAY_THP ? float(volume / 2 * (volume / 2)) / (127 * 127)
                                          : float(volume / 2 + 1) / 128) {
        m_pxTexture = qdCreateTexture(m_pxFormat->m_iWidth, m_pxFormat->m_iHeight, qdTextureFormat::RGBA8);
    }

    // Reads ahead up to the first picture.
    void Prepare() {
        // Waits for the disc when a part has not arrived, which Step does not do. Sound read on
        // the way stays in m_aiSamples until the first Step.
        while (m_axPictures.size() < Ahead && !HasReadAll()) {
            if (!ReadPart()) qkWaitForDisc();
        }
        ShowPicture();
    }

    qdTexture* Step() override {
        try {
            while (m_axPictures.size() < Ahead && !HasReadAll() && ReadPart()) continue;
            HandOverSound();
            // At 30 frames a second, 2.55 seconds make frame 76 due. When several pictures are
            // due, each goes through ShowPicture in turn and the last one stays.
            int due = int(GetTime() * m_pxFormat->m_dFramesPerSecond);
            // Comparing with m_iShown leaves the last picture up for its full time. A looping
            // movie doesn't end here, as HasReadAll stays false for it.
            if (m_axPictures.empty() && HasReadAll() && due > m_iShown) return nullptr;
            // A format that names a field gets new pictures just on retraces of that parity; on
            // the others the former picture stays.
            if (m_pxFormat->m_iField && Console::GetRetraceCount() % 2 != *m_pxFormat->m_iField)
                return m_pxTexture.get();
            while (!m_axPictures.empty() && m_axPictures.front().m_iFrame <= due) ShowPicture();
            return m_pxTexture.get();
        } catch (const qkDamagedData& damage) {
            qkPrintf("The movie ends early: %s\n", damage.what());
            return nullptr;
        }
    }

    int GetWidth() const override { return m_pxFormat->m_iWidth; }
    int GetHeight() const override { return m_pxFormat->m_iHeight; }

private:
    static constexpr size_t Ahead = 10;

    struct ComingPicture {
        // Counted through all turns of a loop, as is the due frame in Step.
        int m_iFrame;
        std::future<std::optional<Console::Picture>> m_xPicture;
    };

    bool HasReadAll() const { return !m_bLoop && m_iPicturesRead == m_pxFormat->m_iFrames; }

    // Reads the next part. False while its bytes are on their way.
    bool ReadPart() {
        // Reached when looping, since the callers stop at HasReadAll otherwise. Frame numbers go
        // on growing: in a movie of 300 frames the second turn starts at 300. Both counters must
        // change before FillSound, which adds them up.
        if (m_iPicturesRead == m_pxFormat->m_iFrames) {
            m_pxFormat->Rewind(*m_pxFile);
            m_iPicturesRead = 0;
            m_iFramesBefore += m_pxFormat->m_iFrames;
            if (m_iSamplesRead > 0) FillSound();  // the next turn's sound begins with its first picture
        }
        std::optional<qdMoviePart> part = m_pxFormat->Next(*m_pxFile);
        if (!part) return false;
        m_aiSamples.insert(m_aiSamples.end(), part->m_aiSamples.begin(), part->m_aiSamples.end());
        m_iSamplesRead += part->m_aiSamples.size();
        if (part->m_iFrame < 0) return true;
        ++m_iPicturesRead;
        int frame = m_iFramesBefore + part->m_iFrame;
        // Keeps the queue sorted by frame even if the file brings pictures in another order; Step
        // looks at the front alone.
        auto place = std::ranges::upper_bound(m_axPictures, frame, {}, &ComingPicture::m_iFrame);
        m_axPictures.insert(place, {frame, Console::ReadJpegAhead(std::move(part->m_axPicture), m_pxFormat->m_iWidth,
                                                                  m_pxFormat->m_iHeight)});
        return true;
    }

    bool WaitsForDisc() const { return m_axPictures.size() < Ahead && !HasReadAll(); }

    // With silence, up to the end of the pictures that were read.
    void FillSound() {
        // One second of pictures needs SoundRate samples for each side, hence the 2. Doubling
        // after the cast keeps the number even, so that left and right don't change places. Sound
        // that is already longer is left as it is.
        auto due =
            uint64_t((m_iFramesBefore + m_iPicturesRead) / m_pxFormat->m_dFramesPerSecond * Console::SoundRate) * 2;
        if (m_iSamplesRead >= due) return;
        m_aiSamples.resize(m_aiSamples.size() + size_t(due - m_iSamplesRead));
        m_iSamplesRead = due;
    }

    // What was read before the first step waits for it, so that the sound begins with the first picture. The time
    // follows the sound, so one that is over before the pictures goes on in silence.
    void HandOverSound() {
        constexpr size_t NearlyOver = Console::SoundRate / 10;
        // While pictures are still missing their sound may be on its way too, and silence put in
        // now would push it back.
        if (m_pxSound && m_pxSound->GetWaiting() < NearlyOver && !WaitsForDisc()) FillSound();
        if (m_aiSamples.empty()) return;
        // Made with the first samples, so a movie without sound has none and runs by the timer.
        if (!m_pxSound) m_pxSound = std::make_unique<Console::MovieSound>(m_fVolume);
        m_pxSound->Add(m_aiSamples);
        // m_iSamplesRead is left alone: it counts from the beginning of the movie, for FillSound.
        m_aiSamples.clear();
    }

    // Seconds into the movie.
    double GetTime() {
        constexpr qkTicks LongestFrame = qkTicksPerSecond / 10;  // while the player mends a disc error it stands still
        // m_iLastStep moves on at each call, even when the sound sets the time or the disc is
        // late, so time spent standing still is not caught up later. A gap of three seconds counts
        // as a tenth.
        qkTicks now = qkGetTicks(), passed = std::min(now - std::exchange(m_iLastStep, now), LongestFrame);
        // When the sound has run dry because the disc is late, its count holds the pictures back
        // with it. Without any sound the time stays as it is until the disc has caught up.
        if (m_pxSound && (m_pxSound->GetWaiting() > 0 || WaitsForDisc())) {
            m_dTime = double(m_pxSound->GetPlayed()) / Console::SoundRate;
        } else if (!WaitsForDisc()) {
            m_dTime += double(passed) / qkTicksPerSecond;
        }
        return m_dTime;
    }

    // The queue must not be empty. Waits for the picture if it is not decoded yet.
    void ShowPicture() {
        ComingPicture next = std::move(m_axPictures.front());
        m_axPictures.pop_front();
        std::optional<Console::Picture> picture = next.m_xPicture.get();
        // In Step this ends the movie, in Prepare it makes Open fail.
        ByteReader::Check(picture.has_value(), "a damaged picture");
        m_iShown = next.m_iFrame;
        // Overwrites the one texture that Step returns each time, so its pointer stays the same
        // through the whole movie.
        std::memcpy(m_pxTexture->m_aiTexels.data(), picture->m_axPixels.data(), m_pxTexture->m_aiTexels.size());
        Console::TexelsChange(m_pxTexture->m_aiTexels);
    }

    std::unique_ptr<qdMovieFile> m_pxFile;
    std::unique_ptr<qdMovieFormat> m_pxFormat;
    bool m_bLoop;
    float m_fVolume;

    std::deque<ComingPicture> m_axPictures;
    int m_iPicturesRead = 0, m_iFramesBefore = 0;  // in this turn, and in those before it
    int m_iShown = 0;
    std::unique_ptr<qdTexture> m_pxTexture;

    std::vector<int16_t> m_aiSamples;  // that were read but not handed over yet
    uint64_t m_iSamplesRead = 0;
    std::unique_ptr<Console::MovieSound> m_pxSound;
    double m_dTime = 0;
    qkTicks m_iLastStep = qkGetTicks();
};

}  // namespace

// Null both for a file that cannot be opened and for a header that is damaged.
static std::unique_ptr<Movie> OpenFile(const std::string& name, uint32_t kind, bool loop, int volume) {
    std::unique_ptr<qdMovieFile> file = qdMovieFile::Open(name);
    if (!file) return nullptr;
    try {
        return std::make_unique<Movie>(std::move(file), kind, loop, volume);
    } catch (const qkDamagedData& damage) {
        qkPrintf("Movie %s is damaged: %s\n", name.c_str(), damage.what());
        return nullptr;
    }
}

std::unique_ptr<qdMovie> qdMovie::Open(std::string_view path, uint32_t kind, bool loop, int volume) {
    std::string name(path);
    // Paths may come with backslashes; the log shows both spellings.
    std::ranges::replace(name, '\\', '/');
    std::unique_ptr<Movie> movie = OpenFile(name, kind, loop, volume);
    if (!movie) {
        qkPrintf("qdVideoPlayStream: Unable to load %.*s [as %s]\n", int(path.size()), path.data(), name.c_str());
        return nullptr;
    }
    try {
        movie->Prepare();
        return movie;
    } catch (const qkDamagedData&) {
        qkPrintf("qdVideoPlayStream: Preload failed\n");
        return nullptr;
    }
}
