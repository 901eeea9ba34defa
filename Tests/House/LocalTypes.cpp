// Types that are local to a source stand in a nameless namespace. Without one, two of the same name in one program
// share the linker's copy of their functions, and memory breaks without a message.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

namespace fs = std::filesystem;

// The types that a source defines outside of its nameless namespace.
static std::set<std::string> ListTypes(const fs::path& source) {
    static const std::regex type("^(?:struct|class|enum class) (\\w+)(?: final)?(?: :[^;]*)? \\{.*");
    std::set<std::string> types;
    bool isLocal = false;
    std::ifstream file(source);
    for (std::string line; std::getline(file, line);) {
        std::smatch found;
        if (line == "namespace {") isLocal = true;
        if (line == "}  // namespace") isLocal = false;
        if (!isLocal && std::regex_match(line, found, type)) types.insert(found[1]);
    }
    return types;
}

// Each folder of tests is a program together with all of the code.
TEST(LocalTypes, DontClash) {
    std::map<std::string, fs::path> ofCode;
    auto compare = [&](const char* root, bool isCode) {
        if (!fs::exists(fs::path(HOUSE) / root)) return;
        std::map<std::string, fs::path> ofTests;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(fs::path(HOUSE) / root)) {
            if (entry.path().extension() != ".cpp") continue;
            std::string folder = isCode ? "" : entry.path().parent_path().string() + " ";
            for (const std::string& type : ListTypes(entry.path())) {
                if (ofCode.contains(type)) ADD_FAILURE() << type << ": " << ofCode[type] << " and " << entry.path();
                auto& first = (isCode ? ofCode : ofTests)[folder + type];
                if (!first.empty()) ADD_FAILURE() << type << ": " << first << " and " << entry.path();
                first = entry.path();
            }
        }
    };
    for (const char* floor : {"Console", "Quessa", "Veltra", "Game", "Tools"}) compare(floor, true);
    compare("Tests", false);
}
