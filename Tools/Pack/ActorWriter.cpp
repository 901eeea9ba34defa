/*
 * Turns an actor in memory into the bytes of an actor file. WriteActor reserves the header and one
 * record of fixed size for each node; after that, each part appends its data at the end and writes
 * its place and count back into the reserved bytes. Places count from the start of the file, and
 * what is absent stays zero. Meshes are split into runs, sorted by pass and material, and written
 * as plain vertices or, for skins, as display lists with arrays of values. The order in which
 * vertices land in the file is handed on to the morph targets, which name vertices by it. Texts
 * come last, since events add to them along the way.
 */
#include "Tools/Pack/ActorWriter.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <map>
#include <span>
#include <utility>

#include "Quessa/Actor/Loading/MeshLoader.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tools/Pack/Strips.h"

static void WriteVector(ByteWriter& file, const qmVector& vector) {
    file.Write(vector.x);
    file.Write(vector.y);
    file.Write(vector.z);
}

static void WriteColour(ByteWriter& file, const qColour& colour) {
    // Part by part, so that the order in the file does not hang on how the colour lies in memory.
    for (uint8_t part : {colour.r, colour.g, colour.b, colour.a}) file.Write(part);
}

// Takes 36 bytes: two vectors of 12, a colour of 4 and two coordinates of 4 each.
void WriteVertex(ByteWriter& file, const qaMeshBlock& mesh, uint16_t index) {
    const qdVertex& vertex = mesh.m_axVertices[index];
    WriteVector(file, {vertex.x, vertex.y, vertex.z});
    WriteVector(file, {vertex.nx, vertex.ny, vertex.nz});
    WriteColour(file, vertex.m_xColour);
    file.Write(vertex.u);
    file.Write(vertex.v);
}

namespace {

// Node n begins at HeaderSize + n * NodeSize, so node 2 is at 244 + 2 * 308 = 860. The offsets in
// the functions below count from such a start.
constexpr uint32_t HeaderSize = 0xf4, NodeSize = 0x134, SegmentSize = 36;

// ---- Keys

// Values become parts of the way from the least to the greatest of their axis.
template <size_t Size>
class Quantiser {
public:
    using Values = std::array<float, Size>;

    // Finds the least value and the size of a step for each axis by itself. For keys from 0 to
    // 131.07 a step is 0.002, so the value 10 is written as 5000, and 5000 * 0.002 gives it back.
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
            // An axis that does not change has a step of 0, by which nothing can be divided. Its
            // keys become 0, which stands for the least value and so for the right one.
            float part = m_afScale[i] == 0 ? 0 : std::round((key[i] - m_afLeast[i]) / m_afScale[i]);
            // Rounding errors may lead slightly past the range, and a float that does not fit must
            // not be converted.
            file.Write(uint16_t(std::clamp(part, 0.0f, 65535.0f)));
        }
    }

private:
    Values m_afLeast{}, m_afScale{};
};

// The places of the ranges, the count and the keys lie in a record reserved before; the keys
// themselves go to the end of the file. The function given as split takes a value apart into its
// floats.
template <size_t Size, class T, class Split>
void WriteTrack(ByteWriter& file, const qaTrack<T>& track, size_t offsets, size_t scales, size_t count, size_t keys,
                Split split) {
    // The record keeps its zeros, and so a count of 0.
    if (track.IsEmpty()) return;
    std::vector<std::array<float, Size>> values;
    for (const T& value : track.m_axValues) values.push_back(split(value));
    Quantiser<Size> quantiser(values);
    quantiser.WriteRange(file, offsets, scales);
    file.WriteAt(count, uint16_t(values.size()));
    // A key takes 2 bytes for its frame and 2 for each axis. Three keys of a quaternion are 30
    // bytes, after which the next track would start off the grid of 4.
    file.Align(4);
    file.WriteAt(keys, file.Position());
    for (size_t i = 0; i < values.size(); ++i) quantiser.WriteKey(file, track.m_aiFrames[i], values[i]);
}

