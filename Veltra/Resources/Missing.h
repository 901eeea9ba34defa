// Tells the log what is not on the disc, each thing once.
#pragma once

#include <string>
#include <vector>

#include "Quessa/Kernel/Name.h"

class CVMode;

// Of things that a world uses: elsewhere they are only numbers.
void CVRememberNames(const std::vector<std::string>& names);

void CVLogMissing(const char* kind, Name name);

// All that the mode has requested and no package holds.
void CVLogMissingResources(const CVMode& owner);
