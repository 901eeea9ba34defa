// Makes one package of a folder: PackDisc FOLDER FILE. The file's name is the package's.
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

#include "Tools/Pack/Sources.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "PackDisc FOLDER FILE\n");
        return 2;
    }
    try {
        std::filesystem::path path = arguments[2];
        std::vector<uint8_t> package = WritePackage(path.stem().string(), ReadPackageFolder(arguments[1]));
        std::ofstream file(path, std::ios::binary);
        file.write(reinterpret_cast<const char*>(package.data()), std::streamsize(package.size()));
        file.close();
        if (!file) throw std::runtime_error("cannot write " + path.string());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
