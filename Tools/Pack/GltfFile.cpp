/*
 * Splits a binary glTF file into its description and its data, then turns the numbers in the data
 * into rows of floats. Read follows an accessor to its view and from there to the bytes, and tests
 * the bounds of each number before it copies it. The functions of Gltf take such rows, or lists
 * from the description by way of RowOf, and bring them over to this side's axes.
 */
#include "Tools/Pack/GltfFile.h"

#include <bit>
#include <cstring>
#include <fstream>
#include <set>
#include <stdexcept>
#include <string>

static void Check(bool fits, const char* what) {
    if (!fits) throw std::runtime_error(what);
}

static uint32_t ReadWord(const std::vector<uint8_t>& bytes, size_t offset) {
    Check(offset + 4 <= bytes.size(), "the file is cut off");
    uint32_t word;
    std::memcpy(&word, &bytes[offset], 4);
    return word;
}

// Every node stands below one other at most, so that whoever walks down the tree comes to an end.
static void CheckTree(const YAML::Node& description) {
    // Roots of the first scene and children of all nodes go into one set. A root that is also a
    // child is thus refused, and with it any ring that a walk down from the roots could enter.
    std::set<size_t> placed;
    auto place = [&](const YAML::Node& nodes) {
        for (const YAML::Node& node : nodes) Check(placed.insert(node.as<size_t>()).second, "a node in two places");
    };
    place(description["scenes"][0]["nodes"]);
    for (const YAML::Node& node : description["nodes"]) place(node["children"]);
}

// A header of 12 bytes, then the description and the data, each after its length and a word that names it.
GltfFile::GltfFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(stream), {});
    Check(ReadWord(bytes, 0) == 0x46546c67 && ReadWord(bytes, 4) == 2, "not a binary glTF 2.0 file");
    auto chunk = [&](size_t offset) {
        size_t length = ReadWord(bytes, offset);
        Check(length <= bytes.size() - offset - 8, "the file is cut off");
        auto begin = bytes.begin() + ptrdiff_t(offset) + 8;
        return std::vector<uint8_t>(begin, begin + ptrdiff_t(length));
    };
    std::vector<uint8_t> description = chunk(12);
    m_xDescription = YAML::Load(std::string(description.begin(), description.end()));
    // The first chunk has its length at 12 and its bytes from 20 on, and the second follows
    // directly: after a description of 100 bytes it starts at 120.
    m_axData = chunk(20 + description.size());
    CheckTree(m_xDescription);
}

// ---- Accessors

static size_t Width(const std::string& type) {
    for (auto [name, width] : {std::pair("SCALAR", 1), {"VEC2", 2}, {"VEC3", 3}, {"VEC4", 4}, {"MAT4", 16}}) {
        if (type == name) return width;
    }
    throw std::runtime_error("values of type " + type);
}

namespace {
struct Component {
    size_t m_iSize;
    float m_fWhole;  // what stands for 1 when the numbers stand for parts
};
}  // namespace

static constexpr int s_iFloat = 5126;

// The four-byte kinds get a whole of 1, so the division in Read leaves them as they are even where
// they are marked as normalized.
static Component ComponentOf(int type) {
    switch (type) {
        case 5121:
            return {1, 255};
        case 5123:
            return {2, 65535};
        case 5125:
            return {4, 1};
        case s_iFloat:
            return {4, 1};
        default:
            throw std::runtime_error("components of type " + std::to_string(type));
    }
}

// An index of 7 becomes the row {7, 0, 0, 1}; a normalized 65535 of two bytes becomes 1.
std::vector<GltfFile::Row> GltfFile::Read(const YAML::Node& accessor) const {
    const YAML::Node description = m_xDescription["accessors"][accessor.as<size_t>()];
    Check(!description["sparse"], "sparse accessors");
    const YAML::Node view = m_xDescription["bufferViews"][description["bufferView"].as<size_t>()];
    int type = description["componentType"].as<int>();
    Component component = ComponentOf(type);
    size_t width = Width(description["type"].as<std::string>()), count = description["count"].as<size_t>();
    size_t start = view["byteOffset"].as<size_t>(0) + description["byteOffset"].as<size_t>(0);
    // Without a stride the rows lie close together, so those of three floats are 12 bytes apart.
    size_t stride = view["byteStride"].as<size_t>(width * component.m_iSize);
    float whole = description["normalized"].as<bool>(false) ? component.m_fWhole : 1;

    Check(stride > 0, "values without a distance");

    std::vector<Row> rows;
    for (size_t row = 0; row < count; ++row) {
        Row& values = rows.emplace_back(Row{0, 0, 0, 1});
        for (size_t column = 0; column < width; ++column) {
            size_t offset = start + row * stride + column * component.m_iSize;
            Check(offset + component.m_iSize <= m_axData.size(), "values beyond the end of the file");
            uint32_t bits = 0;
            std::memcpy(&bits, &m_axData[offset], component.m_iSize);
            values[column] = type == s_iFloat ? std::bit_cast<float>(bits) : float(bits) / whole;
        }
    }
    return rows;
}

// ---- Places

qmVector Gltf::Point(const Row& row) {
    return {row[0], row[1], -row[2]};
}
// The matrix of a quaternion turns here by its conjugate.
qmQuat Gltf::Turn(const Row& row) {
    // Mirroring z makes (-x, -y, z, w) of a quaternion, and the conjugate of that is (x, y, -z,
    // w).
    return {row[0], row[1], -row[2], row[3]};
}
// A scale has no direction, so its z keeps its sign.
qmVector Gltf::Size(const Row& row) {
    return {row[0], row[1], row[2]};
}
qmMatrix Gltf::Matrix(const Row& row) {
    qmMatrix matrix;
    // The row and the column of z change sign, and where they cross the two cancel out: 2, 6, 8,
    // 9, 11 and 14 are negated, 10 is not.
    for (int i = 0; i < 16; ++i) matrix[i / 4][i % 4] = (i / 4 == 2) != (i % 4 == 2) ? -row[size_t(i)] : row[size_t(i)];
    return matrix;
}

// Places that the list doesn't reach keep their value from otherwise.
Gltf::Row Gltf::RowOf(const YAML::Node& numbers, Row otherwise) {
    if (!numbers) return otherwise;
    for (size_t i = 0; i < numbers.size(); ++i) otherwise.at(i) = numbers[i].as<float>();
    return otherwise;
}
