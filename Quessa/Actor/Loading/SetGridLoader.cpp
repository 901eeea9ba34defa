/*
 * Loads a set that is cut into a grid of cells, each cell a mesh with a box of its own.
 * qaLoadSetGrid counts cells and items first, because the places of the items and vertices follow
 * from those counts. ReadCell then turns the items of a cell into draws, from plain vertices or
 * from display lists, and FindBox measures the result. One offset of the next item and one total
 * of bytes run through all cells, so the cells must be read in the file's order.
 */
#include <algorithm>

#include "Quessa/Actor/Loading/DisplayList.h"
#include "Quessa/Actor/Loading/MeshLoader.h"
#include "Quessa/Actor/SetGrid.h"

namespace {

// Where the vertices of all cells lie: one after another, or in display lists.
struct Vertices {
    // A list base other than 0 chooses display lists for the whole grid; the start counts only
    // without them.
    uint32_t m_iStart, m_iListTable, m_iListBase;
    int m_iType;
    qaVertexArrays m_xArrays;
    uint64_t m_iUsed = 0;  // bytes
};

struct Item {
    qaDrawState m_xState;
    uint32_t m_iCount;
};

constexpr uint32_t s_iHeaderSize = 176, s_iCellSize = 64, s_iItemSize = 24;

}  // namespace

// 0: type of the primitive and 1. 4 and 16: names of the textures. 12: number of vertices. 14: 1 repeats in s, 2 in t.
static Item ReadItem(ByteReader file, size_t offset, const qkResourceOrigin& origin, qaMeshBlock& mesh) {
    // The file counts types from 1. A 0 wraps round to the largest number and fails the check
    // below.
    uint32_t type = file.At(offset).Read<uint32_t>() - 1;
    ByteReader::Check(type <= QPRIM_QUADLIST_LOOP, "no type of primitive");
    ByteReader data = file.At(offset + 12);
    Item item{{.m_eType = qdPrimitiveType(type)}, data.Read<uint16_t>()};
    auto wrap = data.Read<uint16_t>();
    item.m_xState.m_bRepeatS = wrap & 1;
    item.m_xState.m_bRepeatT = wrap & 2;

    qaMaterial material;
    material.m_apxTextures = {qaFindMaterialTexture(origin, Name::FromHash(file.At(offset + 4).Read<uint32_t>())),
                              qaFindMaterialTexture(origin, Name::FromHash(file.At(offset + 16).Read<uint32_t>()))};
    // Compared with the last material only: textures A, A, B, A give the materials A, B, A and the
    // numbers 0, 0, 1, 2.
    bool isNew = mesh.m_axMaterials.empty() || mesh.m_axMaterials.back().m_apxTextures != material.m_apxTextures;
    if (isNew) mesh.m_axMaterials.push_back(material);
    item.m_xState.m_iMaterial = int(mesh.m_axMaterials.size()) - 1;
    return item;
}

static void AddVertices(ByteReader file, Vertices& vertices, const Item& item, size_t first, qaMeshBuilder& builder) {
    // Bytes add up over the whole grid, because several items may name the same vertices.
    file.CheckCount(vertices.m_iUsed += item.m_iCount * qdGetVertexSize(QVERTTYPE_SINGLE), 1);
    std::vector<qaFileVertex> corners;
    for (size_t i = 0; i < item.m_iCount; ++i) {
        corners.push_back(qaReadVertex(file, vertices.m_iStart, first + i, QVERTTYPE_SINGLE));
    }
    builder.Add(item.m_xState, corners);
}

static void AddList(ByteReader file, Vertices& vertices, const Item& item, size_t number, qaMeshBuilder& builder) {
    ByteReader entry = file.At(vertices.m_iListTable + number * 8);
    auto offset = entry.Read<uint32_t>(), size = entry.Read<uint32_t>();
    file.CheckCount(vertices.m_iUsed += size, 1);
    for (const qaListedPrimitive& listed :
         qaReadDisplayList(file, vertices.m_iListBase + offset, size, vertices.m_iType, vertices.m_xArrays)) {
        std::vector<qaFileVertex> corners;
        for (const qaListedVertex& vertex : listed.m_axVertices) corners.push_back({vertex.m_xVertex, {}, 0});
        qaDrawState state = item.m_xState;
        // The list says for itself what it draws; the item's type gives way, its material, wrap
        // and pass stay.
        state.m_eType = listed.m_eType;
        builder.Add(state, corners);
    }
}

