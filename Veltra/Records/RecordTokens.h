// Records from and to the tokens of a world template. Both ways go along the record's own list, so they cannot differ.
// A record can be anything that a list can name: a CVRecord, a plain struct with a list, or a row of either.
#pragma once

#include <vector>

#include "Veltra/Records/FieldList.h"
#include "Veltra/Records/TokenStream.h"

// False when the tokens cannot be such a record: then the stream is of no more use. What the record can do without (an
// unknown entity class, or one whose values don't fit) is left out.
bool CVReadTokens(CVTokenStream& stream, CVMember record);

enum class CVTokenForm { Text, Binary };

// Appends the record's tokens to the bytes. A template of text must begin with '#'.
void CVWriteTokens(std::vector<uint8_t>& bytes, CVTokenForm form, CVMember record);
