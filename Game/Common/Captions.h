// Words for who walks about: a few at a time, so that they hide next to nothing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// How long a child reads this, in seconds.
float CGetReadingTime(std::u16string_view words);

// As few as there can be with so many letters at most, about equally long. Where a sentence ends one may be shorter.
std::vector<std::u16string> CSplitIntoCaptions(std::u16string_view words, size_t longest);

// The one that is to be read after so many seconds, or the last.
size_t CFindCaption(const std::vector<std::u16string>& captions, float time);
