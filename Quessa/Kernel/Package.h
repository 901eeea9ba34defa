// Packages: the files that hold all of the game's data, each a table of entries sorted by the hash of their names.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Console/Disc.h"
#include "Quessa/Kernel/Heap.h"
#include "Quessa/Kernel/Name.h"

struct qkPackageEntry {
    uint32_t m_iNameHash = 0;
    uint32_t m_iOffset = 0;  // bytes from the start of the package
    uint32_t m_iSize = 0;
    std::vector<uint32_t> m_aiTags;  // its kind's code among them

    bool HasTag(uint32_t tag) const;
};

struct qkPackage : qkHeapObject<qkModule::qKernel> {
    ~qkPackage();  // closes it; resources of a package held in memory go with it

    uint32_t m_iKey = 0;  // marks the resources of this package; 0 while it is empty
    uint32_t m_iBlockSize = 0;
    bool m_bSoundOnly = false;
    std::string m_sPath;                      // of its file, or of the one that it lies in, without ".gcp"
    uint32_t m_iFileOffset = 0;               // where the package begins in that file
    std::vector<qkPackageEntry> m_axEntries;  // by name hash

    // Only one of these is there: the whole file in memory, or the open file that entries are read from on demand.
    std::vector<uint8_t> m_axImage;
    std::unique_ptr<Console::DiscFile> m_pxFile;
};

// Opens a package of the disc, by a name without ".gcp". Null when it is missing, damaged or empty.
std::unique_ptr<qkPackage> qkOpenPackage(std::string_view name);

// Fills the package, which others may point to already, with a file that was read whole.
bool qkAdoptPackage(qkPackage& package, std::string_view path, std::vector<uint8_t> image);

// Gives back the memory of a package of nothing but sounds: they lie in audio memory. Only its name and key are left.
void qkDetachPackageHeader(qkPackage& package);

const qkPackageEntry* qkFindPackageEntry(const qkPackage& package, Name name);

// The bytes of an entry; none when it is missing or cannot be read.
std::optional<std::vector<uint8_t>> qkLoadPackageEntry(const qkPackage& package, Name name);

// The size of an entry or, without a package, of a file on the disc; 0 when there is none.
uint32_t qkGetEntrySize(const qkPackage* package, std::string_view name);
uint32_t qkGetPackageFileSize(const qkPackage* parent, std::string_view name);  // the same for "name.gcp"
