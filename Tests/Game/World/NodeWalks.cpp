/*
 * Walks a small tree of nodes to pin down what the walking helpers visit, switch off and find,
 * with or without the nodes beside the one they start from.
 */
#include "Game/World/NodeWalks.h"

#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Records/Classes/Effects.h"

using NodeWalks = WorldTest;

TEST_F(NodeWalks, ReachAllBelowAndBeside) {
    Ref<CVMode_World> world = Load(R"(
sectors: [{nodes: [{keyword: node, name: Rack, children: [{keyword: node, name: Coat, children: [
    {keyword: effect, name: Button, entityClass: {DefaultTrailParticleSystem: {}}}]}, {keyword: node, name: Hat}]},
    {keyword: node, name: Door}]}])");
    CVWorldNode *rack = world->FindNode("Rack"), *coat = world->FindNode("Coat");
    std::string seen;
    const auto see = [&](CVWorldNode& node) { seen += node.GetName() + " "; };
    EXPECT_EQ(CNodeForEach(rack, see), 4);
    EXPECT_EQ(seen, "Rack Coat Button Hat ");
    // With true the siblings are taken in too: Coat, Button and Hat make 3, and from Rack Door is
    // added to make 5.
    EXPECT_EQ(CNodeForEach(coat, see, true), 3);
    EXPECT_EQ(CNodeForEach(rack, see, true), 5);
    EXPECT_EQ(CNodeForEach(nullptr, see), 0);

    CNodeSetEnabledRecursive(coat, false);
    EXPECT_TRUE(rack->Has(CVNodeEnabled));
    EXPECT_FALSE(world->FindNode("Button")->Has(CVNodeEnabled));

    EXPECT_EQ(CNodeFindByTypeId<CECDefaultParticleSystem>(rack, false), world->FindNode("Button"));
    // With true only the exact class counts, so the effect is missed when asked for by its base
    // class.
    EXPECT_EQ(CNodeFindByTypeId<CECDefaultParticleSystem>(rack, true), nullptr);
    EXPECT_EQ(CNodeFindByTypeId<CECDefaultTrailParticleSystem>(rack, true), world->FindNode("Button"));
}
