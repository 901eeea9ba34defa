// The whole game, in one of the cities of the packed disc.
#pragma once

#include "Console/Console.h"
#include "Game/App/Hooks.h"
#include "Game/Common/Hub.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Start/Start.h"
#include "Veltra/Engine/Engine.h"

class BenchCity {
public:
    // Waits until the city is there, and for its people to be on their way.
    explicit BenchCity(std::vector<std::string> options) {
        Console::SwitchOn({"--headless", "--disc", "build/fast/disc"});
        qkSetCommandLine(std::move(options));
        qInit(0, qkInitAllMemory | qkInitNoOutput);
        m_pxEngine = std::make_unique<CVEngine>();
        m_pxEngine->Start(Game);
        constexpr int Longest = 1500, Settling = 120;
        for (int frame = 0; frame < Longest && !IsReady(); ++frame) m_pxEngine->Frame();
        for (int frame = 0; frame < Settling; ++frame) m_pxEngine->Frame();
    }
    ~BenchCity() {
        m_pxEngine->End(Game);
        m_pxEngine = nullptr;
        qShutdown();
    }
    CVEngine* operator->() const { return m_pxEngine.get(); }

    static bool IsReady() { return CHub::Find() && CHub::Get().IsReady(); }

private:
    static constexpr CVGameHooks Game{GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown};

    std::unique_ptr<CVEngine> m_pxEngine;
};
