/*
 * Raises the phone over a small city and checks its letters, lessons, music, photos, ringtones and
 * way home. The fixture packs the few resources it needs and loads the common world with the
 * tasks, voices and tracks. Begin then adds the city and the phone, so a test has to call it first
 * and may hand it more nodes for the city. After that the tests raise the phone, press buttons one
 * at a time and look at the phone's record or at the managers.
 */
#include "Game/Phone/PhoneMode.h"

#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Common/CommonWorld.h"
#include "Game/Common/OverlaysMode.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Hub/SubMode.h"
#include "Game/Tasks/PhotoManager.h"
#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/Random.h"
#include "Tests/Streams.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/StringTableWriter.h"

namespace {

// A city with three friends and two places, and the phone over it.
class Phone : public WorldTest {
protected:
    Phone() {
        CRegisterGameClasses();
        auto model = ReadGltfActor(HOUSE "/Disc/Packages/PDA/O_cellphone.glb");
        Pack("PDA", {{Name("O_cellphone"), qkResourceKind::Actor, WriteActor(model->m_xActor)}});
        std::vector<PackedText> names;
        // The place in this list is a contact's number: Odile comes seventh and is 6 in the test
        // of the letters. The two empty names keep places 4 and 5 taken, without which she would
        // move up.
        for (const char16_t* name : {u"Mirel", u"Tavi", u"Quila", u"Elowa", u"", u"", u"Odile"})
            names.push_back({names.empty() ? uint32_t(Name("CHARACTER_MIREL")) : uint32_t(names.size()), name});
        // Fills up to and including CNoContact, so that each contact number has a row. The other
        // texts come only after that and shift nobody.
        for (size_t i = names.size(); i <= CNoContact; ++i) names.push_back({uint32_t(i), u""});
        for (const auto& [key, text] : {std::pair("OFFICE", u"The office"),
                                        {"THERE", u", are you there?"},
                                        {"WHERE", u"Where are you?"},
                                        {"HEY", u"Hey"},
                                        {"HI", u"Hi"},
                                        {"LOVE", u"Love, Mirel"},
                                        {"YOURS", u"Yours, Tavi"}}) {
            names.push_back({uint32_t(Name(key)), text});
        }
        Pack("common", {{qkCRCAppendLanguage("stringtable", 0), qkResourceKind::StringTable, WriteStringTable(names)}});
        // The one sound that all three voice lines and the first ringtone use. The second ringtone
        // names a package that isn't packed, which the last test relies on.
        Pack("voicegen", {MakeStream("voice", 2)});
        Push<CGameMode_Overlays>();
        m_pxCommon = Load<CGameMode_CommonWorld>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: datatable, name: Tasks, entityClass: Task Manager, rows: [{Task DT Header: {task: 0}}]}
      - {keyword: refpoint, name: Album, entityClass: Photo Manager}
      - {keyword: datatable, name: Voices, entityClass: Voice Manager, rows: [{Voice DT Header: {line: 717, sound: voice}}, {Voice DT Header: {line: 718, sound: voice}}, {Voice DT Header: {line: 719, sound: voice}}]}
      - keyword: datatable
        name: Tracks
        entityClass: Music Track Manager
        rows: [{Music Track DT Header: {item: 0, music: one}}, {Music Track DT Header: {item: 1, music: two}}]
      - {keyword: datatable, name: Ringtones, entityClass: Ringtone Manager, rows: [{Ringtone DT Header: {item: 0, package: voicegen}}, {Ringtone DT Header: {item: 1, package: gone}}]}
)",
                                                 "common");
    }

    // What is handed over is added to the nodes of the city's world as it stands, so it needs the
    // same indentation as the room Square.
    void Begin(const std::string& more = "") {
        m_pxCity = Load<CGameMode_HubWorld>(R"(
sectors:
  - name: World
    entityClass: {Hub World Sector: {firstGirl: Mirel, money: 0}}
    nodes:
      - keyword: room
        name: Square
        entityClass: {Room: {location: 1}}
        children:
          - {keyword: prop, name: Mirel, entityClass: {Hub Player: {girl: 0}}}
          - {keyword: refpoint, name: Tavis Place, placement: {position: [100, 0, 0]}}
)" + more,
                                            "city");
        // Only characters 0 and 1 have a row among the writers. The test of the letters needs
        // Odile to have none.
        m_pxPhone = Load<CGameMode_PDA>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: datatable, name: Texts, entityClass: {Text Manager: {lineTable: Writers}}}
      - keyword: datatable
        name: Writers
        rows: [{Text Assets DT Header: {character: 0, salutation: HEY, signOff: LOVE}}, {Text Assets DT Header: {character: 1, salutation: HI, signOff: YOURS}}]
)",
                                        "PDA");
        Run(20);
        ASSERT_TRUE(m_pxCity->GetPlayedGirl());
    }

    void Press(const std::string& buttons) {
        Console::FollowScript("hold " + buttons + " 1");
        Run(2);
    }
    // Waits after a successful raise, so that the buttons that follow meet a phone that is already
    // up. False means that it refused, and then no time passes.
    bool Raise() {
        if (!m_pxPhone->Raise()) return false;
        Run(60);
        return true;
    }
    // As somebody does who knows nothing of it. Returns whether it went down.
    bool PressAnything() {
        constexpr const char* Buttons[] = {"A", "A", "A", "B", "B", "UP", "DOWN", "LEFT", "RIGHT", "X", "Y", "Z"};
        // The limit turns a lesson that can't be left into a failure instead of an endless test. A
        // and B stand in the list several times, so pages are opened and left more often than
        // anything else happens.
        for (int press = 0; press < 30000 && m_pxPhone->IsUp(); ++press)
            Press(Buttons[size_t(qkRandom()) % std::size(Buttons)]);
        return !m_pxPhone->IsUp();
    }

    Ref<CGameMode_CommonWorld> m_pxCommon;
    Ref<CGameMode_HubWorld> m_pxCity;
    Ref<CGameMode_PDA> m_pxPhone;
};

}  // namespace

