// Where somebody finds room who comes to the girl.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

class CHubPlayer;
class CVWorldNode;

// The place to which this way leads from her, if only the newcomer stands on it, and its ground is hers.
std::optional<qmVector> CFindFreePlace(const CHubPlayer& girl, const CVWorldNode& newcomer, const qmVector& way);

// So far from her, ahead but to one side: neither hides the other from the player. Elsewhere if something stands there;
// her own place if there is no room at all.
qmVector CFindRoomBeside(const CHubPlayer& girl, const CVWorldNode& newcomer, float distance);
