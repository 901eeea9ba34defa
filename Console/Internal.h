// What the parts of the console tell each other. Nobody above includes this.
#pragma once

#include <filesystem>

namespace Console {

void SetDiscFolder(const std::filesystem::path& folder);

// Ends the reads that are under way and calls back.
void FinishReads();

}  // namespace Console
