// Triangles as strips: each one after the first two corners costs one vertex more, not three.
#pragma once

#include <cstdint>
#include <vector>

// Takes corners by threes. What has no neighbour is a strip of its own.
std::vector<std::vector<uint16_t>> MakeStrips(const std::vector<uint16_t>& triangles);
