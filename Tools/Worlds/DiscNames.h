// Whether the disc has the pictures, models, movements, texts and sounds that a world names.
#pragma once

#include "Tools/Worlds/WorldSource.h"

// Errors name file and line (std::runtime_error).
void CheckDiscNames(const WorldFile& world, const std::string& file, const std::vector<Mention>& mentions);
