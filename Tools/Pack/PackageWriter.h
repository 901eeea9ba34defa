// Writes packages: the counterpart of Quessa/Kernel/Package.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Name.h"
#include "Quessa/Kernel/Resources.h"

struct PackedEntry {
    uint32_t m_iNameHash = 0;
    qkResourceKind m_eKind = qkResourceKind::Any;  // Any: no resource but plain bytes, such as another package
    std::vector<uint8_t> m_axData;
};

// The name becomes the package's identity. At least one entry; two of one name are an error (std::runtime_error).
std::vector<uint8_t> WritePackage(std::string_view name, std::vector<PackedEntry> entries);

// "0x" and eight digits stand for a name that is known by its hash alone.
Name HashOfName(std::string_view name);
