// What a memory card holds, and the file of the host that it is kept in.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Console/Card.h"

namespace Console {

struct CardFile {
    std::string m_sName, m_sGameCode, m_sMakerCode;
    DateTime m_xModified{};
    CardFileLook m_xLook;
    std::vector<uint8_t> m_axData;

    bool operator==(const CardFile&) const = default;
};

struct CardImage {
    static constexpr uint32_t Megabit = 131072;

    uint32_t m_iCapacity = 16 * Megabit;
    uint32_t m_iSectorSize = CardSectorSize;
    bool m_bFormatted = true;
    bool m_bDamaged = false;            // its file makes no sense; it counts as one without a format
    std::map<int, CardFile> m_axFiles;  // by number

    uint32_t GetFreeBytes() const;
    bool operator==(const CardImage&) const = default;
};

// None when the host cannot read the file.
std::optional<CardImage> ReadCardImage(const std::filesystem::path& path);

// Replaces the file as a whole: after a crash or on a full disk the old one is still there.
bool StoreCardImage(const std::filesystem::path& path, const CardImage& card);

// Keeps the present file under another name, for somebody who can mend it.
void KeepDamagedCard(const std::filesystem::path& path);

}  // namespace Console
