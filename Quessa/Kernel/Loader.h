// The background loader: reads packages one after another while the game goes on, and raises an event for each when it
// is done.
#pragma once

#include <memory>
#include <string_view>

#include "Quessa/Kernel/Package.h"

enum class qkLoadStatus { Done = 0, NotStarted = 3, NotAPackage = 4, ReadFailed = 5, Cancelled = 6 };

// The data of the event. Its text is the name that was asked for.
struct qkLoadResult {
    qkLoadStatus m_eStatus;
};

// Loads a package from within another one or, without a parent, from the disc. The new package is returned at once and
// is empty until the event says that it is loaded; deleting it before that cancels the load. Null when there is no such
// file.
std::unique_ptr<qkPackage> qkLoadPackageAsync(const qkPackage* parent, std::string_view name,
                                              std::string_view eventName);

// The load's event still comes, with the status Cancelled. False when the package is not being loaded.
bool qkCancelLoad(const qkPackage& package);

// The step of each frame: events are raised here and nowhere else.
void qkServiceFiles();

// Ends all loads without their events.
void qkShutdownLoader();