// Each contact begins and ends a letter in an own way.
TEST_F(Phone, ShowsLettersAsTheyAreWritten) {
    Begin();
    constexpr int Tavi = 1, Odile = 6, Answer = 3;
    const struct {
        CPDAMessage m_xMessage;
        // A letter is salutation and reader, text, then sign-off. Tavi's has "Hi" from his row;
        // Odile has no row, so hers begins with the bare name and ends with her own. A text that
        // begins with a comma follows the name directly, while "Where are you?" gets a full stop
        // before it: "Hey Tavi. Where are you?". In the reply the question is Mirel's, and so are
        // its greeting and ending.
        const char16_t *m_sQuestion, *m_sText;
    } cases[] = {{{.m_xTextKey = "THERE", .m_iContact = Tavi}, u"", u"Hi Mirel, are you there? Yours, Tavi"},
                 {{.m_xTextKey = "THERE", .m_iContact = Odile}, u"", u"Mirel, are you there? Odile"},
                 {{.m_xTextKey = "THERE", .m_xSenderKey = "OFFICE"}, u"", u"Mirel, are you there? The office"},
                 {{.m_xTextKey = "THERE", .m_iContact = Tavi, .m_bTextOnly = true}, u"", u", are you there?"},
                 {{.m_xTextKey = "THERE",
                   .m_iContact = Tavi,
                   .m_iKind = CPDAMessage::AnswerToSecond,
                   .m_iStyle = Answer,
                   .m_xOriginalKey = "WHERE",
                   .m_bReply = true},
                  u"Hey Tavi. Where are you? Love, Mirel",
                  u"Hi Mirel, are you there? Yours, Tavi"}};
    for (const auto& c : cases) {
        const CLetter letter = CWriteLetter(c.m_xMessage, m_pxPhone->GetTexts());
        // The number printed on a failure is the index of the case.
        EXPECT_TRUE(letter.m_sQuestion == c.m_sQuestion && letter.m_sText == c.m_sText) << &c - cases;
    }
}

// What she looks at leads on. Before the end she is told what to do in place of putting it away.
TEST_F(Phone, ItsTourRemindsHer) {
    Begin();
    // The task is active and the lesson set before the phone goes up, since raising it is what
    // begins the first line.
    ASSERT_TRUE(CTasks::Get().ActivateTask(CTaskPhoneTutorial));
    m_pxPhone->m_xLessons.SetTutorial(CPhoneLessons::Tour);
    ASSERT_TRUE(Raise());
    EXPECT_EQ(CGetPlayingLine(), 717);
    Press("B");
    EXPECT_EQ(CGetPlayingLine(), 718);
    Press("B");
    EXPECT_EQ(CGetPlayingLine(), 718) << "she still hears it";
    // Gives the line time to end. While it is heard, a further B brings no new one; after it the
    // next reminder, 719, comes, and the phone still stays up.
    Run(150);
    Press("B");
    EXPECT_EQ(CGetPlayingLine(), 719);
    EXPECT_TRUE(m_pxPhone->IsUp());
}

