// Shadows of volumes: while they are enabled, the meshes of nodes are volumes in which everything is darker. Those that
// are drawn between begin and fill darken the screen together.
#pragma once

#include <span>

#include "Quessa/Actor/ActorData.h"

void qaEnableStencilShadows();
void qaDisableStencilShadows();
void qaBeginStencilShadows();
void qaFillStencilShadows(int darkness);  // 0 to 128

// False when the mesh is to be drawn as ever.
bool qaRenderShadowVolume(const qaMeshBlock& mesh, std::span<const qdVertex> vertices);
