// Draws what the collision tests see.
#pragma once

#include "Quessa/Collision/Mesh.h"
#include "Quessa/Display/Colour.h"

void CDrawShape(const qcShape& shape, const qColour& colour);
void CDrawMesh(const qcMeshInstance& mesh);  // each surface in its colour
