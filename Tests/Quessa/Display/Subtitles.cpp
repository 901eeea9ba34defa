/*
 * Checks the subtitle file and the showing of subtitles over time. A small file built by hand is
 * read, compared field by field and written again to the same bytes. For the showing, entries are
 * set directly, a callback supplies the text for each, and repeated calls of qdDrawSubtitles move
 * the time on. What is on the screen is judged by a single pixel.
 */
#include "Quessa/Display/Movies/Subtitles.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Text/ROMFont.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Frame.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/SubtitleWriter.h"

static std::unique_ptr<qkResource> LoadSubtitles(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Subtitles, qdLoadSubtitles);
    return qkReadResource(qkResourceKind::Subtitles, file);
}

// One subtitle: at 1 for 2 milliseconds, red, with a first text.
static std::vector<uint8_t> MakeSubtitles() {
    ByteWriter file;
    file.Fill(32);
    file.Write(1u);  // how many
    for (float time : {1, 2}) file.Write(time);
    for (uint8_t channel : {127, 0, 0, 127}) file.Write(channel);
    // Counted from the start of the file: 32 + 4 for the count + 8 for the times + 4 for the
    // colour + 8 for these two places = 56, where the text follows. A place of 0 means that there
    // is no second text.
    for (uint32_t text : {56, 0}) file.Write(text);  // where each begins
    file.WriteText("KEY");
    return file.Bytes();
}

TEST(Subtitles, ReadTheirFile) {
    auto subtitles = As<qdSubtitles>(LoadSubtitles(MakeSubtitles()));
    ASSERT_TRUE(subtitles);
    ASSERT_EQ(subtitles->m_axEntries.size(), 1u);
    const qdSubtitleEvent& entry = subtitles->m_axEntries[0];
    EXPECT_EQ(entry.m_fStart, 1);
    EXPECT_EQ(entry.m_fDuration, 2);
    EXPECT_EQ(entry.m_xColour, (qColour{127, 0, 0, 127}));
    EXPECT_EQ(entry.m_sFirst, "KEY");
    EXPECT_EQ(entry.m_sSecond, "");
    EXPECT_EQ(WriteSubtitles(subtitles->m_axEntries), MakeSubtitles());
}

TEST(Subtitles, BearDamage) {
    Damage(MakeSubtitles(), LoadSubtitles);
}

TEST(Subtitles, ComeAndGoWithTheMovie) {
    Frame frame(512, 448);
    qdSubtitles subtitles;
    subtitles.m_axEntries = {
        {.m_fStart = 100, .m_fDuration = 50, .m_sFirst = "first"},
        {.m_fStart = 100, .m_fDuration = 100, .m_xColour = {127, 110, 40, 127}, .m_sFirst = "second"},
        {.m_fStart = 300, .m_fDuration = 100, .m_sFirst = "silent"}};
    std::vector<std::string> asked;
    const qdFont* font = qLoadROMFont(18);
    // Without a callback there is nothing to supply the texts, so the call is refused.
    EXPECT_FALSE(qdSetSubtitles(&subtitles, font, nullptr));
    ASSERT_TRUE(qdSetSubtitles(&subtitles, font, [&](const qdSubtitleEvent& subtitle) {
        asked.push_back(subtitle.m_sFirst);
        // An empty text shows nothing, though the callback has been asked for it. 0x1e breaks the
        // line.
        return subtitle.m_sFirst == "silent" ? u"" : u"Two lines of a subtitle\x1eover a dark box";
    }));
    qdSetSubtitleStyle(-1, -1, -1, 48, -216, -64, 432, 128);

    std::vector<bool> shown;
    for (int picture = 0; picture < 12; ++picture) {
        qdClear({40, 60, 90, 127}, qdClearColour | qdClearDepth);
        qdDrawSubtitles(32);
        // Row 300, column 60 lies within the subtitle's box, while pixel 0 is always the cleared
        // ground. They differ just while a box is drawn.
        shown.push_back(frame.Read()[size_t(300 * 512 + 60)] != frame.Read()[0]);
        if (picture == 5) frame.Expect("display-subtitles");
    }
    EXPECT_EQ(asked, (std::vector<std::string>{"first", "second", "silent"}));
    EXPECT_EQ(shown, (std::vector<bool>{0, 0, 0, 0, 1, 1, 1, 1, 1, 0, 0, 0}));
    // The subtitles and the list that the callback fills are locals, so they are let go before
    // they end.
    qdClearSubtitles();
}