// 16: number of items of each pass. 12, 28 and 32: the first vertex of each, or the first display list.
static void ReadCell(ByteReader file, size_t offset, size_t& item, const qkResourceOrigin& origin, Vertices& vertices,
                     qaMeshBlock& mesh) {
    constexpr std::pair<qaPass, uint32_t> Passes[] = {{qaPassSolid, 12}, {qaPassColourKeyed, 28}, {qaPassAlpha, 32}};
    qaMeshBuilder builder(mesh);
    ByteReader counts = file.At(offset + 16);
    for (auto [pass, place] : Passes) {
        // Items of one pass follow on from its first vertex: with a first of 10 and counts of 4
        // and 6, they begin at 10 and 14. Display lists go up by one for each item.
        size_t next = file.At(offset + place).Read<uint32_t>();
        for (auto left = counts.Read<uint32_t>(); left > 0; --left, item += s_iItemSize) {
            Item read = ReadItem(file, item, origin, mesh);
            read.m_xState.m_ePass = pass;
            if (vertices.m_iListBase) {
                AddList(file, vertices, read, next++, builder);
            } else {
                AddVertices(file, vertices, read, next, builder);
                next += read.m_iCount;
            }
        }
    }
}

// What its vertices need, whatever the grid says: they may reach into the next cell.
static void FindBox(qaSetCell& cell) {
    // An empty cell keeps the box it was made with.
    if (cell.m_axVertices.empty()) return;
    const qdVertex& first = cell.m_axVertices[0];
    qmVector &minimum = cell.m_xMinimum, &maximum = cell.m_xMaximum;
    // Begins at a vertex and not at 0, which would pull the origin into each box.
    minimum = maximum = {first.x, first.y, first.z};
    for (const qdVertex& vertex : cell.m_axVertices) {
        minimum = {std::min(minimum.x, vertex.x), std::min(minimum.y, vertex.y), std::min(minimum.z, vertex.z)};
        maximum = {std::max(maximum.x, vertex.x), std::max(maximum.y, vertex.y), std::max(maximum.z, vertex.z)};
    }
}

// 80: cells along x, y and z. 144: table and start of the display lists, and their vertex type. 160: arrays of
// positions, normals, coordinates and colours. 176: the cells, their items, and the vertices.
std::unique_ptr<qkResource> qaLoadSetGrid(ByteReader data, const qkResourceOrigin& origin) {
    auto set = std::make_unique<qaSetGrid>();
    ByteReader sizes = data.At(80);
    uint64_t count = 1;
    // Checked after each axis, before the next factor could carry the product past 64 bits. A 0
    // leaves a set without cells.
    for (int axis = 0; axis < 3; ++axis) data.CheckCount(count *= sizes.Read<uint32_t>(), s_iCellSize);

    size_t allItems = 0;
    for (size_t cell = 0; cell < count; ++cell) {
        allItems += data.At(s_iHeaderSize + cell * s_iCellSize).ReadCount(s_iItemSize);
    }
    size_t items = s_iHeaderSize + count * s_iCellSize;
    data.CheckCount(allItems, s_iItemSize);

    ByteReader lists = data.At(144);
    // Needs the items' offset before ReadCell moves it on. With 2 cells and 3 items, the items
    // begin at 176 + 128 = 304 and the vertices at 304 + 72 = 376.
    Vertices vertices{.m_iStart = uint32_t(items + allItems * s_iItemSize)};
    vertices.m_iListTable = lists.Read<uint32_t>();
    vertices.m_iListBase = lists.Read<uint32_t>();
    vertices.m_iType = lists.Read<int32_t>();
    lists.Skip(4);
    vertices.m_xArrays.m_xPositions = {lists.Read<uint32_t>(), 12};
    vertices.m_xArrays.m_xNormals = {lists.Read<uint32_t>(), 3};
    vertices.m_xArrays.m_xCoordinates = {lists.Read<uint32_t>(), 8};
    vertices.m_xArrays.m_xColours = {lists.Read<uint32_t>(), 4};

    set->m_axCells.resize(count);
    for (size_t cell = 0; cell < count; ++cell) {
        ReadCell(data, s_iHeaderSize + cell * s_iCellSize, items, origin, vertices, set->m_axCells[cell]);
        FindBox(set->m_axCells[cell]);
    }
    return set;
}
