// An engine that a test steps frame by frame, with a disc of the test's own. No pixel of it needs a window.
#pragma once

#include "Quessa/Kernel/Random.h"
#include "Quessa/Start/Start.h"
#include "Tests/Quessa/Kernel/Disc.h"
#include "Tools/Pack/PackageWriter.h"
#include "Veltra/Engine/Engine.h"

class EngineTest : public DiscTest {
protected:
    explicit EngineTest(int width = 64, int height = 64) {
        qkRandomSeed = 0;  // whatever ran before, each test draws the same numbers
        qkSetCommandLine({"palmode=0", "xres=" + std::to_string(width), "yres=" + std::to_string(height)});
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(s_xHooks);
    }
    // Worlds end while all that the test gave them is still there, and the engine after what the test held of it.
    void TearDown() override { m_pxEngine->m_xModes.PopAll(); }
    ~EngineTest() override {
        m_pxEngine->End(s_xHooks);
        m_pxEngine = nullptr;
        qShutdown();
    }

    void Pack(const std::string& name, const std::vector<PackedEntry>& entries) const {
        Write(name + ".gcp", WritePackage(name, entries));
    }

    void Run(int frames) const {
        while (frames-- > 0) m_pxEngine->Frame();
    }
    // Frames until it holds; 0: it never did.
    template <class Condition>
    int CountFramesUntil(Condition condition, int most = 600) const {
        for (int frame = 1; frame <= most; ++frame) {
            Run(1);
            if (condition()) return frame;
        }
        return 0;
    }

    // A mode of the test's own, on the stack from the end of the next frame on.
    template <class Mode, class... Arguments>
    Ref<Mode> Push(Arguments&&... arguments) const {
        auto mode = MakeRef<Mode>(std::forward<Arguments>(arguments)...);
        m_pxEngine->m_xModes.QueuePush(mode);
        return mode;
    }

    std::unique_ptr<CVEngine> m_pxEngine;

private:
    static constexpr CVGameHooks s_xHooks{[](CVStartValues&) {}, [] {}, [] {}, [] {}, [] {}};
};
