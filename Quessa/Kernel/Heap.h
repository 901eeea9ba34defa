// The heap of the layers above the console. Blocks carry the name of their module, so that what is left at the end can
// be told.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

enum class qkModule : uint8_t {
    External,
    User,
    qActor,
    qDisplay,
    qGUI,
    qInput,
    qKernel,
    qMaths,
    qNetwork,
    qCollision,
    qSound,
    vCamera,
    vEffects,
    veCore,
    vrRuntime
};

// Null when no free block is large enough. Payloads begin at multiples of 32 bytes, or of a larger power of two.
void* qkHeapAlloc(size_t size, qkModule module, size_t alignment = 32);
void qkHeapFree(void* payload);

// Null, with the old block as it was, when there is no room. A null block is allocated anew, size 0 frees it.
void* qkHeapRealloc(void* payload, size_t size);

struct qkHeapSpace {
    size_t m_iFree, m_iLargest;
};
qkHeapSpace qkHeapFreeSpace();

// For an object: a lack of memory ends the program.
void* qkHeapNew(size_t size, qkModule module);

// Objects of a class that derives from this come from the heap under their module's name.
template <qkModule Module>
struct qkHeapObject {
    static void* operator new(size_t size) { return qkHeapNew(size, Module); }
    static void operator delete(void* object) { qkHeapFree(object); }
};

// Blocks are listed under the name that was current when they were made.
class qkHeapName {
public:
    explicit qkHeapName(const char* name);  // which outlives the heap, as a literal does
    ~qkHeapName();
    qkHeapName(const qkHeapName&) = delete;
    qkHeapName& operator=(const qkHeapName&) = delete;

private:
    const char* m_sBefore;
};
const char* qkHeapGetName();

// Blocks from this size on are taken from the top of the heap.
void qkHeapSetLargeThreshold(size_t bytes);
size_t qkHeapGetLargeThreshold();

// A bump arena serves blocks one after another, as long as it is the current one and has room, and gives all of them
// back together. While arenas are off nothing comes from them.
struct qkBumpArena;
bool qkHeapSetBumpArena(bool enable);                    // what it was before
qkBumpArena* qkHeapCreateBumpArena(size_t size);         // null: no room, or arenas are off
qkBumpArena* qkHeapSelectBumpArena(qkBumpArena* arena);  // the one before
void qkHeapEndBumpArena(bool shrink);                    // shrunk to what is used, the current one can serve no more
void qkHeapDeleteBumpArena(qkBumpArena* arena);

// Until the heap is laid over its memory, and after its end, blocks come from the C library.
bool qkInitHeap(std::span<std::byte> memory);
void qkShutdownHeap();  // lists what was not freed
