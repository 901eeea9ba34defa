// What people write wrongly: the packer names the file and the fault, and no disc comes of it.
#include <gtest/gtest.h>

#include <fstream>

#include "Tests/Tools/GetError.h"
#include "Tests/Tools/Pack/Glb.h"
#include "Tools/Pack/MovieSource.h"
#include "Tools/Pack/Sources.h"

namespace fs = std::filesystem;

TEST(DamagedSources, AreToldByName) {
    // The length of 44 is given because the header contains zero bytes, and a string made from the
    // bare literal would end at the first of them. No sample follows the header.
    const std::string wave("RIFF\x24\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\0\x7d\0\0\0\xfa\0\0\2\0\x10\0data\0\0\0\0", 44);
    // Each row is the one file in the folder, its content, and a part of the message it must
    // cause. The same empty model comes under three names, since the ending of the name decides
    // how a .glb is read. In the row with two children each node is the other's child, so node 0
    // would be met again below itself.
    const struct {
        std::string m_sFile, m_sContent, m_sError;
    } cases[] = {
        {"note.txt", "", "no kind of file"},
        {"girl.png", "not drawn", "not a PNG picture"},
        {"package.yaml", "girl.png: {format: i8}", "there is no file girl.png"},
        {"package.yaml", "a: [", "error at line 1"},
        {"girl.glb", "", "cut off"},
        {"girl.glb", MakeGlb(R"({"scenes": [{"nodes": []}]})"), "1 to 255 nodes"},
        {"girl.glb", MakeGlb(R"({"scenes": [{"nodes": [0]}], "nodes": [{}]})"), "an empty model"},
        {"girl.set.glb", MakeGlb(R"({"scenes": [{"nodes": [0]}], "nodes": [{}]})"), "an empty model"},
        {"girl.collision.glb", MakeGlb(R"({"scenes": [{"nodes": [0]}], "nodes": [{}]})"), "an empty model"},
        {"girl.glb", MakeGlb(R"({"scenes": [{"nodes": [0]}], "nodes": [{"children": [1]}, {"children": [0]}]})"),
         "a node in two places"},
        {"girl.glb", MakeGlb(R"({"scenes": [{"nodes": [0]}], "nodes": [{"mesh": 7}]})"), "invalid node"},
        {"hum.wav", wave, "a sound without a sample"},
        {"hum.bank.yaml", "hum: {samples: {hum.wav: {}}}", "not a WAV sound"},
        {"hum.bank.yaml", "hum: {loud: 1}", "no such setting: loud"},
        {"hum.lips.yaml", "speech: hum.wav", "not a WAV sound"},
        {"hum.lips.yaml", "{seconds: 1, feeling: bored}", "no such feeling: bored"},
        {"big.font.yaml", "{font: none.ttf, size: 20}", "not a font: none.ttf"},
        {"big.font.yaml", "{font: none.ttf, size: 0}", "a size of 1 to 200"},
        {"texts.uk.text.yaml", "HELLO: \"{tint 1\"", "a brace is not closed"},
        {"texts.uk.text.yaml", "HELLO: {a: b}", "bad conversion"},
        {"car.bodies.yaml",
         "{bodies: {car: {at: [0, 0, 0], ball: [0, 0, 0, 5]}}, "
         "controllers: {brake: {body: car, brakes: [car, car, car, car, car]}}}",
         "at most 4"},
        {"car.bodies.yaml", "{bodies: {car: {at: [0, 0, 0], ball: [0, 0, 0, -5]}}}", "a size below nothing"},
    };
    for (const auto& c : cases) {
        fs::path folder = fs::path(testing::TempDir()) / "damaged";
        // Files of earlier rows must go: a hum.wav left over from its own row would be packed
        // along with hum.bank.yaml, which is meant to name a sound that is not there.
        fs::remove_all(folder);
        fs::create_directories(folder);
        // The stream is a temporary, so the file is written out and closed before the folder is
        // read.
        std::ofstream(folder / c.m_sFile, std::ios::binary) << c.m_sContent;
        std::string error = GetError([&] { ReadPackageFolder(folder); });
        // GetError gives "none" if nothing is thrown, so a fault that goes unnoticed fails here
        // too.
        EXPECT_TRUE(error.starts_with((folder / c.m_sFile).string() + ": ")) << error;
        EXPECT_NE(error.find(c.m_sError), error.npos) << c.m_sFile << " " << c.m_sContent << ": " << error;
        EXPECT_EQ(error.find('\n'), error.npos) << error;
    }
}

TEST(DamagedSources, MoviesToo) {
    // Here only a part of the message is compared, not the path before it.
    const std::pair<const char*, const char*> cases[] = {
        {"{seconds: 0}", "a movie without a picture"},  {"{seconds: 1, layers: [{picture: none.png}]}", "no picture "},
        {"{seconds: 1, size: [10]}", "two sides"},      {"{seconds: 1, size: [5000, 5000]}", "an impossible size"},
        {"{seconds: 1, sound: none.wav}", "no sound "}, {"{second: 1}", "no such setting: second"},
    };
    for (const auto& [source, expected] : cases) {
        fs::path path = fs::path(testing::TempDir()) / "movie.yaml";
        std::ofstream(path) << source;
        // Reading and writing stand in one call, so it does not matter which of the two finds the
        // fault.
        std::string error = GetError([&] { WriteThp(ReadMovieSource(path)); });
        EXPECT_NE(error.find(expected), error.npos) << source << ": " << error;
    }
}
