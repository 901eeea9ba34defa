#include "Quessa/Actor/Loading/MeshLoader.h"

#include <algorithm>
#include <map>
#include <span>

#include "Quessa/Actor/Loading/DisplayList.h"
#include "Quessa/Actor/Loading/MeshBuilder.h"
#include "Quessa/Actor/Loading/MorphLoader.h"
#include "Quessa/Actor/Loading/PatchLoader.h"
#include "Quessa/Kernel/Log.h"

qdTexture* qaFindMaterialTexture(const qkResourceOrigin& origin, Name name) {
    if (name == 0) return nullptr;
    return qkFindResource<qdTexture>(qkResourceKind::Texture, name, origin.m_pxPackage, origin.m_iUserTag);
}

// Position; weights and slots with the first slot repeated, if it is blended; normal, colour, coordinates, and if it is
// dual those of the second texture. Those of patches have it the other way round.
qaFileVertex qaReadVertex(ByteReader file, size_t start, size_t number, int type) {
    ByteReader data = file.At(start + number * qdGetVertexSize(type));
    qaFileVertex vertex;
    qdVertex& v = vertex.m_xVertex;
    auto readFloats = [&](std::initializer_list<float*> values) {
        for (float* value : values) *value = data.Read<float>();
    };
    if (type == QVERTTYPE_PATCHCONTROL) {
        readFloats({&v.u, &v.v});
        v.m_xColour = qdReadColour(data);
        readFloats({&v.nx, &v.ny, &v.nz, &v.x, &v.y, &v.z});
        return vertex;
    }
    readFloats({&v.x, &v.y, &v.z});
    if (type == QVERTTYPE_BLENDEDSINGLE) {
        for (float& weight : vertex.m_xBones.m_afWeights) weight = data.Read<float>();
        for (uint8_t& slot : vertex.m_xBones.m_aiBones) slot = data.Read<uint8_t>();
        data.Skip(1);
    }
    readFloats({&v.nx, &v.ny, &v.nz});
    v.m_xColour = qdReadColour(data);
    readFloats({&v.u, &v.v});
    if (type == QVERTTYPE_DUAL) {
        auto& [u, v2] = vertex.m_afSecondCoordinates.emplace();
        readFloats({&u, &v2});
    }
    return vertex;
}

void qaSlotsToBones(qaVertexBones& bones, std::span<const uint8_t> palette) {
    for (uint8_t& slot : bones.m_aiBones) {
        ByteReader::Check(slot / 3u < palette.size(), "no such bone in the palette");
        slot = palette[slot / 3u];
    }
}

