/*
 * Runs a card call that has a callback in two halves: the request is checked and answered at once,
 * then an appointment on the clock does the work and calls back. Start books that end and Finish
 * carries it out, one call at a time for a slot. Mounting copies the stored card, and changes to
 * files touch that copy alone; UnmountCard and FormatCard hand a whole card to Store, which saves
 * it on another thread. StartCards has to come first, as it locks the folder and fills the slots,
 * and FinishCards last, as it waits for the saving.
 */
#include "Console/Card.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <future>
#include <iostream>

#include "Console/CardImage.h"
#include "Console/Internal.h"

namespace Console {

namespace {

// Edits go to m_xMounted alone, and m_xCard takes them over after a successful save. So the
// difference between the two is what an unmount has to save and what a pull loses.
struct Slot {
    CardImage m_xCard;  // as it was last stored
    bool m_bIn = false;
    bool m_bUnreadable = false;     // the host has its file but cannot read it
    std::filesystem::path m_xFile;  // empty: it is forgotten at the end

    std::optional<CardImage> m_xMounted;  // with what was changed since
    std::function<void()> m_fnRemoved;

    Appointment m_xEnd;  // of the call that is under way
    CardDone m_fnDone;
    std::shared_future<bool> m_xStored;
    Ticks m_iLastCall = 0;
};
// Waiting calls hold references into this array, so the slots must keep their addresses.
std::array<Slot, CardSlotCount> s_axSlots;

Slot& GetSlot(int slot) {
    return s_axSlots.at(size_t(slot));
}

// The pointer goes bad when its file is deleted or the mounted copy is dropped. Other files may
// come and go, since the nodes of a map stay in place.
CardFile* FindFile(int slot, int number) {
    Slot& place = GetSlot(slot);
    if (!place.m_xMounted) return nullptr;
    auto file = place.m_xMounted->m_axFiles.find(number);
    return file == place.m_xMounted->m_axFiles.end() ? nullptr : &file->second;
}

// What a call does at its end; no result when it has to be asked again in the next frame.
using Action = std::function<std::optional<CardResult>()>;

void Finish(Slot& slot, const Action& action) {
    // The callback is taken out of the slot before it runs: should it start another call, clearing
    // the slot afterwards would wipe the new callback.
    if (auto result = action()) return std::exchange(slot.m_fnDone, nullptr)(*result);
    slot.m_xEnd = Appointment(GetNextRetrace(), [&slot, action] { Finish(slot, action); });
}

CardResult Start(int slot, size_t frames, CardDone done, Action action) {
    constexpr Ticks Frame = TicksPerSecond / 60;
    Slot& place = GetSlot(slot);
    if (place.m_xEnd.IsPending()) return CardResult::Busy;
    if (!place.m_bIn) return CardResult::NoCard;
    place.m_iLastCall = Now();
    place.m_fnDone = std::move(done);
    // Nothing is done yet: the action runs when the time is up. A read of 3 sectors ends 3 frames
    // from now, one of 0 bytes is due immediately.
    place.m_xEnd = Appointment(Now() + frames * Frame, [&place, action] { Finish(place, action); });
    return CardResult::Ready;
}

// The host may take its time, so that goes on beside the program.
CardResult Store(int slot, CardImage card, CardDone done) {
    Slot& place = GetSlot(slot);
    CardResult started = Start(slot, 1, std::move(done), [&place, card]() -> std::optional<CardResult> {
        bool ready = place.m_xStored.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        // In a window an unfinished save puts the end off to the next frame. In a headless run
        // get() below blocks instead, so the tick of the callback does not depend on the host's
        // speed.
        if (!ready && !GetOptions().m_bHeadless) return std::nullopt;
        // The mount ends even when the save failed; m_xCard then still holds what was stored
        // before.
        place.m_xMounted.reset();
        if (!place.m_xStored.get()) return CardResult::InputOutputError;
        place.m_xCard = card;
        return CardResult::Ready;
    });
    // Only after Ready: a refused call must not replace the future that a running one waits for.
    if (started == CardResult::Ready) {
        // Compared before the card is moved away. An unchanged card, or one without a file, counts
        // as stored without touching the host.
        bool keep = !place.m_xFile.empty() && card != place.m_xCard;
        place.m_xStored = std::async(std::launch::async, [keep, file = place.m_xFile, card = std::move(card)] {
            return !keep || StoreCardImage(file, card);
        });
    }
    return started;
}

bool IsWholeSectors(size_t offset, size_t size) {
    return offset % CardSectorSize == 0 && size % CardSectorSize == 0;
}

// A read or a write, a frame for each sector.
CardResult Transfer(int slot, int number, uint32_t offset, size_t size, CardDone done,
                    std::function<void(CardFile&, uint8_t*)> copy) {
    CardFile* file = FindFile(slot, number);
    if (!file) return CardResult::NoFile;
    if (!IsWholeSectors(offset, size) || offset + size > file->m_axData.size()) return CardResult::Limit;
    // The file pointer may be kept until the end: a second call is Busy, and a pull puts an action
    // in place of this one that touches no file.
    return Start(slot, size / CardSectorSize, std::move(done), [=] {
        copy(*file, file->m_axData.data() + offset);
        return CardResult::Ready;
    });
}

// Banner, icons and the palette that the icons share lie one behind the other.
uint32_t GetDataOffset(const CardFileLook& look) {
    constexpr uint32_t BannerTexels = 96 * 32, IconTexels = 32 * 32, Palette = 512;
    if (look.m_iIconAddress == CardFileLook{}.m_iIconAddress) return 0;
    uint32_t size = look.m_iBannerFormat == 0   ? 0
                    : look.m_iBannerFormat == 1 ? BannerTexels + Palette
                                                : 2 * BannerTexels;
    // The format is also the number of bytes in a texel. With address 64, a banner of format 2 and
    // one icon of format 1 the result is 64 + 6144 + 1024 + 512 = 7744.
    for (uint8_t format : look.m_aiIconFormats) size += format * IconTexels;
    if (std::ranges::count(look.m_aiIconFormats, 1) > 0) size += Palette;
    return look.m_iIconAddress + size;
}

}  // namespace

// Two programs would each store what it knows, and the second one would undo the first one's save. The lock goes with
// the program.
static bool LockFolder(const std::filesystem::path& folder) {
    static int s_iLock = -1;
    if (s_iLock >= 0) close(std::exchange(s_iLock, -1));
    if (folder.empty()) return true;
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    s_iLock = open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    // Fails at once when another program has the lock. The descriptor stays open, because the lock
    // lasts no longer than it does.
    if (s_iLock >= 0) return flock(s_iLock, LOCK_EX | LOCK_NB) == 0;
    std::cerr << "Nothing can be saved in " << folder.string() << ": " << std::strerror(errno) << "\n";
    return true;
}

static void ReadCard(Slot& slot) {
    auto card = ReadCardImage(slot.m_xFile);
    // An empty card stands in for one that the host cannot read, and this flag keeps it from being
    // mounted or formatted over the file.
    slot.m_bUnreadable = !card;
    slot.m_xCard = card.value_or(CardImage());
}

bool StartCards(const std::filesystem::path& folder) {
    if (!LockFolder(folder)) return false;
    const char* names[] = {"card-a", "card-b"};
    for (int i = 0; i < CardSlotCount; ++i) {
        Slot& slot = GetSlot(i);
        slot = {};
        if (!folder.empty()) slot.m_xFile = folder / names[i];
        std::error_code error;
        bool stored = !folder.empty() && std::filesystem::exists(slot.m_xFile, error);
        if (stored) ReadCard(slot);
        slot.m_bIn = stored || i == 0;
    }
    return true;
}

void FinishCards() {
    for (Slot& slot : s_axSlots) {
        // A slot that has not saved yet has no future, and waiting on that is undefined.
        if (slot.m_xStored.valid()) slot.m_xStored.wait();
    }
}

bool IsCardInUse() {
    constexpr Ticks Longest = 3 * TicksPerSecond;
    return std::ranges::any_of(s_axSlots, [](const Slot& slot) {
        // A mounted card whose last call began at second 10 counts as in use until second 13; a
        // call under way counts however long it takes.
        return slot.m_fnDone || (slot.m_xMounted && Now() - slot.m_iLastCall < Longest);
    });
}

void InsertCard(int slot, CardImage card) {
    PullCard(slot);
    GetSlot(slot).m_xCard = std::move(card);
    GetSlot(slot).m_bIn = true;
}

CardImage PullCard(int slot) {
    Slot& place = GetSlot(slot);
    place.m_bIn = false;
    auto removed = std::exchange(place.m_xMounted, std::nullopt) ? place.m_fnRemoved : nullptr;
    if (removed || place.m_fnDone) {
        // Takes the place of the end that was booked. Both callbacks come from the clock rather
        // than from inside PullCard, first the call's, then the one for the removal.
        place.m_xEnd = Appointment(Now(), [&place, removed] {
            if (place.m_fnDone) Finish(place, [] { return CardResult::NoCard; });
            if (removed) removed();
        });
    }
    return place.m_xCard;
}

CardResult ProbeCard(int slot, CardInfo& info) {
    const Slot& place = GetSlot(slot);
    if (!place.m_bIn) return CardResult::NoCard;
    info = {place.m_xCard.m_iCapacity, place.m_xCard.m_iSectorSize};
    return CardResult::Ready;
}

static CardResult GetCondition(int slot) {
    Slot& place = GetSlot(slot);
    if (place.m_bUnreadable) ReadCard(place);  // somebody may have mended that
    if (place.m_bUnreadable) return CardResult::InputOutputError;
    return place.m_xCard.m_bFormatted ? CardResult::Ready : CardResult::Broken;
}

CardResult FormatCard(int slot, CardDone done) {
    const Slot& place = GetSlot(slot);
    if (place.m_bUnreadable) return Start(slot, 1, std::move(done), [] { return CardResult::InputOutputError; });
    // Has to come before Store, whose rename takes the name away from the damaged file.
    if (place.m_xCard.m_bDamaged) KeepDamagedCard(place.m_xFile);
    CardImage card = place.m_xCard;
    card.m_bFormatted = true;
    card.m_bDamaged = false;
    card.m_axFiles.clear();
    return Store(slot, std::move(card), std::move(done));
}

CardResult MountCard(int slot, std::function<void()> removed, CardDone done) {
    return Start(slot, 1, std::move(done), [slot, removed] {
        Slot& place = GetSlot(slot);
        CardResult condition = GetCondition(slot);
        if (condition == CardResult::Ready) place.m_xMounted = place.m_xCard;
        place.m_fnRemoved = removed;
        return condition;
    });
}

CardResult UnmountCard(int slot, CardDone done) {
    Slot& place = GetSlot(slot);
    if (!place.m_xMounted) return CardResult::NoCard;
    return Store(slot, *place.m_xMounted, std::move(done));
}

std::optional<CardFree> GetCardFree(int slot) {
    const auto& card = GetSlot(slot).m_xMounted;
    if (!card) return std::nullopt;
    return CardFree{card->GetFreeBytes(), uint32_t(CardFileCount - card->m_axFiles.size())};
}

std::optional<CardFileStatus> GetCardFileStatus(int slot, int number) {
    const CardFile* file = FindFile(slot, number);
    if (!file) return std::nullopt;
    return CardFileStatus{
        file->m_sName,     file->m_sGameCode, file->m_sMakerCode,          uint32_t(file->m_axData.size()),
        file->m_xModified, file->m_xLook,     GetDataOffset(file->m_xLook)};
}

std::optional<int> FindCardFile(int slot, std::string_view name, std::string_view gameCode,
                                std::string_view makerCode) {
    const auto& card = GetSlot(slot).m_xMounted;
    if (!card) return std::nullopt;
    for (const auto& [number, file] : card->m_axFiles) {
        if (file.m_sName == name && file.m_sGameCode == gameCode && file.m_sMakerCode == makerCode) return number;
    }
    return std::nullopt;
}

CardResult CreateCardFile(int slot, std::string_view name, std::string_view gameCode, std::string_view makerCode,
                          uint32_t length, CardDone done) {
    constexpr size_t LongestName = 32;
    auto free = GetCardFree(slot);
    if (!free) return CardResult::NoCard;
    if (FindCardFile(slot, name, gameCode, makerCode)) return CardResult::Exists;
    if (name.size() > LongestName || length == 0 || !IsWholeSectors(0, length)) return CardResult::Limit;
    if (free->m_iFiles == 0) return CardResult::DirectoryFull;
    if (free->m_iBytes < length) return CardResult::NoSpace;
    CardFile file{std::string(name), std::string(gameCode), std::string(makerCode), GetDateTime(), {}, {}};
    return Start(slot, 1, std::move(done), [slot, length, file]() mutable {
        // The lowest free number: with 0, 1 and 3 taken it is 2. The check for a free entry keeps
        // it below CardFileCount, which ReadFile demands when the card is loaded again.
        int number = 0;
        while (FindFile(slot, number)) ++number;
        file.m_axData.resize(length);
        GetSlot(slot).m_xMounted->m_axFiles[number] = std::move(file);
        return CardResult::Ready;
    });
}

CardResult DeleteCardFile(int slot, int file, CardDone done) {
    if (!FindFile(slot, file)) return CardResult::NoFile;
    return Start(slot, 1, std::move(done), [slot, file] {
        GetSlot(slot).m_xMounted->m_axFiles.erase(file);
        return CardResult::Ready;
    });
}

CardResult ReadCardFile(int slot, int file, std::span<uint8_t> buffer, uint32_t offset, CardDone done) {
    return Transfer(slot, file, offset, buffer.size(), std::move(done),
                    [buffer](CardFile&, const uint8_t* place) { std::copy_n(place, buffer.size(), buffer.begin()); });
}

CardResult WriteCardFile(int slot, int file, std::span<const uint8_t> data, uint32_t offset, CardDone done) {
    return Transfer(slot, file, offset, data.size(), std::move(done), [data](CardFile& written, uint8_t* place) {
        std::ranges::copy(data, place);
        // Stamped when the bytes arrive, not when the call was made.
        written.m_xModified = GetDateTime();
    });
}

CardResult SetCardFileLook(int slot, int number, const CardFileLook& look, CardDone done) {
    CardFile* file = FindFile(slot, number);
    if (!file) return CardResult::NoFile;
    return Start(slot, 1, std::move(done), [file, look] {
        file->m_xLook = look;
        return CardResult::Ready;
    });
}

}  // namespace Console
