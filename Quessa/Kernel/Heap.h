// The heap of the layers above the console. Blocks carry the name of their module, so that what is left at the end can
// be told.
#pragma once

#include <cstddef>
#include <cstdint>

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

// Null when no free block is large enough. Payloads begin at multiples of 32 bytes, or of a larger alignment.
void* qkHeapAlloc(size_t size, qkModule module, size_t alignment = 32);
void qkHeapFree(void* block);

// Null, with the old block as it was, when there is no room. A null block is allocated anew, size 0 frees it.
void* qkHeapRealloc(void* block, size_t size);
size_t qkHeapBlockSize(const void* block);

struct qkHeapSpace {
    size_t m_iFree, m_iLargest;
};
qkHeapSpace qkHeapFreeSpace();

// As qkHeapAlloc, but a lack of memory ends the program.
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
    explicit qkHeapName(const char* name);
    ~qkHeapName();
    qkHeapName(const qkHeapName&) = delete;
    qkHeapName& operator=(const qkHeapName&) = delete;
};
const char* qkHeapGetName();

// Blocks from this size on are taken from the top of the heap.
void qkHeapSetLargeThreshold(size_t bytes);
size_t qkHeapGetLargeThreshold();

// A bump arena serves small blocks one after another and gives all of them back together.
struct qkBumpArena;
bool qkHeapSetBumpArena(bool enable);  // what it was before
qkBumpArena* qkHeapCreateBumpArena(size_t size);
qkBumpArena* qkHeapSelectBumpArena(qkBumpArena* arena);  // the one before
void qkHeapEndBumpArena(qkBumpArena* arena, bool shrink);
void qkHeapDeleteBumpArena(qkBumpArena* arena);

bool qkInitHeap(size_t size);
void qkShutdownHeap();  // lists what was not freed
