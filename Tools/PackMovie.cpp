// Makes a movie of its description: PackMovie FILE.yaml FILE.thp, or FILE.h4m.
#include "Tools/Pack/MovieSource.h"
#include "Tools/Pack/PackFile.h"

int main(int count, char** arguments) {
    return PackFile(count, arguments, [](const auto& source, const auto& target) {
        const PackedMovie movie = ReadMovieSource(source);
        return target.extension() == ".h4m" ? WriteHvqm(movie) : WriteThp(movie);
    });
}
