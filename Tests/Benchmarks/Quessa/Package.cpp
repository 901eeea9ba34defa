/*
 * Times adopting and loading a package of 2,000 tiny string tables, and finding single resources
 * among 10,000 loaded ones. Both register the string table loader before they load. MakePackage
 * derives the keys from the index, so the search can compute them again.
 */
#include "Quessa/Kernel/Package.h"

#include <benchmark/benchmark.h>

#include "Quessa/Kernel/Resources.h"
#include "Quessa/Kernel/StringTable.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StringTableWriter.h"

static std::vector<uint8_t> MakePackage(uint32_t resources) {
    std::vector<PackedEntry> entries;
    for (uint32_t i = 0; i < resources; ++i) {
        // The multiplier is odd, so no two indices share a key modulo 2^32, and the keys come
        // scattered: 0, 2654435761, 1013904226.
        entries.push_back({i * 2654435761u, qkResourceKind::StringTable, WriteStringTable({{i, u"A small resource"}})});
    }
    return WritePackage("benchmark", entries);
}

static void Package_Load2000Resources(benchmark::State& state) {
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    std::vector<uint8_t> file = MakePackage(2000);
    for (auto _ : state) {
        // Lives for one pass, so its destruction is timed too.
        qkPackage package;
        qkAdoptPackage(package, "benchmark", file);
        if (qkLoadPackageResources(package, qkAllKinds, qkNoUserTag) != 2000) state.SkipWithError("incomplete");
    }
}
BENCHMARK(Package_Load2000Resources);

static void Package_FindOneOf10000Resources(benchmark::State& state) {
    qkSetResourceLoader(qkResourceKind::StringTable, qkLoadStringTable);
    qkPackage package;
    qkAdoptPackage(package, "benchmark", MakePackage(10'000));
    qkLoadPackageResources(package, qkAllKinds, qkNoUserTag);
    uint32_t next = 0;
    for (auto _ : state) {
        // 7919 and 10,000 have no common factor, so all keys come up before one repeats: 7919,
        // 5838, 3757.
        next = (next + 7919) % 10'000;
        benchmark::DoNotOptimize(qkFindResource(qkResourceKind::StringTable, Name::FromHash(next * 2654435761u)));
    }
}
BENCHMARK(Package_FindOneOf10000Resources);