namespace {

// The words with which the blocks of nodes and skins begin.
struct Block {
    uint32_t m_iVertexCount, m_iVertices;
    uint32_t m_iMaterialCount, m_iMaterials;
    uint32_t m_iPrimitives;
    uint32_t m_aiPassMaterials[3];   // materials of the passes follow each other, and so do their primitives
    uint32_t m_aiPassPrimitives[3];  // the first one of each pass
    uint32_t m_aiPassVertices[3];    // likewise; of display lists the first list
};

Block ReadBlock(ByteReader data) {
    Block block{};
    for (uint32_t* word : {&block.m_iVertexCount, &block.m_iVertices, &block.m_iMaterialCount, &block.m_iMaterials,
                           &block.m_iPrimitives, &block.m_aiPassMaterials[0], &block.m_aiPassMaterials[1],
                           &block.m_aiPassMaterials[2], &block.m_aiPassPrimitives[1], &block.m_aiPassPrimitives[2],
                           &block.m_aiPassVertices[1], &block.m_aiPassVertices[2]}) {
        *word = data.Read<uint32_t>();
    }
    return block;
}

// ---- Materials and primitives

struct FilePrimitive {
    qaDrawState m_xState;
    size_t m_iFirst = 0, m_iCount = 0;  // vertices; the first is the number of the list where there are display lists
    std::span<const uint8_t> m_aiPalette;  // the bones of a skin's primitive
};

FilePrimitive ReadPrimitive(ByteReader record, bool skin) {
    constexpr uint8_t RepeatS = 0x1, RepeatT = 0x2, Skippable = 0x4;
    constexpr size_t PaletteSize = 10;
    FilePrimitive primitive;
    int type = record.Read<uint8_t>() - 1;
    ByteReader::Check(type >= QPRIM_POINTLIST && type <= QPRIM_QUADLIST_LOOP, "no type of primitive");
    auto flags = record.Read<uint8_t>();
    primitive.m_xState.m_eType = qdPrimitiveType(type);
    primitive.m_xState.m_bRepeatS = flags & RepeatS;
    primitive.m_xState.m_bRepeatT = flags & RepeatT;
    primitive.m_xState.m_bSkippable = flags & Skippable;
    primitive.m_iCount = record.Read<uint16_t>();
    record.Skip(4);
    if (skin) primitive.m_aiPalette = record.ReadBytes(PaletteSize);
    return primitive;
}

std::vector<FilePrimitive> ReadPrimitives(const qaMeshFile& file, const Block& block, bool skin, bool displayLists) {
    constexpr qaPass Passes[] = {qaPassSolid, qaPassColourKeyed, qaPassAlpha};
    std::vector<FilePrimitive> primitives;
    ByteReader materials = file.m_xData.At(block.m_iMaterials);
    int material = 0;
    for (int pass = 0; pass < 3; ++pass) {
        size_t number = block.m_aiPassPrimitives[pass], first = block.m_aiPassVertices[pass];
        for (uint32_t i = 0; i < block.m_aiPassMaterials[pass]; ++i, ++material) {
            for (auto left = materials.Read<uint32_t>(); left > 0; --left, ++number) {
                ByteReader record = file.m_xData.At(block.m_iPrimitives + number * (skin ? 18 : 8));
                FilePrimitive primitive = ReadPrimitive(record, skin);
                primitive.m_xState.m_ePass = Passes[pass];
                primitive.m_xState.m_iMaterial = material;
                primitive.m_iFirst = first;
                first += displayLists ? 1 : primitive.m_iCount;
                primitives.push_back(primitive);
            }
            materials.Skip(12);
        }
    }
    ByteReader::Check(uint32_t(material) <= block.m_iMaterialCount, "more materials in the passes than in the mesh");
    return primitives;
}

std::vector<qaMaterial> ReadMaterials(const qaMeshFile& file, const Block& block) {
    ByteReader data = file.m_xData.At(block.m_iMaterials);
    data.CheckCount(block.m_iMaterialCount, 16);
    std::vector<qaMaterial> materials(block.m_iMaterialCount);
    for (qaMaterial& material : materials) {
        data.Skip(4);
        for (qdTextureLink& texture : material.m_apxTextures) {
            texture = qaFindMaterialTexture(file.m_xOrigin, Name::FromHash(data.Read<uint32_t>()));
        }
        data.Skip(4);
    }
    return materials;
}

// ---- Vertices that stand one after another

// What is drawn alike, with all its vertices: the mesh is built of these.
struct Piece {
    qaDrawState m_xState;
    std::vector<qaFileVertex> m_axVertices;
};

std::vector<Piece> ReadVertices(const qaMeshFile& file, const Block& block,
                                const std::vector<FilePrimitive>& primitives, const qaMorphRecords& morphs) {
    std::vector<Piece> pieces;
    bool blended = file.m_iVertexType == QVERTTYPE_BLENDEDSINGLE;
    bool isRigid = file.m_iVertexType == QVERTTYPE_SINGLE || file.m_iVertexType == QVERTTYPE_DUAL;
    ByteReader::Check(blended || isRigid, "no vertex type of meshes");
    for (const FilePrimitive& primitive : primitives) {
        Piece& piece = pieces.emplace_back(Piece{primitive.m_xState, {}});
        for (size_t number = primitive.m_iFirst; number < primitive.m_iFirst + primitive.m_iCount; ++number) {
            qaFileVertex vertex = qaReadVertex(file.m_xData, block.m_iVertices, number, file.m_iVertexType);
            if (blended) qaSlotsToBones(vertex.m_xBones, primitive.m_aiPalette);
            vertex.m_iMorph = morphs.OfVertex(number);
            piece.m_axVertices.push_back(vertex);
        }
    }
    return pieces;
}

// ---- Vertices in display lists

struct Lists {
    uint32_t m_iStart = 0, m_iWholeSize = 0;
    uint32_t m_iTable = 0;
    qaVertexArrays m_xArrays;
    int m_iInfluences = 0;  // of a skin, whose array of positions holds the bones too
};

// Behind a position in a skin's array: up to three bones, and their weights from 16 on.
qaVertexBones ReadBones(const qaMeshFile& file, const Lists& lists, uint16_t position) {
    qaVertexBones bones;
    const qaVertexArray& array = lists.m_xArrays.m_xPositions;
    ByteReader data = file.m_xData.At(array.m_iStart + size_t(position) * array.m_iStride + 12);
    for (uint8_t& bone : bones.m_aiBones) bone = data.Read<uint8_t>();
    data.Skip(1);
    if (lists.m_iInfluences > 1) {
        for (float& weight : bones.m_afWeights) weight = data.Read<float>();
    }
    return bones;
}

Piece FromList(const qaMeshFile& file, const Lists& lists, const FilePrimitive& primitive,
               const qaListedPrimitive& listed, const qaMorphRecords& morphs) {
    Piece piece{primitive.m_xState, {}};
    piece.m_xState.m_eType = listed.m_eType;
    for (const qaListedVertex& vertex : listed.m_axVertices) {
        qaFileVertex& added = piece.m_axVertices.emplace_back(qaFileVertex{vertex.m_xVertex, {}, 0});
        if (vertex.m_iPosition) added.m_iMorph = morphs.OfVertex(*vertex.m_iPosition);
        if (lists.m_iInfluences == 0) continue;
        if (vertex.m_iPosition) {
            added.m_xBones = ReadBones(file, lists, *vertex.m_iPosition);
        } else {
            added.m_xBones.m_aiBones.fill(vertex.m_iSlot);
            qaSlotsToBones(added.m_xBones, primitive.m_aiPalette);
        }
    }
    return piece;
}

std::vector<Piece> ReadLists(const qaMeshFile& file, const Lists& lists, const std::vector<FilePrimitive>& primitives,
                             const qaMorphRecords& morphs) {
    std::vector<Piece> pieces;
    uint64_t total = 0;
    for (const FilePrimitive& primitive : primitives) {
        ByteReader entry = file.m_xData.At(lists.m_iTable + primitive.m_iFirst * 8);
        auto offset = entry.Read<uint32_t>(), size = entry.Read<uint32_t>();
        file.m_xData.CheckCount(total += size, 1);  // one list may be used again, but not without end
        for (const qaListedPrimitive& listed :
             qaReadDisplayList(file.m_xData, lists.m_iStart + offset, size, file.m_iVertexType, lists.m_xArrays)) {
            pieces.push_back(FromList(file, lists, primitive, listed, morphs));
        }
    }
    return pieces;
}

// One list for the whole mesh. It sets the textures of a material before it draws with them; the table tells where.
std::vector<Piece> ReadWholeList(const qaMeshFile& file, const Block& block, const Lists& lists,
                                 const std::vector<FilePrimitive>& primitives, const qaMorphRecords& morphs) {
    qkPrintf("Fixup %u textures\n", block.m_iMaterialCount);
    std::map<uint32_t, int> materials;  // by the offset from which they are used
    ByteReader table = file.m_xData.At(lists.m_iTable);
    for (uint32_t i = 0; i < block.m_iMaterialCount * 2; ++i) {
        if (auto offset = table.Read<uint32_t>()) materials.emplace(offset, int(i / 2));
    }
    std::vector<Piece> pieces;
    for (const qaListedPrimitive& listed :
         qaReadDisplayList(file.m_xData, lists.m_iStart, lists.m_iWholeSize, file.m_iVertexType, lists.m_xArrays)) {
        auto next = materials.upper_bound(listed.m_iOffset);
        int material = next == materials.begin() ? 0 : std::prev(next)->second;
        auto looks = std::ranges::find(primitives, material, [](const auto& p) { return p.m_xState.m_iMaterial; });
        if (looks != primitives.end()) pieces.push_back(FromList(file, lists, *looks, listed, morphs));
    }
    return pieces;
}

// ---- Meshes

void KeepInfluences(std::vector<qaVertexBones>& vertices, int influences, int boneCount) {
    for (qaVertexBones& bones : vertices) {
        if (influences == 1) bones.m_afWeights[0] = 1;
        for (size_t i = 0; i < 3; ++i) {
            if (int(i) >= influences) bones.m_afWeights[i] = 0, bones.m_aiBones[i] = 0;
            ByteReader::Check(bones.m_aiBones[i] < boneCount, "no such bone");
        }
    }
}

std::unique_ptr<qaMeshBlock> Build(const qaMeshFile& file, const Block& block, const std::vector<Piece>& pieces,
                                   int influences, const qaMorphRecords& morphs) {
    auto mesh = std::make_unique<qaMeshBlock>();
    mesh->m_axMaterials = ReadMaterials(file, block);
    mesh->m_iInfluences = influences;
    qaMeshBuilder builder(*mesh);
    for (const Piece& piece : pieces) builder.Add(piece.m_xState, piece.m_axVertices);
    mesh->m_xMorphs = morphs.Read(builder.MorphedVertices());
    KeepInfluences(mesh->m_axBones, influences, file.m_iBoneCount);
    return mesh;
}

}  // namespace

