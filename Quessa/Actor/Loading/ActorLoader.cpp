// Reads an actor's file: its tree, keys, events and segments. The meshes are read in MeshLoader.cpp.
#include <algorithm>

#include "Quessa/Actor/Loading/MeshLoader.h"
#include "Quessa/Actor/Loading/PatchLoader.h"
#include "Quessa/Actor/Motion/AnimEvents.h"

namespace {

// ---- Keys

// Values lie in 16 bits, to be multiplied by the track's scale and added to its offset.
template <size_t Size>
struct Quantised {
    std::array<float, Size> m_afOffsets, m_afScales;

    // The axis only picks the offset and scale; the value is whatever comes next in the key, so
    // axes must be read in the file's order. With offset -1 and scale 0.5, a stored 4 gives 1.
    float Read(ByteReader& key, size_t axis) const {
        return m_afOffsets[axis] + key.Read<uint16_t>() * m_afScales[axis];
    }
};

template <size_t Size>
std::array<float, Size> ReadFloats(ByteReader data) {
    std::array<float, Size> floats;
    for (float& value : floats) value = data.Read<float>();
    return floats;
}

template <class T, class ReadValue>
qaTrack<T> ReadKeys(ByteReader file, size_t count, uint32_t start, size_t keySize, ReadValue readValue) {
    qaTrack<T> track;
    // A start of 0 means that the track has no keys, whatever the count says.
    if (start == 0) return track;
    ByteReader keys = file.At(start);
    keys.CheckCount(count, keySize);
    for (size_t i = 0; i < count; ++i) {
        // Each key is read through a copy, while the original moves on by the full size. So the
        // next key is found however much readValue takes.
        ByteReader key = keys;
        keys.Skip(keySize);
        auto frame = key.Read<uint16_t>();
        // Frames must rise strictly: 5 after 5 is refused as well as 4 after 5. Frames and values
        // are pushed in pairs and share their index.
        ByteReader::Check(track.IsEmpty() || frame > track.m_aiFrames.back(), "keys out of order");
        track.m_aiFrames.push_back(frame);
        track.m_axValues.push_back(readValue(key));
    }
    return track;
}

// 0: offsets, 12: number of keys, 16: scales, 28: the keys.
template <class T, class ReadValue>
qaTrack<T> ReadVectorTrack(ByteReader file, uint32_t start, size_t keySize, ReadValue readValue) {
    // The header takes 32 bytes and is read even for a track without keys, so it has to be there
    // in any case.
    Quantised<3> range{ReadFloats<3>(file.At(start)), ReadFloats<3>(file.At(start + 16))};
    return ReadKeys<T>(file, file.At(start + 12).Read<uint16_t>(), file.At(start + 28).Read<uint32_t>(), keySize,
                       [&](ByteReader& key) { return readValue(key, range); });
}

qaVectorTrack ReadVectors(ByteReader file, uint32_t start) {
    // 8 bytes a key: 2 for the frame, which ReadKeys has taken already, and 2 for each axis.
    return ReadVectorTrack<qmVector>(file, start, 8, [](ByteReader& key, const Quantised<3>& range) {
        // Declarators are evaluated from left to right, which keeps the reads in order; as
        // arguments of a function call they could run in any order.
        float x = range.Read(key, 0), y = range.Read(key, 1), z = range.Read(key, 2);
        return qmVector{x, y, z};
    });
}

qaTrack<qaMorphKey> ReadMorphKeys(ByteReader file, uint32_t start) {
    return ReadVectorTrack<qaMorphKey>(file, start, 12, [](ByteReader& key, const Quantised<3>& range) {
        qaMorphKey morph;
        // The weights take 6 bytes after the frame's 2; the targets follow from byte 8 of the 12.
        for (size_t i = 0; i < 3; ++i) morph.m_afWeights[i] = range.Read(key, i);
        for (uint8_t& target : morph.m_aiTargets) target = key.Read<uint8_t>();
        return morph;
    });
}

// 0: number of keys, 4: the keys, 16: offsets, 32: scales.
qaQuatTrack ReadOrientations(ByteReader file, uint32_t start) {
    // Laid out otherwise than a vector track and 48 bytes long, as there are four offsets and four
    // scales. A key has 2 + 4 * 2 = 10 bytes.
    Quantised<4> range{ReadFloats<4>(file.At(start + 16)), ReadFloats<4>(file.At(start + 32))};
    return ReadKeys<qmQuat>(file, file.At(start).Read<uint16_t>(), file.At(start + 4).Read<uint32_t>(), 10,
                            [&](ByteReader& key) {
                                float x = range.Read(key, 0), y = range.Read(key, 1), z = range.Read(key, 2);
                                return qmQuat{x, y, z, range.Read(key, 3)};
                            });
}

// ---- The tree

constexpr uint32_t s_iMorphTrack = 32;  // in a morph record

// Turns the linked records into one array, depth first, so that a parent comes before its children
// and a subtree lies in one piece. If a root has the children A and C, and A has the child B, the
// order is root, A, B, C with subtree sizes 4, 2, 1, 1.
class TreeReader {
public:
    TreeReader(const qaMeshFile& file, qaActorData& actor, size_t nodeCount, uint32_t texts)
        : m_xFile(file), m_xActor(actor), m_iNodeCount(nodeCount), m_iTexts(texts) {
        // ReadRing holds a reference to a node while its children are added. This room, with the
        // check against the node count, keeps the array from moving under it.
        m_xActor.m_axNodes.reserve(nodeCount);
    }

