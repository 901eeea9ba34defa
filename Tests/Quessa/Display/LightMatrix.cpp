/*
 * Builds light matrices of three kinds, loads them as resources and asks for the colours of single
 * cells. A place without a colour gives an empty result, not black.
 */
#include "Quessa/Display/LightMatrix.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/LightMatrixWriter.h"

static std::unique_ptr<qkResource> LoadLightMatrix(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::LightMatrix, qdLoadLightMatrix);
    return qkReadResource(qkResourceKind::LightMatrix, file);
}

static std::vector<uint8_t> MakeFile(uint32_t kind, int x, int y, int z, const std::vector<uint8_t>& content) {
    // The header takes 52 bytes, with the kind at 32 and the three sizes from 36 on; the cells
    // follow.
    ByteWriter file;
    file.Fill(52);
    file.WriteAt(32, kind);
    file.WriteAt(36, x);
    file.WriteAt(40, y);
    file.WriteAt(44, z);
    file.WriteBytes(content);
    return file.Bytes();
}

// A tree for 4 x 4 x 4 cells: its first half has a node of its own, in which the last word leads too deep.
static std::vector<uint8_t> MakeTree() {
    std::vector<uint8_t> words(64);
    words[0] = 0x80, words[3] = 8;
    words[28 + 1] = 70;
    words[32 + 2] = 80;
    words[60] = 0x80;
    return words;
}

TEST(LightMatrix, FindsColoursInEveryKind) {
    const Console::Picture cells{2, 2, {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}}};
    const std::vector<uint8_t> bytes = WriteLightMatrix(cells, 2);
    // Three bytes for each cell, x running fastest: cell 0, 1 is the third and holds 7, 8, 9.
    EXPECT_EQ(bytes, MakeFile(1, 2, 2, 1, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
    // Two bytes for each cell. All bits set give 248, 252, 248, as five bits are shifted up by
    // three and six by two.
    const std::vector<uint8_t> words = MakeFile(5, 1, 1, 2, {0, 0, 255, 255}), tree = MakeFile(2, 4, 4, 4, MakeTree());
    struct {
        // Only a reference, so the files above must outlive the table.
        const std::vector<uint8_t>& m_axFile;
        int x, y, z;
        std::optional<qColour> m_xColour;
    } cases[] = {
        {bytes, 1, 0, 0, qColour{4, 5, 6}},
        {bytes, 0, 1, 0, qColour{7, 8, 9}},
        {bytes, 0, 0, 1, {}},
        {bytes, -1, 0, 0, {}},
        {tree, 3, 3, 3, qColour{70, 0, 0}},
        {tree, 0, 0, 0, qColour{0, 80, 0}},
        {words, 0, 0, 1, qColour{248, 252, 248}},
        {tree, 1, 1, 1, {}},
    };
    for (const auto& c : cases) {
        auto matrix = As<qdLightMatrix>(LoadLightMatrix(c.m_axFile));
        ASSERT_TRUE(matrix);
        EXPECT_EQ(qdGetLightMatrixElement(*matrix, c.x, c.y, c.z), c.m_xColour) << c.x << " " << c.y << " " << c.z;
        Damage(c.m_axFile, LoadLightMatrix);
    }
}
