// The heap of the layers above the console. Objects carry the name of their module, so that what is left at the end can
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

// A lack of memory ends the program.
void* qkHeapAlloc(size_t size, qkModule module);
void qkHeapFree(void* object);

// Objects of a class that derives from this come from the heap under their module's name.
template <qkModule Module>
struct qkHeapObject {
    static void* operator new(size_t size) { return qkHeapAlloc(size, Module); }
    static void operator delete(void* object) { qkHeapFree(object); }
};

// Objects that are made while it lives carry this name in the list of what was not freed.
class qkHeapName {
public:
    explicit qkHeapName(const char* name);
    ~qkHeapName();
    qkHeapName(const qkHeapName&) = delete;
    qkHeapName& operator=(const qkHeapName&) = delete;

private:
    const char* const m_sBefore;
};
const char* qkHeapGetName();

size_t qkHeapFreeSpace();  // for one more object

// Objects that are made before qkInitHeap and after qkShutdownHeap are not counted.
void qkInitHeap(size_t size);
void qkShutdownHeap();  // lists what was not freed
