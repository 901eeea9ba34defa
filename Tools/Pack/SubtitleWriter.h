// Writes subtitles: the counterpart of Quessa/Display/Movies/Subtitles.h.
#pragma once

#include <cstdint>
#include <vector>

#include "Quessa/Display/Movies/Subtitles.h"

std::vector<uint8_t> WriteSubtitles(const std::vector<qdSubtitleEvent>& subtitles);
