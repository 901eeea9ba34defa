// Makes the package that holds a world's template: PackWorlds FILE.yaml PACKAGE.gcp. It knows all that the game knows.
#include <cstdio>
#include <exception>
#include <fstream>

#include "Game/App/Hooks.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/WorldSource.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "PackWorlds FILE.yaml PACKAGE.gcp\n");
        return 2;
    }
    try {
        std::filesystem::path source = arguments[1], path = arguments[2];
        CVEngine engine;
        GameAppSetup();
        PackedEntry world;
        world.m_iNameHash = HashOfName(source.stem().string() + ".vetm");
        world.m_axData = WriteWorld(source.string(), YAML::LoadFile(source.string()));
        std::vector<uint8_t> package = WritePackage(path.stem().string(), {world});
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
        file.close();
        if (!file) throw std::runtime_error("cannot write " + path.string());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
