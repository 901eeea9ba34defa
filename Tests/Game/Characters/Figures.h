// What girls need to move in a test, from the disc's own models.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "Tools/Pack/ActorWriter.h"
#include "Tools/Pack/GltfActor.h"
#include "Tools/Pack/PackageWriter.h"

// Turning a model into an actor takes a second in this build, and nearly each test wants the same ones.
inline const std::vector<uint8_t>& ReadFigure(const std::string& model) {
    static std::map<std::string, std::vector<uint8_t>> s_axActors;
    std::vector<uint8_t>& actor = s_axActors[model];
    if (actor.empty()) actor = WriteActor(ReadGltfActor(HOUSE "/Disc/Packages/" + model + ".glb")->m_xActor);
    return actor;
}

// For the package of a test. More of them: "pets/pet_moves".
inline std::vector<PackedEntry> ReadFigures(const std::vector<std::string>& more = {}) {
    std::vector<std::string> models{"figures/figure_moves", "figures/m_character_g_pose_animations_gc",
                                    "figures/mirel_body"};
    models.insert(models.end(), more.begin(), more.end());
    std::vector<PackedEntry> entries;
    for (const std::string& model : models) {
        Name name = std::string_view(model).substr(model.find('/') + 1);
        entries.push_back({name, qkResourceKind::Actor, ReadFigure(model)});
    }
    return entries;
}

// A node that moves like a girl: what stands in a world's source behind its name and class.
inline constexpr const char* MovesLikeAGirl =
    ", usesLayers: yes, stepped: yes, channelCount: 24, animData: figure_moves, meshes: [{name: mirel_body}]";
