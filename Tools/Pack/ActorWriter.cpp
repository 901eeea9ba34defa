#include "Tools/Pack/ActorWriter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <set>
#include <span>

#include "Quessa/Actor/Loading/MeshLoader.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tools/Pack/Strips.h"

static void WriteVector(ByteWriter& file, const qmVector& vector) {
    file.Write(vector.x);
    file.Write(vector.y);
    file.Write(vector.z);
}

void WriteVertex(ByteWriter& file, const qaMeshBlock& mesh, uint16_t index, const std::vector<uint8_t>& palette) {
    const qdVertex& vertex = mesh.m_axVertices[index];
    WriteVector(file, {vertex.x, vertex.y, vertex.z});
    if (!mesh.m_axBones.empty()) {
        const qaVertexBones& bones = mesh.m_axBones[index];
        for (float weight : bones.m_afWeights) file.Write(weight);
        auto slot = [&](uint8_t bone) { return uint8_t((std::ranges::find(palette, bone) - palette.begin()) * 3); };
        for (uint8_t bone : bones.m_aiBones) file.Write(slot(bone));
        file.Write(slot(bones.m_aiBones[0]));
    }
    WriteVector(file, {vertex.nx, vertex.ny, vertex.nz});
    for (uint8_t part : {vertex.m_xColour.r, vertex.m_xColour.g, vertex.m_xColour.b, vertex.m_xColour.a})
        file.Write(part);
    file.Write(vertex.u);
    file.Write(vertex.v);
}

namespace {

constexpr uint32_t HeaderSize = 0xf4, NodeSize = 0x134, SegmentSize = 36;

// ---- Keys

// Values become parts of the way from the least to the greatest of their axis.
template <size_t Size>
class Quantiser {
public:
    using Values = std::array<float, Size>;

    explicit Quantiser(const std::vector<Values>& keys) {
        if (keys.empty()) return;
        Values most = m_afLeast = keys[0];
        for (const Values& key : keys) {
            for (size_t i = 0; i < Size; ++i) {
                m_afLeast[i] = std::min(m_afLeast[i], key[i]);
                most[i] = std::max(most[i], key[i]);
            }
        }
        for (size_t i = 0; i < Size; ++i) m_afScale[i] = (most[i] - m_afLeast[i]) / 65535;
    }

    void WriteRange(ByteWriter& file, size_t offsets, size_t scales) const {
        for (size_t i = 0; i < Size; ++i) {
            file.WriteAt(offsets + i * 4, m_afLeast[i]);
            file.WriteAt(scales + i * 4, m_afScale[i]);
        }
    }

