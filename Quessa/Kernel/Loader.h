// The background loader: reads files piece by piece while the game goes on, and raises an event for each when it is
// done.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Package.h"

enum class qkLoadStatus { Done = 0, NotOpened = 2, NotStarted = 3, NotAPackage = 4, ReadFailed = 5, Cancelled = 6 };

// The data of the event. Its text is the name that was asked for, without an extension.
struct qkLoadResult {
    qkLoadStatus m_eStatus;
    uint32_t m_iValue;  // the requester's own
};

// The package is returned at once and is empty until the event says that it is there. Null when the queue is full.
// Deleting it before that cancels the load.
std::unique_ptr<qkPackage> qkLoadPackageAsync(const qkPackage* parent, std::string_view name,
                                              std::string_view eventName);

// Its event still comes, with the status for it.
bool qkCancelLoad(const qkPackage& package);

enum class qkLoadChannel { Data, Audio1, Audio2 };

// Reads a part of an open file into a buffer that must live until the event.
bool qkQueueLoad(qkLoadChannel channel, Console::DiscFile& file, std::span<uint8_t> buffer, uint32_t offset,
                 std::string_view eventName, uint32_t value);

// A whole file, into a buffer that the caller keeps until the event.
bool qkLoadFileAsync(std::string_view name, std::vector<uint8_t>& buffer, std::string_view eventName, uint32_t value);

// The step of each frame.
void qkServiceFiles();
