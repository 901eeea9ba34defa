// Writes actors: the counterpart of Quessa/Actor/ActorData.h.
#pragma once

#include "Quessa/Actor/ActorData.h"
#include "Quessa/Kernel/ByteWriter.h"

// Of the textures only their names count. An actor has either a skin or meshes on its nodes.
std::vector<uint8_t> WriteActor(const qaActorData& actor);

// As it stands in meshes without bones.
void WriteVertex(ByteWriter& file, const qaMeshBlock& mesh, uint16_t index);
