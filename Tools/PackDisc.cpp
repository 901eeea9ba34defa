// Makes one package of a folder: PackDisc FOLDER FILE. The file's name is the package's.
#include "Tools/Pack/PackFile.h"
#include "Tools/Pack/Sources.h"

int main(int count, char** arguments) {
    return PackFile(count, arguments, [](const auto& folder, const auto& package) {
        return WritePackage(package.stem().string(), ReadPackageFolder(folder));
    });
}
