/*
 * Plays conversations from tables given as text and checks which one runs, what is hidden or
 * locked meanwhile, and what the task book has been told. Conversations are numbered rows that
 * lead to others by next, yes and no, so a test starts one and runs frames until the number being
 * played changes. The task book keeps what it is told as one string, which shows the order too.
 * Other tests play voice lines without a conversation, or ask a guard through the code that lets
 * people answer.
 */
#include "Console/Script.h"
#include "Game/App/Classes.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/People/PeopleRecords.h"
#include "Game/Characters/Scenes/Cutscene.h"
#include "Game/Common/Events.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Menus/PauseMenu.h"
#include "Tests/Game/Characters/GirlTest.h"
#include "Tests/Game/TaskBook.h"
#include "Tests/Streams.h"

namespace {

class Conversations : public GirlTest {
protected:
    // Classes are registered and the voice is packed before Begin, because the world's source
    // names both.
    Conversations() {
        CRegisterGameClasses();
        Pack("voicegen", {MakeStream("voice", 0.5)});
        Begin(R"(
      - {keyword: refpoint, name: Cameras, entityClass: Camera Manager}
      - {keyword: camera, name: Close, enabled: no, entityClass: Conversation Camera}
      - {keyword: simulation_object, name: Guard, entityClass: NPC, usesLayers: yes, stepped: yes, channelCount: 8, animData: figure_moves, meshes: [{name: mirel_body}]}
      - {keyword: refpoint, name: Mark, placement: {position: [0, 0, 900]}}
      - {keyword: datatable, name: Voices, entityClass: Voice Manager, rows: [{Voice DT Header: {line: 1, sound: voice}}, {Voice DT Header: {line: 2, sound: voice}}]}
      - {keyword: datatable, name: Says, entityClass: Voice List, rows: [{Voice List DT Header: {category: 19, line: 1}}, {Voice List DT Header: {category: 19, line: 2}}]}
      - {keyword: datatable, name: Topics, entityClass: Conversation List, rows: [{Conversation List DT Header: {conversation: 3}}]}
      - {keyword: datatable, name: Offers, entityClass: Conversation List, rows: [{Conversation List DT Header: {conversation: 2}}, {Conversation List DT Header: {conversation: 3}}]}
      - keyword: datatable
        name: Talks
        entityClass: {Conversation Manager: {camera: Close}}
        rows:
          - {Conversation DT Header: {conversation: 0, girlPlace: Mark, other: Guard, hasLine: [1, 1, 1], girlSpeaks: [1, 0, 1], lines: [1, 1, 1], hasNext: yes, next: 1}}
          - {Conversation DT Header: {conversation: 1, other: Guard, hasLine: [1], lines: [1], completesTask: yes, completedTask: 40}}
          - {Conversation DT Header: {conversation: 2, other: Guard, hasLine: [1], lines: [1], offersTask: yes, offeredTask: 50, hasYes: yes, yes: 3, hasNo: yes, no: 4}}
          - {Conversation DT Header: {conversation: 3, other: Guard, hasLine: [1], lines: [1]}}
          - {Conversation DT Header: {conversation: 4, other: Guard, hasLine: [1], lines: [1]}}
          - {Conversation DT Header: {conversation: 5, hasLine: [1], lines: [9], hasNext: yes, next: 6}}
          - {Conversation DT Header: {conversation: 6, hasLine: [1], lines: [9], hasNext: yes, next: 5}}
          - {Conversation DT Header: {conversation: 7, hasLine: [1], lines: [1], offersTask: yes, offeredTask: 50, asks: no, hasYes: yes, yes: 8}}
          - {Conversation DT Header: {conversation: 8, hasLine: [1], lines: [9], hasNext: yes, next: 9}}
          - {Conversation DT Header: {conversation: 9, hasLine: [1], lines: [1], offersTask: yes, offeredTask: 60, asks: no}}
)");
        m_xTasks.m_axActive = {40};
        // The question whether she takes a task is asked in this menu, so it has to be running
        // before conversation 2 is played.
        m_pxMenus = LoadFromDisc<CGameMode_PauseMenu>("PauseMenu");
        EXPECT_TRUE(m_pxMenus->IsRunning());
    }
    bool Start(int conversation) { return CConversations::Get().Play(conversation); }
    static int GetRunning() { return CConversations::Get().GetPlayingConversation(); }

    Ref<CGameMode_PauseMenu> m_pxMenus;
    TaskBook m_xTasks;
};

}  // namespace

