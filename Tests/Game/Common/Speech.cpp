/*
 * Plays voice lines in a small world and checks their order, subtitles, lip movements and ends.
 * The fixture packs short streams and one lip sync, then loads a table that ties line numbers to
 * sounds. Each line started through Tell adds its letter to one shared string when it is over, so
 * that string shows both which listeners were called and in what order. Refused lines must leave
 * no letter there.
 */
#include "Game/Common/Speech.h"

#include "Game/Progress/Ids.h"
#include "Game/World/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Streams.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/LipSyncWriter.h"
#include "Tools/Pack/Sources.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/Nodes/RefPoint.h"

namespace {

// Notes how a line goes, and whether its mouth was open.
struct Speaker : CVWorldNodeRefPoint, CSpeaker {
    void OnSpeech(const CSpeechEvent& event) override {
        // A state that repeats is noted once, so a line of any length gives the same short list.
        if (m_aeStates.empty() || m_aeStates.back() != event.m_eState) m_aeStates.push_back(event.m_eState);
        m_bSpoke |= event.m_xLips.m_iMouth != CLipValues::MouthShut;
        m_fWidest = std::max(m_fWidest, event.m_xLips.m_fOpening);
    }
    std::vector<CSpeechEvent::State> m_aeStates;
    bool m_bSpoke = false;
    float m_fWidest = 0;
};

class Speech : public WorldTest {
protected:
    Speech() {
        CRegisterWorldClasses({});
        CRegisterCommonClasses({});
        // The test's Speaker takes the place of the class under this name, so the node loaded
        // below is one and can be cast to it. This must come before the world is loaded.
        CVWorldNodeRegistry::Get().RegisterClass<Speaker>("CVWorldNodeTextHolderRefPoint");
        constexpr size_t Frames = 20;  // a third of a second
        qsLipSync lips;
        lips.m_iFrames = Frames;
        // Openings are measured against this scale: 200 / 250 = 0.8, the widest mouth expected
        // below.
        lips.m_iScale = 250;
        lips.m_aiOpenings.assign(Frames, 200);
        lips.m_aiVisemes.assign(Frames, 0);
        lips.m_aaiWeights.assign(Frames, {0, 40, 0, 0, 0, 0, 200, 0});
        Pack("VoiceLip_Generic", {{HashOfName("voice"), qkResourceKind::LipSync, WriteLipSync(lips)}});
        Pack("voicegen", {MakeStream("voice", 0.5)});
        Pack("VoiceS1G", {MakeStream("winter voice", 0.5)});
        Pack("test", ReadPackageFolder(HOUSE "/Tests/Veltra/Overlays/Package"));
        m_pxWorld = Load<CGameMode_World>(R"(
sectors:
  - name: World
    nodes:
      - {keyword: refpoint, name: Speaker, entityClass: WorldNodeTextHolderRefPoint}
      - keyword: overlayset
        name: Texts
        children: [{keyword: stringoverlay, name: Subtitle, width: 300, font: text}]
      - keyword: datatable
        name: Voices
        entityClass: Voice Manager
        rows:
          - {Voice DT Header: {line: 1, sound: voice}}
          - {Voice DT Header: {line: 2, sound: voice, subtitle: [common texts, HELLO]}}
          - {Voice DT Header: {line: 3, sound: nobody recorded it}}
          - {Voice DT Header: {line: 4, sound: winter voice, group: 7}}
          - {Voice DT Header: {line: 4000, sound: voice}}
      - keyword: datatable
        name: Says
        entityClass: Voice List
        rows: [{Voice List DT Header: {category: 7, line: 2}}, {Voice List DT Header: {category: 8, line: 1}}]
)");
        EXPECT_TRUE(m_pxWorld->IsRunning());
        Run(2);
    }

    // Tells by this letter when it is over.
    CSpeechOptions Tell(char letter, int priority = 0, bool queued = false) {
        return {.m_iPriority = priority, .m_bQueued = queued, .m_fnWhenOver = [this, letter] { m_sTold += letter; }};
    }

    Ref<CGameMode_World> m_pxWorld;
    std::string m_sTold;
};

}  // namespace

TEST_F(Speech, LinesFollowOneAnother) {
    EXPECT_TRUE(CPlayVoiceLine(1, Tell('a')));
    EXPECT_TRUE(CPlayVoiceLine(3, Tell('b', 0, true)));  // without a sound it is over when its turn comes
    EXPECT_TRUE(CPlayVoiceLine(2, Tell('c', 0, true)));
    // The voice lasts half a second, 30 frames. After 20 the first line still goes; after 55 it
    // has ended, the soundless one was passed over and the third is under way.
    Run(20);
    EXPECT_EQ(m_sTold, "");
    EXPECT_EQ(CGetPlayingLine(), 1);
    Run(35);
    EXPECT_EQ(m_sTold, "ab");
    EXPECT_EQ(CGetPlayingLine(), 2);
    Run(60);
    EXPECT_EQ(m_sTold, "abc");
    EXPECT_FALSE(CIsSpeaking());
}

