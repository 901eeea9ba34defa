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

using Program = std::map<std::string, fs::path>;  // types, and where each is defined

static void Add(Program& program, const fs::path& source) {
    for (const std::string& type : ListTypes(source)) {
        auto [first, isNew] = program.emplace(type, source);
        EXPECT_TRUE(isNew) << type << " is in " << first->second << " and in " << source;
    }
}

static std::vector<fs::path> ListSources(const char* folder) {
    std::vector<fs::path> sources;
    if (!fs::exists(fs::path(HOUSE) / folder)) return sources;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(fs::path(HOUSE) / folder)) {
        if (entry.path().extension() == ".cpp") sources.push_back(entry.path());
    }
    return sources;
}

TEST(LocalTypes, DontClash) {
    Program code;
    for (const char* floor : {"Console", "Quessa", "Veltra", "Game", "Tools"}) {
        for (const fs::path& source : ListSources(floor)) Add(code, source);
    }
    // Each folder of tests is a program together with all of the code.
    std::map<fs::path, Program> tests;
    for (const fs::path& source : ListSources("Tests")) {
        Add(tests.emplace(source.parent_path(), code).first->second, source);
    }
    EXPECT_FALSE(code.empty());
}
