// Between two records of one class, for effects whose numbers change over time.
#pragma once

#include "Veltra/Records/Record.h"

// Gives the record the numbers between those of the two others, at a fraction of the way. Choices, names and texts stay
// as they are. It may be one of the two.
void CVBlendRecords(CVRecord& record, CVRecord& from, CVRecord& to, float fraction);
