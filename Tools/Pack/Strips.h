// Triangles as strips: each one after the first two corners costs one vertex more, not three.
#pragma once

#include <cstdint>
#include <vector>

// Takes corners by threes. Strips are joined by triangles without area.
std::vector<uint16_t> MakeStrip(const std::vector<uint16_t>& triangles);
