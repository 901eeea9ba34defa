// Worlds of a test's own, loaded through a whole engine.
#pragma once

#include <gtest/gtest.h>

#include "Tests/Veltra/EngineTest.h"
#include "Tools/Worlds/WorldSource.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/World/WorldLoader.h"
#include "Veltra/World/WorldMode.h"

class WorldTest : public EngineTest {
protected:
    using EngineTest::EngineTest;

    // In YAML, as in Disc/Worlds. It runs when this returns, or has failed.
    template <class World = CVMode_World>
    Ref<World> Load(const std::string& source, const std::string& name = "test") {
        return LoadTemplate<World>(MakeTemplate(source, name), name);
    }

    template <class World = CVMode_World>
    Ref<World> LoadTemplate(const std::vector<uint8_t>& bytes, const std::string& name = "test") {
        PackTemplate(bytes, name);
        Ref<World> world = Push<World>();
        world->SetWorldName(name);
        for (int frame = 0; frame < 100 && !world->IsRunning() && !HasFailed(*world); ++frame) {
            Run(1);
            SelectCamera(*world);
        }
        return world;
    }
    // What still loads of damaged bytes; it does not run.
    static Ref<CVMode_World> LoadDamaged(const std::vector<uint8_t>& bytes) {
        auto world = MakeRef<CVMode_World>();
        world->SetWorldName("damaged");
        CVWorldLoader loader(*world, bytes);
        try {
            while (!loader.Work(1000)) continue;
        } catch (const qkDamagedData&) {
        }
        return world;
    }
    // The one that the disc has.
    template <class World>
    Ref<World> LoadFromDisc(const std::string& name) {
        const std::string file = HOUSE "/Disc/Worlds/" + name + ".yaml";
        return LoadTemplate<World>(WriteWorld(file, YAML::LoadFile(file)), name);
    }
    // For worlds that the game loads by itself.
    void PackWorld(const std::string& source, const std::string& name) {
        PackTemplate(MakeTemplate(source, name), name);
    }
    // It leaves the stack, and the test lets go of it.
    template <class World>
    void Close(Ref<World>& world) {
        m_pxEngine->m_xModes.QueueRemove(*world);
        world = nullptr;
        Run(3);
    }
    static bool HasFailed(const CVMode_World& world) { return world.GetLoadState() == CVLoadState::Failed; }

private:
    // The first one, as the game does.
    static void SelectCamera(const CVMode_World& world) {
        CVCameraContext* cameras = world.m_pxCameraContext.Get();
        if (cameras && !cameras->GetCamera() && !cameras->GetCameras().empty())
            cameras->SetCamera(cameras->GetCameras().front());
    }

    static std::vector<uint8_t> MakeTemplate(const std::string& source, const std::string& name) {
        return WriteWorld(name + ".yaml", YAML::Load(source));
    }
    void PackTemplate(const std::vector<uint8_t>& bytes, const std::string& name) {
        Pack(name + "_vetm", {{Name(name + ".vetm"), qkResourceKind::Any, bytes}});
    }
};
