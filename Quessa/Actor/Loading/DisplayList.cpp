/*
 * Walks the commands of one list and collects the vertices of its drawing commands. The number of
 * the vertex type picks a row of the table, and that row tells which bytes a vertex takes. Two
 * readers run side by side: one moves through the list and is shared by reference, the other stays
 * on the whole file and finds values in arrays. Since nothing marks where a vertex ends, each step
 * must consume exactly its bytes, or all that follows is misread.
 */
#include "Quessa/Actor/Loading/DisplayList.h"

#include <algorithm>

namespace {

// What a vertex of each type holds, in this order: the slots, position, normal, colours, coordinates. Whatever is not
// in the list itself is named by its number in an array.
struct ListedVertexType {
    int m_iType;
    bool m_bSlot, m_bTextureSlot;
    // Colours have a flag of their own, since the indexed types with two colours keep these in the
    // list while position, normal and coordinates are numbers.
    bool m_bIndexed, m_bIndexedColour;
    int m_iColours;
};
constexpr ListedVertexType s_axTypes[] = {
    {QVERTTYPE_DISPLAYLIST, false, false, false, false, 1},
    {QVERTTYPE_DISPLAYLIST_2COLOUR, false, false, false, false, 2},
    {QVERTTYPE_DISPLAYLIST_ENVMAP, false, true, false, false, 1},
    {QVERTTYPE_DISPLAYLIST_INDEXED, false, false, true, true, 1},
    {QVERTTYPE_DISPLAYLIST_INDEXED_2COLOUR, false, false, true, false, 2},
    {QVERTTYPE_DISPLAYLIST_1BONE, true, false, false, false, 1},
    {QVERTTYPE_DISPLAYLIST_1BONE_2COLOUR, true, false, false, false, 2},
    {QVERTTYPE_DISPLAYLIST_1BONE_ENVMAP, true, true, false, false, 1},
    {QVERTTYPE_DISPLAYLIST_1BONE_INDEXED, true, false, true, true, 1},
    {QVERTTYPE_DISPLAYLIST_1BONE_INDEXED_2COLOUR, true, false, true, false, 2},
    {QVERTTYPE_DISPLAYLIST_INDEXED_ENVMAP, false, false, true, true, 1},
    {QVERTTYPE_DISPLAYLIST_1BONE_INDEXED_ENVMAP, true, true, true, true, 1},
};

constexpr uint8_t s_iShortNormals = 1;  // the vertex format, in the low bits of a command, that has them

// Goes past an attribute in the list and answers where its value lies.
std::optional<ByteReader> FindValue(ByteReader file, ByteReader& list, bool indexed, const qaVertexArray& array,
                                    size_t size) {
    // A value in the list is read through a copy of the reader, while the list itself moves on by
    // the full size, however much the caller reads.
    if (!indexed) {
        ByteReader value = list;
        list.Skip(size);
        return value;
    }
    size_t number = list.Read<uint16_t>();
    // The number is consumed before this test, so the list stays in step even when the array is
    // missing.
    if (array.m_iStart == 0) return {};
    // With an array at 0x100, a stride of 3 and the number 5, the value lies at 0x10f.
    return file.At(array.m_iStart + number * array.m_iStride);
}

// Signed bytes are in 64ths: 64 gives 1 and -32 gives -0.5.
void ReadNormal(ByteReader value, bool asFloats, qdVertex& vertex) {
    for (float* axis : {&vertex.nx, &vertex.ny, &vertex.nz}) {
        *axis = asFloats ? value.Read<float>() : float(value.Read<int8_t>()) / 64;
    }
}

qaListedVertex ReadVertex(ByteReader file, ByteReader& list, const ListedVertexType& type, bool shortNormals,
                          const qaVertexArrays& arrays) {
    qaListedVertex listed;
    qdVertex& vertex = listed.m_xVertex;
    if (type.m_bSlot) listed.m_iSlot = list.Read<uint8_t>();
    if (type.m_bTextureSlot) list.Skip(1);

    // Peeks through a copy, because FindValue has yet to read the same two bytes. The number is
    // kept even if there is no array of positions.
    if (type.m_bIndexed) listed.m_iPosition = ByteReader(list).Read<uint16_t>();
    if (auto value = FindValue(file, list, type.m_bIndexed, arrays.m_xPositions, 12)) {
        for (float* axis : {&vertex.x, &vertex.y, &vertex.z}) *axis = value->Read<float>();
    }
    // For indexed normals the arrays tell the format, and the low bits of the command no longer
    // count.
    if (type.m_bIndexed) shortNormals = !arrays.m_bFloatNormals;
    if (auto value = FindValue(file, list, type.m_bIndexed, arrays.m_xNormals, shortNormals ? 3 : 12)) {
        ReadNormal(*value, !shortNormals, vertex);
    }
    // Both colours must be read to get past them; the later one that has a value stays in the
    // vertex.
    for (int i = 0; i < type.m_iColours; ++i) {
        auto value = FindValue(file, list, type.m_bIndexedColour, arrays.m_xColours, 4);
        if (value) vertex.m_xColour = qdReadColour(*value);
    }
    if (auto value = FindValue(file, list, type.m_bIndexed, arrays.m_xCoordinates, 8)) {
        vertex.u = value->Read<float>();
        vertex.v = value->Read<float>();
    }
    return listed;
}

std::optional<qdPrimitiveType> PrimitiveOf(uint8_t command) {
    // The upper five bits name the primitive and the lower three the vertex format: 0x99 is a
    // triangle strip with format 1.
    switch (command & 0xf8) {
        case 0x80:
            return QPRIM_QUADLIST_LOOP;
        case 0x90:
            return QPRIM_TRILIST;
        case 0x98:
            return QPRIM_TRISTRIP;
        case 0xa0:
            return QPRIM_TRIFAN;
        case 0xa8:
            return QPRIM_LINELIST;
        case 0xb0:
            return QPRIM_LINESTRIP;
        case 0xb8:
            return QPRIM_POINTLIST;
        default:
            return {};
    }
}

// Registers of the processor are set by who draws, so commands that load them are passed over.
void SkipRegisters(ByteReader& list, uint8_t command) {
    switch (command) {
        case 0x00:
            break;  // nothing: fills the list up
        case 0x08:
            list.Skip(5);
            break;    // vertex registers
        case 0x10: {  // transform registers, with how many follow the first
            size_t following = list.Read<uint16_t>();
            // The count leaves out the first register: 2 means three registers, so 2 + 4 * 3 = 14
            // bytes are skipped.
            list.Skip(2 + 4 * (following + 1));
            break;
        }
        case 0x20:
        case 0x28:
        case 0x30:
        case 0x38:  // matrices from arrays
        case 0x61:
            list.Skip(4);
            break;  // pixel registers
        default:
            // The length of an unknown command is unknown too, so the next one could not be found.
            ByteReader::Check(false, "no command of display lists");
    }
}

}  // namespace