void WriteVectorTrack(ByteWriter& file, size_t start, const qaVectorTrack& track) {
    // The record takes 32 bytes: least values at 0, count at 12, steps at 16, place of the keys at
    // 28.
    WriteTrack<3>(file, track, start, start + 16, start + 12, start + 28, [](const qmVector& v) {
        return std::array{v.x, v.y, v.z};
    });
}

void WriteQuatTrack(ByteWriter& file, size_t start, const qaQuatTrack& track) {
    // Laid out differently from vectors: count at 0, place of the keys at 4, least values at 16,
    // steps at 32, which makes 48 bytes.
    WriteTrack<4>(file, track, start + 16, start + 32, start, start + 4, [](const qmQuat& q) {
        return std::array{q.x, q.y, q.z, q.w};
    });
}

// ---- Meshes

// Corners that follow each other: a strip, or a list of what is left alone.
struct Run {
    qdPrimitiveType m_eType;
    std::vector<uint16_t> m_aiVertices;
};

std::vector<Run> SplitPrimitive(const qaMeshBlock& mesh, const qaMeshPrimitive& primitive) {
    constexpr size_t MostVertices = 65535;  // they are counted in 16 bits
    std::vector<Run> runs;
    std::span indices = std::span(mesh.m_aiIndices).subspan(primitive.m_iFirstIndex, primitive.m_iIndexCount);
    // 65535 is divisible by 3, so a list of triangles is never cut within a triangle.
    for (size_t first = 0; first < indices.size(); first += MostVertices) {
        auto part = indices.subspan(first, std::min(MostVertices, indices.size() - first));
        Run alone{primitive.m_eType, {part.begin(), part.end()}};
        if (primitive.m_eType == QPRIM_TRILIST) {
            // Empties the list, which then collects the triangles that found no strip.
            for (std::vector<uint16_t>& strip : MakeStrips(std::exchange(alone.m_aiVertices, {}))) {
                // Three vertices are a single triangle, which costs less in the common list than
                // as a run of its own. A strip of 5 holds three triangles, which would take 9
                // vertices in a list.
                bool isStrip = strip.size() > 3;
                if (isStrip)
                    runs.push_back({QPRIM_TRISTRIP, std::move(strip)});
                else
                    alone.m_aiVertices.insert(alone.m_aiVertices.end(), strip.begin(), strip.end());
            }
        }
        if (!alone.m_aiVertices.empty()) runs.push_back(std::move(alone));
    }
    return runs;
}

// What the file counts as a primitive: one run, but all of them where they stand in a display list.
struct Batch {
    qaDrawState m_xState;
    std::vector<Run> m_axRuns;

    std::pair<qaPass, int> Look() const { return {m_xState.m_ePass, m_xState.m_iMaterial}; }
};

// A skin keeps a primitive's runs together, as they share one display list. Otherwise each run
// becomes a batch, so there m_axRuns has exactly one element, on which the functions below rely.
std::vector<Batch> MakeBatches(const qaMeshBlock& mesh, bool skin) {
    std::vector<Batch> batches;
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        std::vector<Run> runs = SplitPrimitive(mesh, primitive);
        if (skin) {
            batches.push_back({primitive, std::move(runs)});
            continue;
        }
        for (Run& run : runs) {
            batches.push_back({primitive, {}});
            // A list of triangles may have become strips, so the type is the run's and not the
            // primitive's.
            batches.back().m_xState.m_eType = run.m_eType;
            batches.back().m_axRuns.push_back(std::move(run));
        }
    }
    // Puts each pass and, within it, each material in one piece; WriteMesh counts on that. Batches
    // that look alike keep their order.
    std::ranges::stable_sort(batches, {}, &Batch::Look);
    return batches;
}

