// The files that people write and draw, and what each becomes in a package.
#pragma once

#include <filesystem>
#include <vector>

#include "Tools/Pack/PackageWriter.h"

// All files of a folder. The end of a file's name tells its kind; the rest is the entry's name:
//   girl.glb            actor "girl"
//   title.png          texture "title"
//   texts.us.text.yaml  string table "texts.us": keys with their texts
// A file package.yaml beside them may say more of each: "NAME.png: {SETTING: VALUE}".
// Errors name the file (std::runtime_error).
std::vector<PackedEntry> ReadPackageFolder(const std::filesystem::path& folder);