TEST_F(Conversations, GoOnToTheirEnd) {
    m_pxGirl->m_bFollowsStick = false;  // R is for her skates, too
    // Both buttons are down before the conversation starts. Only a new press may skip, so the wait
    // below has to reach the second line by itself.
    Console::FollowScript("hold L+R 20");
    Run(2);
    EXPECT_TRUE(Start(0));
    EXPECT_FALSE(Start(3));  // one at a time
    EXPECT_EQ(GetPlace(), qmVector(0, 0, 900));
    // Whoever doesn't speak is hidden. By girlSpeaks, [1, 0, 1], the first line is hers and the
    // second the guard's, so the two change places when that one begins.
    EXPECT_FALSE(m_pxWorld->FindNode("Guard")->Has(CVNodeVisible));
    EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
    EXPECT_TRUE(CLock::IsLocked(CLocked::Prompts));
    EXPECT_TRUE(CountFramesUntil([&] { return m_pxWorld->FindNode("Guard")->Has(CVNodeVisible); }));
    EXPECT_FALSE(m_pxGirl->Has(CVNodeVisible));
    EXPECT_EQ(GetRunning(), 0) << "what was held before skips nothing";

    // All that is left of it is skipped, but not what follows.
    Console::FollowScript("press L+R");
    EXPECT_TRUE(CountFramesUntil([] { return GetRunning() == 1; }));
    EXPECT_TRUE(CountFramesUntil([] { return GetRunning() == CNoConversation; }));
    EXPECT_EQ(m_xTasks.m_sTold, "done 40 ");
    // She is back where she stood before conversation 0 put her at Mark.
    EXPECT_EQ(GetPlace(), qmVector());
    EXPECT_GT(m_pxHub->m_iPlaced, 0) << "her pet comes along";
    EXPECT_TRUE(m_pxGirl->Has(CVNodeVisible));
    EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));

    // As 5 and 6 lead to each other, the search for something to say has to end although the chain
    // doesn't.
    EXPECT_FALSE(Start(5));  // nothing can be said, in it and in what follows it
    EXPECT_FALSE(Start(CNoConversation));
    EXPECT_EQ(GetRunning(), CNoConversation);
}

TEST_F(Conversations, OfferTasks) {
    // A takes the offer and is followed by 3, B declines and is followed by 4. Only the first may
    // leave a started task in the book.
    for (auto [button, follows, told] : {std::tuple("press A", 3, "start 50 "), std::tuple("press B", 4, "")}) {
        m_xTasks.m_sTold.clear();
        EXPECT_TRUE(Start(2));
        EXPECT_TRUE(CountFramesUntil([&] { return m_pxMenus->IsOpen(); }));
        EXPECT_EQ(GetRunning(), 2);
        // The menu gets two frames, so that the press comes when it is already open.
        Run(2);
        Console::FollowScript(button);
        EXPECT_TRUE(CountFramesUntil([&] { return GetRunning() == follows; }));
        EXPECT_EQ(m_xTasks.m_sTold, "");  // it begins when all has been said
        EXPECT_TRUE(CountFramesUntil([] { return GetRunning() == CNoConversation; }));
        EXPECT_EQ(m_xTasks.m_sTold, told);
    }
}

// What she has agreed to begins when all has been said, also by conversations that follow and offer more.
TEST_F(Conversations, KeepTheirPromises) {
    EXPECT_TRUE(Start(7));
    // The chain passes through 8, which has no voice for its line, without losing the promise made
    // in 7.
    EXPECT_TRUE(CountFramesUntil([&] { return GetRunning() == 9; }));
    EXPECT_EQ(m_xTasks.m_sTold, "");
    EXPECT_TRUE(CountFramesUntil([] { return GetRunning() == CNoConversation; }));
    EXPECT_EQ(m_xTasks.m_sTold, "start 50 start 60 ");
}

// A scene cuts them short. Whoever hears that wants to begin something too.
TEST_F(Conversations, GiveWayToOneScene) {
    CLoadingScreen screen;
    EXPECT_TRUE(Start(7));
    EXPECT_TRUE(CountFramesUntil([&] { return GetRunning() == 9; }));
    std::string begun;
    auto begin = [&] {
        if (Start(3)) begun += "talk ";
        if (CStartCutscene({"other"})) begun += "scene ";
    };
    // Queued behind the line of conversation 9, so it is still waiting when the scene clears all
    // speech and its callback tries to begin a talk and a scene of its own.
    EXPECT_TRUE(CPlayVoiceLine(2, {.m_bQueued = true, .m_fnWhenOver = begin}));
    EXPECT_TRUE(CStartCutscene({"test"}));
    EXPECT_EQ(begun, "");
    // Conversation 7 was over, so its task begins even now. The offer of 60 belongs to 9, which
    // was cut off before its end.
    EXPECT_EQ(m_xTasks.m_sTold, "start 50 ") << "the player has taken it";
    EXPECT_EQ(GetRunning(), CNoConversation);
    EXPECT_FALSE(Start(3));
    EXPECT_TRUE(m_pxGirl->Has(CVNodeVisible));
}

