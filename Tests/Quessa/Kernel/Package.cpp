/*
 * Checks packages from raw bytes to registered resources. A file is first adopted, which makes its
 * entries readable; loading then turns entries into resources that are found by kind and name for
 * as long as the package lives. The loader of a kind has to be set before that.
 */
#include "Quessa/Kernel/Package.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/Language.h"
#include "Quessa/Kernel/NameHash.h"
#include "Quessa/Kernel/StringTable.h"
#include "Tests/Damage.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StringTableWriter.h"

// The ending _d makes the second table the one for language 2. The name of the third is a number,
// so its hash is 1.
static std::vector<uint8_t> MakePackage() {
    auto table = [](const char16_t* text) { return WriteStringTable({{HashOfName("KEY"), text}}); };
    return WritePackage("sample", {{HashOfName("one"), qkResourceKind::StringTable, table(u"1")},
                                   {HashOfName("two_d"), qkResourceKind::StringTable, table(u"zwei")},
                                   {HashOfName("0x00000001"), qkResourceKind::Sample, {1, 2, 3}}});
}

TEST(Package, GivesBackItsEntries) {
    qkPackage package;
    ASSERT_TRUE(qkAdoptPackage(package, "sample.gcp", MakePackage()));
    // The path drops the ending of the file name.
    EXPECT_EQ(package.m_sPath, "sample");
    EXPECT_EQ(qkLoadPackageEntry(package, 1_name), (std::vector<uint8_t>{1, 2, 3}));
    EXPECT_TRUE(qkLoadPackageEntry(package, "ONE"));
    EXPECT_FALSE(qkLoadPackageEntry(package, Name()));
    EXPECT_FALSE(qkLoadPackageEntry(package, 0xffffffff_name));
}

TEST(Package, LoadsItsResourcesAndTakesThemAlong) {
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    auto package = std::make_unique<qkPackage>();
    ASSERT_TRUE(qkAdoptPackage(*package, "sample", MakePackage()));
    // The two string tables; the sample is not counted.
    EXPECT_EQ(qkLoadPackageResources(*package, qkAllKinds, 5), 2);

    auto find = [](const char* name, qkResourceKind kind) { return qkFindResource(kind, name); };
    EXPECT_TRUE(find("one", qkResourceKind::StringTable));
    EXPECT_TRUE(find("one", qkResourceKind::Any));
    EXPECT_FALSE(find("one", qkResourceKind::Texture));
    EXPECT_FALSE(find("two", qkResourceKind::StringTable));
    // The same name now finds two_d, as the language is part of the search.
    qkSetLanguage(2);
    EXPECT_TRUE(find("two", qkResourceKind::StringTable));
    qkSetLanguage(0);

    // Neither a damaged package nor a copy under another name takes them along.
    for (size_t length : {size_t(400), MakePackage().size()}) {
        std::vector<uint8_t> copy = MakePackage();
        copy.resize(length);
        // The copy lives only for this statement. Cut to 400 bytes it is refused, whole it is
        // accepted, and its end must not remove the first package's resources.
        EXPECT_EQ(qkAdoptPackage(*std::make_unique<qkPackage>(), "copy", copy), length != 400);
        EXPECT_TRUE(find("one", qkResourceKind::Any));
    }
    package.reset();
    EXPECT_FALSE(find("one", qkResourceKind::Any));
}

TEST(Package, BearsDamage) {
    Damage(MakePackage(), [](const std::vector<uint8_t>& file) {
        qkPackage package;
        // Either outcome of adopting is fine; the test is that nothing crashes.
        if (qkAdoptPackage(package, "sample", file)) qkLoadPackageResources(package, qkAllKinds, 5);
    });
}
