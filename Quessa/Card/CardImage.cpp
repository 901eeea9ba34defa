/*
 * Turns a game's data into the bytes of a card file and back. The builder lets the information
 * block follow wherever the pictures end, so the reader has to be told that position. Reading
 * takes two steps: the header first, then the data by the length and checksum that the header
 * gave.
 */
#include "Quessa/Card/CardImage.h"

#include "Quessa/Display/Textures/Tiles.h"
#include "Quessa/Kernel/NameHash.h"

// The header: two comments of 32 bytes, the banner with its palette, the frames of the icon with theirs, and this:
// 0: version. 4: length of the data. 8: their CRC. 12: the CRC of all that lies before. 16: the description.
static constexpr uint32_t s_iInfoLength = 96, s_iPicturesStart = 64;
// Thirty characters and a line break take 31 of a comment's 32 bytes, and 31 wide characters end
// at 16 + 62 = 78 of the 96 bytes, so both leave room behind the text.
static constexpr size_t s_iCommentLength = 30, s_iDescriptionLength = 31;

static bool HasShape(const qdTexture& texture, int width, int height) {
    return texture.m_eFormat == qdTextureFormat::CI8_RGB5A3 && texture.m_iWidth == width && texture.m_iHeight == height;
}

static void WriteComment(ByteWriter& file, const std::string& comment) {
    uint32_t end = file.Position() + 32;
    file.WriteText(comment.substr(0, s_iCommentLength) + "\n");
    file.Fill(end - file.Position());
}

// The frames come first and share the one palette behind them.
static void WritePicture(ByteWriter& file, const qdTexture& texture) {
    for (int frame = 0; frame < texture.m_iFrameCount; ++frame) {
        auto texels = std::span(texture.m_aiTexels).subspan(size_t(frame * texture.m_iFrameBytes));
        qdWriteTiles(file, texture.m_eFormat, texture.m_iWidth, texture.m_iHeight, texels);
    }
    for (uint16_t colour : texture.m_aiPalette) file.Write(colour);
}

// Called after the size check, which has bounded the number of frames by then. The address is 64
// with a banner too, since the pictures start there.
static Console::CardFileLook DescribePictures(const qkCardIdentity& identity) {
    constexpr uint8_t Indexed = 1, MiddleSpeed = 2;
    Console::CardFileLook look{.m_iCommentAddress = 0, .m_iIconAddress = s_iPicturesStart};
    if (identity.m_pxBanner) look.m_iBannerFormat = Indexed;
    for (int frame = 0; frame < identity.m_pxIcon->m_iFrameCount; ++frame) {
        look.m_aiIconFormats[frame] = Indexed;
        look.m_aiIconSpeeds[frame] = MiddleSpeed;
    }
    return look;
}

std::optional<qkCardImage> qkCardBuildImage(const qkCardIdentity& identity, std::span<const uint8_t> data) {
    const qdTexture *icon = identity.m_pxIcon, *banner = identity.m_pxBanner;
    if (!icon || !HasShape(*icon, 32, 32)) return std::nullopt;
    if (banner && (!HasShape(*banner, 96, 32) || banner->m_iFrameCount > 1)) return std::nullopt;

    ByteWriter file;
    for (const std::string& comment : identity.m_asComments) WriteComment(file, comment);
    if (banner) WritePicture(file, *banner);
    WritePicture(file, *icon);

    uint32_t info = file.Position();
    // With palettes of 256 colours, a banner and three frames end at 64 + 3584 + 3584 = 7232; the
    // block makes it 7328.
    if (info + s_iInfoLength > Console::CardSectorSize) return std::nullopt;
    file.Write(qkCardHeader::Version);
    file.Write(uint32_t(data.size()));
    file.Write(qkCRC(data));
    // Summed before this value is appended, so it covers comments, pictures, version, length and
    // the data's CRC.
    file.Write(qkCRC(file.Bytes()));
    file.WriteWideText(identity.m_sDescription.substr(0, s_iDescriptionLength));
    file.Fill(info + s_iInfoLength - file.Position());
    file.WriteBytes(data);
    file.Align(Console::CardSectorSize);
    return qkCardImage{file.Bytes(), DescribePictures(identity)};
}

qkCardHeader qkReadCardHeader(std::span<const uint8_t> file, uint32_t endOfPictures) {
    ByteReader::Check(endOfPictures >= s_iPicturesStart && endOfPictures + s_iInfoLength <= Console::CardSectorSize,
                      "no place for a header");
    ByteReader info = ByteReader(file).At(endOfPictures);
    qkCardHeader header{.m_iLength = endOfPictures + s_iInfoLength,
                        .m_iVersion = info.Read<uint32_t>(),
                        .m_iDataLength = info.Read<uint32_t>(),
                        .m_iDataCRC = info.Read<uint32_t>(),
                        .m_sDescription = {}};
    // The reader now stands 12 bytes into the block, where the builder took its sum, so this must
    // come before the stored value is read.
    uint32_t crc = qkCRC(file.first(info.Position()));
    ByteReader::Check(info.Read<uint32_t>() == crc, "the header's checksum is wrong");
    for (size_t i = 0; i < s_iDescriptionLength; ++i) {
        auto character = info.Read<char16_t>();
        if (!character) break;
        header.m_sDescription += character;
    }
    return header;
}

std::span<const uint8_t> qkReadCardData(std::span<const uint8_t> file, const qkCardHeader& header) {
    // The result points into the file's bytes, which have to outlive it.
    std::span<const uint8_t> data = ByteReader(file).At(header.m_iLength).ReadBytes(header.m_iDataLength);
    ByteReader::Check(qkCRC(data) == header.m_iDataCRC, "the checksum of the data is wrong");
    return data;
}
