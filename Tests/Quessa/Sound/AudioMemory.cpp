/*
 * Checks that sound memory comes from the first gap that fits, that a sub-heap gives back its
 * room, and that copies tell when they are done. A block is held by a unique pointer and its room
 * is free again once that pointer goes, so the tests shape the heap by resetting pointers. The
 * fixture puts qsInit and qsShutdown round each test.
 */
#include "Quessa/Sound/AudioMemory.h"

#include <gtest/gtest.h>

#include <vector>

#include "Quessa/Kernel/Events.h"
#include "Quessa/Sound/Sound.h"

struct AudioMemoryTest : testing::Test {
    void SetUp() override { ASSERT_TRUE(qsInit()); }
    void TearDown() override { qsShutdown(); }
};

TEST_F(AudioMemoryTest, FillsTheFirstGapThatFits) {
    std::vector<std::unique_ptr<qARAMBlock>> blocks;
    for (uint32_t size : {100u, 8u, 200u, 8u}) blocks.push_back(qARAMHeapAlloc(size));
    uint32_t start = blocks[0]->m_iAddress;
    // Sizes are rounded up to a multiple of 8, so 100 bytes take 104.
    EXPECT_EQ(blocks[1]->m_iAddress, start + 104);
    blocks[0].reset();
    blocks[2].reset();
    // The gaps are now 104 bytes at 0 and 200 at 112, so 150 passes over the first. The temporary
    // pointer gives the block back at the end of the statement.
    EXPECT_EQ(qARAMHeapAlloc(150)->m_iAddress, start + 112);
    EXPECT_EQ(qARAMHeapAlloc(64)->m_iAddress, start);
    blocks.clear();
    EXPECT_EQ(qARAMHeapAlloc(16'000'000)->m_iAddress, start);
    EXPECT_FALSE(qARAMHeapAlloc(17'000'000));
}

TEST_F(AudioMemoryTest, SubHeapsGiveBackAll) {
    uint32_t start = qARAMHeapAlloc(8)->m_iAddress;
    auto heap = qARAMCreateSubHeap(1000);
    ASSERT_TRUE(heap);
    qARAMSetCurrentHeap(heap.get());
    auto block = qARAMHeapAlloc(600);
    EXPECT_EQ(block->m_iAddress, start);
    // Only 400 of the 1000 bytes are left.
    EXPECT_FALSE(qARAMHeapAlloc(600));
    heap.reset();
    EXPECT_EQ(qARAMHeapAlloc(8)->m_iAddress, start + 1000) << "taken until the last block has gone";
    block.reset();
    EXPECT_EQ(qARAMHeapAlloc(8)->m_iAddress, start);
}

TEST_F(AudioMemoryTest, TellsWhenACopyIsDone) {
    std::vector<uintptr_t> values;
    qkCreateEvent("Copied");
    qkAddEventCallback("Copied",
                       [&](const qkEvent& event) { values.push_back(event.Data<qARAMTransfer>()->m_iValue); });
    std::vector<uint8_t> source = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, copy(10);
    auto block = qARAMHeapAlloc(8);
    for (uintptr_t value : {5, 6}) EXPECT_TRUE(qARAMWrite(source, block.get(), 0, "Copied", value));
    EXPECT_TRUE(values.empty());
    qsUpdate();
    // Nothing is told before qsUpdate, and then the newest copy comes first.
    EXPECT_EQ(values, (std::vector<uintptr_t>{6, 5}));
    EXPECT_TRUE(qARAMRead(copy, block.get()));
    EXPECT_EQ(copy, (std::vector<uint8_t>{1, 2, 3, 4, 5, 6, 7, 8, 0, 0}));
    // From offset 6 only two bytes fit, so the block ends in 6, 1, 2. The read from 5 brings these
    // three and leaves the rest of copy as it was.
    EXPECT_TRUE(qARAMWrite(source, block.get(), 6));
    EXPECT_TRUE(qARAMRead(copy, block.get(), 5));
    EXPECT_EQ(copy, (std::vector<uint8_t>{6, 1, 2, 4, 5, 6, 7, 8, 0, 0}));
    EXPECT_FALSE(qARAMRead(copy, nullptr));
    qkDeleteEvent("Copied");
}
