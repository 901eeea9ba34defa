// The background loader: reads packages and files one after another while the game goes on, and raises an event for
// each when it is done.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "Quessa/Kernel/Package.h"

enum class qkLoadStatus { Done = 0, NotStarted = 3, NotAPackage = 4, ReadFailed = 5, Cancelled = 6 };

// The data of the event. Its text is the name that was asked for.
struct qkLoadResult {
    qkLoadStatus m_eStatus;
    uint32_t m_iValue;                   // the caller's own; of a package the hash of its name
    std::span<const uint8_t> m_aiBytes;  // of a file that was read; gone after the event
};

// Loads a package from within another one or, without a parent, from the disc. The new package is returned at once and
// is empty until the event says that it is loaded; deleting it before that cancels the load. Null when there is no such
// file.
std::unique_ptr<qkPackage> qkLoadPackageAsync(const qkPackage* parent, std::string_view name,
                                              std::string_view eventName);

// Reads a whole file of the disc. False when there is none.
bool qkLoadFileAsync(std::string_view name, std::string_view eventName, uint32_t value = 0);

// The load's event still comes, with the status Cancelled. False when the package is not being loaded.
bool qkCancelLoad(const qkPackage& package);

// The step of each frame: events are raised here and nowhere else.
void qkServiceFiles();

// Ends all loads without their events.
void qkShutdownLoader();
