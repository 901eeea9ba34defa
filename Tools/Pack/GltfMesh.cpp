/*
 * Turns the primitives of a glTF mesh into materials, vertices and morph targets of a qaMeshBlock.
 * For each primitive the material is read first, since the vertex colours depend on whether it has
 * a texture; then the vertices are spread out into the corners of triangles and handed to a
 * qaMeshBuilder. Morph targets come last, because they need to know where the builder has put the
 * vertices of the file. What is read is added to the block and to a list of textures that the
 * caller holds.
 */
#include "Tools/Pack/GltfMesh.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "Tools/Pack/PackageWriter.h"

using namespace Gltf;

// Only what has a texture is drawn with twice its colour.
qColour GltfMeshReader::Surface::GetColour(const Row& light) const {
    // Light and material are multiplied as linear values and then brought to the sRGB curve; alpha
    // skips the curve. A linear 0.5 becomes about 0.735, which is 93 with a texture and 188
    // without one, while an alpha of 0.5 is 64 in both cases.
    auto part = [&](size_t i) {
        float value = std::clamp(light[i] * m_xColour[i], 0.0f, 1.0f);
        bool alpha = i == 3;
        if (!alpha) value = value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
        return uint8_t(std::lround(value * (m_bTextured || alpha ? 127 : 255)));
    };
    return {part(0), part(1), part(2), part(3)};
}

// The three strongest of the four.
static qaVertexBones BonesOf(const Row& joints, const Row& weights) {
    // The sort puts the strongest first and leaves equal ones in the file's order. What the fourth
    // had is shared out by dividing by the sum of the other three: 0.5, 0.3, 0.1 and 0.1 become
    // about 0.56, 0.33 and 0.11. A place without weight gets bone 0, whatever joint the file names
    // there.
    std::array<size_t, 4> order = {0, 1, 2, 3};
    std::ranges::stable_sort(order, std::greater{}, [&](size_t i) { return weights[i]; });
    float sum = weights[order[0]] + weights[order[1]] + weights[order[2]];
    if (sum <= 0) throw std::runtime_error("a vertex that hangs on no bone");
    qaVertexBones bones;
    for (size_t i = 0; i < 3; ++i) {
        bones.m_afWeights[i] = weights[order[i]] / sum;
        bones.m_aiBones[i] = weights[order[i]] > 0 ? uint8_t(joints[order[i]]) : 0;
    }
    return bones;
}

// Adds one material per primitive, even where the file names none, so that the index taken before
// the adding fits it. Whatever the description leaves out keeps the default of Surface: white and
// without a texture.
GltfMeshReader::Surface GltfMeshReader::ReadMaterial(const YAML::Node& primitive, qaMeshBlock& target) {
    constexpr int Clamped = 33071;
    Surface surface;
    qaDrawState& state = surface.m_xState;
    state.m_iMaterial = int(target.m_axMaterials.size());
    qaMaterial& material = target.m_axMaterials.emplace_back();
    if (!primitive["material"]) return surface;

    const YAML::Node description = m_xFile["materials"][primitive["material"].as<size_t>()];
    auto transparency = description["alphaMode"].as<std::string>("OPAQUE");
    if (transparency == "MASK") state.m_ePass = qaPassColourKeyed;
    if (transparency == "BLEND") state.m_ePass = qaPassAlpha;
    const YAML::Node look = description["pbrMetallicRoughness"];
    if (!look) return surface;
    surface.m_xColour = RowOf(look["baseColorFactor"], surface.m_xColour);
    if (!look["baseColorTexture"]) return surface;

    surface.m_bTextured = true;
    const YAML::Node texture = m_xFile["textures"][look["baseColorTexture"]["index"].as<size_t>()];
    auto name = m_xFile["images"][texture["source"].as<size_t>()]["name"].as<std::string>();
    // The list owns the texture and the material merely points to it. As each one is allocated by
    // itself, the pointer still holds when the list grows. Two primitives with the same image get
    // two textures with the same hash.
    material.m_apxTextures[0] = m_apxTextures.emplace_back(std::make_unique<qdTexture>()).get();
    material.m_apxTextures[0]->m_iNameHash = HashOfName(name);
    const YAML::Node sampler = texture["sampler"] ? m_xFile["samplers"][texture["sampler"].as<size_t>()] : YAML::Node();
    // Anything but clamping counts as repeating, also a missing sampler or a missing wrap mode,
    // which is read as 0.
    state.m_bRepeatS = sampler["wrapS"].as<int>(0) != Clamped;
    state.m_bRepeatT = sampler["wrapT"].as<int>(0) != Clamped;
    return surface;
}

