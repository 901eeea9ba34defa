/*
 * Lays out a package in memory in blocks of 32 bytes: header, entry table, table of kinds, then
 * the data in order of the name hashes. Room for the header and the entry table is reserved first
 * and filled in once the places are known. A stream is patched after its data is written, because
 * the patch needs the block at which it landed.
 */
#include "Tools/Pack/PackageWriter.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/Name.h"
#include "Tools/Pack/StreamWriter.h"

constexpr uint32_t BlockSize = 32, PackageHeaderSize = 336;

Name HashOfName(std::string_view name) {
    uint32_t hash = 0;
    // All eight digits must stand before the first dot: "0x1234ABCD.tex" yields 0x1234ABCD. A
    // character that is no hexadecimal digit stops the parser early, and the text is then taken as
    // an ordinary name.
    if (name.substr(0, name.find('.')).size() == 10 && name.starts_with("0x") &&
        std::from_chars(name.data() + 2, name.data() + 10, hash, 16).ptr == name.data() + 10) {
        return Name::FromHash(hash);
    }
    return name;
}

// An entry is loaded whole, but a stream's sound stays on the disc: the entry ends where it begins, and names its
// block.
static uint32_t PlaceStream(ByteWriter& file, uint32_t block) {
    // Until here the word counts blocks from the start of the stream. If it holds 3 and the entry
    // lies at block 20, it becomes 23, and the entry's size is 96 bytes.
    uint32_t word = block * BlockSize + StreamPlaceWord;
    uint32_t recordBlocks = ByteReader(file.Bytes()).At(word).Read<uint32_t>();
    file.WriteAt(word, block + recordBlocks);
    return recordBlocks * BlockSize;
}

std::vector<uint8_t> WritePackage(std::string_view name, std::vector<PackedEntry> entries) {
    // Equal hashes become neighbours, and the search for duplicates below relies on that.
    std::ranges::sort(entries, {}, &PackedEntry::m_iNameHash);
    if (entries.empty()) throw std::runtime_error("a package needs an entry");
    if (std::ranges::adjacent_find(entries, {}, &PackedEntry::m_iNameHash) != entries.end()) {
        throw std::runtime_error("two entries have the same name");
    }
    auto isSound = [](const PackedEntry& e) {
        return e.m_eKind == qkResourceKind::Sample || e.m_eKind == qkResourceKind::SoundBank;
    };

    ByteWriter file;
    // Pads before it divides, so the number is exact: the header's 336 bytes end within block 10,
    // and the entry table begins at block 11.
    auto blockHere = [&] {
        file.Align(BlockSize);
        return file.Position() / BlockSize;
    };
    file.Fill(PackageHeaderSize);
    uint32_t entryTable = blockHere();
    file.Fill(entries.size() * 32);
    uint32_t tagTable = blockHere();
    auto kindCode = [](const PackedEntry& e) { return e.m_eKind == qkResourceKind::Any ? 0 : qkKindCode(e.m_eKind); };
    for (const PackedEntry& entry : entries) file.Write(kindCode(entry));

    for (uint32_t i = 0; i < entries.size(); ++i) {
        uint32_t place = entryTable * BlockSize + i * 32;
        uint32_t block = blockHere();
        file.WriteBytes(entries[i].m_axData);
        auto size = uint32_t(entries[i].m_axData.size());
        if (entries[i].m_eKind == qkResourceKind::AudioStream) size = PlaceStream(file, block);
        file.WriteAt(place, block);
        file.WriteAt(place + 4, entries[i].m_iNameHash);
        file.WriteAt(place + 8, size);
        file.WriteAt(place + 16, 1u);     // tags: its kind
        file.WriteAt(place + 20, i * 4);  // and where they are
    }
    file.Align(BlockSize);

    file.WriteAt(0, HashOfName(name) & ~1u);
    file.WriteAt(4, BlockSize);
    // A single entry that is neither sample nor sound bank makes this 0.
    file.WriteAt(8, std::ranges::all_of(entries, isSound) ? 2u : 0u);
    file.WriteAt(12, uint32_t(entries.size()));
    file.WriteAt(16, entryTable);
    file.WriteAt(20, tagTable);
    file.WriteAt(24, uint32_t(entries.size()));
    return file.Bytes();
}
