/*
 * Checks how a stream splits text and tagged binary data into tokens and turns them into values.
 * Reading past the end throws, while a value of the wrong kind only gives 0.
 */
#include "Veltra/Records/TokenStream.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteReader.h"

static CVTokenStream Text(std::string_view text) {
    return {{reinterpret_cast<const uint8_t*>(text.data()), text.size()}, true};
}

// A # starts a comment only at the beginning of a word, so x#y stays whole. A backslash counts
// only before a quote, and a quote left open ends with its line.
TEST(TokenStream, SplitsText) {
    struct {
        std::string_view m_sText;
        std::vector<std::string> m_asTokens;
        int m_iLine = 1;  // of the last one
    } cases[] = {
        {"  # comment\n\n  world\tx#y # end", {"world", "x#y"}, 3},
        {R"("two words" "a \"quote\"" "back\slash" "" end)", {"two words", "a \"quote\"", "back\\slash", "", "end"}},
        {"\"open\nnext", {"open", "next"}, 2},
    };
    for (const auto& c : cases) {
        CVTokenStream stream = Text(c.m_sText);
        for (const std::string& token : c.m_asTokens) EXPECT_EQ(stream.ReadToken(), token) << c.m_sText;
        EXPECT_EQ(stream.GetPlace().m_iLine, c.m_iLine) << c.m_sText;
        EXPECT_THROW(stream.ReadToken(), qkDamagedData) << c.m_sText;
    }
}

TEST(TokenStream, ReadsNumbersFromText) {
    CVTokenStream stream = Text("-12 3.9 abc 0x10 0x0000002a +1.5e2 abc nan");
    // 3.9 is cut to 3. Neither abc nor 0x10 is a whole number here; both give 0 and are used up,
    // so the hash behind them is still found.
    for (int number : {-12, 3, 0, 0}) EXPECT_EQ(stream.ReadInt(), number);
    EXPECT_EQ(stream.ReadHash(), 0x2au);
    for (float number : {150, 0, 0}) EXPECT_EQ(stream.ReadFloat(), number);
}

// Each value has its kind in front and its high byte first: 0xff 0xfe is -2 as kind 2 but 65534 as
// kind 3.
TEST(TokenStream, ReadsBinaryValues) {
    const std::vector<uint8_t> data = {0,    0x80, 1,    0x80, 2, 0xff, 0xfe, 3,    0xff, 0xfe, 4,
                                       0x80, 0,    0,    0,        // integers of each size
                                       6,    0x3f, 0xc0, 0,    0,  // 1.5
                                       7,    'a',  'b',  0,    5, 0x12, 0x34, 0xab, 0xcd, 0,    7};
    CVTokenStream stream(data);
    for (int number : {-128, 128, -2, 65534, INT32_MIN}) EXPECT_EQ(stream.ReadInt(), number);
    EXPECT_EQ(stream.ReadInt(), 0);  // the next value is of another kind and stays
    EXPECT_EQ(stream.ReadHash(), 0u);
    EXPECT_EQ(stream.PeekToken(), "1.500000");
    EXPECT_EQ(stream.PeekToken(1), "ab");
    EXPECT_EQ(stream.ReadFloat(), 1.5f);
    stream.SkipTokens(1);
    EXPECT_EQ(stream.ReadToken(), "0x1234abcd");
    EXPECT_EQ(stream.ReadToken(), "7");
    // Five integers, the float, the skipped string, the hash and the last integer make 9. Peeking
    // and reads of the wrong kind don't count.
    EXPECT_EQ(stream.GetPlace().m_iToken, 9);
    EXPECT_THROW(stream.ReadInt(), qkDamagedData);
}