TEST_F(Conversations, EndBehindALoadingScreen) {
    CLoadingScreen screen;
    EXPECT_TRUE(Start(0));
    screen.LoadSectorGeneric([] { return true; });
    // Behind the screen the end of a line ends the whole conversation: neither the other two lines
    // of 0 nor conversation 1 may follow, and that without another frame being run.
    CStopSpeech();
    EXPECT_EQ(GetRunning(), CNoConversation);
    EXPECT_FALSE(CIsSpeaking());
}

// Who speaks falls silent before the others have gone: that must not be taken for the end of his line.
TEST_F(Conversations, EndWithTheirWorld) {
    EXPECT_TRUE(Start(1));
    Run(5);
    m_pxWorld->QueueExit();
    Run(5);
    EXPECT_FALSE(CIsSpeaking());
    // Had the end of the line counted, conversation 1 would have completed task 40 and the book
    // would say so.
    EXPECT_EQ(m_xTasks.m_sTold, "");
}

TEST_F(Conversations, FallSilentWithWhoeverGoes) {
    EXPECT_TRUE(CPlayVoiceLine(1, {.m_xSpeaker = m_pxGirl->GetRef()}) && CPlayVoiceLine(2, {.m_bQueued = true}));
    Run(5);
    // The actor's handler is called by hand, as if the actor were being unloaded. The queued line
    // has no speaker of its own, yet it must go with hers.
    m_pxGirl->GetActor()->m_fnEvent(CVResourceEvent::Unloading, *m_pxGirl->GetActor(), nullptr);
    EXPECT_FALSE(CIsSpeaking()) << "nor does anybody answer her";
}

// First the conversation, then what he says to everybody.
TEST_F(Conversations, PeopleAnswer) {
    CECNPC settings;
    settings.m_pxVoiceList = m_pxWorld->FindNode("Says")->GetRef();
    settings.m_pxConversationList = m_pxWorld->FindNode("Topics")->GetRef();
    CNPCTalk talk(dynamic_cast<CNPC&>(*m_pxWorld->FindNode("Guard")), settings);
    // Presses the button once and updates the talk by hand after each of ten frames, so that the
    // press is seen in one of them.
    auto ask = [&](bool seesGirl) {
        Console::FollowScript("press A");
        for (int frame = 0; frame < 10; ++frame) {
            Run(1);
            talk.Update(seesGirl);
        }
    };
    ask(false);
    EXPECT_FALSE(CIsSpeaking());
    ask(true);
    EXPECT_EQ(GetRunning(), 3);
    // Conversation 3 is used up by now, so his list of lines takes over: it is gone through in
    // order and starts again after the second.
    for (int line : {1, 2, 1}) {
        EXPECT_TRUE(CountFramesUntil([] { return !CIsSpeaking(); }));
        ask(true);
        EXPECT_EQ(CGetPlayingLine(), line);
        EXPECT_EQ(GetRunning(), CNoConversation);
    }
}

// A task that can be taken again doesn't stay complete, so the conversation remembers it.
TEST_F(Conversations, OneThatOffersATaskStaysUntilThatIsDone) {
    CECNPC settings;
    settings.m_pxConversationList = m_pxWorld->FindNode("Offers")->GetRef();
    CNPCTalk talk(dynamic_cast<CNPC&>(*m_pxWorld->FindNode("Guard")), settings);
    // Sends the event without a task book and returns the place in the list Offers where the talk
    // now stands.
    auto tell = [&](int task, CTaskChange change) {
        qkGenerateEvent("taskchanged", "", CTaskChanged{task, change});
        return talk.m_iConversation;
    };
    EXPECT_EQ(tell(50, CTaskChange::Started), 0);
    EXPECT_EQ(tell(60, CTaskChange::Completed), 0);
    EXPECT_EQ(tell(50, CTaskChange::Completed), 1);
    // Place 1 holds conversation 3, which offers no task, so a repeated completion moves nothing.
    EXPECT_EQ(tell(50, CTaskChange::Completed), 1);
}
