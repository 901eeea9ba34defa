/*
 * Checks the limit of the heap and that wrong accesses end the program.
 */
#include "Quessa/Kernel/Heap.h"

#include <gtest/gtest.h>

TEST(Heap, HasAnEnd) {
    constexpr size_t Size = 1 << 20;
    void* before = qkHeapAlloc(10, qkModule::User);
    qkInitHeap(Size);
    void* small = qkHeapAlloc(1, qkModule::User);
    EXPECT_EQ(qkHeapFreeSpace(), Size - 96 - 64);
    void* rest = qkHeapAlloc(qkHeapFreeSpace(), qkModule::User);
    EXPECT_EQ(qkHeapFreeSpace(), 0u);
    EXPECT_DEATH(qkHeapAlloc(1, qkModule::User), "Out of memory");
    for (void* object : {before, small, rest}) qkHeapFree(object);
    // Freeing gives back 96 of the 160 bytes that were gone after the small object.
    EXPECT_EQ(qkHeapFreeSpace(), Size - 64);
    qkShutdownHeap();
}

TEST(Heap, ShowsOverruns) {
    auto* object = static_cast<volatile char*>(qkHeapAlloc(33, qkModule::User));
    // Index 33 is the first byte past the end; volatile keeps the write from being optimised away.
    EXPECT_DEATH(object[33] = 0, "heap-buffer-overflow");
    qkHeapFree(const_cast<char*>(object));
    EXPECT_DEATH(object[0] = 0, "heap-use-after-free");
}
