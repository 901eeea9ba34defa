// The bytes of a movie, read ahead while it plays, and what they come to: pictures and sound, piece by piece.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "Console/Disc.h"
#include "Quessa/Display/Movies/ThpPlayer.h"

class qdMovieFile {
public:
    // Null when there is no such file.
    static std::unique_ptr<qdMovieFile> Open(std::string_view path);

    // The next bytes; none while they are still on their way. Throws qkDamagedData (see ByteReader) when they never
    // will be.
    std::optional<std::vector<uint8_t>> Take(size_t size);
    std::vector<uint8_t> WaitFor(size_t size);

    // Goes on from another place.
    void Seek(uint32_t place);
    uint32_t GetPlace() const { return m_iPlace; }

private:
    void ReadAhead(size_t wanted = 0);

    uint32_t m_iPlace = 0;           // of the next byte to be taken
    std::vector<uint8_t> m_axAhead;  // the bytes from there on
    std::vector<uint8_t> m_axChunk;  // being read
    bool m_bReading = false, m_bFailed = false;
    std::unique_ptr<Console::DiscFile> m_pxFile;  // destroyed first, since it writes into the chunk
};

struct qdMoviePart {
    int m_iFrame = 0;
    std::vector<uint8_t> m_axPicture;  // a JPEG; empty when it is sound alone
    std::vector<int16_t> m_aiSamples;  // left and right in turn
};

// A kind of movie file.
class qdMovieFormat {
public:
    virtual ~qdMovieFormat() = default;

    // The next part; nothing while its bytes are on their way. Not to be called behind the last one.
    virtual std::optional<qdMoviePart> Next(qdMovieFile& file) = 0;
    virtual bool HasMoreSound() const { return false; }  // asked behind the last picture
    virtual void Rewind(qdMovieFile& file) = 0;

    // Throws when there is no such frame or track.
    virtual void Begin(qdMovieFile& file, int frame, int track) = 0;

    // How loud a volume from 0 to 127 is.
    virtual float GetGain(int volume) const = 0;

    qdThpVideoInfo m_xVideo;
    qdThpAudioInfo m_xAudio;
    int m_iFrames = 0;
    double m_dFramesPerSecond = 0;
};

// Read the beginning of the file, waiting for it, and throw when it is no movie of this kind.
std::unique_ptr<qdMovieFormat> qdReadThp(qdMovieFile& file);
std::unique_ptr<qdMovieFormat> qdReadHvqm(qdMovieFile& file);

// Decodes the sound of a part, which THP and HVQM4 movies hold alike: the number of samples; for each channel its
// coefficients and the two samples before the first; then the blocks of each channel.
std::vector<int16_t> qdReadMovieSound(std::span<const uint8_t> data, int channels);
