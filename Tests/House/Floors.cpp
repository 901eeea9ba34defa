// A floor includes only itself and the floors below it, and so does each folder of engine and game.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace fs = std::filesystem;

// From below.
static const std::vector<std::string> s_asFloors = {
    "Console/",         "Quessa/Kernel/",  "Quessa/Maths/",  "Quessa/Input/",     "Quessa/Display/",
    "Quessa/Sound/",    "Quessa/Card/",    "Quessa/Actor/",  "Quessa/Collision/", "Quessa/Physics/",
    "Quessa/Start/",    "Veltra/Core/",    "Veltra/View/",   "Veltra/Resources/", "Veltra/Sound/",
    "Veltra/Modes/",    "Veltra/Records/", "Veltra/World/",  "Veltra/Overlays/",  "Veltra/Paths/",
    "Veltra/Physics/",  "Veltra/Effects/", "Veltra/Script/", "Veltra/Engine/",    "Game/World/",
    "Game/Save/",       "Game/Progress/",  "Game/Common/",   "Game/Menus/",       "Game/Cameras/",
    "Game/Characters/", "Game/Hub/",       "Game/Tasks/",    "Game/Shops/",       "Game/MiniGames/",
    "Game/Editors/",    "Game/Phone/",     "Game/Content/",  "Game/FrontEnd/",    "Game/"};

static size_t FloorOf(const std::string& path) {
    auto isIn = [&](const std::string& floor) { return path.starts_with(floor); };
    return size_t(std::ranges::find_if(s_asFloors, isIn) - s_asFloors.begin());
}

TEST(Floors, IncludeNothingAbove) {
    const std::string include = "#include \"";
    fs::path root = HOUSE;
    int files = 0;
    for (const char* house : {"Console", "Quessa", "Veltra", "Game"}) {
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root / house)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            ++files;
            size_t floor = FloorOf(fs::relative(entry.path(), root));
            EXPECT_LT(floor, s_asFloors.size()) << entry.path() << " stands in a folder without a floor";
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                if (line.starts_with(include))
                    EXPECT_LE(FloorOf(line.substr(include.size())), floor) << entry.path() << line;
            }
        }
    }
    EXPECT_GT(files, 0);
}
