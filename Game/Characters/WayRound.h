// Leads a girl along walls and round what stands in her way, so that she stops only before what she faces squarely.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

class CHubPlayer;

// The level direction in which she goes on in place of the wished one, within the reach of her next steps. As long as
// the part of her speed that she keeps. Nothing: she must stop.
std::optional<qmVector> CFindWayRound(const CHubPlayer& girl, const qmVector& wish, float reach);
