/*
 * Checks how a world's YAML becomes a SourceTree, with parts put in, additions moved to where they
 * belong and talks written out. A test writes its parts into a scratch folder first, then hands
 * over the world as a string. The world's path only serves to find Parts beside Worlds and to head
 * the error messages, so park.yaml itself is not written. Talk tests also run MakeTalks, which
 * changes the tree in place.
 */
#include "Tools/Worlds/SourceTree.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "Tests/Tools/GetError.h"
#include "Tools/Worlds/TalkSource.h"

namespace fs = std::filesystem;

struct SourceTreeTest : testing::Test {
    SourceTreeTest() {
        fs::create_directories(m_xFolder / "Parts");
        fs::create_directories(m_xFolder / "Worlds");
    }
    ~SourceTreeTest() override { fs::remove_all(m_xFolder); }

    // The name may hold folders, as places/lawn does. They are made first, because an ofstream
    // makes none and would fail without a word.
    void WritePart(const std::string& name, const std::string& text) {
        fs::create_directories((m_xFolder / "Parts" / name).parent_path());
        std::ofstream(m_xFolder / "Parts" / (name + ".yaml")) << text;
    }

    // In YAML again, or the error behind the name of the file.
    std::string Read(const std::string& text) {
        try {
            return Print(ReadSourceTree(m_xFolder / "Worlds/park.yaml", YAML::Load(text)));
        } catch (const std::runtime_error& error) {
            // Messages start with the whole path, which differs from run to run. filename() keeps
            // what follows the last slash, so a slash inside the message would cut it short.
            return fs::path(error.what()).filename();
        }
    }

    // Goes down the tree by recursion. Nothing is quoted, so an empty text leaves a gap, as in
    // [seg_talk2, , ].
    static std::string Print(const SourceTree& tree) {
        if (tree.m_eKind == SourceTree::Kind::Text) return tree.m_sText;
        bool isRow = tree.m_eKind == SourceTree::Kind::Row;
        std::string text;
        for (const SourceTree& item : tree.m_axItems)
            text += (text.empty() ? "" : ", ") + (isRow ? "" : item.m_sKey + ": ") + Print(item);
        return isRow ? "[" + text + "]" : "{" + text + "}";
    }

    // The process id keeps runs at the same time apart, since the destructor deletes the whole
    // folder.
    fs::path m_xFolder = fs::path(testing::TempDir()) / ("source-tree-" + std::to_string(getpid()));
};

TEST_F(SourceTreeTest, PutsPartsIn) {
    WritePart("gate", "{name: $side gate, size: [3, 2], paint: {red: 1, blue: 2}}");
    WritePart("wall", "[$stone, {use: gate, side: $side}]");
    WritePart("round", "{use: round}");
    WritePart("torn", "{name: wall\nsize: 3}");
    // Keys beside use fill the part's $ gaps or change its own keys. Maps are merged, so paint
    // {red: 5} over {red: 1, blue: 2} gives {red: 5, blue: 2}, but the row size: [1] replaces [3,
    // 2] whole. A part that is a row, like wall, is spread into the row around it.
    struct {
        const char* m_sSource;
        const char* m_sResult;
    } cases[] = {
        {"{use: gate, side: North, size: [1], paint: {red: 5}, open: yes}",
         "{name: North gate, size: [1], paint: {red: 5, blue: 2}, open: yes}"},
        {"[a, {use: wall, side: East, stone: [1, 2]}, b]",
         "[a, [1, 2], {name: East gate, size: [3, 2], paint: {red: 1, blue: 2}}, b]"},
        {"[&tree {kind: oak, age: 9}, {use: *tree, age: 3}]", "[{kind: oak, age: 9}, {kind: oak, age: 3}]"},
        {"{price: 5 $}", "{price: 5 $}"},
        {"\n{use: gate}", "park.yaml:2: the part needs \"side\""},
        {"[{use: wall, side: a, stone: b,\nmoss: 1}]", "park.yaml:2: the part has no \"moss\""},
        {"{use: gate, side: [1]}", "park.yaml:1: this is no text"},
        {"{use: hedge}", "park.yaml:1: no part is called \"hedge\""},
        {"{use: round}", "round.yaml:1: this part uses itself"},
        {"&row [*row]", "park.yaml:1: this lies too deep, or in itself"},
        {"{use: torn}", "torn.yaml:2: end of map flow not found"},
    };
    for (const auto& c : cases) EXPECT_EQ(Read(c.m_sSource), c.m_sResult) << c.m_sSource;
}

