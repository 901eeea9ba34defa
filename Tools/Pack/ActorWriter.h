// Writes actors: the counterpart of Quessa/Actor/ActorData.h.
#pragma once

#include "Quessa/Actor/ActorData.h"

// Of the textures only their names count. An actor has either a skin or meshes on its nodes.
std::vector<uint8_t> WriteActor(const qaActorData& actor);
