#include "Quessa/Kernel/Heap.h"

#include <benchmark/benchmark.h>

#include <random>
#include <vector>

// One of 50,000 live objects of mixed sizes goes, another comes.
static void Heap_NewAndDelete(benchmark::State& state) {
    qkInitHeap(256 << 20);
    std::minstd_rand random(1);
    auto make = [&] { return qkHeapAlloc(16 + random() % (random() % 16 ? 500 : 16'000), qkModule::User); };
    std::vector<void*> objects(50'000);
    for (void*& object : objects) object = make();
    auto replaceOne = [&] {
        void*& object = objects[random() % objects.size()];
        qkHeapFree(object);
        object = make();
    };
    for (int i = 0; i < 500'000; ++i) replaceOne();  // until the heap has the gaps of a long run
    for (auto _ : state) replaceOne();
    for (void* object : objects) qkHeapFree(object);
    qkShutdownHeap();
}
BENCHMARK(Heap_NewAndDelete);
