/*
 * Reads the tables of a package into a list of entries sorted by name hash, then finds entries by
 * binary search and hands out copies of their bytes. Fetch hides whether the bytes come from a
 * memory image or an open file, so both kinds share the same parsing. Damage found in ReadTables
 * is thrown, and ReadTablesSafely turns it into a log line and a false result. A package gets its
 * key only once its tables have been read, and that key ties loaded resources to it.
 */
#include "Quessa/Kernel/Package.h"

#include <algorithm>

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Loader.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/Resources.h"

constexpr uint32_t HeaderSize = 336, EntrySize = 32;

bool qkPackageEntry::HasTag(uint32_t tag) const {
    return std::ranges::find(m_aiTags, tag) != m_aiTags.end();
}

// The load is cancelled first, while the package is still whole. An empty package must not reach
// the freeing: resources are matched by equal key, so 0 would take those that carry no package's
// key. Resources of a package read from an open file outlive it.
qkPackage::~qkPackage() {
    qkCancelLoad(*this);
    if (!m_pxFile && m_iKey) qkFreePackageResources(*this);
}

// A part of the package, from memory or from the disc. Fewer bytes come when it ends before.
static std::vector<uint8_t> Fetch(const qkPackage& package, uint64_t offset, uint64_t size) {
    uint64_t length = package.m_pxFile ? package.m_pxFile->GetLength() : package.m_axImage.size();
    // Checked before the subtraction below, which would wrap otherwise. With 100 bytes in all, 32
    // asked for at offset 90 come back as 10.
    if (offset > length) return {};
    size = std::min(size, length - offset);
    if (package.m_pxFile) return qkReadFile(*package.m_pxFile, uint32_t(offset), uint32_t(size));
    auto begin = package.m_axImage.begin() + ptrdiff_t(offset);
    return {begin, begin + ptrdiff_t(size)};
}

// Places of tables and entries count in blocks.
static void ReadTables(qkPackage& package) {
    std::vector<uint8_t> headerBytes = Fetch(package, 0, HeaderSize);
    ByteReader header(headerBytes);
    header.Skip(4);  // its identity, which copies of a package share
    package.m_iBlockSize = header.Read<uint32_t>();
    package.m_bSoundOnly = header.Read<uint32_t>() & 2;
    uint64_t entryCount = header.Read<uint32_t>();
    uint64_t entryTable = header.Read<uint32_t>();
    uint64_t tagTable = header.Read<uint32_t>();
    uint64_t tagCount = header.Read<uint32_t>();
    ByteReader::Check(entryCount > 0, "no entries");

    // Both factors are below 2^32, so the 64-bit products cannot wrap: block 3 with blocks of 2048
    // bytes is offset 6144. Fetch shortens a table that runs past the end without complaint, so
    // the counts are checked against what came.
    std::vector<uint8_t> entryBytes = Fetch(package, entryTable * package.m_iBlockSize, entryCount * EntrySize);
    std::vector<uint8_t> tagBytes = Fetch(package, tagTable * package.m_iBlockSize, tagCount * 4);
    ByteReader entries(entryBytes), tags(tagBytes);
    entries.CheckCount(entryCount, EntrySize);
    // Entries may share tags, so a small table could ask for a huge number of copies. The limit
    // holds for the sum over all entries, 1048576.
    constexpr uint64_t MostTags = 1 << 20;
    uint64_t allTags = 0;
    while (entries.Left()) {
        qkPackageEntry entry;
        uint64_t offset = uint64_t(entries.Read<uint32_t>()) * package.m_iBlockSize;
        ByteReader::Check(offset <= UINT32_MAX, "entry beyond the end");
        entry.m_iOffset = uint32_t(offset);
        entry.m_iNameHash = entries.Read<uint32_t>();
        entry.m_iSize = entries.Read<uint32_t>();
        entries.Skip(4);  // its place in the table of names, which nobody reads
        auto ownTagCount = entries.Read<uint32_t>();
        // The offset is rounded down to a multiple of 4: 10 becomes 8.
        auto firstTag = entries.Read<uint32_t>() & ~3u;
        entries.Skip(8);
        // An entry without tags may carry any offset, so it is ignored then.
        ByteReader ownTags = tags.At(ownTagCount ? firstTag : 0);
        ownTags.CheckCount(ownTagCount, 4);
        ByteReader::Check((allTags += ownTagCount) <= MostTags, "the same tags too often");
        while (ownTagCount--) entry.m_aiTags.push_back(ownTags.Read<uint32_t>());
        package.m_axEntries.push_back(std::move(entry));
    }
    // The binary search in qkFindPackageEntry relies on this order. Equal hashes pass, and the
    // first of them is the one found.
    ByteReader::Check(std::ranges::is_sorted(package.m_axEntries, {}, &qkPackageEntry::m_iNameHash),
                      "unsorted entries");
}

