#include "Quessa/Kernel/Heap.h"

#include <sanitizer/asan_interface.h>
#include <sanitizer/lsan_interface.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

#include "Console/Machine.h"
#include "Quessa/Kernel/Log.h"

struct qkBumpArena {
    std::byte* m_pxBase;
    std::byte* m_pxCursor;
    std::byte* m_pxEnd;
    int m_iLiveBlocks;
};

namespace {

enum class Owner : uint8_t { Free, Heap, Arena, System };

// What stands in front of every payload. Nobody touches the first bytes, so they show when the block before is overrun.
struct Block {
    std::byte m_axGuard[24];

    uint32_t m_iSize;         // with this header
    uint32_t m_iSizeBefore;   // of the block before; 0 for the first
    uint32_t m_iPayloadSize;  // as it was asked for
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

struct Heap {
    std::span<std::byte> m_axMemory;
    size_t m_iUsed = 0;  // bytes, with headers

    // The blocks of each page, from the first one that begins in it. The second row is a tree: its last half holds the
    // largest free block of every page, each place before that the larger one of the two places below it.
    std::vector<Block*> m_apxFirstOfPage;
    std::vector<uint32_t> m_aiLargest;

    qkBumpArena* m_pxArena = nullptr;
    qkBumpArena* m_pxParkedArena = nullptr;
};
constexpr size_t PageSize = 1024;

}  // namespace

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
static size_t PageOf(const Block* block) {
    return Offset(block) / PageSize;
}

// ---- Blocks

static Block* After(Block* block) {
    std::byte* place = Bytes(block) + block->m_iSize;
    return place == s_xHeap.m_axMemory.data() + s_xHeap.m_axMemory.size() ? nullptr : BlockAt(place);
}
static Block* Before(Block* block) {
    return block->m_iSizeBefore ? BlockAt(Bytes(block) - block->m_iSizeBefore) : nullptr;
}
static bool IsFree(const Block* block) {
    return block && block->m_eOwner == Owner::Free;
}
static void SetSize(Block* block, size_t size) {
    block->m_iSize = uint32_t(size);
    if (Block* after = After(block)) after->m_iSizeBefore = block->m_iSize;
}

template <class Visit>
static void VisitPage(size_t page, Visit visit) {
    for (Block* block = s_xHeap.m_apxFirstOfPage[page]; block && PageOf(block) == page; block = After(block)) {
        visit(block);
    }
}

// To be called for a page after its free blocks have changed.
static void UpdateLargest(size_t page) {
    std::vector<uint32_t>& tree = s_xHeap.m_aiLargest;
    size_t place = tree.size() / 2 + page;
    uint32_t largest = 0;
    VisitPage(page, [&](Block* block) {
        if (IsFree(block)) largest = std::max(largest, block->m_iSize);
    });
    tree[place] = largest;
    while (place > 1) {
        uint32_t larger = std::max(tree[place], tree[place ^ 1]);
        place /= 2;
        if (tree[place] == larger) break;
        tree[place] = larger;
    }
}

// The lowest or highest one that is large enough.
static Block* FindFree(size_t size, bool fromTop) {
    const std::vector<uint32_t>& tree = s_xHeap.m_aiLargest;
    if (tree[1] < size) return nullptr;
    size_t place = 1;
    while (place < tree.size() / 2) {
        place = place * 2 + fromTop;
        if (tree[place] < size) place ^= 1;
    }
    Block* found = nullptr;
    VisitPage(place - tree.size() / 2, [&](Block* block) {
        if (IsFree(block) && block->m_iSize >= size && (fromTop || !found)) found = block;
    });
    return found;
}

// The part from so many bytes on becomes a free block of its own.
static Block* CutBlock(Block* block, size_t at) {
    Block* rest = BlockAt(Bytes(block) + at);
    ASAN_UNPOISON_MEMORY_REGION(rest, HeaderSize);
    *rest = {.m_eOwner = Owner::Free};
    size_t restSize = block->m_iSize - at;
    SetSize(block, at);
    SetSize(rest, restSize);
    Block*& first = s_xHeap.m_apxFirstOfPage[PageOf(rest)];
    if (!first || rest < first) first = rest;
    return rest;
}

static void TakeOver(Block* block, Block* after) {
    size_t page = PageOf(after);
    Block*& first = s_xHeap.m_apxFirstOfPage[page];
    if (first == after) first = After(after);
    if (first && PageOf(first) != page) first = nullptr;
    SetSize(block, block->m_iSize + after->m_iSize);
    ASAN_POISON_MEMORY_REGION(after, HeaderSize);
}

static void MakeFree(Block* block) {
    ASAN_POISON_MEMORY_REGION(Bytes(block) + HeaderSize, block->m_iSize - HeaderSize);
    block->m_eOwner = Owner::Free;
    Block* before = Before(block);
    Block* after = After(block);
    size_t page = PageOf(IsFree(before) ? before : block);
    size_t pageAfter = IsFree(after) ? PageOf(after) : page;
    if (IsFree(after)) TakeOver(block, after);
    if (IsFree(before)) TakeOver(before, block);
    UpdateLargest(page);
    if (pageAfter != page) UpdateLargest(pageAfter);
}

static Block* TakeFromHeap(size_t size) {
    bool fromTop = size - HeaderSize >= s_iLargeThreshold;
    Block* block = FindFree(size, fromTop);
    if (!block) return nullptr;
    Block* rest = block;
    if (block->m_iSize >= size + SmallestBlock) {
        rest = CutBlock(block, fromTop ? block->m_iSize - size : size);
        if (fromTop) std::swap(block, rest);
    }
    block->m_eOwner = Owner::Heap;
    s_xHeap.m_iUsed += block->m_iSize;
    UpdateLargest(PageOf(block));
    if (PageOf(rest) != PageOf(block)) UpdateLargest(PageOf(rest));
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
    auto* middleEnd = reinterpret_cast<std::byte*>(&block->m_iUnused);
    std::byte* blockEnd = Bytes(block) + block->m_iSize;
    ASAN_UNPOISON_MEMORY_REGION(middleEnd, size_t(blockEnd - middleEnd));
    reinterpret_cast<uint32_t*>(payload)[-1] = uint32_t(payload - Bytes(block));
    ASAN_POISON_MEMORY_REGION(block, offsetof(Block, m_iSize));
    ASAN_POISON_MEMORY_REGION(middleEnd, size_t(payload - middleEnd));
    ASAN_POISON_MEMORY_REGION(payload + size, size_t(blockEnd - payload) - size);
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
    if (size > before + (IsFree(after) ? after->m_iSize : 0)) return false;
    if (size != before && IsFree(after)) {
        size_t page = PageOf(after);
        TakeOver(block, after);
        UpdateLargest(page);
    }
    if (block->m_iSize >= size + SmallestBlock) MakeFree(CutBlock(block, size));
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
    if (s_xHeap.m_axMemory.empty()) return {0, 0};
    size_t largest = s_xHeap.m_aiLargest[1], free = s_xHeap.m_axMemory.size() - s_xHeap.m_iUsed;
    return {std::max(free, HeaderSize) - HeaderSize, std::max(largest, HeaderSize) - HeaderSize};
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
    size_t pages = std::bit_ceil(memory.size() / PageSize + 1);
    s_xHeap.m_apxFirstOfPage.resize(pages);
    s_xHeap.m_aiLargest.resize(pages * 2);
    s_iLargeThreshold = 0x100000;
    ASAN_UNPOISON_MEMORY_REGION(memory.data(), HeaderSize);
    auto* block = new (memory.data()) Block{.m_iSize = uint32_t(s_xHeap.m_axMemory.size())};
    s_xHeap.m_apxFirstOfPage[0] = block;
    MakeFree(block);
    TellLeakChecker(true);
    return true;
}

static void PrintLeak(Block* block) {
    static constexpr const char* ModuleNames[] = {"External", "User",    "qActor",   "qDisplay", "qGUI",
                                                  "qInput",   "qKernel", "qMaths",   "qNetwork", "qCollision",
                                                  "qSound",   "vCamera", "vEffects", "veCore",   "vrRuntime"};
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