std::vector<qaListedPrimitive> qaReadDisplayList(ByteReader file, uint32_t start, uint32_t size, int vertexType,
                                                 const qaVertexArrays& arrays) {
    auto type = std::ranges::find(s_axTypes, vertexType, &ListedVertexType::m_iType);
    ByteReader::Check(type != std::end(s_axTypes), "no vertex type of display lists");

    std::vector<qaListedPrimitive> primitives;
    // This reader spans just the bytes of the list, so positions count from its start and the loop
    // ends with its size.
    ByteReader list(file.At(start).ReadBytes(size));
    while (list.Left()) {
        // Taken before the command byte is read, so the offset is that of the command itself.
        auto offset = uint32_t(list.Position());
        auto command = list.Read<uint8_t>();
        auto primitive = PrimitiveOf(command);
        if (!primitive) {
            SkipRegisters(list, command);
            continue;
        }
        size_t count = list.Read<uint16_t>();
        list.CheckCount(count, 1);
        // The reference holds because nothing more is added to the vector until the vertices are
        // in. A count of 0 leaves a primitive without vertices.
        qaListedPrimitive& found = primitives.emplace_back(qaListedPrimitive{offset, *primitive, {}});
        bool shortNormals = (command & 7) == s_iShortNormals;
        for (size_t i = 0; i < count; ++i) {
            found.m_axVertices.push_back(ReadVertex(file, list, *type, shortNormals, arrays));
        }
    }
    return primitives;
}