// Keys are counted up before use, so the first is 1 and 0 stays free for "empty". After damage a
// new package still has key 0, and its destructor frees no resources.
static bool ReadTablesSafely(qkPackage& package) {
    static uint32_t s_iLastKey = 0;
    try {
        ReadTables(package);
        package.m_iKey = ++s_iLastKey;
        return true;
    } catch (const qkDamagedData& damage) {
        qkPrintf("Package %s is damaged: %s\n", package.m_sPath.c_str(), damage.what());
        package.m_axEntries.clear();
        return false;
    }
}

std::unique_ptr<qkPackage> qkOpenPackage(std::string_view name) {
    auto found = qkFindFile(std::string(name) + ".gcp");
    if (!found) return nullptr;
    auto package = std::make_unique<qkPackage>();
    package->m_sPath = found->m_sPath.substr(0, found->m_sPath.rfind('.'));
    package->m_pxFile = std::move(found->m_pxFile);
    return ReadTablesSafely(*package) ? std::move(package) : nullptr;
}

// The image has to be in place before the tables are read, since Fetch turns to it when there is
// no open file.
bool qkAdoptPackage(qkPackage& package, std::string_view path, std::vector<uint8_t> image) {
    package.m_sPath = path.substr(0, path.find('.'));
    package.m_axImage = std::move(image);
    return ReadTablesSafely(package);
}

// The key stays, so the destructor still frees this package's resources. Later searches for
// entries find nothing.
void qkDetachPackageHeader(qkPackage& package) {
    if (!package.m_bSoundOnly) return;
    package.m_axEntries = {};
    package.m_axImage = {};
}

// The search stops at the first hash not below the wanted one, which may be a different one: among
// 10, 20 and 30, looking for 25 stops at 30 and gives null. The pointer lasts only until the list
// of entries changes.
const qkPackageEntry* qkFindPackageEntry(const qkPackage& package, Name name) {
    auto entry = std::ranges::lower_bound(package.m_axEntries, name.GetHash(), {}, &qkPackageEntry::m_iNameHash);
    return entry != package.m_axEntries.end() && entry->m_iNameHash == name ? &*entry : nullptr;
}

std::optional<std::vector<uint8_t>> qkLoadPackageEntry(const qkPackage& package, Name name) {
    const qkPackageEntry* entry = qkFindPackageEntry(package, name);
    if (!entry) return std::nullopt;
    std::vector<uint8_t> data = Fetch(package, entry->m_iOffset, entry->m_iSize);
    // Part of an entry is never handed on; a short read counts as none. An entry of size 0 gives
    // an empty vector instead.
    if (data.size() < entry->m_iSize) return std::nullopt;
    return data;
}

// The size comes from the table and no data is read, so a size other than 0 does not prove that
// the entry can be loaded.
uint32_t qkGetEntrySize(const qkPackage* package, std::string_view name) {
    if (!package) return qkGetFileSizeByName(name, true);
    const qkPackageEntry* entry = qkFindPackageEntry(*package, name);
    return entry ? entry->m_iSize : 0;
}

uint32_t qkGetPackageFileSize(const qkPackage* parent, std::string_view name) {
    return qkGetEntrySize(parent, std::string(name) + ".gcp");
}
