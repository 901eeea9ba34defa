// The constant that each record carries, from the kinds of its members.
#pragma once

#include <array>

#include "Quessa/Kernel/Name.h"
#include "Veltra/Records/FieldList.h"

struct SchemaWalk : CVFieldList {
    void Kind(CVKind kind) override { m_iHash = qkCRC(std::array<uint8_t, 4>{uint8_t(kind)}, m_iHash); }
    uint32_t m_iHash = 0;
};
