// Writes sets: the counterpart of Quessa/Actor/SetGrid.h.
#pragma once

#include "Quessa/Actor/SetGrid.h"

// Puts each triangle of the meshes into the cell in which its middle lies. The numbers are cells along x, y and z.
qaSetGrid CutIntoCells(const qaActorData& scene, const std::array<int, 3>& numbers);

std::vector<uint8_t> WriteSetGrid(const qaSetGrid& set, const std::array<int, 3>& numbers);
