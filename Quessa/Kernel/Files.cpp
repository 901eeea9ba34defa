#include "Quessa/Kernel/Files.h"

#include <algorithm>

#include "Console/Console.h"

static qkSearchMode s_eMode = qkSearchMode::RootFirst;
static std::vector<std::string> s_asPaths;

void qkSetSearchPaths(qkSearchMode mode, std::vector<std::string> paths) {
    s_eMode = mode;
    s_asPaths = std::move(paths);
}

std::optional<qkFoundFile> qkFindFile(std::string_view name) {
    std::vector<std::string> places = s_asPaths;
    if (s_eMode == qkSearchMode::RootFirst) places.insert(places.begin(), "");
    if (s_eMode == qkSearchMode::PathsFirst) places.push_back("");
    for (std::string& place : places) {
        std::string path = place.empty() ? std::string(name) : place + "/" + std::string(name);
        std::ranges::replace(path, '\\', '/');
        if (auto file = Console::DiscFile::Open(path)) return qkFoundFile{std::move(file), path, place};
    }
    return std::nullopt;
}

std::vector<uint8_t> qkReadFile(Console::DiscFile& file, uint32_t offset, uint32_t size) {
    if (offset > file.GetLength()) return {};
    std::vector<uint8_t> data(std::min(size, file.GetLength() - offset));
    std::optional<int> result;
    if (!file.Read(data, offset, [&](int bytes) { result = bytes; })) return {};
    while (!result && !Console::IsClosing()) Console::Wait();
    if (!result) file.Cancel();
    data.resize(std::max(result.value_or(0), 0));
    return data;
}

uint32_t qkGetFileSizeByName(std::string_view name, bool searchPaths) {
    if (searchPaths) {
        auto found = qkFindFile(name);
        return found ? found->m_pxFile->GetLength() : 0;
    }
    auto file = Console::DiscFile::Open(name);
    return file ? file->GetLength() : 0;
}
