/*
 * Checks how a text is split into captions and which caption is due at a given second. The pieces
 * joined by single spaces give the input, so each case lists only the result.
 */
#include "Game/Common/Captions.h"

#include <gtest/gtest.h>

using Captions = std::vector<std::u16string>;

constexpr size_t Longest = 50;

TEST(Captions, BreakWhereASentenceEndsOrNearTheMiddleButBehindNoLittleWord) {
    const Captions cases[] = {
        {},
        {u"A GLIMZ heart! Twenty-four to go."},
        {u"The ice! I only have to run onto it,", u"and I'm wearing skates."},
        {u"Where I live the houses are so tall", u"that the gossip needs a lift."},
        {u"Je l'ai vu hier, et toi aussi, mon cher !", u"Tu viens avec moi au parc demain ?"},
    };
    for (const Captions& lines : cases) {
        std::u16string whole;
        for (const std::u16string& line : lines) whole += (whole.empty() ? u"" : u" ") + line;
        EXPECT_EQ(CSplitIntoCaptions(whole, Longest), lines);
    }
    // With no space to break at, the word stays whole, though four times too long.
    const std::u16string endless(200, u'a');
    EXPECT_EQ(CSplitIntoCaptions(endless, Longest), Captions{endless});
}

TEST(Captions, EachStaysUntilAChildHasReadIt) {
    const Captions lines{u"Short.", std::u16string(40, u'a'), u"The last."};  // 2.5, 3.2 and 2.5 seconds
    EXPECT_EQ(CFindCaption(lines, 2.4f), 0u);
    EXPECT_EQ(CFindCaption(lines, 2.6f), 1u);
    // The second lasts until 2.5 + 3.2 = 5.7 seconds.
    EXPECT_EQ(CFindCaption(lines, 5.6f), 1u);
    // The last one stays; without lines the answer is still 0, which is no valid index.
    EXPECT_EQ(CFindCaption(lines, 60), 2u);
    EXPECT_EQ(CFindCaption({}, 1), 0u);
}