void WritePrimitive(ByteWriter& file, const Batch& batch, bool skin) {
    const qaDrawState& state = batch.m_xState;
    // Types count from 1 in the file.
    file.Write(uint8_t(state.m_eType + 1));
    file.Write(uint8_t(state.m_bRepeatS | state.m_bRepeatT << 1 | state.m_bSkippable << 2));
    // The runs of a skin carry their own counts within the display list.
    file.Write(uint16_t(skin ? 0 : batch.m_axRuns[0].m_aiVertices.size()));
    file.Fill(skin ? 14 : 4);
}

// Different values, which display lists name by their number.
class ValueArray {
public:
    uint16_t Add(const ByteWriter& value) {
        // The number is taken before the insertion, so a new value gets the next one, which is
        // also its position in the array. A value seen before adds nothing and returns its old
        // number. Values are alike if all their bytes are.
        auto [place, isNew] = m_aiNumbers.emplace(value.Bytes(), uint16_t(m_aiNumbers.size()));
        if (isNew) m_xBytes.WriteBytes(value.Bytes());
        return place->second;
    }
    uint32_t Count() const { return uint32_t(m_aiNumbers.size()); }

    // Returns its place.
    uint32_t Write(ByteWriter& file) const {
        file.Align(32);
        uint32_t place = file.Position();
        file.WriteBytes(m_xBytes.Bytes());
        return place;
    }

private:
    std::map<std::vector<uint8_t>, uint16_t> m_aiNumbers;
    ByteWriter m_xBytes;
};

// The vertices of a skin are large, and strips need most of them twice or more: so display lists take half the room.
// Returns a vertex for each record of a position.
std::vector<uint16_t> WriteLists(ByteWriter& file, size_t block, const qaMeshBlock& mesh,
                                 const std::vector<Batch>& batches) {
    constexpr uint16_t DisplayLists = 0x2, TakesLight = 0x4;
    constexpr uint8_t Strip = 0x98, Triangles = 0x90;
    std::vector<uint16_t> order;
    ValueArray positions, normals, colours, coordinates;
    ByteWriter lists, table;
    // Writes a corner as four numbers of 16 bits: position, normal, colour and coordinates. That
    // is 8 bytes, however large the records behind them are.
    auto addVertex = [&](uint16_t index) {
        const qdVertex& vertex = mesh.m_axVertices[index];
        const qaVertexBones& bones = mesh.m_axBones[index];
        // Bones and weights are part of the record, so two vertices at one place that follow
        // different bones stay apart.
        auto record = [&](const qmVector& vector, uint32_t own) {
            ByteWriter value;
            WriteVector(value, vector);
            value.WriteBytes(bones.m_aiBones);
            value.Fill(1);
            for (float weight : bones.m_afWeights) value.Write(weight);
            value.Write(own);
            return value;
        };
        // Morph targets move records, so there each vertex has its own.
        uint32_t own = mesh.m_xMorphs.m_axTargets.empty() ? 0 : index;
        lists.Write(positions.Add(record({vertex.x, vertex.y, vertex.z}, own)));
        // The count exceeds the size just when the position was new. So entry n of the order is
        // the vertex that made record n, as WriteMorphs needs it.
        if (positions.Count() > order.size()) order.push_back(index);
        lists.Write(normals.Add(record({vertex.nx, vertex.ny, vertex.nz}, 0)));
        ByteWriter colour, place;
        WriteColour(colour, vertex.m_xColour);
        lists.Write(colours.Add(colour));
        place.Write(vertex.u);
        place.Write(vertex.v);
        lists.Write(coordinates.Add(place));
    };
    for (const Batch& batch : batches) {
        uint32_t start = lists.Position();
        for (const Run& run : batch.m_axRuns) {
            lists.Write(run.m_eType == QPRIM_TRISTRIP ? Strip : Triangles);
            lists.Write(uint16_t(run.m_aiVertices.size()));
            for (uint16_t vertex : run.m_aiVertices) addVertex(vertex);
        }
        // Fills up each list to a multiple of 32 bytes, which the graphics hardware demands of
        // display lists. The length in the table includes the filling.
        lists.Align(32);
        table.Write(start);
        table.Write(lists.Position() - start);
    }

    // For a skin this counts different positions, not corners.
    file.WriteAt(block, positions.Count());
    // Each array is appended as its place is written, so the order of these calls is the order in
    // the file.
    file.WriteAt(block + 4, positions.Write(file));
    file.WriteAt(block + 48, uint8_t(mesh.m_iInfluences));
    file.WriteAt(block + 50, uint16_t(DisplayLists | TakesLight));
    file.WriteAt(block + 72, coordinates.Write(file));
    file.WriteAt(block + 76, colours.Write(file));
    file.WriteAt(block + 80, positions.Count());
    file.WriteAt(block + 84, normals.Count());
    file.WriteAt(block + 96, normals.Write(file));
    // The lists were aligned from their own start; that holds in the file only if they begin at a
    // multiple of 32 there.
    file.Align(32);
    file.WriteAt(block + 56, file.Position());
    file.WriteBytes(lists.Bytes());
    // The starts in this table count from the first list, not from the start of the file.
    file.WriteAt(block + 52, file.Position());
    file.WriteBytes(table.Bytes());
    return order;
}

