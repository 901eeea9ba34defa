/*
 * Checks which track the music player sounds by measuring the pitch of what was recorded. Requests
 * go through a track for the place, set globally, and through levels pushed over it, while the
 * fixture's player picks them up in its updates. A request is therefore heard only once Listen has
 * run the frames that follow it.
 */
#include "Game/Common/Music.h"

#include <optional>

#include "Game/Common/Locks.h"
#include "Quessa/Kernel/Reset.h"
#include "Tests/Streams.h"
#include "Tests/Veltra/EngineTest.h"

// Three tracks that are told by their pitch.
class Music : public EngineTest {
protected:
    static constexpr int Room = 300, Shop = 500, Phone = 800;

    Music() {
        Pack("music", {MakeStream("room", 6, Room), MakeStream("shop", 6, Shop), MakeStream("phone", 1, Phone)});
        // The player is made only after the streams are packed. A plain member would be built
        // before the constructor's body, when there is no music pack yet.
        m_xPlayer.emplace();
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
    CSetMusicTrack("room");
    EXPECT_NEAR(Listen(), Room, 5);
    qkPrepareReset();
    EXPECT_NEAR(Listen(), Room, 5);
}

TEST_F(Music, OfANewPlaceWaitsForTheEndOfAPause) {
    CSetMusicTrack("room");
    Listen();
    CSetMusicTrack("shop", 0.5f);
    // While this lock is held the change to the shop stays silent, though three seconds are far
    // more than its fade of 0.5.
    CLock pause(CLocked::Music);
    for (int second = 0; second < 3; ++second) Listen();
    EXPECT_EQ(Listen(), 0) << "silence";
    pause.Release();
    for (int second = 0; second < 3; ++second) Listen();
    EXPECT_NEAR(Listen(), Shop, 5);
}

TEST_F(Music, OfARoomStaysBelowThatOfAShop) {
    CSetMusicTrack("phone");
    CMusicLevel shop;
    shop.Push("shop");
    CSetMusicTrack("room");
    EXPECT_NEAR(Listen(), Shop, 5);
    shop.Pop();
    EXPECT_NEAR(Listen(), Room, 5);
}

TEST_F(Music, LevelsEndInAnyOrder) {
    CSetMusicTrack("room");
    // With false the shop goes first and the phone's 800 is left; with true the phone goes first
    // from below and the shop's 500 must sound on.
    for (bool lowerFirst : {false, true}) {
        CMusicLevel phone, shop;
        phone.Push("phone");
        shop.Push("shop");
        EXPECT_NEAR(Listen(), Shop, 5);
        (lowerFirst ? phone : shop).Pop();
        EXPECT_NEAR(Listen(), lowerFirst ? Shop : Phone, 5);
        (lowerFirst ? shop : phone).Pop();
        EXPECT_NEAR(Listen(), Room, 5);
    }
}

TEST_F(Music, GoesOnForWhoeverWantsTheSame) {
    CSetMusicTrack("room");
    Listen();
    CMusicLevel phone, menu;
    phone.Push("room", 0, true);
    EXPECT_LT(m_xPlayer->GetPosition(), 0.1) << "one that loops would have no end for the phone";
    Listen();
    menu.Push("room");
    EXPECT_GT(m_xPlayer->GetPosition(), 0.9);
    // With the second before, this makes seven seconds of a track of six, so only a loop still
    // sounds.
    for (int second = 0; second < 6; ++second) Listen();
    EXPECT_NEAR(Listen(), Room, 5) << "the menu's loops";
}

TEST_F(Music, PlayedOnceTellsWhenItIsOver) {
    CMusicLevel phone, shop;
    phone.Push("phone", 0, true);
    EXPECT_NEAR(Listen(), Phone, 5);
    EXPECT_FALSE(phone.IsOver());
    shop.Push("shop");
    Listen();
    EXPECT_FALSE(phone.IsOver()) << "it was covered";
    shop.Pop();
    Listen();
    Listen();
    EXPECT_TRUE(phone.IsOver());
    phone.Push("phone", 0, true);
    EXPECT_NEAR(Listen(), Phone, 5) << "the same once more";
    phone.Push("no such track", 0, true);
    EXPECT_TRUE(phone.IsOver());
}
