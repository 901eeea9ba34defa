#include "Quessa/Kernel/Heap.h"

#include <sanitizer/asan_interface.h>
#include <sanitizer/lsan_interface.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

#include "Console/Machine.h"
#include "Quessa/Kernel/Log.h"

enum class Owner : uint8_t { Free, Heap, Arena, System };

// What stands in front of every payload.
struct Block {
    // The place among the free blocks. While a block is in use nobody touches these bytes, so they show when the block
    // before it is overrun.
    Block* m_pxLower;
    Block* m_pxHigher;
    uint32_t m_iLargest;  // from here on in the tree

    alignas(8) uint32_t m_iSize;  // with this header
    uint32_t m_iSizeBefore;       // of the block before; 0 for the first
    uint32_t m_iPayloadSize;      // as it was asked for
    Owner m_eOwner;
    qkModule m_eModule;
    bool m_bObject;
    const char* m_sName;
    qkBumpArena* m_pxArena;

    // Directly in front of the payload, wherever its alignment has put it, stands the distance back to the header.
    uint32_t m_iUnused, m_iDistance;
};
constexpr size_t HeaderSize = 64, Granule = 32, SmallestBlock = HeaderSize + Granule;
static_assert(sizeof(Block) == HeaderSize);

struct qkBumpArena {
    std::byte* m_pxBase;
    std::byte* m_pxCursor;
    std::byte* m_pxEnd;
    int m_iLiveBlocks;
};

struct Heap {
    std::span<std::byte> m_axMemory;
    Block* m_pxFree = nullptr;  // the root of their tree
    size_t m_iUsed = 0;         // bytes, with headers

    qkBumpArena* m_pxArena = nullptr;
    qkBumpArena* m_pxParkedArena = nullptr;
};
static Heap s_xHeap;
static bool s_bArenasEnabled = false;
static size_t s_iLargeThreshold = 0x100000;
static const char* s_sName = "Default";

static std::byte* Bytes(Block* block) {
    return reinterpret_cast<std::byte*>(block);
}
static Block* BlockAt(std::byte* place) {
    return reinterpret_cast<Block*>(place);
}
static constexpr size_t RoundUp(size_t size, size_t multiple = Granule) {
    return (size + multiple - 1) / multiple * multiple;
}
static size_t Offset(const void* place) {
    return size_t(static_cast<const std::byte*>(place) - s_xHeap.m_axMemory.data());
}

// ---- Free blocks: a tree by address, balanced by a random rank of each, in which every block knows the largest one
// among itself and those under it. So the lowest or highest block that is large enough is found without a walk.

static uint32_t Rank(const Block* block) {
    uint32_t rank = uint32_t(Offset(block) / Granule) * 0x9e3779b1u;
    return (rank ^ rank >> 15) * 0x85ebca6bu;
}
static uint32_t Largest(const Block* tree) {
    return tree ? tree->m_iLargest : 0;
}
static void UpdateLargest(Block* tree) {
    tree->m_iLargest = std::max({tree->m_iSize, Largest(tree->m_pxLower), Largest(tree->m_pxHigher)});
}

static void Split(Block* tree, const Block* at, Block*& lower, Block*& higher) {
    if (!tree) {
        lower = higher = nullptr;
        return;
    }
    if (tree < at) {
        lower = tree;
        Split(tree->m_pxHigher, at, tree->m_pxHigher, higher);
    } else {
        higher = tree;
        Split(tree->m_pxLower, at, lower, tree->m_pxLower);
    }
    UpdateLargest(tree);
}

static Block* Join(Block* lower, Block* higher) {
    if (!lower || !higher) return lower ? lower : higher;
    Block* root = Rank(lower) > Rank(higher) ? lower : higher;
    if (root == lower) {
        lower->m_pxHigher = Join(lower->m_pxHigher, higher);
    } else {
        higher->m_pxLower = Join(lower, higher->m_pxLower);
    }
    UpdateLargest(root);
    return root;
}

static void Insert(Block*& tree, Block* block) {
    if (!tree || Rank(block) > Rank(tree)) {
        Split(tree, block, block->m_pxLower, block->m_pxHigher);
        tree = block;
    } else {
        Insert(block < tree ? tree->m_pxLower : tree->m_pxHigher, block);
    }
    UpdateLargest(tree);
}

static void Remove(Block*& tree, Block* block) {
    if (tree == block) {
        tree = Join(block->m_pxLower, block->m_pxHigher);
        return;
    }
    Remove(block < tree ? tree->m_pxLower : tree->m_pxHigher, block);
    UpdateLargest(tree);
}