TEST_F(Speech, TextAndMouthGoWithTheVoice) {
    auto& speaker = dynamic_cast<Speaker&>(*m_pxWorld->FindNode("Speaker"));
    const CVWorldNode* text = m_pxWorld->FindNode("Subtitle");
    CSetSeasonSubtitles("texts");
    EXPECT_TRUE(CPlayVoiceLine(2, {.m_xSpeaker = speaker.GetRef()}));
    Run(20);
    EXPECT_TRUE(text->Has(CVNodeVisible));
    Run(60);
    EXPECT_FALSE(text->Has(CVNodeVisible));
    EXPECT_TRUE(speaker.m_bSpoke);
    EXPECT_FLOAT_EQ(speaker.m_fWidest, 0.8f);
    EXPECT_EQ(speaker.m_aeStates, (std::vector{CSpeechEvent::Starts, CSpeechEvent::Goes, CSpeechEvent::Ends}));
    EXPECT_TRUE(CPlayVoiceLine(1));
    Run(20);
    EXPECT_FALSE(text->Has(CVNodeVisible)) << "that one has none";
}

TEST_F(Speech, ACityHasTextsOfItsOwn) {
    CSetSeasonSubtitles("texts");
    EXPECT_TRUE(CPlayVoiceLine(2));
    Run(20);
    EXPECT_EQ(dynamic_cast<CVWorldNodeStringOverlay*>(m_pxWorld->FindNode("Subtitle"))->GetText(), u"Good morning");
}

TEST_F(Speech, IsInterruptedByWhatMattersAsMuch) {
    // The waiting lines have a lower priority than this one, but they end with it when an equal
    // one interrupts: first the letter of the playing line, then the ten that waited.
    EXPECT_TRUE(CPlayVoiceLine(1, Tell('a', 2)));
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(CPlayVoiceLine(2, Tell('q', 0, true)));
    EXPECT_FALSE(CPlayVoiceLine(2, Tell('x', 4, true)));  // too many wait
    EXPECT_FALSE(CPlayVoiceLine(2, Tell('x', 1)));
    // 4000 has a row in the table and is refused all the same.
    for (int unknown : {-1, 0, 4000, CNoVoiceLine}) EXPECT_FALSE(CPlayVoiceLine(unknown, Tell('x', 4)));
    EXPECT_EQ(m_sTold, "");
    EXPECT_TRUE(CPlayVoiceLine(2, Tell('b', 2)));
    EXPECT_EQ(m_sTold, "aqqqqqqqqqq");
    EXPECT_EQ(CGetPlayingLine(), 2);
}

// A listener says the next line; that one stays when the rest is told.
TEST_F(Speech, ListenersGoOn) {
    EXPECT_TRUE(CPlayVoiceLine(1, {.m_fnWhenOver = [this] { EXPECT_TRUE(CPlayVoiceLine(2, Tell('b'))); }}));
    EXPECT_TRUE(CPlayVoiceLine(1, Tell('w', 0, true)));
    CStopSpeech();
    EXPECT_EQ(m_sTold, "w");
    EXPECT_EQ(CGetPlayingLine(), 2);
    Run(90);
    EXPECT_EQ(m_sTold, "wb");

    EXPECT_TRUE(CPlayRandomVoiceLine(m_pxWorld->FindNode("Says"), 7, Tell('l')));
    EXPECT_EQ(CGetPlayingLine(), 2);
    EXPECT_FALSE(CPlayRandomVoiceLine(m_pxWorld->FindNode("Says"), 9));
    // Leaving the world ends the line and still tells its listener; after that no line can be
    // started.
    m_pxWorld->QueueExit();
    Run(3);
    EXPECT_EQ(m_sTold, "wbl");
    EXPECT_FALSE(CPlayVoiceLine(1));
}

TEST_F(Speech, EndsWhenItsVoiceIsTakenAway) {
    EXPECT_FALSE(CPlayVoiceLine(4, Tell('x')));
    CVoiceGroup winter = CKeepVoices(7);
    EXPECT_TRUE(CPlayVoiceLine(4, Tell('a')));
    Run(10);
    // Dropping the handle takes the voices away. Only 15 of the 30 frames have passed by the
    // check, so the line can't have ended by itself.
    winter = nullptr;
    Run(5);
    EXPECT_EQ(m_sTold, "a");
    EXPECT_FALSE(CIsSpeaking());
}

// Whoever hears the end of such a line asks for it again at once.
TEST_F(Speech, LinesWithoutSoundDontHoldTheGame) {
    int count = 0;
    std::function<void()> again = [&] {
        if (++count < 100) CPlayVoiceLine(3, {.m_bQueued = true, .m_fnWhenOver = again});
    };
    again();
    Run(10);
    // One call is made directly and at most one more in each of the ten frames. Without that limit
    // the listener would ask on to 100 within a single frame.
    EXPECT_LE(count, 11);
    // Stopping calls the listener again; at 100 it asks for nothing more. It refers to locals of
    // this test and must not be left waiting when they are gone.
    count = 100;
    CStopSpeech();
}
