// Navigation meshes as people write them: rectangles with a height. Those that touch are joined, and so are those of
// different meshes when there is only a step between them.
//   {keyword: navmesh, name: Paths, areas: [[-100, 0, 100, 400, 0], [100, 200, 300, 300, 0]]}
// Each is the least x and z, the greatest x and z, and the height. A sixth number tells how many times as far a step on
// it counts.
#pragma once

#include "Tools/Worlds/SourceTree.h"

// Puts vertices, edges and cells in place of all areas in the tree.
void MakeNavMeshes(SourceTree& tree);
