// Audio memory: where sound data lies while it can be played, and where the game keeps pictures that it seldom needs.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

struct qARAMRoom;

// A part of audio memory that is given back as a whole, for the sounds of one world or one package. It lists what was
// not freed when it goes; the memory itself stays taken until that is freed as well.
class qARAMHeap {
public:
    explicit qARAMHeap(std::shared_ptr<qARAMRoom> room) : m_pxRoom(std::move(room)) {}
    ~qARAMHeap();
    qARAMHeap(const qARAMHeap&) = delete;
    qARAMHeap& operator=(const qARAMHeap&) = delete;

    const std::shared_ptr<qARAMRoom> m_pxRoom;
};

// Null when the main heap has no room for it.
std::unique_ptr<qARAMHeap> qARAMCreateSubHeap(uint32_t size);

// Where blocks come from until the next call. Null: the main heap.
void qARAMSetCurrentHeap(const qARAMHeap* heap);

// A block of audio memory, which it gives back when it is deleted.
struct qARAMBlock {
    ~qARAMBlock();

    std::shared_ptr<qARAMRoom> m_pxRoom;
    uint32_t m_iAddress, m_iSize;
};

// Null, with a line in the log, when there is no room.
std::unique_ptr<qARAMBlock> qARAMHeapAlloc(uint32_t size);

// Both copy at once, from that place in the block on and no further than to its end. An event, if one is named, is
// raised in the next update, the newest first, and carries the value as a qARAMTransfer. False without a block.
struct qARAMTransfer {
    uintptr_t m_iValue;
};
bool qARAMWrite(std::span<const uint8_t> source, const qARAMBlock* block, uint32_t offset = 0,
                std::string_view eventName = {}, uintptr_t value = 0);
bool qARAMRead(std::span<uint8_t> destination, const qARAMBlock* block, uint32_t offset = 0,
               std::string_view eventName = {}, uintptr_t value = 0);

void qARAMInit();  // tells the log what there is

// For the sound module: at its start, at its end, and in each frame.
void qARAMInitHeap();
void qARAMShutdown();
void qARAMProcessTransfers();