void GltfMeshReader::Read(size_t mesh, qaMeshBlock& target) {
    constexpr int Triangles = 4;
    for (const YAML::Node& primitive : m_xFile["meshes"][mesh]["primitives"]) {
        if (primitive["mode"].as<int>(Triangles) != Triangles) throw std::runtime_error("a mesh not made of triangles");
        Surface surface = ReadMaterial(primitive, target);
        std::vector<qaFileVertex> vertices = ReadVertices(primitive["attributes"], surface);
        // The numbers start at 1, and AddMorphs takes the 1 off again to find the row in the file.
        for (size_t i = 0; primitive["targets"] && i < vertices.size(); ++i) vertices[i].m_iMorph = uint32_t(i + 1);
        if (!primitive["indices"]) throw std::runtime_error("a mesh without indices");
        std::vector<qaFileVertex> corners;
        // An index beyond the vertices throws here, through at.
        for (const Row& index : m_xFile.Read(primitive["indices"])) corners.push_back(vertices.at(size_t(index[0])));
        // In the mirror a triangle turns the other way round.
        for (size_t i = 0; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
        // Record numbers count within one primitive, so each primitive needs a builder of its own
        // for AddMorphs to look them up in the right rows.
        qaMeshBuilder builder(target);
        builder.Add(surface.m_xState, corners);
        if (primitive["targets"]) AddMorphs(primitive["targets"], builder, target.m_xMorphs);
    }
}

// A target tells for each vertex of the file how far it moves.
void GltfMeshReader::AddMorphs(const YAML::Node& targets, const qaMeshBuilder& builder, qaMorphs& morphs) const {
    if (targets.size() > std::tuple_size_v<Row>) throw std::runtime_error("more than 16 morph targets");
    for (const auto& [record, vertex] : builder.MorphedVertices()) morphs.m_aiVertices.push_back(vertex);
    morphs.m_axTargets.resize(std::max(morphs.m_axTargets.size(), targets.size()));
    for (size_t i = 0; i < morphs.m_axTargets.size(); ++i) {
        std::vector<Row> positions, normals;
        // A target that this primitive lacks, or that has no positions or normals, leaves the rows
        // empty; move then gives a default vector for each vertex, so positions and normals stay
        // equally long.
        if (i < targets.size() && targets[i]["POSITION"]) positions = m_xFile.Read(targets[i]["POSITION"]);
        if (i < targets.size() && targets[i]["NORMAL"]) normals = m_xFile.Read(targets[i]["NORMAL"]);
        for (const auto& [record, vertex] : builder.MorphedVertices()) {
            auto move = [&](const std::vector<Row>& rows) {
                return rows.empty() ? qmVector() : Point(rows.at(record - 1));
            };
            morphs.m_axTargets[i].m_axPositions.push_back(move(positions));
            morphs.m_axTargets[i].m_axNormals.push_back(move(normals));
        }
    }
}

// The positions set the number of vertices. Other attributes may be missing as a whole, but one
// that is there with fewer rows throws through at, as do joints without weights. Without colours
// the light is white, so the material's colour alone counts.
std::vector<qaFileVertex> GltfMeshReader::ReadVertices(const YAML::Node& attributes, const Surface& surface) const {
    auto read = [&](const char* name) {
        return attributes[name] ? m_xFile.Read(attributes[name]) : std::vector<Row>();
    };
    std::vector<Row> positions = read("POSITION"), normals = read("NORMAL"), colours = read("COLOR_0"),
                     coordinates = read("TEXCOORD_0"), joints = read("JOINTS_0"), weights = read("WEIGHTS_0");
    std::vector<qaFileVertex> vertices(positions.size());
    for (size_t i = 0; i < positions.size(); ++i) {
        qdVertex& vertex = vertices[i].m_xVertex;
        qmVector position = Point(positions[i]), normal = normals.empty() ? qmVector() : Point(normals.at(i));
        Row light = colours.empty() ? Row{1, 1, 1, 1} : colours.at(i);
        vertex = {position.x, position.y, position.z, normal.x, normal.y, normal.z, surface.GetColour(light)};
        if (!coordinates.empty()) vertex.u = coordinates.at(i)[0], vertex.v = coordinates.at(i)[1];
        if (!joints.empty()) vertices[i].m_xBones = BonesOf(joints.at(i), weights.at(i));
    }
    return vertices;
}
