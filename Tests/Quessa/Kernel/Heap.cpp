#include "Quessa/Kernel/Heap.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

// A heap over a small memory of its own.
class Heap : public testing::Test {
protected:
    static constexpr size_t Size = 1 << 20;

    Heap() { qkInitHeap({m_axMemory, Size}); }
    ~Heap() override {
        EXPECT_EQ(qkHeapFreeSpace().m_iFree, Size - 64);
        EXPECT_EQ(qkHeapFreeSpace().m_iLargest, Size - 64);
        qkShutdownHeap();
    }
    size_t Offset(void* payload) const { return size_t(static_cast<std::byte*>(payload) - m_axMemory); }

    alignas(32) std::byte m_axMemory[Size];
};

TEST_F(Heap, GivesSmallBlocksFromBelowAndLargeOnesFromAbove) {
    qkHeapSetLargeThreshold(4096);
    void* small = qkHeapAlloc(1, qkModule::User);
    void* large = qkHeapAlloc(4096, qkModule::User);
    void* next = qkHeapAlloc(4064, qkModule::User);
    EXPECT_EQ(Offset(small), 64u);
    EXPECT_EQ(Offset(large), Size - 4096);
    EXPECT_EQ(Offset(next), 96u + 64);
    for (void* block : {small, large, next}) qkHeapFree(block);
}

TEST_F(Heap, HasAnEnd) {
    EXPECT_FALSE(qkHeapAlloc(Size, qkModule::User));
    EXPECT_FALSE(qkHeapAlloc(SIZE_MAX, qkModule::User));
    void* all = qkHeapAlloc(Size - 64, qkModule::User);
    EXPECT_TRUE(all);
    EXPECT_FALSE(qkHeapAlloc(1, qkModule::User));
    EXPECT_FALSE(qkHeapRealloc(all, Size));
    qkHeapFree(all);
}

TEST_F(Heap, ServesArenasUntilTheyAreFull) {
    EXPECT_FALSE(qkHeapCreateBumpArena(1000));
    EXPECT_FALSE(qkHeapSetBumpArena(true));
    qkBumpArena* arena = qkHeapCreateBumpArena(1000);
    size_t before = qkHeapFreeSpace().m_iFree;
    qkHeapSelectBumpArena(arena);
    void* inside = qkHeapAlloc(400, qkModule::User);
    EXPECT_EQ(qkHeapFreeSpace().m_iFree, before);

    EXPECT_TRUE(qkHeapSetBumpArena(false));
    void* meanwhile = qkHeapAlloc(10, qkModule::User);
    EXPECT_LT(qkHeapFreeSpace().m_iFree, before);
    qkHeapFree(meanwhile);
    qkHeapSetBumpArena(true);

    inside = qkHeapRealloc(inside, 500);  // the latest one grows where it is
    EXPECT_EQ(qkHeapFreeSpace().m_iFree, before);
    void* outside = qkHeapAlloc(800, qkModule::User);
    EXPECT_LT(qkHeapFreeSpace().m_iFree, before);
    qkHeapFree(outside);

    qkHeapEndBumpArena(true);
    EXPECT_GT(qkHeapFreeSpace().m_iFree, before);
    qkHeapFree(inside);
    qkHeapDeleteBumpArena(arena);
    qkHeapSetBumpArena(false);
}

// Every block is filled with a byte of its own, so that one that lies over another shows.
TEST_F(Heap, KeepsItsBlocksApart) {
    struct Owned {
        uint8_t* m_pxBytes;
        size_t m_iSize;
        uint8_t m_iValue;
    };
    std::minstd_rand random(1);
    auto fill = [&](void* bytes, size_t size) {
        Owned block{static_cast<uint8_t*>(bytes), size, uint8_t(random())};
        std::memset(bytes, block.m_iValue, size);
        return block;
    };
    auto holdsItsByte = [](const Owned& block, size_t size) {
        return std::all_of(block.m_pxBytes, block.m_pxBytes + size, [&](uint8_t b) { return b == block.m_iValue; });
    };

    qkHeapSetBumpArena(true);
    qkBumpArena* arena = qkHeapCreateBumpArena(100'000);
    qkHeapSetLargeThreshold(5000);
    std::vector<Owned> blocks;
    for (int turn = 0; turn < 20'000; ++turn) {
        if (turn % 100 == 0) qkHeapSelectBumpArena(turn % 300 ? nullptr : arena);
        size_t size = 1 + random() % (random() % 10 ? 300 : 20'000);
        size_t which = random() % std::max<size_t>(blocks.size(), 1);
        unsigned action = blocks.size() < 20 ? 0 : random() % 3;
        if (action == 0) {
            size_t alignment = 32u << random() % 4;
            void* bytes = qkHeapAlloc(size, qkModule::User, alignment);
            EXPECT_EQ(uintptr_t(bytes) % alignment, 0u);
            if (bytes) {
                blocks.push_back(fill(bytes, size));
            } else {
                ASSERT_LT(qkHeapFreeSpace().m_iLargest, size + 32 + alignment);
            }
        } else if (action == 1) {
            Owned& block = blocks[which];
            void* moved = qkHeapRealloc(block.m_pxBytes, size);
            if (moved) block.m_pxBytes = static_cast<uint8_t*>(moved);
            ASSERT_TRUE(holdsItsByte(block, moved ? std::min(size, block.m_iSize) : block.m_iSize));
            if (moved) block = fill(moved, size);
        } else {
            ASSERT_TRUE(holdsItsByte(blocks[which], blocks[which].m_iSize));
            qkHeapFree(blocks[which].m_pxBytes);
            blocks[which] = blocks.back();
            blocks.pop_back();
        }
    }
    for (const Owned& block : blocks) qkHeapFree(block.m_pxBytes);
    qkHeapDeleteBumpArena(arena);
    qkHeapSetBumpArena(false);
}

TEST_F(Heap, ShowsOverruns) {
    auto* block = static_cast<volatile char*>(qkHeapAlloc(33, qkModule::User));
    void* aligned = qkHeapAlloc(1, qkModule::User, 256);
    EXPECT_DEATH(block[33] = 0, "poison");
    EXPECT_DEATH(block[64] = 0, "poison");
    EXPECT_DEATH(block[-1] = 0, "poison");
    EXPECT_DEATH(static_cast<volatile char*>(aligned)[-1] = 0, "poison");
    qkHeapFree(aligned);
    qkHeapFree(const_cast<char*>(block));
    EXPECT_DEATH(block[0] = 0, "poison");
}
