// What the phone's save holds beside its messages and tasks: the player's choices on its pages.
#pragma once

#include <array>
#include <cstdint>

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/ByteWriter.h"

constexpr int CNoRingtone = 16;

struct CPhoneRecord {
    int32_t m_iFacia = 11;  // its cover
    int32_t m_iRingtone = CNoRingtone;

    struct Tutorial {
        uint32_t m_iShown = 0;                 // a bit for each lesson, from the highest down
        int32_t m_iStep = 6, m_iSubStep = 10;  // none
        bool m_bRunning = false;
    } m_xTutorial;

    struct MusicPlayer {
        static constexpr int TrackCount = 25, NoTrack = 24;

        std::array<int32_t, TrackCount> m_aiTracks{}, m_aiPlaylist{}, m_aiRandomOrder{}, m_abInPlaylist{};
        int32_t m_iCount = 0, m_iPlaying = NoTrack, m_bSkips = 0, m_bPlaysTracks = 1, m_bShuffles = 0, m_bListed = 0,
                m_iUnused = 0;
        float m_fTime = 0;  // of the track, seconds
    } m_xMusic;

    // ---- Behind the messages and tasks. Numbers that cannot be are refused.

    void WriteTail(ByteWriter& writer) const;
    void ReadTail(ByteReader& reader);
};
