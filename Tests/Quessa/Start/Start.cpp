/*
 * Starts and shuts down the whole library twice, once tidily and once with things left behind, and
 * reads from the captured output whether the report at shutdown tells the two runs apart. In
 * between, a small package with a text table, a texture and a sample is loaded, so that there are
 * resources to give back or to leak. The last test asks for far too much memory and expects a
 * failed start to leave nothing behind.
 */
#include "Quessa/Start/Start.h"

#include "Console/Video.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/SampleWriter.h"
#include "Tools/Pack/StringTableWriter.h"
#include "Tools/Pack/TextureWriter.h"

struct Thing : qkHeapObject<qkModule::User> {
    // The newline and the ten zeros after it appear as eleven dots in the expected report.
    char m_sText[20] = "forgotten\n";
};

using Start = DiscTest;

TEST_F(Start, RunsFromItsBannerToTheLastReport) {
    Write("things.gcp",
          WritePackage("things", {{HashOfName("hello"), qkResourceKind::StringTable, WriteStringTable({})},
                                  {HashOfName("dot"), qkResourceKind::Texture, WriteTexture({1, 1, {{}}})},
                                  {HashOfName("beep"), qkResourceKind::Sample, WriteSample({8000, 1, {1, 2}}, {})}}));
    for (bool leavesThings : {false, true}) {
        testing::internal::CaptureStdout();
        ASSERT_TRUE(qInit(0));
        qkCreateEvent("PAKLOADED");
        bool loaded = false;
        qkAddEventCallback("PAKLOADED", [&](const qkEvent&) { loaded = true; });
        auto package = qkLoadPackageAsync(nullptr, "things", "PAKLOADED");
        // Loading goes on only while frames pass; the event's callback ends the loop.
        while (!loaded) {
            Console::WaitForRetrace();
            qUpdate();
        }
        EXPECT_EQ(qkLoadPackageResources(*package, qkAllKinds, qkNoUserTag), 3);
        EXPECT_TRUE(qkFindResource(qkResourceKind::StringTable, "hello"));
        std::unique_ptr<Thing> forgotten;
        {
            qkHeapName name("ATTIC");
            delete new Thing;
            if (leavesThings) forgotten = std::make_unique<Thing>();
        }
        // In the second run the package and the forgotten thing are still held when qShutdown
        // makes its report.
        if (!leavesThings) package.reset();
        qShutdown();
        EXPECT_FALSE(qkGenerateEvent("PAKLOADED"));

        std::string log = testing::internal::GetCapturedStdout();
        EXPECT_NE(log.find("\nQuessa Execution Log"), log.npos) << log;
        for (const char* leak :
             {"       32 bytes [ATTIC New in User] 'forgotten...........'", "[Default New in qKernel]",
              "[Default New in qDisplay]", "[Default New in qSound]", "*** RESOURCE LEAKS DETECTED"}) {
            EXPECT_EQ(log.find(leak) != log.npos, leavesThings) << leak << log;
        }
        EXPECT_EQ(log.find("Resource list is clean") != log.npos, !leavesThings) << log;
    }
}

TEST_F(Start, StartsWholeOrNotAtAll) {
    // 2 to the power of 40 bytes is a whole tebibyte.
    EXPECT_FALSE(qInit(size_t(1) << 40, qkInitNoOutput));
    EXPECT_FALSE(qkGenerateEvent("_DiskError"));
    EXPECT_EQ(qkHeapFreeSpace(), 0u);
}
