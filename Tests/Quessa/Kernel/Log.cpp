#include "Quessa/Kernel/Log.h"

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
        std::filesystem::remove(file);
        testing::internal::CaptureStdout();
        qkOpenLog(c.m_iFlags);
        qkPrintf("%d%%\n", 100);
        qkAlert("trouble");
        std::string reported = testing::internal::GetCapturedStdout();
        EXPECT_EQ(reported.ends_with("\n100%\nqkAlert: trouble"), c.m_bReports) << reported;
        EXPECT_EQ(reported.starts_with("\n-----------------------------------------\nQuessa Execution Log"),
                  c.m_bReports);
        std::ostringstream written;
        written << std::ifstream(file).rdbuf();
        EXPECT_EQ(written.str(), c.m_bWritesFile ? reported : "");
    }
    qkOpenLog(qkInitNoLogFile);
}
