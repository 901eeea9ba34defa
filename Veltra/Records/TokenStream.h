// The tokens of a world template. It has two forms, which hold the same tokens: words of text, and tagged binary
// values. Who reads it never asks which one it is.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

enum class CVTokenTag : uint8_t { Int8, UInt8, Int16, UInt16, Int32, Hash, Float, Text };

class CVTokenStream {
public:
    CVTokenStream(std::span<const uint8_t> data, bool isText) : m_axData(data), m_bText(isText) {}

    // A template is a text when it begins with '#'.
    explicit CVTokenStream(std::span<const uint8_t> data) : CVTokenStream(data, !data.empty() && data[0] == '#') {}

    // Answers 0 where no number stands; a binary value of another kind is not consumed then. Behind the last token all
    // of these throw qkDamagedData.
    int32_t ReadInt();
    uint32_t ReadHash();
    float ReadFloat();

    // Any token, as text.
    std::string ReadToken();
    std::string PeekToken(int following = 0);
    void SkipTokens(int32_t count);

    struct Place {
        size_t m_iByte = 0;
        int32_t m_iToken = 0;
        int m_iLine = 1;  // of a text
    };
    const Place& GetPlace() const { return m_xPlace; }
    void SetPlace(const Place& place) { m_xPlace = place; }
    size_t GetBytesLeft() const { return m_axData.size() - m_xPlace.m_iByte; }

    void CountError() { ++m_iErrors; }
    int GetErrorCount() const { return m_iErrors; }

private:
    bool TakeTag(CVTokenTag tag);
    uint32_t TakeBytes(size_t size);
    std::string TakeWord();
    std::string TakeQuoted();
    void SkipBlanks();

    std::span<const uint8_t> m_axData;
    bool m_bText;
    int m_iErrors = 0;
    Place m_xPlace;
};
