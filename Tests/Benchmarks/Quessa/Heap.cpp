#include "Quessa/Kernel/Heap.h"

#include <benchmark/benchmark.h>

#include <random>

#include "Console/Machine.h"

// One of 50,000 live blocks of mixed sizes goes, another comes.
static void Heap_AllocAndFree(benchmark::State& state) {
    qkInitHeap(Console::GetMainMemory());
    std::minstd_rand random(1);
    auto allocate = [&] { return qkHeapAlloc(16 + random() % (random() % 16 ? 500 : 16'000), qkModule::User); };
    std::vector<void*> blocks(50'000);
    for (void*& block : blocks) block = allocate();
    auto replaceOne = [&] {
        void*& block = blocks[random() % blocks.size()];
        qkHeapFree(block);
        block = allocate();
    };
    for (int i = 0; i < 500'000; ++i) replaceOne();  // until the heap has the gaps of a long run
    for (auto _ : state) replaceOne();
    for (void* block : blocks) qkHeapFree(block);
    qkShutdownHeap();
}
BENCHMARK(Heap_AllocAndFree);
