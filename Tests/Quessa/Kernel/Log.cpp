/*
 * Checks where log text goes: to standard output, to debugLog.txt or to a further file. The open
 * log is global, so the tests that open one finish with a log that writes no file, before their
 * folder is removed.
 */
#include "Quessa/Kernel/Log.h"

#include <regex>

#include "Quessa/Kernel/Kernel.h"
#include "Tests/Quessa/Kernel/Disc.h"

using Log = DiscTest;

TEST_F(Log, GoesWhereTheFlagsSay) {
    struct {
        uint32_t m_iFlags;
        bool m_bReports, m_bWritesFile;
    } cases[] = {{qkInitDefault, true, true}, {qkInitNoLogFile, true, false}, {qkInitNoOutput, false, false}};
    std::filesystem::path file = m_xFolder / "debugLog.txt";
    Console::SwitchOn({"--headless", "--out", m_xFolder});
    for (const auto& c : cases) {
        // Otherwise a case that writes no file would find the one of the case before.
        std::filesystem::remove(file);
        testing::internal::CaptureStdout();
        // Opened within the capture, because opening prints the heading that is compared below.
        qkOpenLog(c.m_iFlags);
        qkPrintf("%d%%\n", 100);
        qkAlert("trouble");
        std::string reported = testing::internal::GetCapturedStdout();
        EXPECT_EQ(reported.ends_with("\n100%\nqkAlert: trouble"), c.m_bReports) << reported;
        EXPECT_EQ(reported.starts_with("\n-----------------------------------------\nQuessa Execution Log"),
                  c.m_bReports);
        std::ostringstream written;
        written << std::ifstream(file).rdbuf();
        // A missing file reads as empty, and a written one has to match the output to the letter.
        EXPECT_EQ(written.str(), c.m_bWritesFile ? reported : "");
    }
    qkOpenLog(qkInitNoLogFile);
}

TEST_F(Log, CanHaveFurtherFiles) {
    Console::SwitchOn({"--headless", "--out", m_xFolder});
    testing::internal::CaptureStdout();
    qkOpenLog(qkInitDefault);
    auto log = qkCreateLogFile("other.txt", true);
    // Text now goes to this file as well as to the output, until null brings back the usual log.
    qkSetLog(log);
    qkPrintf("there\n");
    qkSetLog(nullptr);
    qkPrintf("here\n");
    EXPECT_FALSE(qkCreateLogFile("no/such/folder.txt"));
    EXPECT_TRUE(
        testing::internal::GetCapturedStdout().ends_with("there\nhere\nUnable to create: no/such/folder.txt\n"));
    // Lets go of the file, so that its text is complete before it is read.
    log = nullptr;
    std::string line;
    std::getline(std::ifstream(m_xFolder / "other.txt"), line);
    // The date and time stand only in the file, not in the output.
    EXPECT_TRUE(std::regex_match(line, std::regex("(\\d\\d/){2}\\d\\d (\\d\\d:){2}\\d\\d there"))) << line;
    qkOpenLog(qkInitNoLogFile);
}

TEST(Verbosity, ComesBackAfterAnother) {
    const qkVerbosity before = qkGetVerboseLevel();
    {
        // Holds for this block; its destructor puts the former level back.
        qkVerboseLevel quiet({2, 8, 0});
        EXPECT_EQ(qkGetVerboseLevel().m_iMask, 8u);
    }
    EXPECT_EQ(qkGetVerboseLevel(), before);
}
