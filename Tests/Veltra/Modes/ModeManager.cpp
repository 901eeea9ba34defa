/*
 * Steps an engine frame by frame and compares what its modes were told, and in which order, with
 * an expected log. Queued pushes, moves and removals take effect at the end of a frame, so a test
 * queues, runs a frame and then looks, while PopAll, PopTo and InsertMode act at once. Logged
 * modes append to a string that the test hands them, and Take empties the fixture's string between
 * two steps.
 */
#include "Veltra/Modes/ModeManager.h"

#include "Tests/Veltra/EngineTest.h"
#include "Veltra/Sound/SoundContext.h"

// Writes down all that it is told.
class LoggedMode : public CVMode {
public:
    LoggedMode(std::string_view name, std::string& log, uint32_t services) : CVMode(name), m_sLog(log) {
        SetRequestedServices(services, services);
    }
    ~LoggedMode() override { Log("gone"); }

    void Activate() override { Log("activate"); }
    void Deactivate() override { Log("deactivate"); }
    void OnRemoved() override { Log("removed"); }
    void UpdateInput(bool) override { Log("input"); }
    void Update() override { Log("update"); }
    void Render() override { Log("render"); }
    void PostRender() override { Log("post"); }
    void OnFocusGained(uint32_t services) override { Log("focus+", services); }
    void OnFocusLost(uint32_t services) override { Log("focus-", services); }
    void OnServicesGained(uint32_t services) override { Log("services+", services); }
    void OnServicesLost(uint32_t services) override { Log("services-", services); }

    using CVMode::m_bBusy;
    using CVMode::m_bFailed;
    using CVMode::m_iAlways;

private:
    void Log(const char* what, uint32_t services = 0) {
        char bits[16] = "";
        // The services stand in the top byte, so two hex digits are enough: input alone gives 80,
        // update alone 40, and the four in All give d8. Calls without services get no number.
        if (services) std::snprintf(bits, sizeof bits, " %x", services >> 24);
        m_sLog += GetName() + " " + what + bits + "\n";
    }
    // The string must outlive the mode, whose destructor still writes to it. The fixture's string
    // does, since TearDown pops the modes before the fixture's members go.
    std::string& m_sLog;
};

class ModeManager : public EngineTest {
protected:
    // Hands over the log and leaves it empty, so the next expectation sees only what came after.
    std::string Take() { return std::exchange(m_sLog, {}); }

    std::string m_sLog;
};

constexpr uint32_t All = CVServiceInput | CVServiceUpdate | CVServiceRender | CVServicePostRender;

TEST_F(ModeManager, TellsModesInOrder) {
    CVModeManager& modes = m_pxEngine->m_xModes;
    CVMode* a = Push<LoggedMode>("A", m_sLog, All).Get();
    Run(1);
    // A has joined at the end of the frame, so it has not yet been updated or rendered.
    EXPECT_EQ(Take(), "A activate\nA focus+ d8\nA services+ d8\n");

    CVMode* b = Push<LoggedMode>("B", m_sLog, All).Get();
    b->SetBlockedServices(CVServiceInput, CVServiceInput);
    Run(1);
    // A still has the whole frame to itself before B joins. B asks for all four services and so
    // takes the whole focus, but it blocks only input, so A loses just 80 of its services.
    EXPECT_EQ(Take(),
              "A input\nA update\nA render\nA post\n"
              "B activate\nA focus- d8\nB focus+ d8\nA services- 80\nB services+ d8\n");
    Run(1);
    // Each phase goes through the stack from the bottom up before the next one starts.
    EXPECT_EQ(Take(), "B input\nA update\nB update\nA render\nB render\nA post\nB post\n");
    // Both modes hold the update service: the plain search gives the lower one, and true as the
    // last argument the upper one.
    EXPECT_EQ(modes.FindModeWithService(CVServiceUpdate), a);
    EXPECT_EQ(modes.FindModeWithService(CVServiceUpdate, CVServiceHold::Any, true), b);

    // Names are compared without regard to case, and a mode that is queued for removal twice goes
    // only once. The raw pointers stay good until the frame's end, as the stack still holds the
    // modes.
    modes.QueueRemoveByName("b");
    modes.QueueRemove(*a);
    modes.QueueRemove(*a);
    Run(1);
    Take();
    EXPECT_TRUE(modes.GetStack().empty());
}

TEST_F(ModeManager, RemovesInOrder) {
    Push<LoggedMode>("A", m_sLog, All);
    Run(1);
    Take();
    m_pxEngine->m_xModes.PopAll();
    EXPECT_EQ(Take(), "A focus- d8\nA services- d8\nA deactivate\nA removed\nA gone\n");
}

TEST_F(ModeManager, WaitsForBusyModes) {
    CVModeManager& modes = m_pxEngine->m_xModes;
    Ref<LoggedMode> busy = Push<LoggedMode>("Busy", m_sLog, 0);
    Run(1);
    busy->m_bBusy = true;
    Push<LoggedMode>("A", m_sLog, 0);
    // The queue is worked through in order. A comes before this removal and gets in, but the busy
    // mode holds the removal up, and C waits behind it.
    modes.QueueRemove(*busy);
    Push<LoggedMode>("C", m_sLog, 0);
    Run(2);
    EXPECT_TRUE(modes.FindByName("A"));
    EXPECT_TRUE(modes.FindByName("Busy"));
    EXPECT_FALSE(modes.FindByName("C"));
    busy->m_bBusy = false;
    Run(1);
    EXPECT_FALSE(modes.FindByName("Busy"));
    EXPECT_TRUE(modes.FindByName("C"));
}

