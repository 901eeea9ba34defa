/*
 * Writes and reads the end of the phone's save record as one flat run of numbers. The two methods
 * share no table of fields, so a change to the order or width in one needs the same change in the
 * other. Reading stores each value straight into the record and gathers the range tests in one
 * flag, which is checked near the end.
 */
#include "Game/Phone/PhoneRecord.h"

#include <algorithm>

constexpr int FaciaCount = 24, NoLesson = 6;

void CPhoneRecord::WriteTail(ByteWriter& writer) const {
    writer.Write(m_iRingtone);
    writer.Write(m_xTutorial.m_iShown);
    writer.Write(m_xTutorial.m_iStep);
    writer.Write(m_xTutorial.m_iSubStep);
    // One byte, which the three below fill up to four, so the numbers after them start 20 bytes
    // into the tail.
    writer.Write(uint8_t(m_xTutorial.m_bRunning));
    for (uint8_t service : {1, 0, 1}) writer.Write(service);  // drawing, input, updates: it is down
    for (const auto* list :
         {&m_xMusic.m_aiTracks, &m_xMusic.m_aiPlaylist, &m_xMusic.m_aiRandomOrder, &m_xMusic.m_abInPlaylist}) {
        for (int32_t number : *list) writer.Write(number);
    }
    for (int32_t number : {m_xMusic.m_iCount, m_xMusic.m_iPlaying, m_xMusic.m_bSkips, m_xMusic.m_bPlaysTracks,
                           m_xMusic.m_bShuffles, m_xMusic.m_bListed, m_xMusic.m_iUnused})
        writer.Write(number);
    writer.Write(m_xMusic.m_fTime);
}

void CPhoneRecord::ReadTail(ByteReader& reader) {
    m_iRingtone = reader.Read<int32_t>();
    m_xTutorial.m_iShown = reader.Read<uint32_t>();
    m_xTutorial.m_iStep = reader.Read<int32_t>();
    m_xTutorial.m_iSubStep = reader.Read<int32_t>();
    m_xTutorial.m_bRunning = reader.Read<uint8_t>();
    // The three service bytes are passed over without a look at their values.
    reader.Skip(3);
    auto isTrack = [](int32_t track) { return track >= 0 && track < MusicPlayer::TrackCount; };
    // The cover is not part of the tail: m_iFacia must hold its value before this call. The
    // ringtone may be 16, which is CNoRingtone itself.
    bool fits = m_iFacia >= 0 && m_iFacia < FaciaCount && m_iRingtone >= 0 && m_iRingtone <= CNoRingtone;
    // One that runs without a number would never let go of the phone.
    fits &= m_xTutorial.m_iStep >= 0 && m_xTutorial.m_iStep <= NoLesson &&
            !(m_xTutorial.m_bRunning && m_xTutorial.m_iStep == NoLesson);
    for (auto* list :
         {&m_xMusic.m_aiTracks, &m_xMusic.m_aiPlaylist, &m_xMusic.m_aiRandomOrder, &m_xMusic.m_abInPlaylist}) {
        for (int32_t& number : *list) number = reader.Read<int32_t>();
        // One test serves all four arrays, so 0 to 24 pass, NoTrack among them, and the flags in
        // m_abInPlaylist are held to the same range.
        fits &= std::ranges::all_of(*list, isTrack);
    }
    for (int32_t* number : {&m_xMusic.m_iCount, &m_xMusic.m_iPlaying, &m_xMusic.m_bSkips, &m_xMusic.m_bPlaysTracks,
                            &m_xMusic.m_bShuffles, &m_xMusic.m_bListed, &m_xMusic.m_iUnused})
        *number = reader.Read<int32_t>();
    fits &= m_xMusic.m_iCount >= 0 && m_xMusic.m_iCount <= MusicPlayer::TrackCount && isTrack(m_xMusic.m_iPlaying);
    ByteReader::Check(fits, "the phone's choices");
    m_xMusic.m_fTime = reader.Read<float>();
}
