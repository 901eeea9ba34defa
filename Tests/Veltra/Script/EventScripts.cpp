/*
 * Puts script actions into an event of a walker's animation and checks that they run once the walk
 * gets there. WriteScript turns YAML into the text form of the actions, PackWalker stores that
 * text in the arm's event, and LoadWalker loads a world with a prop that plays the walk and a node
 * that counts. Each test packs the walker before it loads the world.
 */
#include "Quessa/Kernel/Events.h"
#include "Tests/Quessa/Actor/Walker.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/ActorWriter.h"
#include "Tools/Worlds/RecordSource.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/RecordTokens.h"

class EventScripts : public WorldTest {
protected:
    // A walker whose arm does something in the tenth frame of its walk.
    void PackWalker(const std::string& text) {
        Walker walker;
        walker.AddSegment("walk", 0, 60);
        walker.m_xActor.m_axNodes[2].m_axEvents = {{.m_iFrame = 10, .m_bClient = true, .m_sText = text}};
        Pack("test", {{Name("walker"), qkResourceKind::Actor, WriteActor(walker.m_xActor)}});
    }
    // The text begins with the version, 1, and the actions follow as tokens of the same form.
    static std::string WriteScript(const std::string& source) {
        CVActionList actions;
        std::vector<Mention> mentions;
        ReadRecordSource("test", YAML::Load(source), actions, mentions);
        int32_t version = 1;
        std::vector<uint8_t> text;
        CVWriteTokens(text, CVTokenForm::Text, version);
        CVWriteTokens(text, CVTokenForm::Text, actions);
        return {text.begin(), text.end()};
    }
    Ref<CVMode_World> LoadWalker() {
        return Load(R"(
sectors:
  - nodes:
      - {keyword: refpoint, name: Sum}
      - {keyword: prop, name: Man, channelCount: 2, startAnimation: walk, meshes: [{name: walker}]}
)");
    }
};

TEST_F(EventScripts, RunWhenTheAnimationGetsThere) {
    PackWalker(
        WriteScript("[vaQuessaEvent: {event: Step, text: left}, vaIncrementNodeCounter: {node: Sum}, "
                    "vaDeleteNode: {node: Man}]"));
    std::string heard;
    qkCreateEvent("Step");
    qkAddEventCallback("Step", [&](const qkEvent& event) { heard += event.m_sText; });
    Ref<CVMode_World> world = LoadWalker();
    Run(30);
    char expected[30];
    // The text arrives with the hashes of the actor and of the node before it, as eight
    // hexadecimal digits each. That makes 8 + 1 + 8 + 1 + 4 = 22 characters, which fit the buffer
    // with their final zero.
    std::snprintf(expected, sizeof expected, "%08x %08x left", uint32_t(Name("walker")), uint32_t(Name("arm")));
    EXPECT_EQ(heard, expected);
    EXPECT_EQ(world->FindNode("Sum")->m_iCounter, 1);
    EXPECT_FALSE(world->FindNode("Man"));
}

TEST_F(EventScripts, AreLeftOutWhenDamaged) {
    std::string script = WriteScript("[vaIncrementNodeCounter: {node: Sum}]");
    // With half of its text gone the action can't be read whole. The world must still load and
    // run, and the counter stays at 0.
    PackWalker(script.substr(0, script.size() / 2));
    Ref<CVMode_World> world = LoadWalker();
    Run(30);
    EXPECT_EQ(world->FindNode("Sum")->m_iCounter, 0);
}
