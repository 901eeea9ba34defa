/*
 * Checks how options are read from a command line, changed and handed to the platform at the
 * start. Entries keep their order, and names are found in any case.
 */
#include "Veltra/Core/Options.h"

#include <gtest/gtest.h>

TEST(Options, ReadTheCommandLine) {
    CVOptions options;
    // The byte 0x95 parts two options within one argument, while an open quote joins arguments
    // with a space: two and words become "two words".
    options.ParseCommandLine(std::vector<std::string>{"FPS=50", "mode=A", "mode=B", "x=640\x95y=480", "headless",
                                                      "world=\"two", "words\"", "zdepth=12abc"});
    EXPECT_EQ(options.GetInt("fps", "f", 60), 50);
    EXPECT_EQ(options.GetInt("xres", "x", 512), 640);
    EXPECT_EQ(options.GetInt("yres", "y", 448), 480);
    EXPECT_EQ(options.GetInt("zdepth", "z", 0), 12);
    EXPECT_EQ(options.GetInt("minfps", "m", 20), 20);
    EXPECT_EQ(options.FindAll("mode"), (std::vector<std::string>{"A", "B"}));
    // An option without a value has an empty text; one that isn't there gives null.
    EXPECT_EQ(*options.Find("headless"), "");
    EXPECT_EQ(options.GetText("world", "w"), "two words");
    EXPECT_EQ(options.Find("unknown"), nullptr);
}

TEST(Options, AddAndReplace) {
    CVOptions options;
    options.SetInt("fps", 30);
    options.SetInt("FPS", 25, true);
    // Without the third argument an entry is added behind the 25, which had replaced the 30.
    // RemoveEntry then takes both.
    options.Set("fps", "20");
    EXPECT_EQ(options.FindAll("fps"), (std::vector<std::string>{"25", "20"}));
    options.RemoveEntry("fps");
    EXPECT_EQ(options.Find("fps"), nullptr);
}

TEST(Options, TellWhatThePlatformStartsWith) {
    CVStartValues values = CVOptions::ReadPlatformOptions(std::vector<std::string>{"hs=1024", "nd", "other=1"});
    EXPECT_EQ(values.m_iHeapKilobytes, 1024);
    EXPECT_EQ(values.m_iInitFlags, qkInitDefault | qkInitNoOutput);
    // Turned off by its value, so the flag that nd sets stays out.
    values = CVOptions::ReadPlatformOptions(std::vector<std::string>{"nodebugoutput=0"});
    EXPECT_EQ(values.m_iInitFlags, uint32_t(qkInitDefault));
}
