// What girls need to move in a test, from the disc's own models.
#pragma once

#include <string>
#include <vector>

#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/PackageWriter.h"

// For the package of a test. More of them: "pets/pet_moves".
inline std::vector<PackedEntry> ReadFigures(const std::vector<std::string>& more = {}) {
    std::vector<std::string> models{"figures/figure_moves", "figures/m_character_g_pose_animations_gc",
                                    "figures/mirel_body"};
    models.insert(models.end(), more.begin(), more.end());
    std::vector<PackedEntry> entries;
    for (const std::string& model : models) {
        auto imported = ReadGltfActor(HOUSE "/Disc/Packages/" + model + ".glb");
        Name name = std::string_view(model).substr(model.find('/') + 1);
        entries.push_back({name, qkResourceKind::Actor, WriteActor(imported->m_xActor)});
    }
    return entries;
}
