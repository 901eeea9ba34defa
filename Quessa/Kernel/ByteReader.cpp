/*
 * Gathers characters until a zero, which is consumed but not kept; text that lacks one throws
 * qkDamagedData.
 */
#include "Quessa/Kernel/ByteReader.h"

std::string ByteReader::ReadText() {
    std::string text;
    while (char character = Read<char>()) text += character;
    return text;
}

std::u16string ByteReader::ReadWideText() {
    std::u16string text;
    while (auto character = Read<char16_t>()) text += character;
    return text;
}
