// Makes a movie of its description: PackMovie FILE.yaml FILE.thp.
#include "Tools/Pack/MovieSource.h"
#include "Tools/Pack/PackFile.h"

int main(int count, char** arguments) {
    return PackFile(count, arguments,
                    [](const auto& source, const auto&) { return WriteThp(ReadMovieSource(source)); });
}
