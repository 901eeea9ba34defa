// Figures and things from modelling programs as actors.
#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "Quessa/Actor/ActorData.h"

struct ImportedActor {
    qaActorData m_xActor;
    std::vector<std::unique_ptr<qdTexture>> m_apxTextures;  // no more than their names
};

// Nodes keep their names, so that "motion" carries the figure along. Each animation becomes a segment of its name;
// those whose names differ only by a number at the end are variants of one movement. A texture has the name of its
// image. An animation may tell in its extras what happens meanwhile: events: [{frame, joint, script}].
std::unique_ptr<ImportedActor> ReadGltfActor(const std::filesystem::path& path);
