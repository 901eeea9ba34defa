// Worlds of a test's own, loaded through a whole engine.
#pragma once

#include <gtest/gtest.h>

#include "Tests/Veltra/EngineTest.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/World/WorldMode.h"

class WorldTest : public EngineTest {
protected:
    using EngineTest::EngineTest;

    // In YAML, as in Disc/Worlds. It runs when this returns, or has failed.
    template <class World = CVMode_World>
    Ref<World> Load(const std::string& source, const std::string& name = "test") {
        return LoadTemplate<World>(WriteWorld(name + ".yaml", YAML::Load(source)), name);
    }

    template <class World = CVMode_World>
    Ref<World> LoadTemplate(const std::vector<uint8_t>& bytes, const std::string& name = "test") {
        Pack(name + "_vetm", {{Name(name + ".vetm"), qkResourceKind::Any, bytes}});
        Ref<World> world = Push<World>();
        world->SetWorldName(name);
        for (int frame = 0; frame < 100 && !world->IsRunning() && !HasFailed(*world); ++frame) Run(1);
        return world;
    }
    static bool HasFailed(const CVMode_World& world) { return world.GetLoadState() == CVLoadState::Failed; }
};
