// Where the vertices of a mesh are at the moment: shaped by its morph targets and carried by its bones.
#pragma once

#include "Quessa/Actor/Actor.h"

// In the actor's space for a skin, else in that of the node. The node holds the weights of the morph targets. A mesh
// that nothing moves gives its own vertices, any other one writes them to "moved".
std::span<const qdVertex> qaPoseMesh(const qaMeshBlock& mesh, const qaActorInstance& instance,
                                     const qaNodeInstance& node, std::vector<qdVertex>& moved);

// The next drawing poses the instance's meshes anew.
void qaForgetPosedMeshes(qaActorInstance& instance);

// Moves the control points of a surface that hangs on bones.
void qaPosePatch(const qaPatch& patch, const qaActorInstance& instance);