// After the common words, at 76: flags, 16 for display lists; the arrays of positions, normals, coordinates and
// colours; where the lists start, the size of one for the whole mesh, and the table.
std::unique_ptr<qaMeshBlock> qaReadNodeMesh(const qaMeshFile& file, uint32_t start, uint32_t morphRecord,
                                            qaNodeType type) {
    constexpr uint32_t DisplayLists = 0x10;
    Block block = ReadBlock(file.m_xData.At(start));
    ByteReader data = file.m_xData.At(start + 76);
    bool hasLists = data.Read<uint32_t>() & DisplayLists;
    std::vector<FilePrimitive> primitives = ReadPrimitives(file, block, false, hasLists);
    qaMorphRecords morphs(file.m_xData, morphRecord);
    if (!hasLists) return Build(file, block, ReadVertices(file, block, primitives, morphs), 0, morphs);

    Lists lists;
    lists.m_xArrays.m_xPositions = {data.Read<uint32_t>(), 12};
    lists.m_xArrays.m_xNormals = {data.Read<uint32_t>(), 3};
    lists.m_xArrays.m_xCoordinates = {data.Read<uint32_t>(), 8};
    lists.m_xArrays.m_xColours = {data.Read<uint32_t>(), 4};
    lists.m_iStart = data.Read<uint32_t>();
    lists.m_iWholeSize = data.Read<uint32_t>();
    lists.m_iTable = data.Read<uint32_t>();
    auto pieces = type == qaNodeType::DisplayList ? ReadWholeList(file, block, lists, primitives, morphs)
                                                  : ReadLists(file, lists, primitives, morphs);
    return Build(file, block, pieces, 0, morphs);
}

