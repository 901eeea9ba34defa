// An engine with no game on it, and a disc that holds just the world that is measured.
#pragma once

#include <filesystem>
#include <fstream>

#include "Console/Console.h"
#include "Quessa/Start/Start.h"
#include "Tools/Pack/Sources.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/Engine/Engine.h"
#include "Veltra/World/WorldMode.h"

// Runs the engine without a game on a disc folder of its own, so that a benchmark can measure a
// world it has written itself. The constructor switches the console on and sets the command line
// before the platform layer and the engine start, and the destructor ends those two in reverse.
// Show writes the packages to the disc first, then queues the world and runs frames until it is
// running.
class BenchEngine {
public:
    explicit BenchEngine(std::vector<std::string> options = {"xres=64", "yres=64"}) {
        std::filesystem::create_directories(m_xDisc);
        Console::SwitchOn({"--headless", "--disc", m_xDisc});
        qkSetCommandLine(std::move(options));
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(NoGame);
    }
    ~BenchEngine() {
        m_pxEngine->End(NoGame);
        // Destroyed here by hand, as members go only after the body of the destructor, and
        // qShutdown would then come before the engine's end.
        m_pxEngine = nullptr;
        qShutdown();
    }
    CVEngine* operator->() const { return m_pxEngine.get(); }

    // Loads a world, with the things of a folder of Disc/Packages if it needs any.
    template <class World = CVMode_World>
    Ref<World> Show(const std::vector<uint8_t>& worldTemplate, const std::string& things = {}) const {
        Pack("bench_vetm", {{HashOfName("bench.vetm"), qkResourceKind::Any, worldTemplate}});
        if (!things.empty()) Pack("bench", ReadPackageFolder("Disc/Packages/" + things));
        auto world = MakeRef<World>();
        world->SetWorldName("bench");
        m_pxEngine->m_xModes.QueuePush(world);
        // After 300 frames the world is returned even if it isn't running, so callers must check
        // for what they need.
        for (int frame = 0; frame < 300 && !world->IsRunning(); ++frame) m_pxEngine->Frame();
        return world;
    }

private:
    static constexpr CVGameHooks NoGame{[](CVStartValues&) {}, [] {}, [] {}, [] {}, [] {}};

    void Pack(const std::string& name, const std::vector<PackedEntry>& entries) const {
        const std::vector<uint8_t> package = WritePackage(name, entries);
        // The stream lives for this statement only, so the file is written out and closed before a
        // frame can read it.
        std::ofstream(m_xDisc / (name + ".gcp"), std::ios::binary)
            .write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
    }

    const std::filesystem::path m_xDisc = std::filesystem::temp_directory_path() / "bench";
    std::unique_ptr<CVEngine> m_pxEngine;
};
