// Audio memory: where sound data lies while it can be played, and where the game keeps pictures that it seldom needs.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

// A part of audio memory that is given back as a whole, for the sounds of one world or one package. It lists what was
// not freed when it goes; the memory itself stays taken until that is freed as well.
class qARAMHeap {
public:
    struct State;
    explicit qARAMHeap(std::shared_ptr<State> state);
    ~qARAMHeap();

private:
    friend void qARAMSetCurrentHeap(const qARAMHeap* heap);
    std::shared_ptr<State> m_pxState;
};

// Null when the main heap has no room for it.
std::unique_ptr<qARAMHeap> qARAMCreateSubHeap(uint32_t size);

// Where blocks come from until the next call. Null: the main heap.
void qARAMSetCurrentHeap(const qARAMHeap* heap);

// Gives its memory back when it goes.
class qARAMBlock {
public:
    qARAMBlock(std::shared_ptr<qARAMHeap::State> heap, uint32_t address, uint32_t size);
    ~qARAMBlock();
    qARAMBlock(const qARAMBlock&) = delete;
    qARAMBlock& operator=(const qARAMBlock&) = delete;

    const uint32_t m_iAddress, m_iSize;

private:
    std::shared_ptr<qARAMHeap::State> m_pxHeap;
};

// Null, with a line in the log, when there is no room.
std::unique_ptr<qARAMBlock> qARAMHeapAlloc(uint32_t size);

// Copy at once, as much as fits both sides; the event, if one is named, is raised in the next update and carries the
// value as a qARAMTransfer. False without a block.
struct qARAMTransfer {
    uintptr_t m_iValue;
};
bool qARAMWrite(std::span<const uint8_t> source, const qARAMBlock* block, std::string_view eventName = {},
                uintptr_t value = 0);
bool qARAMRead(std::span<uint8_t> destination, const qARAMBlock* block, std::string_view eventName = {},
               uintptr_t value = 0);
