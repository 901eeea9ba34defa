// A save as it lies on the memory card: what the console's own card screen shows of it, checksums, and the game's data.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Console/Card.h"

struct qdTexture;

struct qkCardIdentity {
    std::string m_sGameCode, m_sMakerCode;  // four and two characters
    std::array<std::string, 2> m_asComments;
    std::u16string m_sDescription;
    const qdTexture* m_pxBanner = nullptr;
    const qdTexture* m_pxIcon = nullptr;
};

struct qkCardImage {
    std::vector<uint8_t> m_aiFile;  // whole sectors
    Console::CardFileLook m_xLook;
};

// Comments are cut after 30 characters, the description after 31. None without an icon, or with pictures that the card
// screen cannot show: they have 8-bit indices, 96 x 32 texels for the banner, 32 x 32 for the icon, in up to three
// frames beside a banner and seven without one.
std::optional<qkCardImage> qkCardBuildImage(const qkCardIdentity& identity, std::span<const uint8_t> data);

struct qkCardHeader {
    static constexpr uint32_t Version = 4;

    uint32_t m_iLength;  // of the header itself
    uint32_t m_iVersion, m_iDataLength, m_iDataCRC;
    std::u16string m_sDescription;
};

// Both throw qkDamagedData when a checksum or a length does not fit. The header lies in the file's first sector; the
// console knows where its pictures end.
qkCardHeader qkReadCardHeader(std::span<const uint8_t> file, uint32_t endOfPictures);
std::span<const uint8_t> qkReadCardData(std::span<const uint8_t> file, const qkCardHeader& header);
