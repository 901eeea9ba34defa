// The two memory cards. Each is one file of the host that is replaced as a whole, so a crash never loses the last good
// state. Names on a card never become names of the host.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "Console/Clock.h"

namespace Console {

enum class CardResult {
    Ready = 0,
    Busy = -1,
    WrongDevice = -2,
    NoCard = -3,
    NoFile = -4,
    InputOutputError = -5,
    Broken = -6,
    Exists = -7,
    DirectoryFull = -8,
    NoSpace = -9,
    Limit = -11,
    WrongEncoding = -13,
    Cancelled = -14,
    FatalError = -128
};

constexpr int CardSlotCount = 2;
constexpr int CardFileCount = 127;
constexpr uint32_t CardSectorSize = 8192;

struct CardInfo {
    uint32_t m_iCapacity = 0;    // bytes
    uint32_t m_iSectorSize = 0;  // CardSectorSize, or the card cannot be used
};

// How the console's own card screen shows a file. Formats: 0 none, 1 eight-bit colour index, 2 RGB5A3.
struct CardFileLook {
    uint32_t m_iCommentAddress = 0xffffffff;
    uint32_t m_iIconAddress = 0xffffffff;
    uint8_t m_iBannerFormat = 0;
    uint8_t m_aiIconFormats[8] = {};
    uint8_t m_aiIconSpeeds[8] = {};

    bool operator==(const CardFileLook&) const = default;
};

struct CardFileStatus {
    std::string m_sName;  // at most 32 bytes
    std::string m_sGameCode, m_sMakerCode;
    uint32_t m_iLength = 0;
    DateTime m_xModified{};
    CardFileLook m_xLook;
    uint32_t m_iDataOffset = 0;  // behind banner, icons and palettes
};

// The callback comes in a later wait, and only after the answer Ready. One call at a time for each slot: a second one
// answers Busy. Pulling the card ends the call with NoCard.
using CardDone = std::function<void(CardResult)>;

CardResult ProbeCard(int slot, CardInfo& info);

// Something is being done with a card, or a mounted one waits for its unmount: neither a reset nor the end of the
// program may come between. A program that mounts a card and forgets it is not waited for.
bool IsCardInUse();

CardResult FormatCard(int slot, CardDone done);

// What is created, written and deleted comes onto the card when it is unmounted, whole or not at all. Another mount, or
// pulling the card, drops what was not unmounted. "removed" is called when a mounted card is pulled.
CardResult MountCard(int slot, std::function<void()> removed, CardDone done);
CardResult UnmountCard(int slot, CardDone done);

// ---- On a mounted card

struct CardFree {
    uint32_t m_iBytes, m_iFiles;
};
std::optional<CardFree> GetCardFree(int slot);
std::optional<CardFileStatus> GetCardFileStatus(int slot, int file);
std::optional<int> FindCardFile(int slot, std::string_view name, std::string_view gameCode, std::string_view makerCode);

// Lengths and offsets are whole sectors. Buffers stay the caller's and must live until the callback.
CardResult CreateCardFile(int slot, std::string_view name, std::string_view gameCode, std::string_view makerCode,
                          uint32_t length, CardDone done);
CardResult DeleteCardFile(int slot, int file, CardDone done);
CardResult ReadCardFile(int slot, int file, std::span<uint8_t> buffer, uint32_t offset, CardDone done);
CardResult WriteCardFile(int slot, int file, std::span<const uint8_t> data, uint32_t offset, CardDone done);
CardResult SetCardFileLook(int slot, int file, const CardFileLook& look, CardDone done);

}  // namespace Console