TEST_F(Phone, BeginsABrokenLessonAgain) {
    Begin();
    CTasks::Get().ActivateTask(CTaskPhoneTutorial);
    m_pxPhone->m_xLessons.SetTutorial(CPhoneLessons::AskFriend);
    ASSERT_TRUE(Raise());
    // Lowers the phone in the middle of the lesson, which B alone doesn't manage. The lesson stays
    // set, so at the next raise it holds the phone up again.
    m_pxPhone->Lower(true);
    ASSERT_TRUE(Raise());
    Press("B");
    Run(60);
    EXPECT_TRUE(m_pxPhone->IsUp()) << "until she has written";
    m_pxPhone->Lower(true);
    // Without the task the lesson loses its hold, and the same B that did nothing before now puts
    // the phone away.
    CTasks::Get().CancelTask(CTaskPhoneTutorial);
    ASSERT_TRUE(Raise());
    Press("B");
    Run(60);
    EXPECT_FALSE(m_pxPhone->IsUp()) << "nobody teaches any more";
}

// The world has no places and nobody who answers, and Mirel, whom one lesson wants her to ask, is she herself.
TEST_F(Phone, CanBePutAwayInEveryLesson) {
    Begin();
    ASSERT_TRUE(CTasks::Get().ActivateTask(CTaskPhoneTutorial));
    // Goes through the lessons by number, from Tour to the one before None. A new lesson has to
    // lie between these two to be tried.
    for (int lesson = CPhoneLessons::Tour; lesson < CPhoneLessons::None; ++lesson) {
        m_pxPhone->m_xLessons.SetTutorial(lesson);
        ASSERT_TRUE(Raise());
        EXPECT_TRUE(m_pxPhone->m_xLessons.IsRunning());
        EXPECT_TRUE(PressAnything()) << "lesson " << lesson;
        EXPECT_FALSE(m_pxPhone->m_xLessons.IsSet());
        // A lesson that is over can't be set a second time, so setting it again leaves none set.
        m_pxPhone->m_xLessons.SetTutorial(lesson);
        EXPECT_FALSE(m_pxPhone->m_xLessons.IsSet()) << "she knows it now";
    }
}

TEST_F(Phone, LosesNoTextThatComesWhileItIsUp) {
    Begin();
    int moves = 0;
    // The callback counts in a local variable, so the listener has to be removed before the test
    // ends.
    qkEventListener listener = qkAddEventCallback("pdaevent", [&](const qkEvent&) { ++moves; });
    ASSERT_TRUE(Raise());
    for (const char* text : {"LAPS", "SONGS"}) m_pxPhone->m_xStore.AddTextMessage({.m_xTextKey = text});
    // One B is enough although two texts have come in the meantime. Both must be in the inbox
    // afterwards, and neither may have sent an event of its own.
    Press("B");
    Run(60);
    EXPECT_FALSE(m_pxPhone->IsUp());
    EXPECT_EQ(m_pxPhone->m_xStore.m_xInbox.m_iCount, 2u);
    EXPECT_EQ(moves, 2) << "up and down";
    qkRemoveEventClient(listener);
}

// The disc has none of the tracks, so each is over at once.
TEST_F(Phone, PlaysOnInShopsAndAfterMenusWithTheirOwnMusic) {
    Begin();
    CPhoneMusic& music = m_pxPhone->m_xMusic;
    // A reference into the phone's record, so it shows the present track at each check without
    // being read again.
    const int32_t& playing = m_pxPhone->m_xRecord.m_xMusic.m_iPlaying;
    music.Play(0);
    CMusicLevel menu;
    menu.Push("menu");
    // Long enough for a track that ends at once to give way to the next. That it is still 0 shows
    // that the music stood still below the menu's.
    Run(60);
    EXPECT_EQ(playing, 0) << "it waits below the menu's music";
    menu.Pop();
    Run(10);
    EXPECT_EQ(playing, 1);

    ASSERT_TRUE(m_pxCity->Enter({.m_xMode = "CGameMode_World"}));
    CSetMusicTrack("shop");
    Run(40);
    // The shop sets its own music, yet the phone plays on: after 1, the last of the two tracks, 0
    // comes again.
    EXPECT_EQ(playing, 0);
    // Once stopped it must stay so, even though time goes on and a track would end.
    music.Stop();
    Run(60);
    EXPECT_FALSE(music.IsPlaying());
}

