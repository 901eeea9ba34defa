/*
 * Checks printf-like formatting into UTF-16 text and the conversions between bytes and wide
 * characters. One table pairs formats with arguments that fit or don't, and separate calls cover
 * several arguments, very long output and characters above 127.
 */
#include "Quessa/Kernel/WideText.h"

#include <gtest/gtest.h>

TEST(WideText, FormatsEveryKindOfArgument) {
    struct {
        std::u16string_view m_sFormat;
        qkArgument m_xArgument;
        std::u16string_view m_sText;
    } cases[] = {
        {u"%d", 0, u"0"},
        {u"%05d", -42, u"-00042"},
        {u"%4d|", -42, u"-  42|"},
        {u"%.3i", 7, u"007"},
        {u"%.0d", 0, u""},
        {u"%ld", INT32_MIN, u"-2147483648"},
        {u"%u", UINT32_MAX, u"4294967295"},
        {u"%lu", -1, u"4294967295"},
        {u"%f", 0.1, u"0.100000"},
        {u"%06.1f", -2.25, u"-0002.2"},
        {u"%.0f", 2.0, u"2"},
        {u"%e", 150.0, u"1.500000e+002"},
        {u"%.1E", 0.00025, u"2.5E-004"},
        {u"%g", 150.5, u"150.5"},
        {u"%g", 100.0, u"100"},
        {u"%G", 0.5, u"5E-001"},
        {u"%.2g", 100.0, u"1e+002"},
        {u"%.3s!", std::string_view("Mirel"), u"Mir!"},
        {u"%S", std::u16string_view(u"Läden"), u"Läden"},
        {u"%ls", std::u16string_view(u"Ł"), u"Ł"},
        {u"%c", 0x141, u"Ł"},
        {u"100 %% of %d", 5, u"100 % of 5"},
        {u"%s", 5, u""},
        {u"%d", 5.0, u""},
        {u"%5.1f", 5, u""},
        {u"as %x", 5, u""},
        {u"a lot: %", 5, u""},
        {u"%d and %d", 5, u""},
        {u"%s", std::u16string_view(u"Ł"), u"Ł"},
        {u"%.2S", std::string_view("Tavi"), u"Ta"},
    };
    // Where the format asks for another kind, an unknown conversion or a second argument, the
    // whole result is empty: "as %x" loses its "as " too.
    for (const auto& c : cases)
        EXPECT_EQ(qkVSprintfWide(c.m_sFormat, {c.m_xArgument}), c.m_sText) << qkNarrowFromWide(c.m_sFormat);
    EXPECT_EQ(qkSprintfWide(u"%s has %d of %S", "Tavi", 3, std::u16string(u"äpples")), u"Tavi has 3 of äpples");
    // The width doesn't fit in 32 bits; the output still has to stop at 255 characters.
    EXPECT_EQ(qkSprintfWide(u"%99999999999d", 1).size(), 255u);
    EXPECT_LT(qkSprintfWide(u"%.99999f", 1e38).size(), 300u);
}

TEST(WideText, WidensAndNarrowsBytes) {
    // The byte must be widened as unsigned, or 0xe4 would become U+FFE4.
    EXPECT_EQ(qkWideFromNarrow("a\xe4"), u"a\u00e4");
    // Narrowing keeps the low byte: 0x01e4 becomes 0xe4.
    EXPECT_EQ(qkNarrowFromWide(u"a\u01e4"), "a\xe4");
}
