/*
 * Hands out ranges of audio memory and copies data into and out of them. Each heap has a room with
 * a list of used ranges, sorted by address, and whatever lies between them is free. A sub heap's
 * room is itself a block of the main heap, and blocks share ownership of their room. Allocation
 * fails until qARAMInitHeap has run. Transfers copy at once, but their events wait in a list until
 * qARAMProcessTransfers raises them.
 */
#include "Quessa/Sound/AudioMemory.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "Console/Audio.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"

struct UsedRange {
    uint32_t m_iAddress, m_iSize;
    bool operator==(const UsedRange&) const = default;
};

// Blocks share it with their heap, so it lives until the last of them is gone.
struct qARAMRoom {
    uint32_t m_iAddress, m_iSize;
    // Deleted with the room, which gives the whole range back to the main heap.
    std::unique_ptr<qARAMBlock> m_pxParent;  // null for the main heap
    std::vector<UsedRange> m_axUsed;         // by address
    uint32_t m_iInUse = 0, m_iPeak = 0;
};

namespace {
struct FinishedTransfer {
    std::string m_sEvent;
    uintptr_t m_iValue;
};

struct AudioMemory {
    std::unique_ptr<qARAMHeap> m_pxMain;
    std::shared_ptr<qARAMRoom> m_pxCurrent;
    std::vector<FinishedTransfer> m_axFinished;
};
}  // namespace
static AudioMemory s_xMemory;

void qARAMInit() {
    qkPrintf("ARAM Initialised for %d bytes [%d MB]\n", Console::AudioMemoryEnd, Console::AudioMemoryEnd >> 20);
    qkPrintf("Virtual memory not used\n");
}

void qARAMInitHeap() {
    qkPrintf("Clearing first 256 bytes of ARAM to zero\n");
    constexpr std::array<uint8_t, 256> zeros{};
    Console::WriteAudioMemory(Console::AudioMemoryStart, zeros);
    qkPrintf("Cleared first 256 bytes of ARAM to zero\n");
    // The heap begins behind the cleared bytes, so no block can overwrite them.
    constexpr uint32_t start = Console::AudioMemoryStart + zeros.size();
    auto room = std::make_shared<qARAMRoom>(start, Console::AudioMemoryEnd - start);
    s_xMemory = {std::make_unique<qARAMHeap>(room), room, {}};
}

void qARAMShutdown() {
    // The main heap's destructor runs when its pointer is already null, so the current room
    // becomes null too and later allocations fail. Events still waiting are dropped.
    s_xMemory = {};
}

static std::unique_ptr<qARAMBlock> Allocate(const std::shared_ptr<qARAMRoom>& room, uint32_t size) {
    if (!room) return nullptr;
    // Up to a multiple of 8, so 13 becomes 16.
    size = (size + 7) & ~7u;
    // The first gap that is large enough.
    uint32_t address = room->m_iAddress;
    auto next = room->m_axUsed.begin();
    // The address is where the previous range ends. With ranges at 256 (32 bytes) and 320, a
    // request for 32 finds a gap of 0, moves to 288 and fits exactly before 320.
    for (; next != room->m_axUsed.end() && next->m_iAddress - address < size; ++next) {
        address = next->m_iAddress + next->m_iSize;
    }
    // Decides for the space behind the last range. A gap found earlier passes this as well.
    if (room->m_iAddress + room->m_iSize - address < size) {
        uint32_t free = room->m_iSize - room->m_iInUse;
        qkPrintf("qARAMHeapAlloc: Out of memory (wanted %d bytes)\n", size);
        qkPrintf("qARAMHeapAlloc: (only %d bytes available: %d more required) ***\n", free, size - free);
        return nullptr;
    }
    // Inserting before the next range keeps the list in the order that the search relies on.
    room->m_axUsed.insert(next, {address, size});
    room->m_iInUse += size;
    room->m_iPeak = std::max(room->m_iPeak, room->m_iInUse);
    return std::unique_ptr<qARAMBlock>(new qARAMBlock{room, address, size});
}