static Block* FindFree(size_t size, bool fromTop) {
    Block* block = s_xHeap.m_pxFree;
    if (Largest(block) < size) return nullptr;
    while (true) {
        Block* first = fromTop ? block->m_pxHigher : block->m_pxLower;
        Block* last = fromTop ? block->m_pxLower : block->m_pxHigher;
        if (Largest(first) >= size) {
            block = first;
        } else if (block->m_iSize >= size) {
            return block;
        } else {
            block = last;
        }
    }
}

// ---- Blocks

static Block* After(Block* block) {
    std::byte* place = Bytes(block) + block->m_iSize;
    return place == s_xHeap.m_axMemory.data() + s_xHeap.m_axMemory.size() ? nullptr : BlockAt(place);
}
static Block* Before(Block* block) {
    return block->m_iSizeBefore ? BlockAt(Bytes(block) - block->m_iSizeBefore) : nullptr;
}
static void SetSize(Block* block, size_t size) {
    block->m_iSize = uint32_t(size);
    if (Block* after = After(block)) after->m_iSizeBefore = block->m_iSize;
}

// The part from so many bytes on becomes a block of its own.
static Block* CutBlock(Block* block, size_t at) {
    Block* rest = BlockAt(Bytes(block) + at);
    ASAN_UNPOISON_MEMORY_REGION(rest, HeaderSize);
    *rest = {};
    size_t restSize = block->m_iSize - at;
    SetSize(block, at);
    SetSize(rest, restSize);
    return rest;
}

static void TakeOver(Block* block, Block* after) {
    SetSize(block, block->m_iSize + after->m_iSize);
    ASAN_POISON_MEMORY_REGION(after, HeaderSize);
}

static void MakeFree(Block* block) {
    ASAN_POISON_MEMORY_REGION(block, block->m_iSize);
    ASAN_UNPOISON_MEMORY_REGION(block, HeaderSize);
    block->m_eOwner = Owner::Free;
    Block* before = Before(block);
    Block* after = After(block);
    if (after && after->m_eOwner == Owner::Free) {
        Remove(s_xHeap.m_pxFree, after);
        TakeOver(block, after);
    }
    if (before && before->m_eOwner == Owner::Free) {
        Remove(s_xHeap.m_pxFree, before);
        TakeOver(before, block);
        block = before;
    }
    Insert(s_xHeap.m_pxFree, block);
}

static Block* TakeFromHeap(size_t size) {
    bool fromTop = size - HeaderSize >= s_iLargeThreshold;
    Block* block = FindFree(size, fromTop);
    if (!block) return nullptr;
    Remove(s_xHeap.m_pxFree, block);
    if (block->m_iSize >= size + SmallestBlock) {
        Block* upper = CutBlock(block, fromTop ? block->m_iSize - size : size);
        Insert(s_xHeap.m_pxFree, fromTop ? block : upper);
        if (fromTop) block = upper;
    }
    block->m_eOwner = Owner::Heap;
    s_xHeap.m_iUsed += block->m_iSize;
    return block;
}

static Block* TakeFromArena(size_t size) {
    qkBumpArena* arena = s_xHeap.m_pxArena;
    if (!arena || size_t(arena->m_pxEnd - arena->m_pxCursor) < size) return nullptr;
    Block* block = BlockAt(arena->m_pxCursor);
    arena->m_pxCursor += size;
    ++arena->m_iLiveBlocks;
    ASAN_UNPOISON_MEMORY_REGION(block, HeaderSize);
    *block = {.m_iSize = uint32_t(size), .m_eOwner = Owner::Arena, .m_pxArena = arena};
    return block;
}

static Block* TakeFromSystem(size_t size) {
    auto* block = static_cast<Block*>(std::aligned_alloc(Granule, size));
    if (block) *block = {.m_iSize = uint32_t(size), .m_eOwner = Owner::System};
    return block;
}

// ---- Payloads

[[gnu::no_sanitize_address]] static Block* BlockOf(void* payload) {
    uint32_t distance = static_cast<uint32_t*>(payload)[-1];
    return BlockAt(static_cast<std::byte*>(payload) - distance);
}

// Only the payload and the middle of the header may be touched from now on.
static void SetPayload(Block* block, std::byte* payload, size_t size) {
    block->m_iPayloadSize = uint32_t(size);
    std::byte* behindHeader = Bytes(block) + HeaderSize;
    ASAN_UNPOISON_MEMORY_REGION(behindHeader, block->m_iSize - HeaderSize);
    reinterpret_cast<uint32_t*>(payload)[-1] = uint32_t(payload - Bytes(block));
    ASAN_POISON_MEMORY_REGION(block, offsetof(Block, m_iSize));
    ASAN_POISON_MEMORY_REGION(&block->m_iUnused, size_t(payload - reinterpret_cast<std::byte*>(&block->m_iUnused)));
    ASAN_POISON_MEMORY_REGION(payload + size, size_t(Bytes(block) + block->m_iSize - payload) - size);
}

