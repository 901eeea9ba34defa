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
    std::string m_sPath;  // from the root
};

// A name that begins with '\' is looked for at the root alone.
std::optional<qkFoundFile> qkFindFile(std::string_view name);

// Opens a file by its path from the root.
std::unique_ptr<Console::DiscFile> qkOpenFile(std::string_view path);

// One turn of a loop that waits for the disc. The player is told meanwhile if it cannot be read.
void qkWaitForDisc();

// Waits until the bytes are there, and looks after disc errors and the reset button meanwhile. Empty when the read
// failed; short at the end of the file.
std::vector<uint8_t> qkReadFile(Console::DiscFile& file, uint32_t offset, uint32_t size);

// 0 when there is no such file.
uint32_t qkGetFileSizeByName(std::string_view name, bool searchPaths);
