// What a memory card holds, and the file of the host that it is kept in.
#pragma once

#include <filesystem>
#include <map>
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
    std::map<int, CardFile> m_axFiles;  // by number

    uint32_t GetFreeBytes() const;
    bool operator==(const CardImage&) const = default;
};

// A card that cannot be read is one without a format.
CardImage ReadCardImage(const std::filesystem::path& path);

// Replaces the file as a whole: after a crash or on a full disk the old one is still there.
bool StoreCardImage(const std::filesystem::path& path, const CardImage& card);

}  // namespace Console