// ---- Morph targets

void WriteMorphKeys(ByteWriter& file, size_t start, const qaTrack<qaMorphKey>& track) {
    std::vector<std::array<float, 3>> weights;
    for (const qaMorphKey& key : track.m_axValues) weights.push_back(key.m_afWeights);
    // Each of a key's three weights has a range of its own, like the axes of a vector.
    Quantiser<3> quantiser(weights);
    quantiser.WriteRange(file, start, start + 16);
    file.WriteAt(start + 12, uint16_t(weights.size()));
    // Needs no alignment: all that WriteMorphs puts before it comes in multiples of 4 bytes.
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
    // A vertex that stands in the file more than once moves at each of its places. With vertices
    // 4, 7, 4 and the moving ones 7, 4, this holds (0, 1), (1, 0), (2, 1).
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
    // Each entry takes 32 bytes, and each target lists the moved vertices in the same order as
    // above. With three moved vertices, the second one of target 1 is at 64 + 32 * (3 * 2 + 1) =
    // 288 from the record's start.
    for (const qaMorphTarget& target : morphs.m_axTargets) {
        for (const auto& [vertex, place] : moved) {
            WriteVector(file, target.m_axPositions[place]);
            file.Fill(4);
            WriteVector(file, target.m_axNormals[place]);
            file.Fill(4);
        }
    }
    // The range, count and place of the keys fill the second half of the header.
    if (!keys.IsEmpty()) WriteMorphKeys(file, record + 32, keys);
    return record;
}

void WriteSecondCoordinates(ByteWriter& file, const qaMeshBlock& mesh, uint16_t vertex) {
    std::array first{mesh.m_axVertices[vertex].u, mesh.m_axVertices[vertex].v};
    // All vertices of a file with two sets have the same size, so a mesh without a second set
    // repeats its first.
    for (float part : mesh.m_afSecondCoordinates.empty() ? first : mesh.m_afSecondCoordinates[vertex]) file.Write(part);
}

// Returns the mesh's vertices in their order in the file.
std::vector<uint16_t> WriteVertices(ByteWriter& file, size_t block, const qaMeshBlock& mesh,
                                    const std::vector<Batch>& batches, bool dual) {
    std::vector<uint16_t> order;
    file.WriteAt(block + 4, file.Position());
    for (const Batch& batch : batches) {
        // There are no indices here: corners are written one by one, and a vertex used twice is
        // written twice and appears twice in the order.
        for (uint16_t vertex : batch.m_axRuns[0].m_aiVertices) {
            WriteVertex(file, mesh, vertex);
            if (dual) WriteSecondCoordinates(file, mesh, vertex);
            order.push_back(vertex);
        }
    }
    file.WriteAt(block, uint32_t(order.size()));
    return order;
}

