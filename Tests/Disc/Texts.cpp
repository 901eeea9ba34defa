/*
 * Compares the keys of the text files under Disc/Packages between languages, and sees to it that
 * no two real files share a name. Links are passed over in both tests.
 */
#include <yaml-cpp/yaml.h>

#include <filesystem>
#include <map>
#include <set>

namespace fs = std::filesystem;

static std::set<std::string> ListKeys(const fs::path& file) {
    std::set<std::string> keys;
    // A translation that is not there counts as empty, so all its keys are reported.
    if (!fs::exists(file)) return keys;
    for (const auto& text : YAML::LoadFile(file)) keys.insert(text.first.as<std::string>());
    return keys;
}

TEST(Texts, StandInAllLanguages) {
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator("Disc/Packages")) {
        std::string file = entry.path();
        size_t language = file.find(".uk");
        if (entry.is_symlink() || language == file.npos || !file.ends_with(".text.yaml")) continue;
        ++files;
        std::set<std::string> keys = ListKeys(file);
        for (const char* other : {".d", ".f"}) {
            // For example, "stringtable.uk.text.yaml" becomes "stringtable.d.text.yaml".
            std::string translated = std::string(file).replace(language, 3, other);
            std::vector<std::string> missing;
            // Finds keys that either side lacks; it needs sorted input, which std::set gives.
            std::ranges::set_symmetric_difference(keys, ListKeys(translated), std::back_inserter(missing));
            EXPECT_EQ(missing, std::vector<std::string>()) << "as against " << translated;
        }
    }
    // Otherwise the test would pass with nothing compared.
    EXPECT_GT(files, 0);
}

// Packages that have the same texts link to one file: a copy would be forgotten when they change.
TEST(Texts, StandInOneFile) {
    std::map<std::string, fs::path> known;
    for (const auto& entry : fs::recursive_directory_iterator("Disc/Packages")) {
        if (entry.is_symlink() || !entry.path().string().ends_with(".text.yaml")) continue;
        // The bare file name is the key, whatever the folder or content; emplace keeps the first
        // path for the message.
        auto [other, isNew] = known.emplace(entry.path().filename(), entry.path());
        EXPECT_TRUE(isNew) << entry.path() << " and " << other->second;
    }
}