TEST_F(Phone, KeepsALockedPhoto) {
    Begin();
    qdTexture photo;
    ASSERT_TRUE(qdMakeTexture(photo, 256, 256, qdTextureFormat::RGB5A3));
    for (size_t i : {0, 1})
        ASSERT_TRUE(CPictures::Get().StorePhoto(CPhotoManager::GetSlotIndex(CPhotoKind::Album, i), photo));
    // Makes the photos the icon that is chosen when the phone goes up, so the first A opens them.
    // The presses after it must lock the second photo and leave the first alone.
    m_pxPhone->m_xMemory.m_iHomeIcon = size_t(CPDAPageId::Photos);
    ASSERT_TRUE(Raise());
    for (const char* button : {"A", "RIGHT", "A", "RIGHT"}) Press(button);
    EXPECT_TRUE(CPhotoManager::Get().IsPhotoLocked(1));
    EXPECT_FALSE(CPhotoManager::Get().IsPhotoLocked(0));
    // Slot 0 isn't locked and may be used again. The call after it must not give 1, or a new photo
    // would replace the locked one.
    EXPECT_EQ(CPhotoManager::Get().NextPhotoSlot(CPhotoKind::Album), 0u);
    EXPECT_NE(CPhotoManager::Get().NextPhotoSlot(CPhotoKind::Album), 1u);
}

TEST_F(Phone, LeadsHomeUnlessItsWayIsShut) {
    Begin(R"(
      - {keyword: datatable, name: Locations, entityClass: Location Manager, rows: [{Location DT Header: {location: 6, places: [Rug, Rug, Rug, Rug]}}]}
      - keyword: room
        name: Home
        entityClass: {Room: {location: 6}}
        children:
          - {keyword: refpoint, name: Rug, placement: {position: [9000, 0, 0]}}
          - {keyword: refpoint, name: HQ 1 HQ 2 Teleport Target, placement: {position: [9500, 0, 0]}}
)");
    // The phone stays up for a while after the last A, because the picture turns black first. Only
    // after the longer wait is it settled whether she has left.
    auto goHome = [&] {
        m_pxPhone->m_xMemory.m_iHomeIcon = size_t(CPDAPageId::ReturnHome);
        ASSERT_TRUE(Raise());
        for (const char* button : {"A", "A", "A"}) Press(button);
        Run(20);
        EXPECT_TRUE(m_pxPhone->IsUp()) << "until it is black";
        Run(100);
    };
    // Shuts location 1, the square where she stands. The phone then stays up and she stays where
    // she is, so the test has to lower it by hand before it tries again.
    CHoldPlaces({1}, false);
    goHome();
    EXPECT_TRUE(m_pxPhone->IsUp());
    EXPECT_NE(m_pxCity->GetNodeLocation(*m_pxCity->GetPlayedGirl()), CHomeLocation);
    m_pxPhone->Lower(true);
    // An empty value in place of false takes the hold away again.
    CHoldPlaces({1}, {});
    goHome();
    EXPECT_FALSE(m_pxPhone->IsUp());
    // She arrives at the teleport target at 9500 and not on the rug at 9000, which the location's
    // places name.
    EXPECT_EQ(m_pxCity->GetPlayedGirl()->m_pxWorldTransform->m_xPosition.x, 9500);
}

TEST_F(Phone, RingsAnotherWayWhenItsToneIsMissing) {
    Begin();
    // The second tone's package can't be loaded, so by the time the text comes the phone must have
    // gone back to tone 0, whose package is there.
    m_pxPhone->SelectRingtone(1);
    Run(20);
    m_pxPhone->m_xStore.AddTextMessage({.m_xTextKey = "SONGS"});
    Run(20);
    EXPECT_EQ(m_pxPhone->GetRingtone(), 0);
    EXPECT_TRUE(CSoundPackageManager::Get().IsRingtonePackageLoaded());
}