    // The first record is read without asking whether there is one, so callers must not pass 0.
    void ReadRing(uint32_t first, int parent) {
        uint32_t offset = first;
        do {
            int index = int(m_xActor.m_axNodes.size());
            // Also ends a ring that never comes back to its first node, and bounds the depth of
            // the recursion.
            ByteReader::Check(size_t(index) < m_iNodeCount, "more nodes than there are: their links run in a circle");
            qaActorNode& node = m_xActor.m_axNodes.emplace_back();
            node.m_iParent = parent;
            ReadNode(offset, node);
            if (auto child = Get<uint32_t>(offset + FirstChild)) ReadRing(child, index);
            // Known only when all descendants have been added; it counts the node itself.
            node.m_iSubtreeSize = int(m_xActor.m_axNodes.size()) - index;
            offset = Get<uint32_t>(offset + NextSibling);
        } while (offset != first);
    }

private:
    // Where the parts of a node's record lie.
    enum Field : uint32_t {
        Positions = 0x000,
        Scales = 0x020,
        Orientations = 0x040,
        BindMatrix = 0x070,  // of a bone; a mesh has its block there
        BoneNumber = 0x0b0,
        NextSibling = 0x100,  // the last one leads back to the first
        FirstChild = 0x10c,
        Type = 0x110,
        Flags = 0x111,
        Name = 0x114,
        Events = 0x118,
        EventCount = 0x11c,
        MorphRecord = 0x120,
        PatchList = 0x124
    };

    template <class T>
    T Get(size_t offset) const {
        return m_xFile.m_xData.At(offset).Read<T>();
    }

    void ReadNode(uint32_t start, qaActorNode& node) {
        ByteReader data = m_xFile.m_xData;
        node.m_iId = Get<uint32_t>(start + Name);
        // Must be set before ReadGeometry, which chooses by it.
        node.m_eType = Get<qaNodeType>(start + Type);
        node.m_xPositions = ReadVectors(data, start + Positions);
        node.m_xScales = ReadVectors(data, start + Scales);
        node.m_xOrientations = ReadOrientations(data, start + Orientations);
        auto morphs = Get<uint32_t>(start + MorphRecord);
        if (morphs) node.m_xMorphs = ReadMorphKeys(data, morphs + s_iMorphTrack);
        // Other flags in the file are dropped.
        node.m_iFlags = Get<uint8_t>(start + Flags) & (qaNoUpdate | qaPositionKeys);
        ReadEvents(start, node);
        ReadGeometry(start, morphs, node);
    }

