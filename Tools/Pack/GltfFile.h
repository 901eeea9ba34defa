// Reads binary glTF 2.0 files (.glb), as modelling programs write them. Errors are std::runtime_error.
#pragma once

#include <yaml-cpp/yaml.h>

#include <array>
#include <cstdint>
#include <filesystem>
#include <vector>

#include "Quessa/Maths/Rotation.h"

class GltfFile {
public:
    explicit GltfFile(const std::filesystem::path& path);

    // Its description is JSON, and so YAML too.
    YAML::Node operator[](const char* name) const { return m_xDescription[name]; }

    // The rows of an accessor. A shorter row than of four has a 1 in the fourth place, as places and colours need it,
    // and whole numbers that stand for parts become parts.
    using Row = std::array<float, 16>;
    std::vector<Row> Read(const YAML::Node& accessor) const;

private:
    YAML::Node m_xDescription;
    std::vector<uint8_t> m_axData;
};

// There z leads out of the screen and here into it, so everything is mirrored.
namespace Gltf {
using Row = GltfFile::Row;

qmVector Point(const Row& row);
qmQuat Turn(const Row& row);
qmVector Size(const Row& row);
qmMatrix Matrix(const Row& row);
Row RowOf(const YAML::Node& numbers, Row otherwise);
}  // namespace Gltf
