/*
 * Reads one token after another from a template in memory, whether its bytes are words of text or
 * tagged binary values. In a text the reading methods go through TakeWord, which skips blanks and
 * comments first; in the binary form TakeTag checks the kind and TakeBytes fetches the value. They
 * move one shared m_xPlace, which counts bytes and tokens, and lines in a text, so that setting a
 * saved place goes back to it.
 */
#include "Veltra/Records/TokenStream.h"

#include <bit>
#include <charconv>
#include <cmath>

#include "Quessa/Kernel/ByteReader.h"

int32_t CVTokenStream::ReadInt() {
    if (m_bText) {
        std::string word = TakeWord();
        return int32_t(std::strtol(word.c_str(), nullptr, 10));
    }
    // TakeTag moves on only when the tag fits, so the kinds can be tried in turn. The casts settle
    // the sign: the byte ff is -1 as Int8 and 255 as UInt8.
    if (TakeTag(CVTokenTag::Int8)) return int8_t(TakeBytes(1));
    if (TakeTag(CVTokenTag::UInt8)) return uint8_t(TakeBytes(1));
    if (TakeTag(CVTokenTag::Int16)) return int16_t(TakeBytes(2));
    if (TakeTag(CVTokenTag::UInt16)) return uint16_t(TakeBytes(2));
    if (TakeTag(CVTokenTag::Int32)) return int32_t(TakeBytes(4));
    return 0;
}

uint32_t CVTokenStream::ReadHash() {
    if (!m_bText) return TakeTag(CVTokenTag::Hash) ? TakeBytes(4) : 0;
    std::string word = TakeWord();
    uint32_t hash = 0;
    // from_chars takes no "0x", so two characters are skipped: "0x1f" gives 31. A shorter word
    // leaves 0.
    if (word.size() > 2) std::from_chars(word.data() + 2, word.data() + word.size(), hash, 16);
    return hash;
}

// Infinite numbers and NaN become 0: nothing behind this bears them.
float CVTokenStream::ReadFloat() {
    float value = 0;
    if (m_bText) {
        std::string word = TakeWord();
        // from_chars accepts a minus but no plus, so a leading plus is stepped over.
        std::from_chars(word.data() + word.starts_with('+'), word.data() + word.size(), value);
    } else if (TakeTag(CVTokenTag::Float)) {
        value = std::bit_cast<float>(TakeBytes(4));
    }
    return std::isfinite(value) ? value : 0;
}

std::string CVTokenStream::ReadToken() {
    ByteReader::Check(GetBytesLeft() > 0, "cut off");
    uint8_t tag = m_axData[m_xPlace.m_iByte];
    // In the binary form, too, a byte above the last tag belongs to a bare word.
    if (m_bText || tag > uint8_t(CVTokenTag::Text)) return TakeWord();

    char text[64];
    switch (CVTokenTag(tag)) {
        case CVTokenTag::Hash:
            std::snprintf(text, sizeof text, "0x%.8x", ReadHash());
            return text;
        case CVTokenTag::Float:
            // The largest float has 39 digits before the point, so with sign, point and six
            // decimals it still fits into the 64 bytes.
            std::snprintf(text, sizeof text, "%f", double(ReadFloat()));
            return text;
        case CVTokenTag::Text: {
            ByteReader reader = ByteReader(m_axData).At(m_xPlace.m_iByte + 1);
            std::string token = reader.ReadText();
            // The reader moves by itself, so the place and its token count follow by hand.
            m_xPlace.m_iByte = reader.Position();
            ++m_xPlace.m_iToken;
            return token;
        }
        default:
            return std::to_string(ReadInt());
    }
}

std::string CVTokenStream::PeekToken(int following) {
    // The whole place is kept, so the counts of lines and tokens go back as well. PeekToken(1)
    // answers the token after the next one.
    Place place = m_xPlace;
    SkipTokens(following);
    std::string token = ReadToken();
    m_xPlace = place;
    return token;
}

void CVTokenStream::SkipTokens(int32_t count) {
    for (; count > 0; --count) ReadToken();
}

bool CVTokenStream::TakeTag(CVTokenTag tag) {
    ByteReader::Check(GetBytesLeft() > 0, "cut off");
    if (m_axData[m_xPlace.m_iByte] != uint8_t(tag)) return false;
    ++m_xPlace.m_iByte;
    ++m_xPlace.m_iToken;
    return true;
}

uint32_t CVTokenStream::TakeBytes(size_t size) {
    ByteReader::Check(size <= GetBytesLeft(), "cut off");
    uint32_t value = 0;
    // The highest byte comes first: 01 02 gives 258.
    for (; size > 0; --size) value = value << 8 | m_axData[m_xPlace.m_iByte++];
    return value;
}

// Bytes above 0x7f are blanks, as control characters are.
static bool IsBlank(uint8_t byte) {
    return byte <= ' ' || byte > 0x7f;
}

void CVTokenStream::SkipBlanks() {
    bool inComment = false;
    for (; GetBytesLeft() > 0; ++m_xPlace.m_iByte) {
        uint8_t byte = m_axData[m_xPlace.m_iByte];
        m_xPlace.m_iLine += byte == '\n';
        if (byte == '\n' || byte == '\r') {
            inComment = false;
        } else if (byte == '#') {
            // A '#' counts only where a word could begin; inside a word it is an ordinary
            // character.
            inComment = true;
        } else if (!inComment && !IsBlank(byte)) {
            return;
        }
    }
}

std::string CVTokenStream::TakeWord() {
    SkipBlanks();
    ByteReader::Check(GetBytesLeft() > 0, "cut off");
    ++m_xPlace.m_iToken;
    if (m_axData[m_xPlace.m_iByte] == '"') return TakeQuoted();
    std::string word;
    while (GetBytesLeft() > 0 && !IsBlank(m_axData[m_xPlace.m_iByte])) word += char(m_axData[m_xPlace.m_iByte++]);
    return word;
}

std::string CVTokenStream::TakeQuoted() {
    std::string text;
    ++m_xPlace.m_iByte;
    while (GetBytesLeft() > 0) {
        uint8_t byte = m_axData[m_xPlace.m_iByte];
        // The byte is left where it is, so that SkipBlanks still counts a line that ends here.
        if (byte != ' ' && IsBlank(byte)) return text;  // the quotes were never closed
        ++m_xPlace.m_iByte;
        if (byte == '"') return text;
        // Only \" is shortened, to a quote; a backslash before anything else stays in the text.
        bool isEscaped = byte == '\\' && GetBytesLeft() > 0 && m_axData[m_xPlace.m_iByte] == '"';
        text += isEscaped ? char(m_axData[m_xPlace.m_iByte++]) : char(byte);
    }
    return text;
}
