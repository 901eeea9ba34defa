/*
 * Checks records that two worlds use at once. A texture passes to the remaining world when its
 * first owner leaves, and goes when the last one releases it. References to nodes lead to each
 * world's own nodes, while plain values are the same for both.
 */
#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Records/Classes/Cameras.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/Resources/TextureResource.h"

struct CECSign : CECEntityClass {
    ECTextureRef m_pxPicture{"sign"};

    // Listing the field makes it known to the base class, which acquires and releases the texture.
    void Fields(CVFieldList& list) override { LIST(m_pxPicture); }
};

// Two worlds share a record, and the one that asked first leaves.
TEST_F(EngineTest, SharedRecordsKeepTheirResources) {
    CVMode first("First"), second("Second");
    CECSign sign;
    sign.AcquireResources(&first, {}, {});
    sign.AcquireResources(&second, {}, {});
    EXPECT_EQ(sign.m_pxPicture->GetOwner(), &first);

    sign.ReleaseResources(&first);
    m_pxEngine->m_xResources.RemoveOwner(first);
    ASSERT_TRUE(sign.m_pxPicture);
    EXPECT_EQ(sign.m_pxPicture->GetOwner(), &second);

    sign.ReleaseResources(&second);
    EXPECT_FALSE(sign.m_pxPicture);
}

// Each finds its own nodes there, whoever comes and goes; values hold for both.
TEST_F(WorldTest, SharedRecordsNameNodesOfTheirWorld) {
    auto load = [&](const std::string& name, int distance) {
        return Load(
            "sectors: [{nodes: [{keyword: refpoint, name: X}, {keyword: camera, name: C, entityClass: "
            "{shared DefaultVeltraFollowCamera: {targetNode: X, minDistance: " +
                std::to_string(distance) + "}}}]}]",
            name);
    };
    auto settings = [](CVMode_World& world) {
        return world.FindNode("C")->GetEntityClass<CECDefaultVeltraFollowCamera>();
    };
    Ref<CVMode_World> first = load("first", 10), second = load("second", 20);
    for (const auto& world : {first, second}) {
        EXPECT_EQ(settings(*world)->m_pxTargetNode.Get(), world->FindNode("X"));
        // The first world asked for 10, but the later load wrote 20 into the record that both
        // share.
        EXPECT_EQ(settings(*world)->m_fMinDistance, 20);
    }
    second->QueueExit();
    Run(2);
    // Drops the test's own reference after the world has left, so that nothing here keeps it
    // alive.
    second = nullptr;
    EXPECT_EQ(settings(*first)->m_pxTargetNode.Get(), first->FindNode("X"));
}
