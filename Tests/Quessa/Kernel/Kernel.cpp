#include "Quessa/Kernel/Kernel.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Heap.h"

struct Thing : qkHeapObject<qkModule::User> {
    char m_sText[20] = "forgotten\n";
};

TEST(Kernel, TellsAtItsEndWhatWasLeftBehind) {
    for (int start = 0; start < 2; ++start) {
        testing::internal::CaptureStdout();
        ASSERT_TRUE(qInit(0));
        delete new Thing;
        new Thing;
        EXPECT_TRUE(qkGenerateEvent("_diskerror"));
        qShutdown();
        EXPECT_FALSE(qkGenerateEvent("_diskerror"));
        std::string log = testing::internal::GetCapturedStdout();
        for (const char* line : {"\nQuessa Execution Log", "Resource list is clean\n",
                                 "       32 bytes [Default New in User] 'forgotten.........."}) {
            EXPECT_TRUE(log.find(line) != std::string::npos) << line << "\nis not in\n" << log;
        }
    }
}

TEST(Kernel, StartsWholeOrNotAtAll) {
    EXPECT_FALSE(qInit(size_t(1) << 40, qkInitNoOutput));
    EXPECT_FALSE(qkGenerateEvent("_DiskError"));
    EXPECT_EQ(qkHeapFreeSpace().m_iFree, 0u);
}
