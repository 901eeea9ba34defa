/*
 * Checks string tables, both from a file laid out by hand and from the writer's output. Each goes
 * through the registered loader, and texts are then looked up by key, or by key and a number of
 * places further on. Files that are damaged or would grow too much have to be refused or borne.
 */
#include "Quessa/Kernel/StringTable.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteWriter.h"
#include "Quessa/Kernel/Kernel.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/StringTableWriter.h"

static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    return qkReadResource(qkResourceKind::StringTable, file);
}

// Two items: "Hi" under the hash 0x11223344, and under 0x55667788 an empty text, which is the end of the first one.
static std::vector<uint8_t> MakeTable() {
    // Items of 24 bytes start at 60, so the second is at 84 and the texts at 108. \"Hi\" takes
    // four bytes, which puts its closing zero at 112.
    constexpr uint32_t Count = 36, First = 60, Second = First + 24, Texts = Second + 24;
    constexpr uint32_t Text = 4, Key = 16;  // within an item
    ByteWriter file;
    // Fills the file up to where the texts start, so that the text written last lands there.
    file.Fill(Texts);
    file.WriteAt(Count, 2u);
    file.WriteAt(First + Text, Texts);
    file.WriteAt(First + Key, 0x11223344u);
    file.WriteAt(Second + Text, Texts + 4);
    file.WriteAt(Second + Key, 0x55667788u);
    file.WriteWideText(u"Hi");
    return file.Bytes();
}

TEST(StringTable, ReadsItsFile) {
    auto table = As<qkStringTable>(Load(MakeTable()));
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
    auto table = As<qkStringTable>(Load(WriteStringTable(texts, items)));
    ASSERT_TRUE(table);

    EXPECT_EQ(table->m_axItems, items);
    // Numbers count from the highest byte: 01 is number 0 and 02 is number 1.
    EXPECT_EQ(items[1].GetNumber(1), 2);

    // Places follow the order of writing, so START + 2 is \"Fin\". Beyond the last there is null.
    // END is at 2, and adding SIZE_MAX would wrap round to 1, the shop, if the sum weren't
    // checked.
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
    // Accepted as written, so the refusal below comes from the shared text alone.
    EXPECT_TRUE(Load(file));
    auto placeOfText = [&](size_t number) { return file.begin() + ptrdiff_t(60 + number * 24 + 4); };
    // Points the 2000 short items at the long text, for item 2000 the offset at 60 + 48000 + 4.
    // The file keeps its size but would unfold to about 120 million characters.
    for (size_t i = 0; i < 2000; ++i) std::copy_n(placeOfText(2000), 4, placeOfText(i));
    EXPECT_FALSE(Load(file));
}

TEST(StringTable, BearsDamage) {
    Damage(MakeTable(), Load);
}
