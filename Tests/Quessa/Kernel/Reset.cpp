/*
 * Checks what the kernel does about disc errors and reset requests. Both are raised as events, and
 * scripts open the cover, take out the disc or press the button meanwhile.
 */
#include "Quessa/Kernel/Reset.h"

#include "Console/Video.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Modules.h"
#include "Tests/Quessa/Kernel/Disc.h"

using Reset = DiscTest;

TEST_F(Reset, TellsThePlayerOfDiscErrorsUntilTheyAreMended) {
    Write("file", {1, 2, 3});
    auto file = qkOpenFile("file");
    std::string told;
    // Static, because the hook below is a lambda without captures.
    static int s_iCloses;
    s_iCloses = 0;
    g_xKernelModules.m_pfnCloseStreams = [] { ++s_iCloses; };
    qkCreateEvent("_DiskError");
    qkAddEventCallback("_diskerror", [&](const qkEvent& event) {
        ASSERT_EQ(event.m_sText.size(), 1u);
        // The text is one byte with the number itself, so 1 becomes '1'. Repeats of a status are
        // dropped.
        char status = char('0' + event.m_sText[0]);
        if (!told.ends_with(status)) told += status;
        // A check from within the event returns false and doesn't raise it again.
        EXPECT_FALSE(qkCheckDiskError());
    });
    Console::FollowScript("cover open\nframes 5\ndisc out\ncover close\nframes 5\ndisc in");
    Console::WaitForRetrace();
    // The read lasts until the disc is back. From offset 1 only two of the 100 bytes exist.
    EXPECT_EQ(qkReadFile(*file, 1, 100), (std::vector<uint8_t>{2, 3}));
    EXPECT_EQ(told, "12");
    EXPECT_GT(s_iCloses, 0) << "music begins anew";
    g_xKernelModules = {};
    EXPECT_FALSE(qkCheckDiskError());
    qkDeleteEvent("_DiskError");
}

TEST_F(Reset, ComesWhenTheButtonIsLetGo) {
    int resets = 0;
    qkCreateEvent("_Reset");
    qkAddEventCallback("_Reset", [&](const qkEvent& event) {
        ++resets;
        EXPECT_EQ(event.m_sText, "0");
    });
    EXPECT_FALSE(qkCheckReset());
    Console::FollowScript("reset");
    int pressed = 0;
    for (int frame = 0; frame < 10; ++frame) {
        Console::WaitForRetrace();
        pressed += qkCheckReset();
    }
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(resets, 1);
    EXPECT_TRUE(qkCheckReset(qkResetRequest::Restart));
    qkDeleteEvent("_Reset");
    // With nobody listening any more, the request ends the program, with a code for each kind.
    EXPECT_EXIT(qkCheckReset(qkResetRequest::Restart), testing::ExitedWithCode(4), "");
    EXPECT_EXIT(qkCheckReset(qkResetRequest::Menu), testing::ExitedWithCode(5), "");
}
