// Writes sound banks: the counterpart of Quessa/Sound/SoundBank.h.
#pragma once

#include "Quessa/Sound/SoundBank.h"

// Samples and other patches by their names.
std::vector<uint8_t> WriteSoundBank(const std::vector<std::unique_ptr<qsSoundPatch>>& patches);
