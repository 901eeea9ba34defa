// Where a pet is in nobody's way that comes along with a girl, and the player sees it.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

class CHubPlayer;
class CVWorldNode;

bool CIsUnderWay(const CHubPlayer& girl);  // so fast that it must run along

// Seen from her. None: there is no room.
std::optional<qmVector> CFindPlaceForPet(const CHubPlayer& girl, const CVWorldNode& pet);

// Between her and whom she could talk to, or in his legs.
bool CDisturbsTalk(const CHubPlayer& girl, const CVWorldNode& pet, const qmVector& place);
bool CIsBehindGirl(const CHubPlayer& girl, const qmVector& place);  // seen from the lens: more than half of it

// The first part of a way that would lead through her skirt: round her. Both begin where the pet is.
qmVector CLeadRound(const qmVector& girl, const qmVector& way);