    // A client event counts as loaded as soon as it is part of the actor, so that each is unloaded once.
    void ReadEvents(uint32_t start, qaActorNode& node) {
        constexpr size_t Size = 16;
        auto count = Get<uint32_t>(start + EventCount);
        auto table = Get<uint32_t>(start + Events);
        if (table == 0) return;
        ByteReader data = m_xFile.m_xData.At(table);
        // The count comes from the file, so it is checked before the loop relies on it.
        data.CheckCount(count, Size);
        for (uint32_t i = 0; i < count; ++i) {
            qaAnimEvent event;
            event.m_iFrame = data.Read<int32_t>();
            // Names and texts are given as offsets from the start of the texts, not of the file.
            event.m_sName = m_xFile.m_xData.At(m_iTexts + data.Read<uint32_t>()).ReadText();
            event.m_sText = m_xFile.m_xData.At(m_iTexts + data.Read<uint32_t>()).ReadText();
            event.m_bClient = data.Read<uint8_t>() == 1;
            // Fills the entry up to its 16 bytes: 4 + 4 + 4 + 1 + 3. Without it the next event
            // would be read from the wrong place.
            data.Skip(3);
            node.m_axEvents.push_back(std::move(event));
            // Passes the stored event, since the local one has been moved from. The next push_back
            // may move it again, so its address holds only until then.
            qaLoadEvent(m_xActor, node, node.m_axEvents.back());
        }
    }

    void ReadGeometry(uint32_t start, uint32_t morphs, qaActorNode& node) {
        switch (node.m_eType) {
            case qaNodeType::Bone: {
                ByteReader matrix = m_xFile.m_xData.At(start + BindMatrix);
                for (auto& row : node.m_xInverseBind.m) {
                    for (float& value : row) value = matrix.Read<float>();
                }
                node.m_iBone = int(Get<uint32_t>(start + BoneNumber));
                // A number too large for an int turns negative and is caught here too.
                ByteReader::Check(node.m_iBone >= 0 && node.m_iBone < m_xFile.m_iBoneCount, "no such bone");
                return;
            }
            case qaNodeType::Mesh:
            case qaNodeType::DisplayList:
            case qaNodeType::PatchesAndMesh:
                node.m_pxMesh = qaReadNodeMesh(m_xFile, start + BindMatrix, morphs, node.m_eType);
                break;
            case qaNodeType::Patches:
                // An empty block, only to own the patches that are read below.
                node.m_pxMesh = std::make_unique<qaMeshBlock>();
                break;
            default:
                return;
        }
        node.m_pxMesh->m_axPatches = qaReadPatches(m_xFile, Get<uint32_t>(start + PatchList));
    }

    const qaMeshFile& m_xFile;
    qaActorData& m_xActor;
    size_t m_iNodeCount;
    uint32_t m_iTexts;
};

// ---- Segments

bool HasEventsIn(const qaActorData& actor, int first, int last) {
    // Both ends count, so a range of a single frame works.
    return std::ranges::any_of(actor.m_axNodes, [&](const qaActorNode& node) {
        return std::ranges::any_of(node.m_axEvents, [&](const qaAnimEvent& event) {
            return event.m_iFrame >= first && event.m_iFrame <= last;
        });
    });
}

qaAnimSegment ReadSegment(ByteReader data, const qaActorData& actor) {
    constexpr uint16_t Additive = 0x4;
    qaAnimSegment segment;
    segment.m_iId = data.Read<uint32_t>();
    segment.m_iStart = data.Read<int32_t>();
    segment.m_iEnd = data.Read<int32_t>();
    // A rate of 0 keeps the segment's default.
    if (auto rate = data.Read<int32_t>()) segment.m_iRate = rate;
    data.Skip(8);
    segment.m_iGroup = data.Read<uint32_t>();
    segment.m_iVariant = data.Read<uint8_t>();
    // At least 1, or CheckVariants would stand still at this segment for ever.
    segment.m_iVariantCount = std::max<uint8_t>(data.Read<uint8_t>(), 1);
    segment.m_bAdditive = data.Read<uint16_t>() & Additive;
    // The actor lives on the heap, so the address stays right when its pointer is handed on.
    segment.m_pxActor = &actor;
    ByteReader::Check(segment.m_iStart >= 0 && segment.m_iStart <= segment.m_iEnd,
                      "a segment that ends before it starts");
    ByteReader::Check(segment.UnitsPerTick() > 0, "a segment that never moves");
    return segment;
}

// The first of a group tells how many variants follow each other.
void CheckVariants(const std::vector<qaAnimSegment>& segments) {
    // Goes from group to group by the first one's count. With three segments, counts of 2 and then
    // 1 lead to 3 and fit; 2 and then 2 lead to 4 and are refused.
    size_t next = 0;
    while (next < segments.size()) next += segments[next].m_iVariantCount;
    ByteReader::Check(next == segments.size(), "more variants than segments");
}

// ---- The whole

void NotePasses(qaActorData& actor, const qaMeshBlock& mesh) {
    // Flags are only ever added, so the skin and all the nodes can be noted one after another.
    if (!mesh.m_axPatches.empty()) actor.m_iFlags |= qaSolidPrimitives;
    for (const qaMeshPrimitive& primitive : mesh.m_axPrimitives) {
        if (primitive.m_ePass == qaPassSolid) actor.m_iFlags |= qaSolidPrimitives;
        if (primitive.m_ePass == qaPassColourKeyed) actor.m_iFlags |= qaColourKeyedPrimitives;
        if (primitive.m_ePass == qaPassAlpha) actor.m_iFlags |= qaAlphaPrimitives;
    }
}

}  // namespace

