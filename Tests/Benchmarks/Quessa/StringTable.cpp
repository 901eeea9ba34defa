/*
 * Times finding a text by its key in a table of 4,000, going round the keys that were written, so
 * that each search has a match.
 */
#include "Quessa/Kernel/StringTable.h"

#include <benchmark/benchmark.h>

#include "Tools/Pack/StringTableWriter.h"

static void StringTable_Find(benchmark::State& state) {
    std::vector<PackedText> texts;
    // The odd multiplier keeps the keys distinct and scattered.
    for (uint32_t i = 0; i < 4000; ++i) texts.push_back({i * 2654435761u, u"A text of ordinary length"});
    auto resource = qkLoadStringTable(ByteReader(WriteStringTable(texts)), {});
    auto& table = static_cast<qkStringTable&>(*resource);
    size_t next = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(qkFindString(table, Name::FromHash(texts[next++ % texts.size()].m_iKeyHash)));
}
BENCHMARK(StringTable_Find);
