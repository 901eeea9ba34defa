// Reads the big-endian bytes of a file without ever leaving them.
#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

// A file does not fit its own description. Loaders let it pass; whoever called the loader turns it into null and a log
// line (qkReadResource), so no loader has to undo anything or to ask after every step.
class qkDamagedData : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class ByteReader {
public:
    explicit ByteReader(std::span<const uint8_t> bytes) : m_axBytes(bytes) {}

    // uint8_t to uint64_t, signed or not, float, and enumerations.
    template <class T>
    T Read() {
        if constexpr (std::same_as<T, float>) {
            return std::bit_cast<float>(Read<uint32_t>());
        } else {
            uint64_t value = 0;
            for (uint8_t byte : ReadBytes(sizeof(T))) value = value << 8 | byte;
            return T(value);
        }
    }

    std::span<const uint8_t> ReadBytes(size_t size) {
        Check(size <= Left(), "cut off");
        m_iPosition += size;
        return m_axBytes.subspan(m_iPosition - size, size);
    }
    void Skip(size_t size) { ReadBytes(size); }

    // Up to the zero that ends the text.
    std::string ReadText();
    std::u16string ReadWideText();

    // A number of items that follow, of at least so many bytes each: a larger one than can follow is damage, found
    // before anybody makes room for them.
    uint32_t ReadCount(size_t bytesEach) {
        auto count = Read<uint32_t>();
        CheckCount(count, bytesEach);
        return count;
    }
    void CheckCount(uint64_t count, size_t bytesEach) const {
        Check(count * bytesEach <= m_axBytes.size(), "more items than bytes");
    }

    // The same data from another place on. Offsets count from the start of the data.
    ByteReader At(size_t offset) const {
        Check(offset <= m_axBytes.size(), "offset beyond the end");
        ByteReader reader(m_axBytes);
        reader.m_iPosition = offset;
        return reader;
    }

    size_t Position() const { return m_iPosition; }
    size_t Left() const { return m_axBytes.size() - m_iPosition; }

    // For whatever else a loader finds out about its file.
    static void Check(bool fits, const char* what) {
        if (!fits) throw qkDamagedData(what);
    }

private:
    std::span<const uint8_t> m_axBytes;
    size_t m_iPosition = 0;
};