static void* Allocate(size_t size, qkModule module, size_t alignment, bool isObject) {
    size_t needed = HeaderSize + RoundUp(size) + (alignment > Granule ? alignment : 0);
    Block* block = nullptr;
    if (s_xHeap.m_axMemory.empty()) {
        block = TakeFromSystem(needed);
    } else if (size <= s_xHeap.m_axMemory.size()) {
        block = TakeFromArena(needed);
        if (!block) block = TakeFromHeap(needed);
    }
    if (!block) {
        qkPrintf("File(0) : qkHeapAllocDebug: Out of memory (wanted %zu bytes)\n", RoundUp(size));
        return nullptr;
    }
    block->m_eModule = module;
    block->m_bObject = isObject;
    block->m_sName = s_sName;
    auto payload = uintptr_t(Bytes(block) + HeaderSize);
    if (alignment > Granule) payload = RoundUp(payload, alignment);
    SetPayload(block, reinterpret_cast<std::byte*>(payload), size);
    return reinterpret_cast<void*>(payload);
}

void* qkHeapAlloc(size_t size, qkModule module, size_t alignment) {
    return Allocate(size, module, alignment, false);
}

void* qkHeapNew(size_t size, qkModule module) {
    void* payload = Allocate(size, module, Granule, true);
    if (!payload) Console::Stop("Out of memory");
    return payload;
}

void qkHeapFree(void* payload) {
    if (!payload) return;
    Block* block = BlockOf(payload);
    switch (block->m_eOwner) {
        case Owner::Free:
            qkPrintf("qkHeapFree: 0x%08zX is free already\n", Offset(payload));
            break;
        case Owner::Heap:
            if (s_xHeap.m_axMemory.empty()) break;
            s_xHeap.m_iUsed -= block->m_iSize;
            MakeFree(block);
            break;
        case Owner::Arena:
            --block->m_pxArena->m_iLiveBlocks;
            ASAN_POISON_MEMORY_REGION(payload, block->m_iPayloadSize);
            break;
        case Owner::System:
            std::free(block);
            break;
    }
}

// Gives the block the size if it can stay where it is.
static bool ResizeInPlace(Block* block, size_t size) {
    if (block->m_eOwner == Owner::Arena) {
        qkBumpArena& arena = *block->m_pxArena;
        bool isLast = Bytes(block) + block->m_iSize == arena.m_pxCursor;
        if (!isLast || size > size_t(arena.m_pxEnd - Bytes(block))) return size <= block->m_iSize;
        arena.m_pxCursor = Bytes(block) + size;
        block->m_iSize = uint32_t(size);
        return true;
    }
    if (block->m_eOwner != Owner::Heap) return size <= block->m_iSize;

    size_t before = block->m_iSize;
    Block* after = After(block);
    bool growsIntoNext = after && after->m_eOwner == Owner::Free;
    if (size > before + (growsIntoNext ? after->m_iSize : 0)) return false;
    if (size > before) {
        Remove(s_xHeap.m_pxFree, after);
        TakeOver(block, after);
    }
    bool restIsUseful = block->m_iSize >= size + SmallestBlock || (size < before && growsIntoNext);
    if (restIsUseful && size < block->m_iSize) MakeFree(CutBlock(block, size));
    s_xHeap.m_iUsed += block->m_iSize - before;
    return true;
}

void* qkHeapRealloc(void* payload, size_t size) {
    if (!payload) return qkHeapAlloc(size, qkModule::qKernel);
    if (size == 0) {
        qkHeapFree(payload);
        return nullptr;
    }
    Block* block = BlockOf(payload);
    auto* bytes = static_cast<std::byte*>(payload);
    if (size <= s_xHeap.m_axMemory.size() && ResizeInPlace(block, size_t(bytes - Bytes(block)) + RoundUp(size))) {
        SetPayload(block, bytes, size);
        return payload;
    }
    void* moved = Allocate(size, block->m_eModule, Granule, block->m_bObject);
    if (!moved) return nullptr;
    BlockOf(moved)->m_sName = block->m_sName;
    std::memcpy(moved, payload, std::min<size_t>(size, block->m_iPayloadSize));
    qkHeapFree(payload);
    return moved;
}

qkHeapSpace qkHeapFreeSpace() {
    size_t largest = Largest(s_xHeap.m_pxFree);
    size_t taken = s_xHeap.m_iUsed + HeaderSize, all = s_xHeap.m_axMemory.size();
    return {all - std::min(taken, all), largest ? largest - HeaderSize : 0};
}

// ---- Settings

qkHeapName::qkHeapName(const char* name) : m_sBefore(s_sName) {
    s_sName = name;
}
qkHeapName::~qkHeapName() {
    s_sName = m_sBefore;
}
const char* qkHeapGetName() {
    return s_sName;
}

