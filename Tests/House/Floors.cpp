// A floor includes only itself and the floors below it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace fs = std::filesystem;

static const std::vector<std::string> s_asFloors = {"Console", "Quessa", "Veltra", "Game"};  // from below

static size_t FloorOf(const std::string& path) {
    return size_t(std::ranges::find(s_asFloors, path.substr(0, path.find('/'))) - s_asFloors.begin());
}

TEST(Floors, IncludeNothingAbove) {
    const std::string include = "#include \"";
    fs::path root = HOUSE;
    int files = 0;
    for (size_t floor = 0; floor < s_asFloors.size(); ++floor) {
        if (!fs::exists(root / s_asFloors[floor])) continue;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(root / s_asFloors[floor])) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            ++files;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                if (line.starts_with(include))
                    EXPECT_LE(FloorOf(line.substr(include.size())), floor) << entry.path() << line;
            }
        }
    }
    EXPECT_GT(files, 0);
}
