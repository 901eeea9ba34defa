// Worlds of a test's own, written as records and loaded through a whole engine.
#pragma once

#include <gtest/gtest.h>

#include "Tests/Veltra/EngineTest.h"
#include "Veltra/World/RecordTokens.h"
#include "Veltra/World/WorldMode.h"

// A node for a template; the record can be changed before it is written.
template <class T>
CVNodeTemplate MakeNode(std::string_view keyword, std::string_view name, typename T::Record** record = nullptr) {
    CVNodeTemplate node;
    node.m_sKeyword = keyword;
    node.m_sName = name;
    node.m_pxRecord = CVMakeNodeRecord<T>();
    if (record) *record = static_cast<typename T::Record*>(node.m_pxRecord.Get());
    return node;
}

inline CVSectorRecord MakeSector(std::string_view name, std::vector<CVNodeTemplate> nodes) {
    CVSectorRecord sector;
    sector.m_sName = name;
    sector.m_axNodes = std::move(nodes);
    return sector;
}

inline std::vector<uint8_t> WriteWorld(std::vector<CVSectorRecord> sectors, CVWorldRecord settings = {},
                                       CVTokenForm form = CVTokenForm::Binary) {
    std::vector<uint8_t> bytes;
    if (form == CVTokenForm::Text) bytes = {'#', '\n'};
    auto word = [&](std::string keyword) { CVWriteTokens(bytes, form, keyword); };
    CVTemplateHeader header;
    CVWriteTokens(bytes, form, header);
    word("world");
    settings.m_iSectorCount = int32_t(sectors.size());
    CVWriteTokens(bytes, form, settings);
    for (CVSectorRecord& sector : sectors) {
        word("sector");
        CVWriteTokens(bytes, form, sector);
    }
    word("end");
    return bytes;
}

class WorldTest : public EngineTest {
protected:
    using EngineTest::EngineTest;

    // Onto the stack and on until it runs, or has failed.
    template <class World = CVMode_World>
    Ref<World> Load(const std::vector<uint8_t>& bytes, const std::string& name = "test") {
        Pack(name + "_vetm", {{name + ".vetm", 0, bytes}});
        Ref<World> world = Push<World>();
        world->SetWorldName(name);
        for (int frame = 0; frame < 100 && !HasLoaded(*world); ++frame) Run(1);
        return world;
    }
    static bool HasLoaded(const CVMode_World& world) {
        return world.IsRunning() || world.GetLoadState() == CVLoadState::Failed;
    }
};
