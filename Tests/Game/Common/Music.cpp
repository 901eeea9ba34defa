#include "Game/Common/Music.h"

#include <optional>

#include "Game/Common/Locks.h"
#include "Quessa/Kernel/Reset.h"
#include "Tests/Sounds.h"
#include "Tests/Veltra/EngineTest.h"
#include "Tools/Pack/StreamWriter.h"

// Three tracks that are told by their pitch.
class Music : public EngineTest {
protected:
    static constexpr int Room = 300, Shop = 500, Phone = 800;

    Music() {
        auto tone = [](const char* name, int pitch, double seconds) -> PackedEntry {
            return {HashOfName(name), qkResourceKind::AudioStream,
                    WriteAudioStream(MakeTone(pitch, seconds, 24000), {})};
        };
        Pack("music", {tone("room", Room, 6), tone("shop", Shop, 6), tone("phone", Phone, 1)});
        m_xPlayer.emplace();
    }
    void TearDown() override {
        m_xPlayer.reset();
        EngineTest::TearDown();
    }

    // What is heard after half a second.
    double Listen() {
        Recording recording("music");
        for (int frame = 0; frame < 60; ++frame) {
            m_xPlayer->Update();
            Run(1);
        }
        recording.End();
        return recording.Pitch(0, 0.5, 0.9);
    }

    std::optional<CMusicPlayer> m_xPlayer;
};

TEST_F(Music, ComesBackAfterAReset) {
    CSetMusic("room");
    EXPECT_NEAR(Listen(), Room, 5);
    qkPrepareReset();
    EXPECT_NEAR(Listen(), Room, 5);
}

TEST_F(Music, GoesOnWhenTheCameraOnlyLooksIn) {
    CSetMusic("room");
    Listen();
    Listen();
    CSetMusic("shop", 0.5f);
    EXPECT_NEAR(Listen(), Room, 5);
    CSetMusic("room", 0.5f);
    for (int second = 0; second < 3; ++second) EXPECT_NEAR(Listen(), Room, 5);
    CSetMusic("shop", 0.5f);
    for (int second = 0; second < 3; ++second) Listen();
    EXPECT_NEAR(Listen(), Shop, 5);
}

TEST_F(Music, OfANewPlaceWaitsForTheEndOfAPause) {
    CSetMusic("room");
    Listen();
    CSetMusic("shop", 0.5f);
    CLock pause(CLocked::Music);
    for (int second = 0; second < 3; ++second) Listen();
    EXPECT_EQ(Listen(), 0) << "silence";
    pause.Release();
    for (int second = 0; second < 3; ++second) Listen();
    EXPECT_NEAR(Listen(), Shop, 5);
}

TEST_F(Music, OfARoomStaysBelowThatOfAShop) {
    CSetMusic("phone");
    CMusicLevel shop;
    shop.Play("shop");
    CSetMusic("room");
    EXPECT_NEAR(Listen(), Shop, 5);
    shop.End();
    EXPECT_NEAR(Listen(), Room, 5);
}

TEST_F(Music, LevelsEndInAnyOrder) {
    CSetMusic("room");
    for (bool lowerFirst : {false, true}) {
        CMusicLevel phone, shop;
        phone.Play("phone");
        shop.Play("shop");
        EXPECT_NEAR(Listen(), Shop, 5);
        (lowerFirst ? phone : shop).End();
        EXPECT_NEAR(Listen(), lowerFirst ? Shop : Phone, 5);
        (lowerFirst ? shop : phone).End();
        EXPECT_NEAR(Listen(), Room, 5);
    }
}

TEST_F(Music, PlayedOnceTellsWhenItIsOver) {
    CMusicLevel phone, shop;
    phone.Play("phone", 0, true);
    EXPECT_NEAR(Listen(), Phone, 5);
    EXPECT_FALSE(phone.IsOver());
    shop.Play("shop");
    Listen();
    EXPECT_FALSE(phone.IsOver()) << "it was covered";
    shop.End();
    Listen();
    Listen();
    EXPECT_TRUE(phone.IsOver());
    phone.Play("phone", 0, true);
    EXPECT_NEAR(Listen(), Phone, 5) << "the same once more";
    phone.Play("no such track", 0, true);
    EXPECT_TRUE(phone.IsOver());
}