// Runs a whole frame within its own update, as a movie does.
class NestedMode : public LoggedMode {
public:
    NestedMode(std::string& log, CVEngine& engine)
        : LoggedMode("Nested", log, CVServiceUpdate), m_xEngine(engine), m_sBehind(log) {}

    void Update() override {
        // Clears the flag before the inner frame runs, so that an update from within it returns at
        // once instead of nesting without end.
        if (!std::exchange(m_bFirst, false)) return;
        QueueExit();
        m_xEngine.Frame();
        // Reads a member after the inner frame, so the mode must not have been destroyed in there.
        m_sBehind += "still there\n";
    }

private:
    CVEngine& m_xEngine;
    std::string& m_sBehind;
    bool m_bFirst = true;
};

TEST_F(ModeManager, LeavesAModeThatRuns) {
    Push<NestedMode>(m_sLog, *m_pxEngine);
    Run(1);
    Take();
    Run(1);
    // The exit was queued before the inner frame, yet it is carried out only after the outer
    // update has returned.
    EXPECT_EQ(Take(),
              "still there\nNested focus- 40\nNested services- 40\nNested deactivate\nNested removed\nNested gone\n");
}

TEST_F(ModeManager, KeepsWhatIsAlwaysGranted) {
    Ref<LoggedMode> below = Push<LoggedMode>("Below", m_sLog, All);
    below->m_iAlways = CVServiceRender;
    // Blocks all four services though it asks only for one, so what Below has left comes from
    // m_iAlways alone.
    Push<LoggedMode>("Above", m_sLog, CVServiceUpdate)->SetBlockedServices(All, All);
    Run(1);
    EXPECT_EQ(below->GetServices(), CVServiceRender);
    EXPECT_EQ(below->GetFocus(), 0u);
    const CVModeManager& modes = m_pxEngine->m_xModes;
    // The plain search passes over a service that is held only through m_iAlways.
    EXPECT_EQ(modes.FindModeWithService(CVServiceRender), nullptr);
    EXPECT_EQ(modes.FindModeWithService(CVServiceRender, CVServiceHold::Always), below.Get());
}

struct LoggedSounds : CVSoundContext {
    explicit LoggedSounds(std::string& log) : m_sLog(log) {}
    void Resume() override { m_sLog += "resumed "; }
    void Pause() override { m_sLog += "paused "; }
    std::string& m_sLog;
};

TEST_F(ModeManager, TellsSoundsWhetherTheyMayBeHeard) {
    Ref<CVMode> mode = Push<CVMode>("Loud");
    mode->m_pxSoundContext = MakeRef<LoggedSounds>(m_sLog);
    for (uint32_t services : {CVServiceSound, CVServiceUpdate}) {
        // The full mask replaces the whole request, so the second round drops the sound service
        // again.
        mode->SetRequestedServices(services, ~0u);
        Run(1);
    }
    EXPECT_EQ(Take(), "resumed paused ");
}

TEST_F(ModeManager, ChangesTheOrderOfItsStack) {
    CVModeManager& modes = m_pxEngine->m_xModes;
    auto list = [&] {
        std::string names;
        for (const Ref<CVMode>& mode : modes.GetStack()) names += mode->GetName();
        return names;
    };
    Ref<CVMode> a = Push<CVMode>("A"), b = Push<CVMode>("B"), c = Push<CVMode>("C");
    using enum CVModeMove;
    // Each move starts from the order that the one before has left, at first ABC. Moving up from
    // the top or down from the bottom changes nothing.
    for (auto [direction, names] :
         {std::pair(Up, "BAC"), {ToTop, "BCA"}, {Up, "BCA"}, {Down, "BAC"}, {ToBottom, "ABC"}, {Down, "ABC"}}) {
        modes.QueueMove(direction, *a);
        Run(1);
        EXPECT_EQ(list(), names);
    }
    // Puts D directly below C, without waiting for a frame.
    modes.InsertMode(*c, MakeRef<CVMode>("D"));
    EXPECT_EQ(list(), "ABDC");
    b->m_bStays = true;
    // Pops from the top and stops at the first mode that stays: C and D go, B keeps its place and
    // so does A below it.
    modes.PopAll(false);
    EXPECT_EQ(list(), "AB");
    modes.PopTo(*c);  // it is gone
    EXPECT_EQ(list(), "AB");
    // Here B goes in spite of m_bStays.
    modes.PopTo(*a);
    EXPECT_EQ(list(), "A");
}

TEST_F(ModeManager, KnowsClassesByName) {
    CVModeManager& modes = m_pxEngine->m_xModes;
    // Static, so that the lambdas below can use it without a capture.
    static std::string s_sLog;
    m_pxEngine->m_xClasses.Register("Good", [] { return Ref<CVNamedObject>(new LoggedMode("Good", s_sLog, 0)); });
    m_pxEngine->m_xClasses.Register("Bad", [] {
        auto mode = MakeRef<LoggedMode>("Bad", s_sLog, 0);
        mode->m_bFailed = true;
        return Ref<CVNamedObject>(mode);
    });
    EXPECT_TRUE(modes.PushMode("good"));
    EXPECT_FALSE(modes.PushMode("Bad"));
    EXPECT_FALSE(modes.PushMode("Unknown"));
    EXPECT_FALSE(modes.PushMode("CVCamera"));
    // A pushed mode is found by name only once it is on the stack, while IsPresent also counts
    // those still in the queue.
    EXPECT_FALSE(modes.FindByName("Good"));
    EXPECT_TRUE(modes.IsPresent("GOOD"));
    EXPECT_FALSE(modes.IsPresent("Bad"));
    Run(1);
    EXPECT_TRUE(modes.IsPresent("Good"));
    EXPECT_EQ(modes.GetStack().size(), 1u);
}
