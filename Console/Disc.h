// The disc: a folder of the host. A path never leaves it, and letter case does not matter.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>

namespace Console {

// The numbers that the disc-error messages and the movie player know.
enum class DriveStatus {
    FatalError = -1,
    Ready = 0,
    Busy = 1,
    CoverClosed = 3,
    NoDisc = 4,
    CoverOpen = 5,
    WrongDisc = 6,
    Retry = 11
};
DriveStatus GetDriveStatus();

// False after the disc was taken out or another one was put in.
bool IsSameDisc();

class DiscFile {
public:
    // Bytes read, or one of the two below.
    using Done = std::function<void(int result)>;
    static constexpr int Failed = -1, Cancelled = -3;

    // Null when there is no such file. Folders are parted by '/'.
    static std::unique_ptr<DiscFile> Open(std::string_view path);
    virtual ~DiscFile() = default;  // calls off what is under way, without calling back

    virtual uint32_t GetLength() const = 0;

    // The callback comes in a later wait. While the drive has an error the read stays pending. One at a time for a
    // file: false when it could not start.
    virtual bool Read(std::span<uint8_t> buffer, uint32_t offset, Done done) = 0;
    virtual void Cancel() = 0;
};

}  // namespace Console
