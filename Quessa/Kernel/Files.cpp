/*
 * Finds files by trying a name at several places in turn, and makes a read that reports through a
 * callback look like a plain call. The search mode decides where the root stands among the paths,
 * and the first place that opens wins.
 */
#include "Quessa/Kernel/Files.h"

#include <algorithm>

#include "Console/Console.h"
#include "Quessa/Kernel/Modules.h"
#include "Quessa/Kernel/Reset.h"

static qkSearchMode s_eMode = qkSearchMode::RootFirst;
static std::vector<std::string> s_asPaths;

void qkSetSearchPaths(qkSearchMode mode, std::vector<std::string> paths) {
    s_eMode = mode;
    s_asPaths = std::move(paths);
}

std::unique_ptr<Console::DiscFile> qkOpenFile(std::string_view path) {
    std::string place(path);
    std::ranges::replace(place, '\\', '/');
    return Console::DiscFile::Open(place);
}

// With the path "data" and the name "a.gcp", RootFirst gives "a.gcp" and then "data\a.gcp",
// PathsFirst the reverse, and PathsOnly just the second.
static std::vector<std::string> ListPlaces(const std::string& name) {
    if (name.starts_with('\\')) return {name};
    std::vector<std::string> places;
    for (const std::string& path : s_asPaths) places.push_back(path + "\\" + name);
    if (s_eMode == qkSearchMode::RootFirst) places.insert(places.begin(), name);
    if (s_eMode == qkSearchMode::PathsFirst) places.push_back(name);
    return places;
}

std::optional<qkFoundFile> qkFindFile(std::string_view name) {
    for (const std::string& place : ListPlaces(std::string(name))) {
        if (auto file = qkOpenFile(place)) return qkFoundFile{std::move(file), place};
    }
    return std::nullopt;
}

void qkWaitForDisc() {
    Console::Wait();
    g_xKernelModules.m_pfnReadPads();
    qkCheckDiskError();
    qkCheckReset();
}

std::vector<uint8_t> qkReadFile(Console::DiscFile& file, uint32_t offset, uint32_t size) {
    if (offset > file.GetLength()) return {};
    // At offset 900 of 1000 bytes, a request for 200 becomes 100. The check before it keeps the
    // subtraction from wrapping round.
    std::vector<uint8_t> data(std::min(size, file.GetLength() - offset));
    std::optional<int> result;
    // The callback writes to a local variable, so once the read has started this function must
    // stay until the result is there.
    if (!file.Read(data, offset, [&](int bytes) { result = bytes; })) return {};
    while (!result) qkWaitForDisc();
    // A negative result leaves the data empty.
    data.resize(size_t(std::max(*result, 0)));
    return data;
}

uint32_t qkGetFileSizeByName(std::string_view name, bool searchPaths) {
    if (searchPaths) {
        auto found = qkFindFile(name);
        return found ? found->m_pxFile->GetLength() : 0;
    }
    auto file = qkOpenFile(name);
    return file ? file->GetLength() : 0;
}
