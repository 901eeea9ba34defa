// What the parts of the console tell each other. Nobody above includes this.
#pragma once

#include <filesystem>

#include "Console/Clock.h"

namespace Console {

void SetDiscFolder(const std::filesystem::path& folder);

// Ends the reads that are under way and calls back.
void FinishReads();

// Sound goes to its device, whose own thread mixes it, or else follows the clock as far as it has come at each call.
// The recording is a WAV file, or empty. Without a start it follows the clock as well.
void StartSound(bool device, const std::filesystem::path& recording);
void AdvanceSound(Ticks now);
void StopSound();

}  // namespace Console
