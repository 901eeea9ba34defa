/*
 * Cuts a text into short captions at spaces and tells which one is due after a given time.
 * Splitting looks for the space nearest to an even share, with pauses in speech preferred; finding
 * a caption subtracts the reading times of those before it, so both callers of CGetReadingTime's
 * result must keep to the same list.
 */
#include "Game/Common/Captions.h"

#include <algorithm>
#include <cmath>

// Up to 27 letters get the shortest time; 100 letters get 1 + 5.5 = 6.5 seconds.
float CGetReadingTime(std::u16string_view words) {
    constexpr float Shortest = 2.5f, Beginning = 1, EachLetter = 0.055f;
    return std::max(Shortest, Beginning + EachLetter * float(words.size()));
}

static bool IsOneOf(std::u16string_view signs, char16_t letter) {
    return signs.find(letter) != signs.npos;
}

// How much nearer a space seems than it is: a pause of whoever speaks, but not a little word, which begins something.
static float GetWorth(std::u16string_view words, size_t space) {
    // In letters: a sentence end 15 away beats a plain space right at the wanted place (15 - 16 =
    // -1). The space must not be the first character, since the one before it is read.
    constexpr float Sentence = 16, Part = 8, LittleWord = -6;
    constexpr size_t Little = 3;
    if (IsOneOf(u".!?", words[space - 1])) return Sentence;
    if (IsOneOf(u",:;", words[space - 1])) return Part;
    const size_t before = words.find_last_of(u" '’", space - 1);
    return before != words.npos && space - before - 1 <= Little ? LittleWord : 0;
}

static size_t FindBreak(std::u16string_view words, size_t wanted) {
    size_t best = words.size();
    float least = float(words.size());
    for (size_t i = words.find(u' ', 1); i != words.npos; i = words.find(u' ', i + 1)) {
        if (i + 1 < words.size() && IsOneOf(u"!?:;", words[i + 1])) continue;  // as French has it
        const float distance = std::abs(float(i) - float(wanted)) - GetWorth(words, i);
        if (distance < least) best = i, least = distance;
    }
    return best;
}

std::vector<std::u16string> CSplitIntoCaptions(std::u16string_view words, size_t longest) {
    std::vector<std::u16string> captions;
    while (words.size() > longest) {
        // The count is taken anew from what is left, so an early or late break is evened out by
        // the rest. 100 letters with 40 at most make 3 captions, and the first break is wanted at
        // 33. longest must be above zero.
        const size_t count = (words.size() + longest - 1) / longest, end = FindBreak(words, words.size() / count);
        captions.emplace_back(words.substr(0, end));
        // Drops the space too. Without any space the break is the end of the text, and one more
        // would be out of range.
        words.remove_prefix(std::min(end + 1, words.size()));
    }
    if (!words.empty()) captions.emplace_back(words);
    return captions;
}

// With captions of 2.5 seconds each, a time of 6 leaves 3.5, then 1, then less than nothing:
// number 2. An empty list also gives 0, which is no valid index then.
size_t CFindCaption(const std::vector<std::u16string>& captions, float time) {
    size_t number = 0;
    while (number + 1 < captions.size() && (time -= CGetReadingTime(captions[number])) >= 0) ++number;
    return number;
}
