// What the packers' programs share: a source, the file to make of it, and errors told to whoever builds the disc.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <vector>

// The result for main().
int PackFile(int count, char** arguments,
             const std::function<std::vector<uint8_t>(const std::filesystem::path& source,
                                                      const std::filesystem::path& target)>& pack);