std::unique_ptr<qARAMBlock> qARAMHeapAlloc(uint32_t size) {
    return Allocate(s_xMemory.m_pxCurrent, size);
}

qARAMBlock::~qARAMBlock() {
    // Looks for exactly this address and size, so neither may be changed while the block lives.
    m_pxRoom->m_axUsed.erase(std::ranges::find(m_pxRoom->m_axUsed, UsedRange{m_iAddress, m_iSize}));
    m_pxRoom->m_iInUse -= m_iSize;
}

// ---- Heaps

std::unique_ptr<qARAMHeap> qARAMCreateSubHeap(uint32_t size) {
    // Taken from the main heap, whichever heap is current.
    if (!s_xMemory.m_pxMain) return nullptr;
    auto parent = Allocate(s_xMemory.m_pxMain->m_pxRoom, size);
    if (!parent) return nullptr;
    uint32_t address = parent->m_iAddress, rounded = parent->m_iSize;
    return std::make_unique<qARAMHeap>(std::make_shared<qARAMRoom>(address, rounded, std::move(parent)));
}

void qARAMSetCurrentHeap(const qARAMHeap* heap) {
    if (!heap) heap = s_xMemory.m_pxMain.get();
    s_xMemory.m_pxCurrent = heap ? heap->m_pxRoom : nullptr;
}

qARAMHeap::~qARAMHeap() {
    unsigned peak = m_pxRoom->m_iPeak >> 10;
    if (m_pxRoom->m_axUsed.empty()) {
        qkPrintf("nARAM Heap is clean (usage peaked at %d Kb).\n", peak);
    } else {
        qkPrintf("\nARAM Memory leaks detected!\n");
        for (const UsedRange& used : m_pxRoom->m_axUsed) qkPrintf("0x%08x, %8d bytes\n", used.m_iAddress, used.m_iSize);
        qkPrintf("nARAM Heap usage peaked at %d Kb.\n", peak);
    }
    // Later blocks then come from the main heap, not from a room whose heap is gone.
    if (s_xMemory.m_pxCurrent == m_pxRoom) qARAMSetCurrentHeap(nullptr);
    if (m_pxRoom->m_pxParent) {
        qkPrintf("Shutting down ARAM subheap 0x%x\n", m_pxRoom->m_iAddress);
    } else {
        qkPrintf("Shutting down ARAM\n");
    }
}

// ---- Transfers

static void Finish(std::string_view eventName, uintptr_t value) {
    // The name is copied because the caller's text may be gone when the event is raised.
    if (!eventName.empty()) s_xMemory.m_axFinished.push_back({std::string(eventName), value});
}

bool qARAMWrite(std::span<const uint8_t> source, const qARAMBlock* block, uint32_t offset, std::string_view eventName,
                uintptr_t value) {
    if (!block) return false;
    // Keeps the subtraction below from wrapping: offset 100 in a block of 64 becomes 64, and
    // nothing is copied.
    offset = std::min(offset, block->m_iSize);
    size_t length = std::min<size_t>(source.size(), block->m_iSize - offset);
    Console::WriteAudioMemory(block->m_iAddress + offset, source.first(length));
    Finish(eventName, value);
    return true;
}

bool qARAMRead(std::span<uint8_t> destination, const qARAMBlock* block, uint32_t offset, std::string_view eventName,
               uintptr_t value) {
    if (!block) return false;
    offset = std::min(offset, block->m_iSize);
    // What the block cannot fill of the destination is left as it was.
    size_t length = std::min<size_t>(destination.size(), block->m_iSize - offset);
    Console::ReadAudioMemory(block->m_iAddress + offset, destination.first(length));
    Finish(eventName, value);
    return true;
}

void qARAMProcessTransfers() {
    // The list is emptied first, so a transfer started by an event's handler waits for the next
    // call and does not disturb this loop.
    const std::vector<FinishedTransfer> finished = std::exchange(s_xMemory.m_axFinished, {});
    for (const FinishedTransfer& transfer : finished | std::views::reverse) {
        qkGenerateEvent(transfer.m_sEvent, {}, qARAMTransfer{transfer.m_iValue});
    }
}