TEST_F(SourceTreeTest, AddsToParts) {
    WritePart("places/lawn", "{name: Lawn, nodes: [{name: Hut, keyword: room}], additions: [Sky: [{name: Sun}]]}");
    WritePart("places/sky", "{name: Sky, nodes: [{name: Birds, keyword: datatable, rows: [Dove]}]}");
    WritePart("party", "{Hut: [{name: Cake}], Cake: [{name: Candle}], Birds: [Owl, Duck]}");
    // What an addition names decides where it lands: the room Hut gets children, the datatable
    // Birds gets rows, and Sky and Cake, which have no keyword, get nodes. Lawn can add to Sky
    // from another part, and Cake, itself an addition, can take Candle.
    EXPECT_EQ(Read("{sectors: [{use: places/*}], additions: [{use: party}]}"),
              "{sectors: [{name: Lawn, nodes: [{name: Hut, keyword: room, children: [{name: Cake, nodes: [{name: "
              "Candle}]}]}]}, {name: Sky, nodes: [{name: Birds, keyword: datatable, rows: [Dove, Owl, Duck]}, "
              "{name: Sun}]}]}");
    EXPECT_EQ(Read("{sectors: [{use: places/*}], additions: [\n{Cellar: []}]}"),
              "park.yaml:2: no node or sector is called \"Cellar\"");
    EXPECT_EQ(Read("{sectors: [], additions: [Hut]}"), "park.yaml:1: this doesn't say where it goes");
}

TEST_F(SourceTreeTest, FindsLinesByTheirTexts) {
    WritePart("common/voices/songs",
              "[{line: 7, sound: ida_question_1.wav, subtitle: [subtitles, SONGS_1]}, "
              "{line: 8, subtitle: SONGS_2}]");
    auto read = [&](const std::string& text) {
        SourceTree tree = ReadSourceTree(m_xFolder / "Worlds/park.yaml", YAML::Load(text));
        MakeTalks(tree);
        return Print(tree);
    };
    // Texts become line numbers under line and lastLine. A number stays, and so does outline,
    // though it ends in the same word.
    EXPECT_EQ(read("[{line: SONGS_2}, {lastLine: SONGS_1}, {line: 3}, {outline: red}]"),
              "[{line: 8}, {lastLine: 7}, {line: 3}, {outline: red}]");
    // Words after the line replace the movements that would be picked: nods goes to the girl, who
    // speaks, and smiles to the other.
    EXPECT_NE(read("{Conversation DT Header: {says: [SONGS_2, girl SONGS_1 nods smiles]}}")
                  .find("lines: [8, 7], girlMovements: [seg_posebreathe, nods], otherMovements: [seg_talk1, smiles]"),
              std::string::npos);
    // SONGS_1, whose sound is called a question, gets seg_asks movements, SONGS_2 a seg_talk one.
    // While silent, the girl breathes and the other has an empty text.
    const std::string asked = read("{Conversation DT Header: {says: [SONGS_1, SONGS_2, girl SONGS_1, SONGS_1]}}");
    EXPECT_NE(asked.find("girlMovements: [seg_posebreathe, seg_posebreathe, seg_asks4, seg_posebreathe], "
                         "otherMovements: [seg_asks2, seg_talk1, , seg_asks1]}"),
              std::string::npos)
        << asked;
    const fs::path error = GetError([&] { read("- line: SONGS_1\n- line: SONGS_3"); });
    EXPECT_EQ(error.filename(), "park.yaml:2: nobody has a voice for \"SONGS_3\"");
}

TEST_F(SourceTreeTest, WritesTalksOut) {
    SourceTree talk = ReadSourceTree("talk.yaml", YAML::Load("{Conversation DT Header: {says: [5, girl 6, girl 7]}}"));
    MakeTalks(talk);
    EXPECT_EQ(Print(talk),
              "{Conversation DT Header: {hasLine: [1, 1, 1], girlSpeaks: [0, 1, 1], lines: [5, 6, 7], girlMovements: "
              "[seg_posebreathe, seg_talk7, seg_talk1], otherMovements: [seg_talk2, , ]}}");

    // Without places both are made from other, Ida giving Ida Partner and Ida Talking, and come
    // last in the map. A girlPlace that is given stays as it was.
    for (const auto& [places, written] :
         {std::pair("", "girlPlace: Ida Partner, otherPlace: Ida Talking}"),
          std::pair("girlPlace: Gate, ", "{girlPlace: Gate, other: Ida, hasLine: [1]")}) {
        talk = ReadSourceTree(
            "talk.yaml", YAML::Load("{Conversation DT Header: {" + std::string(places) + "other: Ida, says: [5]}}"));
        MakeTalks(talk);
        EXPECT_NE(Print(talk).find(written), std::string::npos) << Print(talk);
    }
}
