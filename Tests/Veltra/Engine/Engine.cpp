// The program's course as a whole, with small modes.
#include "Veltra/Engine/Engine.h"

#include "Console/Console.h"
#include "Tests/Frame.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/DisplayContext.h"

// The hooks and the mode's destructor each append a word here, so one comparison checks the order
// of the whole run.
static std::string s_sCourse;

// Turns its clear colour from black to red, and then the program off.
class SunsetMode : public CVMode {
public:
    SunsetMode() : CVMode("SunsetMode") {}
    ~SunsetMode() override { s_sCourse += "gone "; }

    void Activate() override {
        SetRequestedServices(CVServiceUpdate | CVServiceRender, CVServiceUpdate | CVServiceRender);
        m_pxDisplayContext = CreateDisplayContext();
        m_pxDisplayContext->SetClearColour({255, 0, 0, 127}, CVRampKind::Linear, 30);
    }
    void Render() override {
        CVMode::Render();
        // What the flip before has cleared.
        Console::CopyToPicture({0, 0, 1, 1}, {&s_axColours.emplace_back(), 1}, {});
        // The ramp takes 30 and the program ends past 40, so the last readings come after red is
        // full, as the final check needs.
        if (m_fClock > 40) CVEngineObject::Get().m_bQuit = true;
    }

    // Static, because the mode is already destroyed when the test reads the colours.
    static inline std::vector<Console::Colour> s_axColours;
};

TEST(Engine, RunsFromStartToEnd) {
    Console::SwitchOn({"--headless"});
    // The mode named here must match the name that the setup hook registers.
    qkSetCommandLine({"mode=SunsetMode", "palmode=0", "nd"});
    s_sCourse.clear();
    EXPECT_TRUE(CVEngine::Main({[](CVStartValues&) { s_sCourse += "init "; },
                                [] {
                                    s_sCourse += "setup ";
                                    CVClassRegistry::Get().Register<SunsetMode>("SunsetMode");
                                },
                                [] { s_sCourse += "start "; }, [] { s_sCourse += "loop over "; },
                                [] { s_sCourse += "shutdown"; }}));
    EXPECT_EQ(s_sCourse, "init setup start loop over gone shutdown");

    const auto& colours = SunsetMode::s_axColours;
    // An ASSERT, since front() and back() below must not be called on an empty vector.
    ASSERT_GT(colours.size(), 35u);
    EXPECT_EQ(colours.front().r, 0);
    // Red may stand still between two frames, but must not fall back.
    for (size_t i = 1; i < colours.size(); ++i) EXPECT_GE(colours[i].r, colours[i - 1].r);
    EXPECT_EQ(colours.back().r, 255);
}

TEST(Engine, MeasuresFrames) {
    Console::SwitchOn({"--headless"});
    CVOptions options;
    options.SetInt("palmode", 0);
    options.SetInt("fps", 30);
    CVEngineObject engine;
    engine.Init();
    EXPECT_EQ(g_fFrameStep, 1);
    engine.EndFrame();
    EXPECT_NEAR(g_fFrameTime, 1 / 30.0f, 0.001f);
    qkSleep(200);
    engine.EndFrame();
    // The 200 ms slept are cut to 0.05 s, and the step counts sixtieths of a second: 0.05 * 60 =
    // 3.
    EXPECT_FLOAT_EQ(g_fFrameTime, 0.05f);
    EXPECT_FLOAT_EQ(g_fFrameStep, 3);
    EXPECT_FALSE(engine.m_bQuit);
    engine.m_fTimeout = 0.1f;
    engine.EndFrame();
    engine.EndFrame();
    EXPECT_TRUE(engine.m_bQuit);
}
