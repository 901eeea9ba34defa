#include "Game/App/Classes.h"
#include "Game/World/GameWorld.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

struct NodeClasses : WorldTest {
    NodeClasses() { CRegisterGameClasses(); }
};

// How far it is loaded when it is closed. False: to its end.
bool CloseAfterSteps(const std::vector<uint8_t>& bytes, int steps) {
    auto world = MakeRef<CGameMode_World>();
    CVWorldLoader loader(*world, bytes);
    while (steps-- > 0) {
        if (loader.Work(0)) return false;
    }
    return true;
}

}  // namespace

// A world may name a class and nothing else. It may also be closed at any moment, also while it still loads.
TEST_F(NodeClasses, StandAndGoWithoutSettings) {
    for (const auto& [name, type] : CECEntityClassRegistry::Get().GetClasses()) {
        const std::string nodeClass = type.m_xInfo.m_sNodeClass;
        if (!CVWorldNodeRegistry::Get().FindClass(nodeClass)) continue;
        SCOPED_TRACE(nodeClass);
        const std::string source = "sectors: [{nodes: [{keyword: refpoint, name: It, class: " + nodeClass + "}]}]";
        const std::vector<uint8_t> bytes = WriteWorld("test.yaml", YAML::Load(source));
        for (int steps = 1; CloseAfterSteps(bytes, steps);) ++steps;
        auto world = LoadTemplate<CGameMode_World>(bytes);
        EXPECT_FALSE(HasFailed(*world));
        Run(2);
        Close(world);
    }
}
