#include "Quessa/Actor/AnimEvents.h"

#include <format>

#include "Quessa/Actor/Actor.h"
#include "Quessa/Kernel/Events.h"
