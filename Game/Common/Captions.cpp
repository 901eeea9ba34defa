#include "Game/Common/Captions.h"

#include <algorithm>
#include <cmath>

float CGetReadingTime(std::u16string_view words) {
    constexpr float Shortest = 2.5f, Beginning = 1, EachLetter = 0.055f;
    return std::max(Shortest, Beginning + EachLetter * float(words.size()));
}

static bool IsOneOf(std::u16string_view signs, char16_t letter) {
    return signs.find(letter) != signs.npos;
}

// The space nearest to a place: one behind a full stop or a comma seems nearer than it is.
static size_t FindBreak(std::u16string_view words, size_t wanted) {
    constexpr float Sentence = 16, Part = 8;
    size_t best = words.size();
    float least = float(words.size());
    for (size_t i = words.find(u' ', 1); i != words.npos; i = words.find(u' ', i + 1)) {
        if (i + 1 < words.size() && IsOneOf(u"!?:;", words[i + 1])) continue;  // as French has it
        const float gain = IsOneOf(u".!?", words[i - 1]) ? Sentence : IsOneOf(u",:;", words[i - 1]) ? Part : 0;
        const float distance = std::abs(float(i) - float(wanted)) - gain;
        if (distance < least) best = i, least = distance;
    }
    return best;
}

std::vector<std::u16string> CSplitIntoCaptions(std::u16string_view words, size_t longest) {
    std::vector<std::u16string> captions;
    while (words.size() > longest) {
        const size_t count = (words.size() + longest - 1) / longest, end = FindBreak(words, words.size() / count);
        captions.emplace_back(words.substr(0, end));
        words.remove_prefix(std::min(end + 1, words.size()));
    }
    if (!words.empty()) captions.emplace_back(words);
    return captions;
}

size_t CFindCaption(const std::vector<std::u16string>& captions, float time) {
    size_t number = 0;
    while (number + 1 < captions.size() && (time -= CGetReadingTime(captions[number])) >= 0) ++number;
    return number;
}
