#include "Console/Disc.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Console/Video.h"

namespace fs = std::filesystem;

struct Disc : testing::Test {
    fs::path m_xFolder = HOUSE "/build/tests/disc";

    void SetUp() override {
        fs::remove_all(m_xFolder);
        fs::create_directories(m_xFolder / "root/Packages");
        std::ofstream(m_xFolder / "root/Packages/City.gcp") << "0123456789";
        std::ofstream(m_xFolder / "secret.txt") << "secret";
        fs::create_symlink(m_xFolder / "secret.txt", m_xFolder / "root/link.txt");
        Console::SwitchOn({"--headless", "--disc", m_xFolder / "root"});
    }
};

TEST_F(Disc, OpensOnlyWhatLiesOnIt) {
    struct {
        std::string m_sPath;
        bool m_bOpens;
    } cases[] = {
        {"Packages/City.gcp", true},
        {"/packages//CITY.GCP", true},
        {"Packages", false},
        {"Packages/City.gcp/", true},
        {"Packages/Town.gcp", false},
        {"../secret.txt", false},
        {"link.txt", false},
        {m_xFolder / "secret.txt", false},
        {"", false},
        {"Packages/../Packages/City.gcp", false},
    };
    for (const auto& c : cases) EXPECT_EQ(Console::DiscFile::Open(c.m_sPath) != nullptr, c.m_bOpens) << c.m_sPath;
}

// Reads until the result is there; the retrace at which it came.
static std::pair<int, uint32_t> Read(Console::DiscFile& file, std::span<uint8_t> buffer, uint32_t offset) {
    std::optional<int> result;
    EXPECT_TRUE(file.Read(buffer, offset, [&](int bytes) { result = bytes; }));
    EXPECT_FALSE(file.Read(buffer, offset, [](int) {})) << "one read at a time";
    EXPECT_FALSE(result) << "the callback comes in a wait";
    while (!result) Console::Wait();
    return {*result, Console::GetRetraceCount()};
}

TEST_F(Disc, ReadsWhatIsThere) {
    auto file = Console::DiscFile::Open("Packages/City.gcp");
    ASSERT_TRUE(file);
    EXPECT_EQ(file->GetLength(), 10u);
    std::string buffer(6, ' ');
    std::span<uint8_t> bytes(reinterpret_cast<uint8_t*>(buffer.data()), buffer.size());
    EXPECT_EQ(Read(*file, bytes, 3).first, 6);
    EXPECT_EQ(buffer, "345678");
    EXPECT_EQ(Read(*file, bytes, 9).first, 1);
    EXPECT_EQ(Read(*file, bytes, 100).first, 0);

    int result = 0;
    file->Read(bytes, 0, [&](int answer) { result = answer; });
    file->Cancel();
    Console::Wait();
    EXPECT_EQ(result, Console::DiscFile::Cancelled);
    file->Read(bytes, 0, [&](int) { FAIL() << "nobody is left to hear it"; });
    file.reset();
    Console::Wait();
}

TEST_F(Disc, WaitsForTheCoverToClose) {
    for (int run = 0; run < 2; ++run) {
        Console::SwitchOn({"--headless", "--slow-disc", "--disc", m_xFolder / "root"});
        Console::FollowScript("frames 30\ncover open\nframes 30\ncover close");
        while (Console::GetRetraceCount() < 28) Console::Wait();
        auto file = Console::DiscFile::Open("Packages/City.gcp");
        ASSERT_TRUE(file);
        std::vector<uint8_t> buffer(10);
        EXPECT_EQ(Read(*file, buffer, 0), std::pair(10, 61u));
        EXPECT_EQ(Console::GetDriveStatus(), Console::DriveStatus::Ready);
    }
}
