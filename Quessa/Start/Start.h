// Start and end of the platform layer as a whole.
#pragma once

#include <cstddef>

#include "Quessa/Kernel/Kernel.h"

// Brings the modules up one after another. When one fails, those before it go down again.
bool qInit(size_t heapSize, uint32_t flags = qkInitDefault);
void qShutdown();

// Lets the kernel reach the modules above it. The start does so; a test of a few modules calls it alone.
void qConnectModules();