    void WriteKey(ByteWriter& file, uint16_t frame, const Values& key) const {
        file.Write(frame);
        for (size_t i = 0; i < Size; ++i) {
            float part = m_afScale[i] == 0 ? 0 : std::round((key[i] - m_afLeast[i]) / m_afScale[i]);
            file.Write(uint16_t(std::clamp(part, 0.0f, 65535.0f)));
        }
    }

private:
    Values m_afLeast{}, m_afScale{};
};

template <size_t Size, class T, class Split>
void WriteTrack(ByteWriter& file, const qaTrack<T>& track, size_t offsets, size_t scales, size_t count, size_t keys,
                Split split) {
    if (track.IsEmpty()) return;
    std::vector<std::array<float, Size>> values;
    for (const T& value : track.m_axValues) values.push_back(split(value));
    Quantiser<Size> quantiser(values);
    quantiser.WriteRange(file, offsets, scales);
    file.WriteAt(count, uint16_t(values.size()));
    file.Align(4);
    file.WriteAt(keys, file.Position());
    for (size_t i = 0; i < values.size(); ++i) quantiser.WriteKey(file, track.m_aiFrames[i], values[i]);
}

void WriteVectorTrack(ByteWriter& file, size_t start, const qaVectorTrack& track) {
    WriteTrack<3>(file, track, start, start + 16, start + 12, start + 28, [](const qmVector& v) {
        return std::array{v.x, v.y, v.z};
    });
}

void WriteQuatTrack(ByteWriter& file, size_t start, const qaQuatTrack& track) {
    WriteTrack<4>(file, track, start + 16, start + 32, start, start + 4, [](const qmQuat& q) {
        return std::array{q.x, q.y, q.z, q.w};
    });
}

// ---- Meshes

// Triangles that are drawn together: the console holds ten bones at a time, and counts vertices in 16 bits.
struct Batch {
    qaDrawState m_xState;
    std::vector<uint16_t> m_aiVertices;
    std::vector<uint8_t> m_aiBones;
};

std::set<uint8_t> WithBonesOf(std::set<uint8_t> bones, const qaMeshBlock& mesh, std::span<const uint16_t> vertices) {
    if (mesh.m_axBones.empty()) return bones;
    for (uint16_t vertex : vertices) {
        for (uint8_t bone : mesh.m_axBones[vertex].m_aiBones) bones.insert(bone);
    }
    return bones;
}

std::vector<Batch> SplitPrimitive(const qaMeshBlock& mesh, const qaMeshPrimitive& primitive) {
    constexpr size_t MostBones = 10, MostVertices = 65535;
    size_t corners = primitive.m_eType == QPRIM_TRILIST ? 3 : primitive.m_eType == QPRIM_LINELIST ? 2 : 1;
    std::vector<Batch> batches;
    std::set<uint8_t> bones;
    std::span indices(mesh.m_aiIndices);
    for (size_t i = 0; i + corners <= primitive.m_iIndexCount; i += corners) {
        auto vertices = indices.subspan(primitive.m_iFirstIndex + i, corners);
        std::set<uint8_t> together = WithBonesOf(bones, mesh, vertices);
        if (batches.empty() || together.size() > MostBones ||
            batches.back().m_aiVertices.size() + corners > MostVertices) {
            batches.push_back({primitive, {}, {}});
            together = WithBonesOf({}, mesh, vertices);
        }
        bones = together;
        Batch& batch = batches.back();
        batch.m_aiVertices.insert(batch.m_aiVertices.end(), vertices.begin(), vertices.end());
        batch.m_aiBones.assign(bones.begin(), bones.end());
    }
    if (corners != 3) return batches;
    for (Batch& batch : batches) {
        std::vector<uint16_t> strip = MakeStrip(batch.m_aiVertices);
        if (strip.size() >= batch.m_aiVertices.size()) continue;
        batch.m_aiVertices = std::move(strip);
        batch.m_xState.m_eType = QPRIM_TRISTRIP;
    }
    return batches;
}

void WritePrimitive(ByteWriter& file, const Batch& batch, bool skin) {
    const qaDrawState& state = batch.m_xState;
    file.Write(uint8_t(state.m_eType + 1));
    file.Write(uint8_t(state.m_bRepeatS | state.m_bRepeatT << 1 | state.m_bSkippable << 2));
    file.Write(uint16_t(batch.m_aiVertices.size()));
    file.Write(uint32_t(skin ? batch.m_aiBones.size() << 24 : 0));
    if (!skin) return;
    file.WriteBytes(batch.m_aiBones);
    file.Fill(10 - batch.m_aiBones.size());
}

// ---- Morph targets

void WriteMorphKeys(ByteWriter& file, size_t start, const qaTrack<qaMorphKey>& track) {
    std::vector<std::array<float, 3>> weights;
    for (const qaMorphKey& key : track.m_axValues) weights.push_back(key.m_afWeights);
    Quantiser<3> quantiser(weights);
    quantiser.WriteRange(file, start, start + 16);
    file.WriteAt(start + 12, uint16_t(weights.size()));
    file.WriteAt(start + 28, file.Position());
    for (size_t i = 0; i < weights.size(); ++i) {
        quantiser.WriteKey(file, track.m_aiFrames[i], weights[i]);
        file.WriteBytes(track.m_axValues[i].m_aiTargets);
        file.Fill(1);
    }
}

// Given the vertices in the order in which they stand in the file; MorphLoader.cpp tells where what stands. Returns the
// record's place.
uint32_t WriteMorphs(ByteWriter& file, const qaMorphs& morphs, const std::vector<uint16_t>& vertices,
                     const qaTrack<qaMorphKey>& keys) {
    constexpr uint32_t HeaderSize = 64, HasTargets = 2;
    std::vector<std::pair<uint32_t, size_t>> moved;  // the vertex in the file, and its place among those that move
    for (size_t i = 0; i < vertices.size(); ++i) {
        auto place = std::ranges::find(morphs.m_aiVertices, vertices[i]);
        if (place != morphs.m_aiVertices.end()) moved.emplace_back(uint32_t(i), place - morphs.m_aiVertices.begin());
    }
    file.Align(4);
    uint32_t record = file.Position();
    file.Fill(HeaderSize);
    file.WriteAt(record + 4, uint32_t(moved.size()));
    file.WriteAt(record + 8, HasTargets);
    file.WriteAt(record + 12, uint32_t(morphs.m_axTargets.size()));
    for (const auto& [vertex, place] : moved) {
        file.Fill(12);
        file.Write(vertex);
        file.Fill(16);
    }
    for (const qaMorphTarget& target : morphs.m_axTargets) {
        for (const auto& [vertex, place] : moved) {
            WriteVector(file, target.m_axPositions[place]);
            file.Fill(4);
            WriteVector(file, target.m_axNormals[place]);
            file.Fill(4);
        }
    }
    if (!keys.IsEmpty()) WriteMorphKeys(file, record + 32, keys);
    return record;
}

void WriteSecondCoordinates(ByteWriter& file, const qaMeshBlock& mesh, uint16_t vertex) {
    std::array first{mesh.m_axVertices[vertex].u, mesh.m_axVertices[vertex].v};
    for (float part : mesh.m_afSecondCoordinates.empty() ? first : mesh.m_afSecondCoordinates[vertex]) file.Write(part);
}

// The words that the blocks of nodes and skins have alike, and what they point to. Materials, primitives and vertices
// stand in the order of the passes.
void WriteMesh(ByteWriter& file, size_t block, size_t morphs, const qaMeshBlock& mesh, const qaTrack<qaMorphKey>& keys,
               bool dual) {
    std::vector<Batch> batches;
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        std::ranges::move(SplitPrimitive(mesh, primitive), std::back_inserter(batches));
    }
    auto look = [](const Batch& batch) { return std::pair(batch.m_xState.m_ePass, batch.m_xState.m_iMaterial); };
    std::ranges::stable_sort(batches, {}, look);

