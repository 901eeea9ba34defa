/*
 * Drawing a marker icon does nothing here: a call changes nothing.
 */
#include "Game/Common/Icons.h"

void CDrawIcon(const CMarkerIconSettings&, const qmVector&, int) {}