// Offsets in the header: the mesh over all bones at 32, its morph targets at 120; 160: the first node, 164: flags, 180:
// segments and their number, 192: the box, 216: number of bones, 217: type of vertices, 220: texts, 241: number of
// nodes.
std::unique_ptr<qkResource> qaLoadActorResource(ByteReader data, const qkResourceOrigin& origin) {
    constexpr uint32_t Skin = 0x20, SkinMorphs = 0x78;
    constexpr size_t SegmentSize = 36;
    auto word = [&](size_t offset) { return data.At(offset).Read<uint32_t>(); };
    auto byte = [&](size_t offset) { return data.At(offset).Read<uint8_t>(); };

    auto actor = std::make_unique<qaActorData>();
    // The file's word on the passes is ignored: NotePasses sets these three flags from what was
    // really read.
    actor->m_iFlags = word(0xa4) & ~(qaSolidPrimitives | qaColourKeyedPrimitives | qaAlphaPrimitives);
    actor->m_iBoneCount = byte(0xd8);
    ByteReader box = data.At(0xc0);
    // The box is stored axis by axis, the minimum before the maximum each time.
    for (auto axis : {&qmVector::x, &qmVector::y, &qmVector::z}) {
        actor->m_xMinimum.*axis = box.Read<float>();
        actor->m_xMaximum.*axis = box.Read<float>();
    }

    // Before the nodes, since whoever hears of their events may look for a segment.
    auto segmentCount = word(0xb8);
    ByteReader segments = data.At(word(0xb4));
    segments.CheckCount(segmentCount, SegmentSize);
    for (uint32_t i = 0; i < segmentCount; ++i) {
        actor->m_axSegments.push_back(ReadSegment(segments, *actor));
        // ReadSegment works on a copy and reads 32 of the 36 bytes, so the step is made here.
        segments.Skip(SegmentSize);
    }
    CheckVariants(actor->m_axSegments);

    qaMeshFile meshes{data, origin, byte(0xd9), actor->m_iBoneCount};
    auto firstNode = word(0xa0);
    // The tree reader would take 0 for a record and read the header as a node.
    ByteReader::Check(firstNode != 0, "an actor without nodes");
    TreeReader(meshes, *actor, byte(0xf1), word(0xdc)).ReadRing(firstNode, -1);
    if (actor->m_iFlags & qaSoftSkin) {
        actor->m_pxSkin = qaReadSkin(meshes, Skin);
        if (auto morphs = word(SkinMorphs)) {
            // Node 0 exists, since ReadRing adds at least one node or fails. The skin's morph keys
            // replace those that the node had of its own.
            actor->m_axNodes[0].m_xMorphs = ReadMorphKeys(data, morphs + s_iMorphTrack);
        }
        NotePasses(*actor, *actor->m_pxSkin);
    }
    for (const qaActorNode& node : actor->m_axNodes) {
        if (node.m_pxMesh) NotePasses(*actor, *node.m_pxMesh);
    }

    for (qaAnimSegment& segment : actor->m_axSegments) {
        // Only now are all events known. Segments count in 1024ths of a frame, so 2048 to 5119
        // covers the frames 2 to 4.
        segment.m_bHasEvents = HasEventsIn(*actor, segment.m_iStart >> 10, segment.m_iEnd >> 10);
    }
    return actor;
}
