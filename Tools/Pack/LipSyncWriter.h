// Writes lip-sync data: the counterpart of Quessa/Sound/LipSync.h.
#pragma once

#include "Console/Wav.h"
#include "Quessa/Sound/LipSync.h"

// A mouth that opens as far as the speech is loud, and shuts after each syllable.
void FollowSpeech(qsLipSync& lipSync, const Console::Wave& speech);

std::vector<uint8_t> WriteLipSync(const qsLipSync& lipSync);
