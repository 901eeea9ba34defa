#include "Quessa/Kernel/Loader.h"

#include <gtest/gtest.h>

#include "Console/Console.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/NameHash.h"
#include "Tools/Pack/PackageWriter.h"
