#include "Quessa/Kernel/Heap.h"

#include <gtest/gtest.h>

TEST(Heap, HasAnEnd) {
    constexpr size_t Size = 1 << 20;
    void* before = qkHeapNew(10, qkModule::User);
    qkInitHeap(Size);
    void* small = qkHeapNew(1, qkModule::User);
    EXPECT_EQ(qkHeapFreeSpace(), Size - 96 - 64);
    void* rest = qkHeapNew(qkHeapFreeSpace(), qkModule::User);
    EXPECT_EQ(qkHeapFreeSpace(), 0u);
    EXPECT_DEATH(qkHeapNew(1, qkModule::User), "Out of memory");
    for (void* object : {before, small, rest}) qkHeapDelete(object);
    EXPECT_EQ(qkHeapFreeSpace(), Size - 64);
    qkShutdownHeap();
}

TEST(Heap, ShowsOverruns) {
    auto* object = static_cast<volatile char*>(qkHeapNew(33, qkModule::User));
    EXPECT_DEATH(object[33] = 0, "heap-buffer-overflow");
    qkHeapDelete(const_cast<char*>(object));
    EXPECT_DEATH(object[0] = 0, "heap-use-after-free");
}
