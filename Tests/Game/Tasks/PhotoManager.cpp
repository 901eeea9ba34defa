/*
 * Takes photos in a small world and checks where they are stored, which ones they replace and how
 * the last one is shown. Take plays the part of a task that wants a photo: it sets a score, raises
 * the event of a photo taken and reports what the storing event says. The last test uses the real
 * capture instead, since it looks at the picture on the screen. Tasks, saved state and pictures
 * are shared by all calls within one test.
 */
#include "Game/Tasks/PhotoManager.h"

#include "Game/App/Classes.h"
#include "Game/Common/Events.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Progress/Pictures.h"
#include "Game/Tasks/TaskManager.h"
#include "Tests/Pictures.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/View/CameraContext.h"

namespace {

class Photos : public WorldTest {
protected:
    // The size is the same as that of the frame read for the picture comparison below.
    Photos() : WorldTest(512, 448) {
        CRegisterGameClasses();
        m_pxWorld = Load(R"(
sectors:
  - name: World
    atmosphere: {clearColour: [90, 170, 220]}
    nodes:
      - {keyword: datatable, name: Tasks, entityClass: Task Manager, rows: [
          {Task DT Header: {task: 1, repeatable: yes, inMagazine: yes}}, {Task DT Header: {task: 2}}, {Task DT Header: {task: 3}},
          {Task DT Header: {task: 4}}]}
      - {keyword: refpoint, name: Photos, entityClass: Photo Manager}
      - {keyword: refpoint, name: Last Photo, entityClass: On Screen Photo}
)");
    }

    // A task whose answer is set from outside: an empty score means that it wants no photo.
    struct Wanting : CTask {
        std::optional<float> WantsPhoto() override { return m_xScore; }
        void Join(CVMode_World& world, int task) {
            m_xSettings = {.m_iTask = task, .m_bWantsPhotos = true};
            Begin(*world.FindNode("Photos"), m_xSettings);
        }
        CTaskSettings m_xSettings;
        std::optional<float> m_xScore;
    };

    // Where it went: the task's number or the album, and the place.
    std::string Take(int task = CNoTask, float score = 0) {
        // A task joins the world when its activation succeeds; its entry in the map is made at
        // first use and kept for later calls.
        if (task != CNoTask && CTaskManager::Find()->ActivateTask(task)) m_axTasks[task].Join(*m_pxWorld, task);
        if (task != CNoTask) m_axTasks[task].m_xScore = score;
        // Stays "-" if no storing event arrives, which is how a photo that was turned down is
        // told.
        std::string told = "-";
        CEventListener listener("photostored", [&](const qkEvent& event) {
            const auto* photo = event.Data<CPhotoStored>();
            told = (photo->m_eKind == CPhotoKind::Album ? "album" : std::to_string(photo->m_iTask)) + " " +
                   std::to_string(photo->m_iPhoto);
        });
        qkGenerateEvent("phototaken", "", CPhotoTaken{false});
        Run(2);
        // Without this the task would still want photos when a later call takes one for another
        // task or for the album.
        if (task != CNoTask) m_axTasks[task].m_xScore.reset();
        return told;
    }

    // A map doesn't move its entries when others are added, so a task that has begun keeps its
    // address.
    std::map<int, Wanting> m_axTasks;
    CStateStore m_xStore;
    CPictures m_xPictures;
    CPhotoCapture m_xCapture;
    Ref<CVMode_World> m_pxWorld;
};

}  // namespace

TEST_F(Photos, GoRoundTheAlbumButNotOverLockedOnes) {
    CPhotoManager& photos = CPhotoManager::Get();
    EXPECT_EQ(Take(), "album 0");
    EXPECT_TRUE(photos.LockPhoto(1));
    EXPECT_TRUE(photos.LockPhoto(2));
    EXPECT_TRUE(photos.LockPhoto(4));
    // With 1, 2 and 4 locked, 0 and 3 are the two left. The photos that follow therefore go to 3,
    // to 0 and, after the load, to 3 again.
    EXPECT_FALSE(photos.LockPhoto(3)) << "two must stay free";
    EXPECT_EQ(Take(), "album 3");
    EXPECT_EQ(Take(), "album 0");
    m_xStore.Collect();
    CStateRecords saved = m_xStore.GetRecords();
    m_xStore.SetRecords({});
    EXPECT_FALSE(photos.IsPhotoLocked(4)) << "a new game";
    m_xStore.SetRecords(saved);
    EXPECT_TRUE(photos.IsPhotoLocked(4));
    EXPECT_EQ(Take(), "album 3");
}

// Three places are shared by four tasks. Task 1 improves its own photo in place 0, tasks 2 and 3
// fill places 1 and 2, and task 4 gets in when cancelling task 2 has freed place 1.
TEST_F(Photos, OfATaskStayWhileTheyAreTheBest) {
    EXPECT_EQ(Take(1, 0.5f), "1 0");
    EXPECT_EQ(Take(1, 0.3f), "-");
    EXPECT_EQ(Take(2, 0.4f), "2 1");
    EXPECT_EQ(Take(1, 0.6f), "1 0");
    EXPECT_EQ(Take(3, 0.2f), "3 2");
    EXPECT_EQ(Take(4, 0.1f), "-") << "all places are taken, and the oldest photo is better";
    EXPECT_TRUE(CPhotoManager::Get().GetTaskPhoto(2));
    CTaskManager::Find()->CancelTask(2);
    EXPECT_FALSE(CPhotoManager::Get().GetTaskPhoto(2));
    EXPECT_EQ(Take(4, 0.1f), "4 1");
    // Task 1 is the one whose row says inMagazine, so its photo outlasts the task.
    CTaskManager::Find()->CompleteTask(1);
    Run(2);
    EXPECT_TRUE(CPhotoManager::Get().GetTaskPhoto(1)) << "the magazine shows it";
}

// For two seconds, and not in the next photo.
TEST_F(Photos, AreShownInACorner) {
    auto camera = MakeRef<CVCamera>();
    m_pxWorld->m_pxCameraContext->AddCamera(camera);
    m_pxWorld->m_pxCameraContext->SetCamera(camera);
    auto photograph = [&] {
        EXPECT_TRUE(m_xCapture.BeginPhotoCapture(false));
        // Capturing takes several frames, so the world runs and the capture is updated in turn
        // until it is done.
        while (m_xCapture.IsUnderWay()) {
            Run(1);
            m_xCapture.Update();
        }
        Run(40);
    };
    photograph();
    // The second photo is taken while the first may still be in the corner, so the picture would
    // show a photo within the photo if that were not hidden.
    photograph();
    m_pxEngine->Update();
    ExpectPicture("photo-on-screen", ReadFrame({0, 0, 512, 448}), 512, 448);
    CVWorldNode* shown = m_pxWorld->FindNode("Last Photo");
    // With the 40 frames that photograph waits, this makes about 120, and the photo is still
    // there; 120 more and it is gone.
    Run(80);
    EXPECT_TRUE(shown->Has(CVNodeVisible));
    Run(120);
    EXPECT_FALSE(shown->Has(CVNodeVisible));

    // One that nobody keeps hides the one before, which goes on fading unseen.
    photograph();
    // Held until the end of the test, so the next photo finds the album locked and isn't kept.
    const CLock album(CLocked::Album);
    photograph();
    EXPECT_FALSE(shown->Has(CVNodeVisible));
    // Hidden but enabled: its time still runs, and the node is disabled when that has passed.
    EXPECT_TRUE(shown->Has(CVNodeEnabled));
    Run(200);
    EXPECT_FALSE(shown->Has(CVNodeEnabled));
}
