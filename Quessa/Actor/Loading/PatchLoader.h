// Reads the curved surfaces of an actor's meshes.
#pragma once

#include "Quessa/Actor/Loading/MeshLoader.h"

// The offset is that of the list, or 0. A skin's surfaces hang on the bones of one palette each.
std::vector<qaPatch> qaReadPatches(const qaMeshFile& file, uint32_t list,
                                   std::span<const std::span<const uint8_t>> palettes = {});
