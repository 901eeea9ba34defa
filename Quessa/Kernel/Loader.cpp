/*
 * Loads files and packages in the background, one at a time and in the order they were queued. The
 * load at the front reads itself piece by piece, each finished piece asking for the next, and
 * merely notes how it ended. qkServiceFiles has to be called again and again: it takes an ended
 * load off the list, starts the next one, fills the package if there is one, and raises the load's
 * event.
 */
#include "Quessa/Kernel/Loader.h"

#include <algorithm>
#include <list>
#include <optional>

#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/NameHash.h"

namespace {

struct Load {
    std::string m_sName, m_sEventName;
    uint32_t m_iValue = 0;
    qkPackage* m_pxPackage = nullptr;  // null for a plain file
    bool m_bCancelled = false;

    std::unique_ptr<Console::DiscFile> m_pxFile;
    std::string m_sPath;     // of the file
    uint32_t m_iOffset = 0;  // of what is read from it
    std::vector<uint8_t> m_axImage;
    size_t m_iRead = 0;
    std::optional<qkLoadStatus> m_eStatus;  // once it has ended
};
// A list, because its elements stay where they are when others join or leave: the callback of a
// read holds a reference to its load.
std::list<Load> s_axLoads;  // the first one is under way

// Reads the next piece: small ones, so that music from the same disc need not wait long.
void ReadOn(Load& load) {
    constexpr size_t ChunkSize = 0x40000;
    // Looked at between pieces only, so the buffer stays until the piece under way has arrived.
    if (load.m_bCancelled) {
        load.m_eStatus = qkLoadStatus::Cancelled;
        return;
    }
    std::span<uint8_t> chunk = std::span(load.m_axImage).subspan(load.m_iRead);
    // Also true at once for a file without bytes, or for an image that came out of the parent's
    // memory.
    if (chunk.empty()) {
        load.m_eStatus = qkLoadStatus::Done;
        return;
    }
    // 0x90000 bytes are read as 0x40000, 0x40000 and 0x10000.
    chunk = chunk.first(std::min(chunk.size(), ChunkSize));
    auto readNext = [&load, size = chunk.size()](int result) {
        // A short read counts as a failure, just like an error.
        if (result != int(size)) {
            load.m_eStatus = qkLoadStatus::ReadFailed;
            return;
        }
        load.m_iRead += size;
        ReadOn(load);
    };
    if (!load.m_pxFile->Read(chunk, load.m_iOffset + uint32_t(load.m_iRead), readNext)) {
        load.m_eStatus = qkLoadStatus::NotStarted;
    }
}

void qkQueueLoad(Load load) {
    s_axLoads.push_back(std::move(load));
    // A size of 1 means that nothing was under way, so no earlier load would lead to this one. It
    // must be read from its place in the list, not from the parameter, which is gone when the
    // callback comes.
    if (s_axLoads.size() == 1) ReadOn(s_axLoads.front());
}

bool Open(Load& load, std::string_view fileName) {
    auto found = qkFindFile(fileName);
    if (!found) return false;
    load.m_pxFile = std::move(found->m_pxFile);
    load.m_sPath = found->m_sPath;
    // Full size from the start: the pieces are read straight into it, so it must not grow later.
    load.m_axImage.resize(load.m_pxFile->GetLength());
    return true;
}

// Finds the bytes of the package, or some of them already. False when there are none.
bool OpenPackage(Load& load, const qkPackage* parent) {
    std::string fileName = load.m_sName + ".gcp";
    if (!parent) return Open(load, fileName);
    const qkPackageEntry* entry = qkFindPackageEntry(*parent, fileName);
    if (!entry) return false;
    load.m_sPath = parent->m_sPath;
    // Entries count from the start of their package: with the parent at 0x8000 of its file and the
    // entry at 0x200, reading begins at 0x8200.
    load.m_iOffset = parent->m_iFileOffset + entry->m_iOffset;
    if (!parent->m_pxFile) {
        load.m_axImage = qkLoadPackageEntry(*parent, fileName).value_or(std::vector<uint8_t>());
        // Marks everything as read, so the load ends without touching the disc but still reports
        // through the queue.
        load.m_iRead = load.m_axImage.size();
        return true;
    }
    // A file of its own: the parent's may be read by others meanwhile.
    load.m_pxFile = qkOpenFile(parent->m_sPath + ".gcp");
    if (!load.m_pxFile || uint64_t(entry->m_iOffset) + entry->m_iSize > load.m_pxFile->GetLength()) return false;
    load.m_axImage.resize(entry->m_iSize);
    return true;
}

}  // namespace

// Returns the package still unfilled; qkServiceFiles fills it later. The caller owns it, while the
// queue keeps a bare pointer, so it must be cancelled before it is destroyed if its load hasn't
// been reported yet.
std::unique_ptr<qkPackage> qkLoadPackageAsync(const qkPackage* parent, std::string_view name,
                                              std::string_view eventName) {
    Load load{std::string(name), std::string(eventName), qkStringCRCNoCase(name)};
    if (!OpenPackage(load, parent)) return nullptr;
    auto package = std::make_unique<qkPackage>();
    load.m_pxPackage = package.get();
    qkQueueLoad(std::move(load));
    return package;
}

bool qkLoadFileAsync(std::string_view name, std::string_view eventName, uint32_t value) {
    Load load{std::string(name), std::string(eventName), value};
    if (!Open(load, name)) return false;
    qkQueueLoad(std::move(load));
    return true;
}

bool qkCancelLoad(const qkPackage& package) {
    auto load = std::ranges::find(s_axLoads, &package, &Load::m_pxPackage);
    if (load == s_axLoads.end()) return false;
    // From now on the caller may destroy the package. The load keeps its place in the list, and
    // its event still comes, with Cancelled.
    load->m_pxPackage = nullptr;
    load->m_bCancelled = true;
    return true;
}

void qkServiceFiles() {
    if (s_axLoads.empty() || !s_axLoads.front().m_eStatus) return;
    // Moved out first, so listeners may queue or cancel loads freely. Nothing refers to its old
    // place any more, as a status means that its reads are over.
    Load load = std::move(s_axLoads.front());
    s_axLoads.pop_front();
    // Before the package is adopted and the event raised, so that the disc works on meanwhile.
    if (!s_axLoads.empty()) ReadOn(s_axLoads.front());

    // A cancel may come after the last piece was read but before this call; it still wins over
    // Done.
    qkLoadStatus status = load.m_bCancelled ? qkLoadStatus::Cancelled : *load.m_eStatus;
    if (status == qkLoadStatus::Done && load.m_pxPackage) {
        load.m_pxPackage->m_iFileOffset = load.m_iOffset;
        if (!qkAdoptPackage(*load.m_pxPackage, load.m_sPath, std::move(load.m_axImage)))
            status = qkLoadStatus::NotAPackage;
    }
    if (status != qkLoadStatus::Done) load.m_axImage.clear();  // nobody takes half a file for a whole one
    // The result lives only during this call: a listener must copy whatever it wants to keep.
    qkGenerateEvent(load.m_sEventName, load.m_sName, qkLoadResult{status, load.m_iValue, load.m_axImage});
}

void qkShutdownLoader() {
    s_axLoads.clear();
}
