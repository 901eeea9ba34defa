// A floor includes only itself and the floors below it, and so does each folder of engine and game.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace fs = std::filesystem;

// From below. Folders that stand together don't include each other.
static const std::vector<std::vector<std::string>> s_asFloors = {
    {"Console/"},          {"Quessa/Kernel/"},
    {"Quessa/Maths/"},     {"Quessa/Input/"},
    {"Quessa/Display/"},   {"Quessa/Sound/"},
    {"Quessa/Card/"},      {"Quessa/Actor/"},
    {"Quessa/Collision/"}, {"Quessa/Physics/"},
    {"Quessa/Start/"},     {"Veltra/Core/"},
    {"Veltra/View/"},      {"Veltra/Resources/"},
    {"Veltra/Sound/"},     {"Veltra/Modes/"},
    {"Veltra/Records/"},   {"Veltra/World/"},
    {"Veltra/Overlays/"},  {"Veltra/Paths/"},
    {"Veltra/Physics/"},   {"Veltra/Effects/"},
    {"Veltra/Script/"},    {"Veltra/Engine/"},
    {"Game/World/"},       {"Game/Save/"},
    {"Game/Progress/"},    {"Game/Common/"},
    {"Game/Menus/"},       {"Game/Cameras/"},
    {"Game/Characters/"},  {"Game/Hub/"},
    {"Game/Tasks/"},       {"Game/Shops/", "Game/MiniGames/", "Game/Editors/", "Game/Phone/", "Game/Content/"},
    {"Game/FrontEnd/"},    {"Game/App/"},
    {"Game/Main.cpp"},
};

struct Place {
    // One past the last floor means that no floor was found. It compares higher than each real
    // floor, so an include from an unlisted folder is refused.
    size_t m_iFloor = s_asFloors.size();
    std::string m_sFolder;
};

// No listed beginning is the start of another, so the first match is the one match; the closing
// slash keeps a folder apart from one whose name merely goes on.
static Place Find(const std::string& path) {
    for (size_t floor = 0; floor < s_asFloors.size(); ++floor) {
        for (const std::string& folder : s_asFloors[floor]) {
            if (path.starts_with(folder)) return {floor, folder};
        }
    }
    return {};
}

TEST(Floors, IncludeNothingAbove) {
    // Only quoted includes at the very start of a line are looked at; those in angle brackets are
    // left out.
    const std::string include = "#include \"";
    fs::path root = HOUSE;
    int files = 0;
    for (const char* house : {"Console", "Quessa", "Veltra", "Game"}) {
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root / house)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            ++files;
            const Place own = Find(fs::relative(entry.path(), root));
            EXPECT_LT(own.m_iFloor, s_asFloors.size()) << entry.path() << " stands in a folder without a floor";
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                if (!line.starts_with(include)) continue;
                const Place other = Find(line.substr(include.size()));
                // A lower floor or the same folder will do. Game/Shops/ may include Game/Hub/, but
                // not Game/Phone/, which shares its floor without being its folder.
                EXPECT_TRUE(other.m_iFloor < own.m_iFloor || other.m_sFolder == own.m_sFolder) << entry.path() << line;
            }
        }
    }
    // A count of 0 would mean that not one include was checked, and the test would pass for
    // nothing.
    EXPECT_GT(files, 0);
}
