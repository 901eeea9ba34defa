/*
 * Writes the tail of a phone record, reads it back to the last byte, then gives altered copies of
 * the same bytes to fresh records. A copy may be refused with qkDamagedData, but one that is
 * accepted must hold counts and track numbers within their ranges.
 */
#include "Game/Phone/PhoneRecord.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "Tests/Damage.h"

TEST(PhoneRecord, IsSavedAndRefusesDamage) {
    CPhoneRecord record{.m_iRingtone = 2, .m_xTutorial = {.m_iShown = 0x80000000, .m_iStep = 0, .m_bRunning = true}};
    record.m_xMusic.m_aiTracks[1] = 7;
    record.m_xMusic.m_iCount = 2;
    record.m_xMusic.m_iPlaying = 7;
    ByteWriter writer;
    record.WriteTail(writer);

    CPhoneRecord restored;
    ByteReader reader(writer.Bytes());
    restored.ReadTail(reader);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(restored.m_xMusic.m_aiTracks[1], 7);
    EXPECT_TRUE(restored.m_xTutorial.m_bRunning);

    Damage(writer.Bytes(), [](const std::vector<uint8_t>& bytes) {
        CPhoneRecord damaged;
        try {
            ByteReader changed(bytes);
            damaged.ReadTail(changed);
        } catch (const qkDamagedData&) {
            return;
        }
        constexpr int NoLesson = 6;
        // A step of 6 or more is tolerated only while the tutorial isn't running.
        EXPECT_TRUE(damaged.m_xTutorial.m_iStep < NoLesson || !damaged.m_xTutorial.m_bRunning);
        EXPECT_LE(size_t(damaged.m_xMusic.m_iCount), damaged.m_xMusic.m_aiTracks.size());
        // The upper bound is inclusive because an entry may be NoTrack itself.
        auto isTrack = [](int track) { return track >= 0 && track <= CPhoneRecord::MusicPlayer::NoTrack; };
        EXPECT_TRUE(std::ranges::all_of(damaged.m_xMusic.m_aiTracks, isTrack));
    });
}