// Quad strips of a skin are no triangles: their vertices control its patches, in the order of both.
static std::vector<std::span<const uint8_t>> TakePatchPalettes(std::vector<FilePrimitive>& primitives) {
    auto isPatch = [](const FilePrimitive& primitive) { return primitive.m_xState.m_eType == QPRIM_QUADSTRIP; };
    std::vector<std::span<const uint8_t>> palettes;
    for (const FilePrimitive& primitive : primitives) {
        if (isPatch(primitive)) palettes.push_back(primitive.m_aiPalette);
    }
    std::erase_if(primitives, isPatch);
    return palettes;
}

// After the common words, at 48: most influences on a vertex. 50: flags, 2 for display lists, 4 for those on
// which the light of render modes acts, 16 for short records of positions. 52: the table of lists, and where they
// start. 72: the arrays of coordinates and colours. 88: the morph targets, 92: the patches. 96: records of normals.
std::unique_ptr<qaMeshBlock> qaReadSkin(const qaMeshFile& file, uint32_t start) {
    constexpr uint16_t DisplayLists = 0x2, TakesLight = 0x4, ShortRecords = 0x10;
    auto at = [&](uint32_t offset) { return file.m_xData.At(start + offset).Read<uint32_t>(); };
    Block block = ReadBlock(file.m_xData.At(start));
    ByteReader data = file.m_xData.At(start + 48);
    int influences = std::clamp<int>(data.Read<uint8_t>(), 1, 3);
    data.Skip(1);
    auto flags = data.Read<uint16_t>();
    bool hasLists = flags & DisplayLists;
    std::vector<FilePrimitive> primitives = ReadPrimitives(file, block, true, hasLists);
    std::vector<std::span<const uint8_t>> palettes = TakePatchPalettes(primitives);
    qaMorphRecords morphs(file.m_xData, at(88));
    std::vector<Piece> pieces;
    if (hasLists) {
        uint32_t recordSize = influences == 1 && flags & ShortRecords ? 16 : 32;
        Lists lists{at(56), 0, at(52), {}, influences};
        lists.m_xArrays = {{block.m_iVertices, recordSize}, {at(96), recordSize}, {at(72), 8}, {at(76), 4}, true};
        pieces = ReadLists(file, lists, primitives, morphs);
    } else {
        pieces = ReadVertices(file, block, primitives, morphs);
    }
    auto mesh = Build(file, block, pieces, influences, morphs);
    mesh->m_bKeepsLight = hasLists && !(flags & TakesLight);
    mesh->m_axPatches = qaReadPatches(file, at(92), palettes);
    for (qaPatch& patch : mesh->m_axPatches) KeepInfluences(patch.m_axBones, influences, file.m_iBoneCount);
    return mesh;
}
