/*
 * Recolours the vertices of an imported actor according to its settings. For each mesh it first
 * works out from the triangles how much snow can lie at each vertex, then goes through the
 * primitives, whose textures select new colours and the amount of snow. New colour comes first,
 * snow covers it, and the light tints both. The result replaces the colours in the mesh, so a
 * second run would start from the already changed ones.
 */
#include "Tools/Pack/Season.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <stdexcept>

#include "Tools/Pack/PackageWriter.h"

namespace {

using Shade = std::array<float, 3>;

struct Season {
    Shade m_xLight;
    std::map<std::string, std::vector<Shade>> m_axColours;
    std::map<std::string, float> m_afSnow;
    float m_fOtherSnow;
};

Shade Mix(const Shade& a, const Shade& b, float part) {
    return {std::lerp(a[0], b[0], part), std::lerp(a[1], b[1], part), std::lerp(a[2], b[2], part)};
}

// Returns the entry whose name hashes to that of the texture, or null if there is none or the
// surface has no texture. The pointer leads into the table, so it holds only as long as the table
// does.
template <class T>
const T* Find(const std::map<std::string, T>& table, const qdTexture* texture) {
    for (const auto& [name, value] : table) {
        if (texture && texture->m_iNameHash == HashOfName(name)) return &value;
    }
    return nullptr;
}

// Waves between the first and the last colour, so that trees differ, but not the sides of one.
Shade Pick(const std::vector<Shade>& colours, const qdVertex& vertex) {
    float wave = std::sin(vertex.x * 0.007f + 1) * std::sin(vertex.z * 0.006f + 2) * 0.5f + 0.5f;
    // With three colours a wave of 0.75 gives 1.5, halfway between the second and the third. The
    // list must not be empty, which ApplySeason checks; a single colour is mixed with itself.
    float place = wave * float(colours.size() - 1);
    auto first = std::min(size_t(place), colours.size() - 1);
    return Mix(colours[first], colours[std::min(first + 1, colours.size() - 1)], place - float(first));
}

// How much of the snow stays at each vertex: what is round has ever less of it on its way down, an edge ends it.
std::vector<float> FindSnow(const qaMeshBlock& mesh) {
    auto place = [&](size_t index) {
        const qdVertex& vertex = mesh.m_axVertices[index];
        return std::array{vertex.x, vertex.y, vertex.z};
    };
    auto side = [&](uint16_t from, uint16_t to) {
        auto [x, y, z] = place(from);
        auto [u, v, w] = place(to);
        return qmVector{u - x, v - y, w - z};
    };
    std::vector<qmVector> normals(mesh.m_axVertices.size());
    // Keyed by position, not index, because vertices that differ only in colour or texture place
    // are separate in the mesh but lie on the same surface.
    std::map<std::array<float, 3>, std::vector<qmVector>> meeting;
    for (size_t i = 0; i + 2 < mesh.m_aiIndices.size(); i += 3) {
        const uint16_t* corners = &mesh.m_aiIndices[i];
        qmVector normal = qmVectorNormalise(qmCross(side(corners[0], corners[1]), side(corners[0], corners[2])));
        for (int c = 0; c < 3; ++c) {
            // If triangles share a vertex, the last one decides which side the vertex belongs to.
            normals[corners[c]] = normal;
            meeting[place(corners[c])].push_back(normal);
        }
    }
    std::vector<float> snow;
    for (size_t i = 0; i < normals.size(); ++i) {
        constexpr float Edge = 0.5f, Steep = 0.22f, Flat = 0.62f;
        qmVector sum = {};
        for (const qmVector& normal : meeting[place(i)]) {
            // Only sides less than 60 degrees from the vertex's own count. A roof and a wall that
            // meet at a right angle therefore keep their own normals, while a rounded surface is
            // smoothed.
            if (qmDot(normal, normals[i]) > Edge) sum = sum + normal;
        }
        // No snow up to a slope whose normal has a y of 0.22, half of it at 0.42 and all from 0.62
        // on.
        snow.push_back(std::clamp((qmVectorNormalise(sum).y - Steep) / (Flat - Steep), 0.0f, 1.0f));
    }
    return snow;
}

void Apply(const Season& season, qaMeshBlock& mesh) {
    // Primitives may share vertices. Without this mark a shared one would be tinted repeatedly; as
    // it is, the first primitive to reach it decides its colour.
    std::vector<bool> isDone(mesh.m_axVertices.size());
    const std::vector<float> lying = FindSnow(mesh);
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        const qdTexture* texture = mesh.m_axMaterials[size_t(primitive.m_iMaterial)].m_apxTextures[0];
        const std::vector<Shade>* colours = Find(season.m_axColours, texture);
        // A texture's own value wins even if it is 0, which keeps that texture free of the snow
        // that falls on the rest.
        const float *ownSnow = Find(season.m_afSnow, texture), snow = ownSnow ? *ownSnow : season.m_fOtherSnow;
        // Full brightness in a vertex colour is 127 under a texture and 255 without one, so a
        // textured vertex can have a light of about 2.
        const float white = texture ? 127 : 255;
        for (uint32_t i = 0; i < primitive.m_iIndexCount; ++i) {
            uint16_t index = mesh.m_aiIndices[primitive.m_iFirstIndex + i];
            if (isDone[index]) continue;
            isDone[index] = true;

            qdVertex& vertex = mesh.m_axVertices[index];
            auto& [red, green, blue, alpha] = vertex.m_xColour;
            Shade colour = {float(red), float(green), float(blue)};
            float light = std::max({red, green, blue}) / white;
            constexpr float DarkLeaves = 1.7f;
            // The old brightness survives as shading but is raised, so a light of about 0.59
            // already shows the new colour in full. Under a texture with light 0.5, a red of 230
            // becomes 230 * 0.85 * 127 / 255, about 97.
            if (colours) colour = Mix({}, Pick(*colours, vertex), std::min(light * DarkLeaves, 1.0f) * white / 255);
            // Shadows show only faintly on snow: under a texture it ranges from about 108 at light
            // 0 to 159 at light 1.
            float brightness = white * (0.85f + 0.4f * light);  // of snow that lies there
            colour = Mix(colour, {brightness, brightness, brightness}, snow * lying[index]);
            // Clamped only after the tint, so that snow brighter than 255 can still be dimmed into
            // range. Alpha keeps its value.
            auto part = [&](size_t c) { return uint8_t(std::clamp(colour[c] * season.m_xLight[c], 0.0f, 255.0f)); };
            red = part(0), green = part(1), blue = part(2);
        }
    }
}

}  // namespace

void ApplySeason(ImportedActor& actor, Settings& settings) {
    Season season;
    season.m_xLight = settings.Get("light", Shade{1, 1, 1});
    season.m_axColours = settings.Get("colours", season.m_axColours);
    for (const auto& [texture, colours] : season.m_axColours) {
        // Pick takes the last place as the size minus one, which an empty list does not have.
        if (colours.empty()) throw std::runtime_error("no colours for " + texture);
    }
    season.m_afSnow = settings.Get("snow", season.m_afSnow);
    season.m_fOtherSnow = settings.Get("other snow", 0.0f);
    for (qaActorNode& node : actor.m_xActor.m_axNodes) {
        if (node.m_pxMesh) Apply(season, *node.m_pxMesh);
    }
}