    file.Align(4);
    file.WriteAt(block + 4, file.Position());
    std::vector<uint16_t> order;  // of the mesh's vertices in the file
    std::array<uint32_t, 3> materials{}, firstPrimitives{}, firstVertices{};
    std::map<decltype(look(batches[0])), uint32_t> primitivesOfLook;
    for (const Batch& batch : batches) {
        for (uint16_t vertex : batch.m_aiVertices) {
            WriteVertex(file, mesh, vertex, batch.m_aiBones);
            if (dual) WriteSecondCoordinates(file, mesh, vertex);
        }
        order.insert(order.end(), batch.m_aiVertices.begin(), batch.m_aiVertices.end());
        auto pass = size_t(std::countr_zero(uint32_t(batch.m_xState.m_ePass)));
        if (primitivesOfLook[look(batch)]++ == 0) ++materials[pass];
        for (size_t later = pass + 1; later < 3; ++later) {
            ++firstPrimitives[later];
            firstVertices[later] = uint32_t(order.size());
        }
    }
    file.WriteAt(block, uint32_t(order.size()));

    file.WriteAt(block + 8, uint32_t(primitivesOfLook.size()));
    file.WriteAt(block + 12, file.Position());
    for (const auto& [looks, count] : primitivesOfLook) {
        file.Write(count);
        for (const qdTexture* texture : mesh.m_axMaterials[size_t(looks.second)].m_apxTextures) {
            file.Write(texture ? texture->m_iNameHash : 0);
        }
        file.Write(uint32_t(0));
    }
    file.WriteAt(block + 16, file.Position());
    for (const Batch& batch : batches) WritePrimitive(file, batch, !mesh.m_axBones.empty());
    for (size_t pass = 0; pass < 3; ++pass) file.WriteAt(block + 20 + pass * 4, materials[pass]);
    for (size_t pass = 1; pass < 3; ++pass) {
        file.WriteAt(block + 28 + pass * 4, firstPrimitives[pass]);
        file.WriteAt(block + 36 + pass * 4, firstVertices[pass]);
    }
    if (!mesh.m_xMorphs.m_axTargets.empty()) file.WriteAt(morphs, WriteMorphs(file, mesh.m_xMorphs, order, keys));
}

