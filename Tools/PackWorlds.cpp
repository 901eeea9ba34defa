// Makes the package that holds a world's template: PackWorlds FILE.yaml PACKAGE.gcp. It knows all that the game knows.
#include "Game/App/Hooks.h"
#include "Tools/Pack/PackFile.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/WorldSource.h"

int main(int count, char** arguments) {
    return PackFile(count, arguments, [](const auto& source, const auto& package) {
        CVEngine engine;
        GameAppSetup();
        PackedEntry world;
        world.m_iNameHash = HashOfName(source.stem().string() + ".vetm");
        world.m_axData = WriteWorld(source.string(), YAML::LoadFile(source.string()));
        return WritePackage(package.stem().string(), {world});
    });
}
