#include "Quessa/Kernel/StringTable.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/Kernel.h"
#include "Tests/Damage.h"
#include "Tools/Pack/StringTableWriter.h"

static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    return qkReadResource(qkResourceKind::StringTable, file);
}

// Two items: "Hi" under the hash 0x11223344 and an empty text under 0x55667788.
static const std::vector<uint8_t> s_axFile = {
    0, 0,   0,   0, 0, 0, 0, 0, 0, 0, 0,    0,    0,    0,    0,    0, 0, 0, 0, 0,   0, 0,   0, 0, 0,
    0, 0,   0,                                  // resource header
    0, 0,   0,   0, 0, 0, 0, 0, 0, 0, 0,    2,  // items
    0, 0,   0,   0, 0, 0, 0, 0, 0, 0, 0,    0,    0,    0,    0,    0, 0, 0, 0, 0,   0, 0,   0, 0, 0,
    0, 0,   108, 0, 0, 0, 0, 0, 0, 0, 0,    0x11, 0x22, 0x33, 0x44, 0, 0, 0, 0, 0,   0, 0,   0, 0, 0,
    0, 112, 0,   0, 0, 0, 0, 0, 0, 0, 0x55, 0x66, 0x77, 0x88, 0,    0, 0, 0, 0, 'H', 0, 'i', 0, 0,
};

TEST(StringTable, ReadsItsFile) {
    auto resource = Load(s_axFile);
    auto* table = dynamic_cast<qkStringTable*>(resource.get());
    ASSERT_TRUE(table);
    EXPECT_EQ(*qkFindString(*table, 0x11223344_name), u"Hi");
    EXPECT_EQ(*qkFindString(*table, 0x55667788_name), u"");
    EXPECT_EQ(qkFindString(*table, 0x11223345_name), nullptr);
}

TEST(StringTable, FindsWhatWasWritten) {
    std::vector<PackedText> texts = {{qkStringCRCNoCase("START"), u"Start"},
                                     {qkStringCRCNoCase("SHOP"), u"Läden"},
                                     {qkStringCRCNoCase("END"), u"Fin"}};
    std::vector<qkTextItem> items = {{qkTextItem::Picture, 0, 0x11223344}, {qkTextItem::Wave, 2, 0x01020300}};
    auto resource = Load(WriteStringTable(texts, items));
    auto* table = dynamic_cast<qkStringTable*>(resource.get());
    ASSERT_TRUE(table);

    EXPECT_EQ(table->m_axItems, items);
    EXPECT_EQ(items[1].GetNumber(1), 2);

    struct {
        const char* m_sKey;
        size_t m_iFollowing;
        const char16_t* m_sText;
    } cases[] = {
        {"START", 0, u"Start"}, {"shop", 0, u"Läden"},      {"START", 2, u"Fin"},    {"START", 3, nullptr},
        {"END", 1, nullptr},    {"END", SIZE_MAX, nullptr}, {"MISSING", 0, nullptr},
    };
    for (const auto& c : cases) {
        const std::u16string* text = qkFindString(*table, c.m_sKey, c.m_iFollowing);
        EXPECT_EQ(text != nullptr, c.m_sText != nullptr) << c.m_sKey << " + " << c.m_iFollowing;
        if (text && c.m_sText) EXPECT_EQ(*text, c.m_sText);
    }
}

// A small file that would fill gigabytes: all its keys have one long text.
TEST(StringTable, RefusesTheSameTextWithoutEnd) {
    std::vector<PackedText> texts(2000, {1, u"x"});
    texts.push_back({2, std::u16string(60'000, u'x')});
    std::vector<uint8_t> file = WriteStringTable(texts);
    EXPECT_TRUE(Load(file));
    auto placeOfText = [&](size_t number) { return file.begin() + ptrdiff_t(60 + number * 24 + 4); };
    for (size_t i = 0; i < 2000; ++i) std::copy_n(placeOfText(2000), 4, placeOfText(i));
    EXPECT_FALSE(Load(file));
}

TEST(StringTable, BearsDamage) {
    Damage(s_axFile, Load);
}