// The words that the blocks of nodes and skins have alike, and what they point to. Materials, primitives and vertices
// stand in the order of the passes.
void WriteMesh(ByteWriter& file, size_t block, size_t morphs, const qaMeshBlock& mesh, const qaTrack<qaMorphKey>& keys,
               bool dual) {
    bool skin = !mesh.m_axBones.empty();
    std::vector<Batch> batches = MakeBatches(mesh, skin);
    file.Align(4);
    std::vector<uint16_t> order =
        skin ? WriteLists(file, block, mesh, batches) : WriteVertices(file, block, mesh, batches, dual);

    std::array<uint32_t, 3> materials{}, firstPrimitives{}, firstVertices{};  // or the first display lists
    std::map<std::pair<qaPass, int>, uint32_t> primitivesOfLook;
    for (const Batch& batch : batches) {
        // The pass is a single bit, and its position becomes the index: 1, 2 and 4 give 0, 1 and
        // 2. A higher bit would lead outside the arrays.
        auto pass = size_t(std::countr_zero(uint32_t(batch.m_xState.m_ePass)));
        if (primitivesOfLook[batch.Look()]++ == 0) ++materials[pass];
        // Moves the start of all later passes. With 2, 1 and 3 batches, the passes start at 0, 2
        // and 3.
        for (size_t later = pass + 1; later < 3; ++later) {
            ++firstPrimitives[later];
            firstVertices[later] += skin ? 1 : uint32_t(batch.m_axRuns[0].m_aiVertices.size());
        }
    }

    file.WriteAt(block + 8, uint32_t(primitivesOfLook.size()));
    file.WriteAt(block + 12, file.Position());
    // The map goes by pass and material, like the sorted batches, so each material owns the next
    // "count" primitives without naming them.
    for (const auto& [looks, count] : primitivesOfLook) {
        file.Write(count);
        for (const qdTexture* texture : mesh.m_axMaterials[size_t(looks.second)].m_apxTextures) {
            file.Write(texture ? texture->m_iNameHash : 0);
        }
        file.Write(uint32_t(0));
    }
    file.WriteAt(block + 16, file.Position());
    for (const Batch& batch : batches) WritePrimitive(file, batch, skin);
    for (size_t pass = 0; pass < 3; ++pass) file.WriteAt(block + 20 + pass * 4, materials[pass]);
    // The first pass starts at 0 and has no word for it: block + 28 holds the material count of
    // the third pass.
    for (size_t pass = 1; pass < 3; ++pass) {
        file.WriteAt(block + 28 + pass * 4, firstPrimitives[pass]);
        file.WriteAt(block + 36 + pass * 4, firstVertices[pass]);
    }
    // Comes after the vertices, whose order it needs. Its word lies outside the common block, so
    // the caller says where.
    if (!mesh.m_xMorphs.m_axTargets.empty()) file.WriteAt(morphs, WriteMorphs(file, mesh.m_xMorphs, order, keys));
}

// ---- The tree

class TextTable {
public:
    // The offset counts from the start of the texts, as their place in the file is not known yet.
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
        // The mark goes into the uppermost byte of the word.
        file.Write(uint32_t(event.m_bClient) << 24);
    }
}

