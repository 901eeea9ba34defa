// Writes big-endian bytes: the counterpart of ByteReader, for packages and saves.
#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Name.h"

class ByteWriter {
public:
    template <class T>
    void Write(T value) {
        size_t position = m_axBytes.size();
        m_axBytes.resize(position + sizeof(T));
        WriteAt(position, value);
    }
    void WriteBytes(std::span<const uint8_t> bytes) { m_axBytes.insert(m_axBytes.end(), bytes.begin(), bytes.end()); }

    // With the zero that ends them.
    void WriteText(std::string_view text) {
        for (char character : text) Write(character);
        Write('\0');
    }
    void WriteWideText(std::u16string_view text) {
        for (char16_t character : text) Write(character);
        Write(u'\0');
    }

    void Write(Name name) { Write(name.GetHash()); }

    // Fills in what was not known yet: an offset, a count, a checksum.
    template <class T>
    void WriteAt(size_t position, T value) {
        if constexpr (std::same_as<T, float>) {
            WriteAt(position, std::bit_cast<uint32_t>(value));
        } else {
            for (size_t i = sizeof(T); i-- > 0; value = T(uint64_t(value) >> 8))
                m_axBytes[position + i] = uint8_t(value);
        }
    }

    // Zeroes up to the next multiple.
    void Align(size_t multiple) { m_axBytes.resize((m_axBytes.size() + multiple - 1) / multiple * multiple); }
    void Fill(size_t size) { m_axBytes.resize(m_axBytes.size() + size); }

    uint32_t Position() const { return uint32_t(m_axBytes.size()); }
    const std::vector<uint8_t>& Bytes() const { return m_axBytes; }

private:
    std::vector<uint8_t> m_axBytes;
};
