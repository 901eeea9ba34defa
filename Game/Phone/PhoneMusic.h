// Plays her tracks one after another, also while the phone is down: as its page was told.
#pragma once

#include <optional>

#include "Game/Common/Music.h"
#include "Game/Phone/PhoneRecord.h"

class CPhoneMusic {
public:
    explicit CPhoneMusic(CPhoneRecord::MusicPlayer& record) : m_xRecord(record) {}

    void Update();
    void Skip() { m_xRecord.m_bSkips = IsPlaying(); }  // to the next one
    void Reset() { m_xLevel.reset(); }                 // another record was read: its track begins anew

    void Play(int track);
    void Stop();
    bool IsPlaying() const { return m_xRecord.m_iPlaying != CPhoneRecord::MusicPlayer::NoTrack; }

    void BuildTrackList();  // takes in those that she has got since
    void Shuffle();
    bool HasPlaylistTracks() const;  // with a track in it

private:
    int FindNext() const;
    void Begin();

    CPhoneRecord::MusicPlayer& m_xRecord;
    std::optional<CMusicLevel> m_xLevel;  // from the first track to the last; not without a city
};
