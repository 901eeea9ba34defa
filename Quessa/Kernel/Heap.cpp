/*
 * Puts a header in front of each object and charges the object to a budget while one is set.
 * Charged objects are linked into a ring through their headers, which qkShutdownHeap walks to list
 * what is left. The memory itself comes from malloc; the budget only decides when to stop the
 * program.
 */
#include "Quessa/Kernel/Heap.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>

#include "Console/Machine.h"
#include "Quessa/Kernel/Log.h"

namespace {

// Stands in front of every object. Those that are counted (see qkInitHeap) form a ring.
struct alignas(std::max_align_t) Block {
    Block *m_pxBefore, *m_pxAfter;  // null: the object isn't counted
    size_t m_iSize;
    const char* m_sName;
    uint32_t m_iNumber;  // tells leaks apart: their addresses would be others in every run
    qkModule m_eModule;

    static constexpr size_t OwnCost = 64;
    // Charged in steps of 32 bytes: an object of 33 bytes counts as 64, and as 128 with its own
    // cost.
    size_t GetPayload() const { return (m_iSize + 31) / 32 * 32; }
    size_t GetCost() const { return OwnCost + GetPayload(); }
};

struct Heap {
    size_t m_iSize = 0, m_iUsed = 0;  // size 0: no object is counted
    uint32_t m_iBlocks = 0;
    // An empty ring points at itself, so linking and unlinking need no special case for the first
    // or last object.
    Block m_xRing{&m_xRing, &m_xRing, 0, "", 0, {}};
};

}  // namespace

static Heap s_xHeap;
static const char* s_sName = "Default";

// Names nest, so these objects must end in the reverse order of their making. Blocks keep the bare
// pointer until the leaks are listed; the text has to live that long.
qkHeapName::qkHeapName(const char* name) : m_sBefore(std::exchange(s_sName, name)) {}
qkHeapName::~qkHeapName() {
    s_sName = m_sBefore;
}
const char* qkHeapGetName() {
    return s_sName;
}

void* qkHeapAlloc(size_t size, qkModule module) {
    // The header's alignment makes its size a multiple of the strictest ordinary one, so the
    // object behind it is aligned too.
    auto* block = static_cast<Block*>(std::malloc(sizeof(Block) + size));
    if (!block) Console::Stop("Out of memory");
    *block = {nullptr, nullptr, size, qkHeapGetName(), ++s_xHeap.m_iBlocks, module};
    if (s_xHeap.m_iSize == 0) return block + 1;

    s_xHeap.m_iUsed += block->GetCost();
    if (s_xHeap.m_iUsed > s_xHeap.m_iSize) {
        qkPrintf("File(0) : qkHeapAllocDebug: Out of memory (wanted %zu bytes)\n", block->GetPayload());
        Console::Stop("Out of memory");
    }
    // New blocks go in just before the ring's head, which lists leaks in the order they were made.
    block->m_pxBefore = s_xHeap.m_xRing.m_pxBefore;
    block->m_pxAfter = &s_xHeap.m_xRing;
    block->m_pxBefore->m_pxAfter = block->m_pxAfter->m_pxBefore = block;
    return block + 1;
}

// Takes an object out of the ring: it is no longer counted.
static void TakeOut(Block& block) {
    s_xHeap.m_iUsed -= block.GetCost();
    block.m_pxBefore->m_pxAfter = block.m_pxAfter;
    block.m_pxAfter->m_pxBefore = block.m_pxBefore;
    block.m_pxBefore = block.m_pxAfter = nullptr;
}

void qkHeapFree(void* object) {
    if (!object) return;
    Block* block = static_cast<Block*>(object) - 1;
    // A counted block has no null link, since the ring closes through its head. Objects made while
    // nothing was counted skip this step.
    if (block->m_pxBefore) TakeOut(*block);
    std::free(block);
}

size_t qkHeapFreeSpace() {
    size_t left = s_xHeap.m_iSize - s_xHeap.m_iUsed;
    // With 256 bytes left the answer is 192; with 64 or fewer it is 0 instead of wrapping round.
    return left - std::min(left, Block::OwnCost);
}

void qkInitHeap(size_t size) {
    s_xHeap.m_iSize = size;
    // Objects made earlier took numbers too; starting again keeps them from shifting those of the
    // counted ones.
    s_xHeap.m_iBlocks = 0;
}

static std::string qkCopyPrintable(const char* bytes, size_t size) {
    std::string text(bytes, std::min<size_t>(size, 31));
    for (char& character : text) {
        // Zeros become dots as well, so that the text doesn't end early when it is printed.
        if (uint8_t(character) < ' ') character = '.';
    }
    return text;
}

static void PrintLeak(const Block& block) {
    // In the order of qkModule, whose value is the index: a new module needs its name at the same
    // place here.
    static constexpr const char* ModuleNames[] = {"External", "User",    "qActor",   "qDisplay", "qGUI",
                                                  "qInput",   "qKernel", "qMaths",   "qNetwork", "qCollision",
                                                  "qSound",   "vCamera", "vEffects", "veCore",   "vrRuntime"};
    std::string start = qkCopyPrintable(reinterpret_cast<const char*>(&block + 1), block.m_iSize);
    qkPrintf("\n 0x%08X, %8zu bytes [%s New in %s] '%s'\n", block.m_iNumber, block.GetPayload(), block.m_sName,
             ModuleNames[size_t(block.m_eModule)], start.c_str());
}

void qkShutdownHeap() {
    while (s_xHeap.m_xRing.m_pxAfter != &s_xHeap.m_xRing) {
        PrintLeak(*s_xHeap.m_xRing.m_pxAfter);
        // Taking the block out moves the loop on. Its memory is not released, and a late
        // qkHeapFree then treats it as uncounted.
        TakeOut(*s_xHeap.m_xRing.m_pxAfter);
    }
    s_xHeap.m_iSize = 0;
}
