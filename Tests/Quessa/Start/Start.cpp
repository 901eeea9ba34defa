#include "Quessa/Start/Start.h"

#include "Console/Video.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StringTableWriter.h"

struct Thing : qkHeapObject<qkModule::User> {
    char m_sText[20] = "forgotten\n";
};

using Start = DiscTest;

TEST_F(Start, RunsFromItsBannerToTheLastReport) {
    Write("texts.gcp",
          WritePackage("texts", {{HashOfName("hello"), qkResourceKind::StringTable, WriteStringTable({})}}));
    for (bool leavesThings : {false, true}) {
        testing::internal::CaptureStdout();
        ASSERT_TRUE(qInit(0));
        qkCreateEvent("PAKLOADED");
        bool loaded = false;
        qkAddEventCallback("PAKLOADED", [&](const qkEvent&) { loaded = true; });
        auto package = qkLoadPackageAsync(nullptr, "texts", "PAKLOADED");
        while (!loaded) {
            Console::WaitForRetrace();
            qUpdate();
        }
        EXPECT_EQ(qkLoadPackageResources(*package, qkAllKinds, qkNoUserTag), 1);
        EXPECT_TRUE(qkFindResource(qkResourceKind::StringTable, "hello"));
        delete new Thing;
        auto forgotten = leavesThings ? std::make_unique<Thing>() : nullptr;
        if (!leavesThings) package.reset();
        qShutdown();
        EXPECT_FALSE(qkGenerateEvent("PAKLOADED"));

        std::string log = testing::internal::GetCapturedStdout();
        EXPECT_NE(log.find("\nQuessa Execution Log"), log.npos) << log;
        const char* leak = "       32 bytes [Default New in User] 'forgotten...........'";
        EXPECT_EQ(log.find(leak) != log.npos, leavesThings) << log;
        EXPECT_EQ(log.find("*** RESOURCE LEAKS DETECTED") != log.npos, leavesThings) << log;
        EXPECT_EQ(log.find("Resource list is clean") != log.npos, !leavesThings) << log;
    }
}

TEST_F(Start, StartsWholeOrNotAtAll) {
    EXPECT_FALSE(qInit(size_t(1) << 40, qkInitNoOutput));
    EXPECT_FALSE(qkGenerateEvent("_DiskError"));
    EXPECT_EQ(qkHeapFreeSpace(), 0u);
}
