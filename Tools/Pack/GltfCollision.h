// Ground and walls from modelling programs as collision meshes.
#pragma once

#include <filesystem>

#include "Tools/Pack/CollisionMeshWriter.h"

// The names of the materials are those of the surfaces: default, water, snow, grass, dirt, wood, ice, concrete, stone,
// glass, metal, rubber, treacle, velcro, hair, marble, carpet, sand. "concrete one-sided" and its like push out to the
// front what is behind them. With pieces, each node of the file follows the node of an actor that stands at the same
// place in its tree; else they are all one.
CollisionPiece ReadGltfCollision(const std::filesystem::path& path, bool pieces);