void qkHeapSetLargeThreshold(size_t bytes) {
    s_iLargeThreshold = bytes;
}
size_t qkHeapGetLargeThreshold() {
    return s_iLargeThreshold;
}

// ---- Bump arenas

bool qkHeapSetBumpArena(bool enable) {
    bool before = std::exchange(s_bArenasEnabled, enable);
    if (before && !enable) s_xHeap.m_pxParkedArena = std::exchange(s_xHeap.m_pxArena, nullptr);
    if (!before && enable) s_xHeap.m_pxArena = std::exchange(s_xHeap.m_pxParkedArena, nullptr);
    return before;
}

// Its record stands at the start of its memory.
qkBumpArena* qkHeapCreateBumpArena(size_t size) {
    if (!s_bArenasEnabled) return nullptr;
    constexpr size_t RecordSize = RoundUp(sizeof(qkBumpArena));
    auto* base = static_cast<std::byte*>(qkHeapAlloc(RecordSize + RoundUp(size), qkModule::qKernel));
    if (!base) return nullptr;
    std::byte* first = base + RecordSize;
    ASAN_POISON_MEMORY_REGION(first, RoundUp(size));
    return new (base) qkBumpArena{first, first, first + RoundUp(size), 0};
}

qkBumpArena* qkHeapSelectBumpArena(qkBumpArena* arena) {
    return s_bArenasEnabled ? std::exchange(s_xHeap.m_pxArena, arena) : nullptr;
}

void qkHeapEndBumpArena(bool shrink) {
    qkBumpArena* arena = std::exchange(s_xHeap.m_pxArena, nullptr);
    if (!arena || !shrink) return;
    if (arena->m_iLiveBlocks == 0) arena->m_pxCursor = arena->m_pxBase;
    arena->m_pxEnd = arena->m_pxCursor;
    auto* start = reinterpret_cast<std::byte*>(arena);
    qkHeapRealloc(start, size_t(arena->m_pxEnd - start));
}

void qkHeapDeleteBumpArena(qkBumpArena* arena) {
    if (arena == s_xHeap.m_pxArena) s_xHeap.m_pxArena = nullptr;
    if (arena == s_xHeap.m_pxParkedArena) s_xHeap.m_pxParkedArena = nullptr;
    qkHeapFree(arena);
}

// ---- Start and end

// So that objects in the heap count as somebody who knows what they point to.
static void TellLeakChecker(bool isHeap) {
#ifdef __SANITIZE_ADDRESS__
    auto tell = isHeap ? __lsan_register_root_region : __lsan_unregister_root_region;
    tell(s_xHeap.m_axMemory.data(), s_xHeap.m_axMemory.size());
#else
    (void)isHeap;
#endif
}

bool qkInitHeap(std::span<std::byte> memory) {
    if (memory.size() < SmallestBlock || memory.size() > UINT32_MAX) return false;
    s_xHeap = {.m_axMemory = memory.first(memory.size() / Granule * Granule)};
    s_iLargeThreshold = 0x100000;
    ASAN_UNPOISON_MEMORY_REGION(memory.data(), HeaderSize);
    auto* block = new (memory.data()) Block{.m_iSize = uint32_t(s_xHeap.m_axMemory.size())};
    MakeFree(block);
    TellLeakChecker(true);
    return true;
}

static void PrintLeak(Block* block) {
    static constexpr const char* ModuleNames[] = {
        "External", "User",       "qActor", "qDisplay", "qGUI",     "qInput", "qKernel",  "qMaths",
        "qNetwork", "qCollision", "qSound", "vCamera",  "vEffects", "veCore", "vrRuntime"};
    // An aligned payload begins later, but a leak is told by its block.
    auto* payload = Bytes(block) + HeaderSize;
    ASAN_UNPOISON_MEMORY_REGION(payload, block->m_iSize - HeaderSize);
    std::string start(reinterpret_cast<char*>(payload), std::min<size_t>(block->m_iPayloadSize, 31));
    for (char& character : start) {
        if (uint8_t(character) < ' ') character = '.';
    }
    qkPrintf("\n 0x%08zX, %8zu bytes [%s %s in %s] '%s'\n", Offset(payload), block->m_iSize - HeaderSize,
             block->m_sName, block->m_bObject ? "New" : "Malloc", ModuleNames[size_t(block->m_eModule)], start.c_str());
}

void qkShutdownHeap() {
    if (s_xHeap.m_axMemory.empty()) return;
    for (Block* block = BlockAt(s_xHeap.m_axMemory.data()); block; block = After(block)) {
        if (block->m_eOwner != Owner::Free) PrintLeak(block);
    }
    TellLeakChecker(false);
    ASAN_UNPOISON_MEMORY_REGION(s_xHeap.m_axMemory.data(), s_xHeap.m_axMemory.size());
    s_xHeap = {};
}
