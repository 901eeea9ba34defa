// An engine that a test steps frame by frame, with a disc of the test's own. No pixel of it needs a window.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "Console/Console.h"
#include "Tools/Pack/PackageWriter.h"
#include "Veltra/Core/Engine.h"

class EngineTest : public testing::Test {
protected:
    EngineTest() {
        std::filesystem::remove_all(m_xDisc);
        std::filesystem::create_directories(m_xDisc);
        Console::SwitchOn({"--headless", "--disc", m_xDisc});
        qkSetCommandLine({"palmode=0"});
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(s_xHooks);
    }
    void TearDown() override {
        m_pxEngine->End(s_xHooks);
        m_pxEngine = nullptr;
        qShutdown();
    }

    void Pack(const std::string& name, const std::vector<PackedEntry>& entries) const {
        std::vector<uint8_t> bytes = WritePackage(name, entries);
        std::ofstream(m_xDisc / (name + ".gcp"), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    }

    void Run(int frames) const {
        while (frames-- > 0) m_pxEngine->Frame();
    }

    // A mode of the test's own, on the stack from the end of the next frame on.
    template <class Mode, class... Arguments>
    Ref<Mode> Push(Arguments&&... arguments) const {
        auto mode = MakeRef<Mode>(std::forward<Arguments>(arguments)...);
        m_pxEngine->m_xModes.QueuePush(mode);
        return mode;
    }

    std::unique_ptr<CVEngine> m_pxEngine;
    const std::filesystem::path m_xDisc = std::filesystem::temp_directory_path() / ("disc-" + std::to_string(getpid()));

private:
    static constexpr CVGameHooks s_xHooks{[](CVStartValues&) {}, [] {}, [] {}, [] {}, [] {}};
};
