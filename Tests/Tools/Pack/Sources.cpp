/*
 * Packs small folders and loads the entries again with the engine's own loaders, to see which
 * files and settings went in and what became of a text.
 */
#include "Tools/Pack/Sources.h"

#include <filesystem>
#include <fstream>

#include "Console/Png.h"
#include "Quessa/Display/Textures/Texture.h"
#include "Quessa/Kernel/StringTable.h"

namespace fs = std::filesystem;

// What the file's own package says counts, and of the rest the last word.
TEST(Sources, TakeFilesAndSettingsOfAnotherPackage) {
    fs::path folder = fs::path(testing::TempDir()) / "sources";
    fs::remove_all(folder);
    for (const char* package : {"town", "winter"}) fs::create_directories(folder / package);
    ASSERT_TRUE(Console::WritePng(folder / "town/door.png", std::vector<Console::Colour>(64), 8, 8));
    std::ofstream(folder / "town/package.yaml") << "door.png: {format: i8, levels: 1}";
    // This folder has no picture of its own; the door and its format come from the town. Both
    // patterns match door.png, and the later one decides: 3 levels, not 2 or the town's 1.
    std::ofstream(folder / "winter/package.yaml") << "like: town\nd*.png: {levels: 2}\ndoor*.png: {levels: 3}";

    std::vector<PackedEntry> entries = ReadPackageFolder(folder / "winter");
    ASSERT_EQ(entries.size(), 1u);
    auto door = qdLoadTexture(ByteReader(entries[0].m_axData), {});
    const auto& texture = dynamic_cast<const qdTexture&>(*door);
    EXPECT_EQ(texture.m_eFormat, qdTextureFormat::I8);
    EXPECT_EQ(texture.m_iLevels, 3);
}

TEST(Sources, BendApostrophes) {
    fs::path folder = fs::path(testing::TempDir()) / "apostrophes";
    fs::create_directories(folder);
    std::ofstream(folder / "texts.uk.text.yaml") << "DUCK: It's Mabel’s duck";

    std::vector<PackedEntry> entries = ReadPackageFolder(folder);
    ASSERT_EQ(entries.size(), 1u);
    auto texts = qkLoadStringTable(ByteReader(entries[0].m_axData), {});
    // The straight apostrophe is bent and the one that was bent already stays. The source is
    // UTF-8, the loaded text UTF-16.
    EXPECT_EQ(dynamic_cast<const qkStringTable&>(*texts).m_asTexts.at(0), u"It’s Mabel’s duck");
}
