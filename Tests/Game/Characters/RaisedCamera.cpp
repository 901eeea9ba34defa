/*
 * Raises and lowers the girl's photo camera with scripted buttons, X for up, B for down and A for
 * a photo, and checks which camera has the view, whether she is seen and what is locked. While it
 * is up she can't walk, and it must leave nothing behind, however it comes down.
 */
#include "Game/Cameras/CameraManager.h"
#include "Game/Common/PhotoCapture.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

class RaisedCamera : public GirlTest {
protected:
    // The hint camera is the one that has the view again whenever the photo camera is down.
    static constexpr const char* Cameras = R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Eye, entityClass: {Hint Camera: {target: Mirel}}}
)";
    // Kept apart from the other cameras so that a scene can go without it.
    static constexpr const char* PhotoCamera =
        "      - {keyword: camera, name: photo camera, enabled: no, entityClass: {Photo Camera: {height: 100}}}\n";

    // Tells whether the camera is up five frames later, not whether the button did something:
    // after B, true means that it stayed up.
    bool Press(const char* button) const {
        Console::FollowScript(std::string("press ") + button);
        Run(5);
        return m_pxGirl->m_xCamera.IsUp();
    }
};

}  // namespace

// Also while she must not lower it herself.
TEST_F(RaisedCamera, IsLoweredByWhateverTakesHerAway) {
    Begin(std::string(Cameras) + PhotoCamera);
    // Lives outside the cases because one function fills it and another empties it.
    CHubPlayer::Freeze freeze;
    const struct {
        const char* m_sName;
        std::function<void()> m_fnTake, m_fnGiveBack;
    } cases[] = {
        {"a talk", [&] { m_pxGirl->SaveTransform(); }, [&] { m_pxGirl->RestoreTransform(); }},
        {"a door", [&] { m_pxGirl->PlaceAtNode(*m_pxWorld->FindNode("Tavi"), true, false); }, [] {}},
        {"a task",
         [&] {
             m_pxGirl->Teleport({100, 0, 0}, {}, nullptr, m_pxGirl->GetSector());
         },
         [] {}},
        {"poses", [&] { freeze = m_pxGirl->FreezeControls(); }, [&] { freeze = nullptr; }},
        {"another girl", [&] { m_pxHub->SetPlayedCharacter(m_pxWorld->FindNode("Tavi"), true); },
         [&] { m_pxHub->SetPlayedCharacter(m_pxGirl, true); }},
    };
    CCameraManager& cameras = *CCameraManager::Find(*m_pxWorld);
    for (const auto& c : cases) {
        ASSERT_TRUE(Press("X")) << c.m_sName;
        EXPECT_EQ(cameras.GetKind(), CCameraKind::Photo);
        EXPECT_TRUE(!m_pxGirl->IsSeen() && m_pxGirl->Has(CVNodeVisible)) << "unseen, but there";
        // Taken once the camera is up and held to the end of the round, so it also stops the last
        // X, when she has her controls back.
        CLock camera(CLocked::Camera);
        EXPECT_TRUE(Press("B")) << "she can't lower it";
        c.m_fnTake();
        EXPECT_FALSE(m_pxGirl->m_xCamera.IsUp()) << c.m_sName;
        EXPECT_EQ(cameras.GetKind(), CCameraKind::Hint) << c.m_sName;
        EXPECT_TRUE(m_pxGirl->IsSeen()) << c.m_sName;
        for (CLocked what : {CLocked::Phone, CLocked::Prompts}) {
            // Frozen controls lock the phone by themselves, so in that case it stays locked;
            // otherwise the camera's own locks must be gone.
            EXPECT_EQ(CLock::IsLocked(what), what == CLocked::Phone && freeze) << c.m_sName;
        }
        c.m_fnGiveBack();
        Run(2);
        EXPECT_FALSE(Press("X")) << "nor raise it";
    }
}

TEST_F(RaisedCamera, TakesPhotosWhileSheStands) {
    Begin(std::string(Cameras) + PhotoCamera);
    CPhotoCapture capture;
    qmVector place = GetPlace();
    m_pxGirl->m_bMayPhotograph = false;
    EXPECT_FALSE(Press("X"));
    m_pxGirl->m_bMayPhotograph = true;
    // The capture moves on when the test updates it, so it is driven here until the photo is done,
    // and then the camera is lowered.
    auto develop = [&] {
        EXPECT_TRUE(CountFramesUntil([&] {
            capture.Update();
            return !capture.IsUnderWay();
        }));
        EXPECT_FALSE(Press("B"));
    };
    Press("X");
    Console::FollowScript("stick 1 0 1 30");
    Run(30);
    // Half a second of the stick must not move her at all.
    EXPECT_EQ(GetPlace(), place);
    EXPECT_FALSE(capture.IsUnderWay());
    Console::FollowScript("press A");
    Run(3);
    EXPECT_TRUE(capture.IsUnderWay());
    develop();
    Press("X");
    // The first A comes a few frames after the camera went up again and takes nothing; the second,
    // sixty frames later, does.
    for (bool isSoon : {true, false}) {
        Press("A");
        EXPECT_EQ(capture.IsUnderWay(), !isSoon) << "one in a second";
        Run(60);
    }
    develop();
    Console::FollowScript("stick 1 0 1 30");
    Run(30);
    // The same stick moves her again, so the raised camera was what held her.
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.2f);
}

TEST_F(RaisedCamera, IsNotForSkates) {
    Begin(std::string(Cameras) + PhotoCamera + Wardrobe);
    m_pxGirl->AttachSkates(true);
    EXPECT_FALSE(Press("X")) << "it brakes";
    m_pxGirl->AttachSkates(false);
    EXPECT_TRUE(Press("X"));
}

TEST_F(RaisedCamera, IsNotThereInACityWithoutOne) {
    Begin(Cameras);
    EXPECT_FALSE(Press("X"));
    // An X that finds no camera must neither lock the phone nor make her vanish.
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone) || !m_pxGirl->IsSeen());
}
