/*
 * Checks the reading of mouth movements and the value they give at a time. Files are built by hand
 * or by the pack tool's writer, go through the resource loader as in the game, and are then asked
 * with qsGetLipSyncValue. Times count 1024 to the second and frames 60 to the second, so a frame
 * lasts about 17.07.
 */
#include "Quessa/Sound/LipSync.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/Package.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tests/Sounds.h"
#include "Tools/Pack/LipSyncWriter.h"
#include "Tools/Pack/PackageWriter.h"

// No fixture starts the sound system here, so the loader has to be registered before a file is
// read.
static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::LipSync, qsLoadLipSync);
    return qkReadResource(qkResourceKind::LipSync, file);
}

// Two frames with visemes and weights, fully open at 200.
static std::vector<uint8_t> MakeMouths() {
    constexpr uint32_t HasVisemes = 4, HasWeights = 8;
    ByteWriter file;
    // The header is 32 + 4 + 4 + 1 + 7 = 48 bytes. After it come the openings of both frames, then
    // nine bytes for each frame.
    file.Fill(32);
    file.Write(2u);
    file.Write(HasVisemes | HasWeights);
    file.Write(uint8_t(200));
    file.Fill(7);
    file.WriteBytes(std::array<uint8_t, 2>{100, 200});                   // openings
    file.WriteBytes(std::array<uint8_t, 9>{1, 1, 2, 3, 4, 5, 6, 7, 8});  // viseme and weights
    file.WriteBytes(std::array<uint8_t, 9>{3, 0, 0, 0, 0, 0, 0, 0, 255});
    return file.Bytes();
}

TEST(LipSync, ReadsItsFile) {
    auto lipSync = As<qsLipSync>(Load(MakeMouths()));
    ASSERT_TRUE(lipSync);
    EXPECT_EQ(lipSync->m_iScale, 200);
    // One and a half frames lie within the second frame; 2.1 frames are past the end and -20 is
    // before the beginning, and both give no value.
    auto first = qsGetLipSyncValue(*lipSync, 0), second = qsGetLipSyncValue(*lipSync, 1024 / 60.f * 1.5f);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->m_iOpening, 100);
    // Stored visemes are multiplied by 43: 1 becomes 43 and 3 becomes 129. Openings come out as
    // stored.
    EXPECT_EQ(first->m_iViseme, 43);
    EXPECT_EQ(first->m_aiWeights[7], 8);
    EXPECT_EQ(second->m_iOpening, 200);
    EXPECT_EQ(second->m_iViseme, 129);
    EXPECT_FALSE(qsGetLipSyncValue(*lipSync, 1024 / 60.f * 2.1f));
    EXPECT_FALSE(qsGetLipSyncValue(*lipSync, -20));
}

TEST(LipSync, OpensWithTheVoice) {
    Console::Wave speech = MakeTone(200, 1);
    // The first half second is an eighth as loud, so at 256, a quarter of a second, the opening is
    // about 250 / 8 = 31.
    for (size_t i = 0; i < speech.m_aiSamples.size() / 2; ++i) speech.m_aiSamples[i] /= 8;
    qsLipSync written;
    FollowSpeech(written, speech);
    auto lipSync = As<qsLipSync>(Load(WriteLipSync(written)));
    ASSERT_TRUE(lipSync);
    EXPECT_NEAR(qsGetLipSyncValue(*lipSync, 256)->m_iOpening, 32, 4);
    EXPECT_NEAR(qsGetLipSyncValue(*lipSync, 768)->m_iOpening, 250, 6);
    EXPECT_EQ(qsGetLipSyncValue(*lipSync, 256)->m_iViseme, -1);
}

TEST(LipSync, MovesWithoutATrack) {
    qsLipSync written;
    written.m_iFrames = 600;
    written.m_iAmplitude = 255;
    auto lipSync = As<qsLipSync>(Load(WriteLipSync(written)));
    ASSERT_TRUE(lipSync);
    int smallest = 255, largest = 0;
    // 600 frames last 10,240, so a value exists at each of these times. A step of 17 is just under
    // a frame and skips none.
    for (float time = 0; time < 10000; time += 17) {
        int opening = qsGetLipSyncValue(*lipSync, time)->m_iOpening;
        smallest = std::min(smallest, opening);
        largest = std::max(largest, opening);
    }
    EXPECT_LT(smallest, 10);
    EXPECT_GT(largest, 40);
}

// Records without a track, and a last one of which only the name counts: that of the whole.
TEST(LipSync, ComesInArrays) {
    qsLipSync written;
    written.m_iFrames = 60;
    ByteWriter array;
    for (uint32_t name : {111u, 222u}) {
        uint32_t place = array.Position();
        array.WriteBytes(WriteLipSync(written));
        array.WriteAt(place + 12, name);
    }
    array.WriteBytes(std::vector<uint8_t>(48, 0x33));
    // 36 bytes before the end of a 48-byte record is its offset 12, where the name stands. The
    // filling of 0x33 would show up if the record were loaded as a third one.
    array.WriteAt(array.Position() - 36, qkLipSyncArray.GetHash());

    qkSetResourceLoader(qkResourceKind::LipSync, qsLoadLipSync);
    qkPackage package;
    ASSERT_TRUE(
        qkAdoptPackage(package, "lips", WritePackage("lips", {{qkLipSyncArray, qkResourceKind::Any, array.Bytes()}})));
    EXPECT_EQ(qkLoadPackageResources(package, qkAllKinds, qkNoUserTag), 2);
    EXPECT_TRUE(qkFindResource<qsLipSync>(qkResourceKind::LipSync, 111_name));
    EXPECT_TRUE(qkFindResource<qsLipSync>(qkResourceKind::LipSync, 222_name));
}

TEST(LipSync, BearsDamage) {
    Damage(MakeMouths(), Load);
}