// ---- The tree

class TextTable {
public:
    uint32_t Add(const std::string& text) {
        uint32_t offset = m_xTexts.Position();
        m_xTexts.WriteText(text);
        return offset;
    }
    const std::vector<uint8_t>& Bytes() const { return m_xTexts.Bytes(); }

private:
    ByteWriter m_xTexts;
};

void WriteEvents(ByteWriter& file, size_t start, const qaActorNode& node, TextTable& texts) {
    if (node.m_axEvents.empty()) return;
    file.Align(4);
    file.WriteAt(start + 0x118, file.Position());
    file.WriteAt(start + 0x11c, uint32_t(node.m_axEvents.size()));
    for (const qaAnimEvent& event : node.m_axEvents) {
        file.Write(event.m_iFrame);
        file.Write(texts.Add(event.m_sName));
        file.Write(texts.Add(event.m_sText));
        file.Write(uint32_t(event.m_bClient) << 24);
    }
}

// The rings of the tree: the last of a node's children leads back to the first.
void WriteLinks(ByteWriter& file, const qaActorData& actor) {
    auto place = [](size_t node) { return uint32_t(HeaderSize + node * NodeSize); };
    const std::vector<qaActorNode>& nodes = actor.m_axNodes;
    for (size_t i = 0; i < nodes.size(); ++i) {
        int parent = nodes[i].m_iParent;
        size_t first = size_t(parent + 1), next = i + size_t(nodes[i].m_iSubtreeSize);
        if (next >= nodes.size() || nodes[next].m_iParent != parent) next = first;
        file.WriteAt(place(i) + 0x100, place(next));
        file.WriteAt(place(next) + 0x104, place(i));
        if (parent >= 0) file.WriteAt(place(i) + 0x108, place(size_t(parent)));
        if (nodes[i].m_iSubtreeSize > 1) file.WriteAt(place(i) + 0x10c, place(i + 1));
        file.WriteAt(place(i) + 0x128, uint32_t(i));
    }
}

