// Between two records of one class, for effects whose numbers change over time.
#pragma once

#include "Veltra/Records/Record.h"

// Gives "record" the numbers between those of "from" and "to", at a fraction of the way. Its choices, names and texts
// stay as they are. It may be one of the two others.
void CVBlendRecords(CVRecord& record, CVRecord& from, CVRecord& to, float fraction);
