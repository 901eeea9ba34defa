// A sector with 5,000 nodes, each with an entity class.
#include <benchmark/benchmark.h>

#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/Records/ScriptTables.h"
#include "Veltra/World/NodeRegistry.h"
#include "Veltra/World/WorldTemplate.h"

// Writes the sector once in the form given by the argument, then times reading it back.
static void Records_ReadSector(benchmark::State& state) {
    CECEntityClassRegistry classes;
    CVScriptTables scripts;
    CVWorldNodeRegistry nodes;
    // Has to come before the search for SimBody below, whose result is used at once.
    CVRegisterEngineClasses(classes);

    auto form = CVTokenForm(state.range(0));
    CVSectorRecord sector;
    CVNodeTemplate node{
        "refpoint", "Stone", {ECClassRef::Use::Own, classes.CreateDefault(*classes.Find(Name("SimBody")))}};
    node.m_sClass = "CVWorldNodeTextHolderRefPoint";
    // Fills the optional list with 5,000 copies of the one node.
    sector.m_axNodes.emplace(5000, node);
    std::vector<uint8_t> bytes;
    CVWriteTokens(bytes, form, sector);
    for (auto _ : state) {
        CVTokenStream stream(bytes, form == CVTokenForm::Text);
        // A new record for each pass, so that no earlier nodes can be mistaken for read ones. Its
        // destruction is timed too.
        CVSectorRecord read;
        // The count catches a reader that reports success but loses nodes.
        if (!CVReadTokens(stream, read) || read.m_axNodes->size() != 5000) state.SkipWithError("not read");
    }
}
BENCHMARK(Records_ReadSector)
    ->Arg(int(CVTokenForm::Text))
    ->Arg(int(CVTokenForm::Binary))
    ->Unit(benchmark::kMillisecond);
