#include "Console/Disc.h"

#include <fcntl.h>
#include <strings.h>
#include <unistd.h>

#include <filesystem>
#include <ranges>

#include "Console/Console.h"
#include "Console/Internal.h"

namespace Console {

namespace {

namespace fs = std::filesystem;

struct Drive {
    DriveStatus m_eDisc = DriveStatus::Ready;  // with the cover closed
    bool m_bCoverOpen = false;
    int m_iPendingReads = 0;
    Ticks m_iFree = 0;  // when the last read ends, while the drive is slow
};
Drive s_xDrive;

// Once the console is closing nobody is left to mend an error: whoever waits for that goes on.
DriveStatus GetDriveError() {
    if (IsClosing()) return DriveStatus::Ready;
    return s_xDrive.m_bCoverOpen ? DriveStatus::CoverOpen : s_xDrive.m_eDisc;
}

// A fast drive is done at once. A slow one takes one read after another, each with a search for its place.
Ticks GetReadEnd(size_t size) {
    if (!GetOptions().m_bSlowDisc || IsClosing()) return Now();
    constexpr Ticks Search = TicksPerSecond / 10, BytesPerSecond = 2'500'000;
    s_xDrive.m_iFree = std::max(s_xDrive.m_iFree, Now()) + Search + size * TicksPerSecond / BytesPerSecond;
    return s_xDrive.m_iFree;
}

// The host's path of a name on the disc, or none. Each part has to be the name of an entry, which ".." never is, and
// links could lead out.
std::optional<fs::path> Resolve(std::string_view name) {
    fs::path place = GetOptions().m_sDisc;
    for (auto range : std::views::split(name, '/')) {
        std::string part(range.begin(), range.end());
        if (part.empty()) continue;
        std::error_code error;
        auto matches = [&](const fs::directory_entry& entry) {
            return strcasecmp(entry.path().filename().c_str(), part.c_str()) == 0 && !entry.is_symlink(error);
        };
        fs::directory_iterator entries(place, error), end;
        auto found = std::find_if(entries, end, matches);
        if (found == end) return std::nullopt;
        place = found->path();
    }
    return place;
}

class HostFile : public DiscFile {
public:
    HostFile(int descriptor, uint32_t length) : m_iDescriptor(descriptor), m_iLength(length) {}
    ~HostFile() override;

    uint32_t GetLength() const override { return m_iLength; }
    bool Read(std::span<uint8_t> buffer, uint32_t offset, Done done) override;
    void Cancel() override;

private:
    void EndRead();
    void CallBack(int result);

    int m_iDescriptor;
    uint32_t m_iLength;
    Appointment m_xEnd;
    std::span<uint8_t> m_axBuffer;
    uint32_t m_iOffset = 0;
    Done m_fnDone;
};

HostFile::~HostFile() {
    if (m_xEnd.IsPending()) --s_xDrive.m_iPendingReads;
    close(m_iDescriptor);
}

bool HostFile::Read(std::span<uint8_t> buffer, uint32_t offset, Done done) {
    if (m_xEnd.IsPending()) return false;
    posix_fadvise(m_iDescriptor, offset, off_t(buffer.size()), POSIX_FADV_WILLNEED);  // the host fetches it meanwhile
    ++s_xDrive.m_iPendingReads;
    m_axBuffer = buffer;
    m_iOffset = offset;
    m_fnDone = std::move(done);
    m_xEnd = Appointment(GetReadEnd(buffer.size()), [this] { EndRead(); });
    return true;
}

void HostFile::EndRead() {
    if (GetDriveError() != DriveStatus::Ready) {
        m_xEnd = Appointment(GetNextRetrace(), [this] { EndRead(); });
        return;
    }
    size_t size = 0;
    while (size < m_axBuffer.size()) {
        ssize_t more = pread(m_iDescriptor, &m_axBuffer[size], m_axBuffer.size() - size, off_t(m_iOffset + size));
        if (more < 0) return CallBack(Failed);
        if (more == 0) break;
        size += size_t(more);
    }
    CallBack(int(size));
}

// The callback may end the file.
void HostFile::CallBack(int result) {
    --s_xDrive.m_iPendingReads;
    std::exchange(m_fnDone, nullptr)(result);
}

void HostFile::Cancel() {
    if (m_xEnd.IsPending()) m_xEnd = Appointment(Now(), [this] { CallBack(Cancelled); });
}

}  // namespace

std::unique_ptr<DiscFile> DiscFile::Open(std::string_view path) {
    auto place = Resolve(path);
    std::error_code error;
    if (!place || !fs::is_regular_file(*place, error)) return nullptr;
    int descriptor = open(place->c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return nullptr;
    return std::make_unique<HostFile>(descriptor, uint32_t(fs::file_size(*place, error)));
}

DriveStatus GetDriveStatus() {
    if (GetDriveError() != DriveStatus::Ready) return GetDriveError();
    return s_xDrive.m_iPendingReads > 0 ? DriveStatus::Busy : DriveStatus::Ready;
}

bool IsSameDisc() {
    return s_xDrive.m_eDisc != DriveStatus::NoDisc && s_xDrive.m_eDisc != DriveStatus::WrongDisc;
}

void ResetDrive() {
    s_xDrive = {};
}

void SetCoverOpen(bool open) {
    s_xDrive.m_bCoverOpen = open;
}

void SetDisc(DriveStatus status) {
    s_xDrive.m_eDisc = status;
}

}  // namespace Console
