// Files on the disc, found along the search paths. Both '\' and '/' part folders.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Console/Disc.h"

enum class qkSearchMode { RootFirst, PathsFirst, PathsOnly };
void qkSetSearchPaths(qkSearchMode mode, std::vector<std::string> paths);

struct qkFoundFile {
    std::unique_ptr<Console::DiscFile> m_pxFile;
    std::string m_sPath;        // as it opened
    std::string m_sSearchPath;  // where it was found; empty for the root
};
std::optional<qkFoundFile> qkFindFile(std::string_view name);

// Waits until the bytes are there. Empty when the read failed; short at the end of the file.
std::vector<uint8_t> qkReadFile(Console::DiscFile& file, uint32_t offset, uint32_t size);

// 0 when there is no such file.
uint32_t qkGetFileSizeByName(std::string_view name, bool searchPaths);