// The rings of the tree: the last of a node's children leads back to the first.
void WriteLinks(ByteWriter& file, const qaActorData& actor) {
    auto place = [](size_t node) { return uint32_t(HeaderSize + node * NodeSize); };
    const std::vector<qaActorNode>& nodes = actor.m_axNodes;
    for (size_t i = 0; i < nodes.size(); ++i) {
        int parent = nodes[i].m_iParent;
        // Nodes stand with each subtree in one piece, so a node's size leads to its next sibling.
        // If node 0 has the children 1 and 3, and 1 has the child 2, then 1 leads to 3, 3 back to
        // 1, and 2 to itself.
        size_t first = size_t(parent + 1), next = i + size_t(nodes[i].m_iSubtreeSize);
        if (next >= nodes.size() || nodes[next].m_iParent != parent) next = first;
        file.WriteAt(place(i) + 0x100, place(next));
        // Each node follows exactly one other, so this fills every way back.
        file.WriteAt(place(next) + 0x104, place(i));
        if (parent >= 0) file.WriteAt(place(i) + 0x108, place(size_t(parent)));
        // A first child stands right after its parent.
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
    // The position flag depends on movement, while the other two are set as soon as there is a
    // key.
    if (node.m_xPositions.Moves()) flags |= qaPositionKeys;
    if (!node.m_xOrientations.IsEmpty()) flags |= OrientationKeys;
    if (!node.m_xScales.IsEmpty()) flags |= ScaleKeys;
    file.WriteAt(start + 0x111, uint8_t(flags));
    file.WriteAt(start + 0x114, node.m_iId);
    WriteEvents(file, start, node, texts);
    // A bone's matrix and a mesh's block both begin at 0x70, so a node can be one or carry the
    // other, not both.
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
    // The skin hangs on the actor and not on a node, so it is asked separately.
    return (actor.m_pxSkin && test(*actor.m_pxSkin)) || std::ranges::any_of(actor.m_axNodes, [&](const auto& node) {
               return node.m_pxMesh && test(*node.m_pxMesh);
           });
}

}  // namespace

std::vector<uint8_t> WriteActor(const qaActorData& actor) {
    ByteWriter file;
    TextTable texts;
    // Later writes into the header and the nodes need these bytes to exist already.
    file.Fill(HeaderSize + actor.m_axNodes.size() * NodeSize);
    file.WriteAt(0xa0, HeaderSize);
    const qmVector &minimum = actor.m_xMinimum, &maximum = actor.m_xMaximum;
    size_t box = 0xc0;
    // Least and greatest alternate, axis by axis.
    for (float side : {minimum.x, maximum.x, minimum.y, maximum.y, minimum.z, maximum.z}) {
        file.WriteAt(box, side);
        box += 4;
    }
    file.WriteAt(0xd8, uint8_t(actor.m_iBoneCount));
    // One mesh with second coordinates is enough, as the type of vertices is stated once for the
    // whole file.
    const bool dual = HasMesh(actor, [](const qaMeshBlock& mesh) { return !mesh.m_afSecondCoordinates.empty(); });
    const bool morphed = HasMesh(actor, [](const qaMeshBlock& mesh) { return !mesh.m_xMorphs.m_axTargets.empty(); });
    file.WriteAt(0xa4, actor.m_iFlags | morphed * uint32_t(qaMorphed));
    file.WriteAt(0xd9, uint8_t(actor.m_pxSkin ? QVERTTYPE_DISPLAYLIST_INDEXED
                               : dual         ? QVERTTYPE_DUAL
                                              : QVERTTYPE_SINGLE));
    // One byte, so an actor can have 255 nodes at most.
    file.WriteAt(0xf1, uint8_t(actor.m_axNodes.size()));

    WriteLinks(file, actor);
    for (size_t i = 0; i < actor.m_axNodes.size(); ++i) {
        WriteNode(file, HeaderSize + i * NodeSize, actor.m_axNodes[i], texts, dual);
    }
    // The skin's block is in the header, and the first node supplies its morph keys, so an actor
    // with a skin needs at least one node.
    if (actor.m_pxSkin) WriteMesh(file, 0x20, 0x78, *actor.m_pxSkin, actor.m_axNodes[0].m_xMorphs, false);

    file.Align(4);
    file.WriteAt(0xb4, file.Position());
    file.WriteAt(0xb8, uint32_t(actor.m_axSegments.size()));
    for (const qaAnimSegment& segment : actor.m_axSegments) WriteSegment(file, segment);
    // By now the events have added all their texts.
    file.WriteAt(0xdc, file.Position());
    file.WriteBytes(texts.Bytes());
    return file.Bytes();
}
