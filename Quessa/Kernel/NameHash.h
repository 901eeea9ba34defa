// Names of resources, events, classes, nodes and texts are known by their hash: a CRC-32, most significant bit first.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

inline constexpr auto qkCRCTable = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < 256; ++i) {
        table[i] = i << 24;
        for (int bit = 0; bit < 8; ++bit) table[i] = table[i] << 1 ^ (table[i] >> 31 ? 0x04C11DB7 : 0);
    }
    return table;
}();

constexpr uint32_t qkCRC(std::span<const uint8_t> bytes, uint32_t crc = 0) {
    for (uint8_t byte : bytes) crc = crc << 8 ^ qkCRCTable[crc >> 24 ^ byte];
    return crc;
}

// The hash of nearly every name: letter case does not count.
constexpr uint32_t qkStringCRCNoCase(std::string_view name, uint32_t crc = 0) {
    for (char c : name) crc = crc << 8 ^ qkCRCTable[crc >> 24 ^ uint8_t(c >= 'A' && c <= 'Z' ? c + 32 : c)];
    return crc;
}

// With its letter case: for the class names of world nodes, and for nothing else.
constexpr uint32_t qkStringCRC(std::string_view name, uint32_t crc = 0) {
    for (char c : name) crc = crc << 8 ^ qkCRCTable[crc >> 24 ^ uint8_t(c)];
    return crc;
}
