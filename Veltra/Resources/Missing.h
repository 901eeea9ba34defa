// Tells the log what is not on the disc, each thing once.
#pragma once

#include <string>
#include <vector>

#include "Quessa/Kernel/Name.h"

class CVMode;

// Names of things that a world uses, so that the log can tell them: elsewhere they are only numbers.
void CVRememberNames(const std::vector<std::string>& names);

void CVLogMissing(const char* kind, Name name);

// Logs all that the mode has requested and no package holds.
void CVLogMissingResources(const CVMode& owner);