void WriteNode(ByteWriter& file, size_t start, const qaActorNode& node, TextTable& texts, bool dual) {
    WriteVectorTrack(file, start, node.m_xPositions);
    WriteVectorTrack(file, start + 0x20, node.m_xScales);
    WriteQuatTrack(file, start + 0x40, node.m_xOrientations);
    file.WriteAt(start + 0x110, uint8_t(node.m_eType));
    constexpr uint32_t OrientationKeys = 0x2, ScaleKeys = 0x4;
    uint32_t flags = node.m_iFlags;
    if (node.m_xPositions.Moves()) flags |= qaPositionKeys;
    if (!node.m_xOrientations.IsEmpty()) flags |= OrientationKeys;
    if (!node.m_xScales.IsEmpty()) flags |= ScaleKeys;
    file.WriteAt(start + 0x111, uint8_t(flags));
    file.WriteAt(start + 0x114, node.m_iId);
    WriteEvents(file, start, node, texts);
    if (node.m_eType == qaNodeType::Bone) {
        for (size_t i = 0; i < 16; ++i) file.WriteAt(start + 0x70 + i * 4, node.m_xInverseBind[int(i / 4)][i % 4]);
        file.WriteAt(start + 0xb0, node.m_iBone);
    }
    if (node.m_pxMesh) WriteMesh(file, start + 0x70, start + 0x120, *node.m_pxMesh, node.m_xMorphs, dual);
}

void WriteSegment(ByteWriter& file, const qaAnimSegment& segment) {
    constexpr uint16_t Additive = 0x4;
    file.Write(segment.m_iId);
    file.Write(segment.m_iStart);
    file.Write(segment.m_iEnd);
    file.Write(segment.m_iRate);
    file.Fill(8);
    file.Write(segment.m_iGroup);
    file.Write(segment.m_iVariant);
    file.Write(segment.m_iVariantCount);
    file.Write(uint16_t(segment.m_bAdditive ? Additive : 0));
    file.Write(uint32_t(0));
}

template <class Test>
bool HasMesh(const qaActorData& actor, Test test) {
    return (actor.m_pxSkin && test(*actor.m_pxSkin)) || std::ranges::any_of(actor.m_axNodes, [&](const auto& node) {
               return node.m_pxMesh && test(*node.m_pxMesh);
           });
}

}  // namespace

std::vector<uint8_t> WriteActor(const qaActorData& actor) {
    ByteWriter file;
    TextTable texts;
    file.Fill(HeaderSize + actor.m_axNodes.size() * NodeSize);
    file.WriteAt(0xa0, HeaderSize);
    const qmVector &minimum = actor.m_xMinimum, &maximum = actor.m_xMaximum;
    size_t box = 0xc0;
    for (float side : {minimum.x, maximum.x, minimum.y, maximum.y, minimum.z, maximum.z}) {
        file.WriteAt(box, side);
        box += 4;
    }
    file.WriteAt(0xd8, uint8_t(actor.m_iBoneCount));
    const bool dual = HasMesh(actor, [](const qaMeshBlock& mesh) { return !mesh.m_afSecondCoordinates.empty(); });
    const bool morphed = HasMesh(actor, [](const qaMeshBlock& mesh) { return !mesh.m_xMorphs.m_axTargets.empty(); });
    file.WriteAt(0xa4, actor.m_iFlags | morphed * uint32_t(qaMorphed));
    file.WriteAt(0xd9, uint8_t(actor.m_pxSkin ? qaBlendedVertex : dual ? qaDualVertex : qaSingleVertex));
    file.WriteAt(0xf1, uint8_t(actor.m_axNodes.size()));

    WriteLinks(file, actor);
    for (size_t i = 0; i < actor.m_axNodes.size(); ++i) {
        WriteNode(file, HeaderSize + i * NodeSize, actor.m_axNodes[i], texts, dual);
    }
    if (actor.m_pxSkin) {
        WriteMesh(file, 0x20, 0x78, *actor.m_pxSkin, actor.m_axNodes[0].m_xMorphs, false);
        file.WriteAt(0x50, uint8_t(actor.m_pxSkin->m_iInfluences));
    }

    file.Align(4);
    file.WriteAt(0xb4, file.Position());
    file.WriteAt(0xb8, uint32_t(actor.m_axSegments.size()));
    for (const qaAnimSegment& segment : actor.m_axSegments) WriteSegment(file, segment);
    file.WriteAt(0xdc, file.Position());
    file.WriteBytes(texts.Bytes());
    return file.Bytes();
}
