/*
 * Turns texts between 8 and 16 bits, and fills a format with its arguments from left to right.
 * Plain stretches are copied. At each percent sign ReadConversion takes the conversion off the
 * front of the format, Write picks a way of writing by its letter and the argument's type, and Pad
 * adds sign and width. Numbers are written without their sign, which travels beside them as a
 * flag. One field that can't be written makes the whole text empty.
 */
#include "Quessa/Kernel/WideText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

std::u16string qkWideFromNarrow(std::string_view text) {
    std::u16string wide;
    // Without the cast a negative char would spread its sign over the upper byte: 0xe9 would
    // become 0xffe9.
    for (char character : text) wide += uint8_t(character);
    return wide;
}

std::string qkNarrowFromWide(std::u16string_view text) {
    std::string narrow;
    for (char16_t character : text) narrow += char(character);
    return narrow;
}

namespace {

struct Conversion {
    char16_t m_iPadding = u' ';
    size_t m_iWidth = 0;
    std::optional<size_t> m_iPrecision;
    char16_t m_iLetter = 0;  // 0: the format ended before it
};

// More would only fill memory.
constexpr size_t LargestSize = 255;

// Takes all digits off the front, 0 when there are none. The limit is applied at each digit, so
// that no run of digits can overflow: 999 goes 9, 99, 255.
size_t ReadNumber(std::u16string_view& format) {
    size_t number = 0;
    while (!format.empty() && format[0] >= u'0' && format[0] <= u'9') {
        number = std::min(number * 10 + (format[0] - u'0'), LargestSize);
        format.remove_prefix(1);
    }
    return number;
}

bool Skip(std::u16string_view& format, char16_t character) {
    if (!format.starts_with(character)) return false;
    format.remove_prefix(1);
    return true;
}

Conversion ReadConversion(std::u16string_view& format) {
    Conversion conversion;
    if (Skip(format, u'0')) conversion.m_iPadding = u'0';
    conversion.m_iWidth = ReadNumber(format);
    // A point without digits is a precision of 0, which differs from none at all: "%.f" has no
    // decimals, "%f" has 6.
    if (Skip(format, u'.')) conversion.m_iPrecision = ReadNumber(format);
    Skip(format, u'l');
    if (format.empty()) return conversion;
    conversion.m_iLetter = format[0];
    format.remove_prefix(1);
    return conversion;
}

std::string WriteWhole(uint64_t number, size_t digits) {
    std::string text = std::to_string(number);
    // As printf has it, a precision of 0 writes nothing for the number 0.
    if (digits == 0 && number == 0) return "";
    return std::string(std::max(digits, text.size()) - text.size(), '0') + text;
}

std::string WriteReal(float number, std::chars_format form, size_t decimals) {
    // A float has up to 39 digits before the point; with the point and 255 decimals that makes 295
    // characters, which fit.
    char text[LargestSize + 64];
    return {text, std::to_chars(text, std::end(text), number, form, int(decimals)).ptr};
}

// At least three digits of exponent.
std::string WriteScientific(float number, size_t decimals, char letter) {
    std::string text = WriteReal(number, std::chars_format::scientific, decimals);
    size_t exponent = text.find('e');
    if (exponent == text.npos) return text;  // not a number, or infinite
    text[exponent] = letter;
    // After the letter and the sign there are at least two digits: in "1.5e+02" one zero goes in
    // behind the sign, for "1.5e+002".
    return text.insert(exponent + 2, 3 - std::min<size_t>(text.size() - exponent - 2, 3), '0');
}

// The exponent of the scientific form decides. 1234.5 with 6 has the exponent 3, so it is written
// again with 6 - 3 decimals as "1234.500" and cut to "1234.5"; 1500000 has the exponent 6, stays
// scientific and becomes "1.5e+006".
std::string WriteShort(float number, size_t precision, char letter) {
    std::string text = WriteScientific(number, precision, letter);
    size_t end = text.find(letter);
    if (end == text.npos) return text;
    int exponent = std::stoi(text.substr(end + 1));
    if (exponent >= 0 && size_t(exponent) < precision) {
        text = WriteReal(number, std::chars_format::fixed, precision - size_t(exponent));
        end = text.size();
    }
    // With a precision of 0 there is no point. The search for the last digit other than 0 would
    // then find nothing in "0e+000", and the next line would read in front of the text.
    if (text.find('.') == text.npos) return text;
    size_t kept = text.find_last_not_of('0', end - 1) + 1;
    if (text[kept - 1] == '.') --kept;
    return text.erase(kept, end - kept);
}

// Signed numbers pass as their bit pattern, so the letter and not the argument's type decides on
// the sign: -1 is 4294967295 for 'u'.
std::optional<uint32_t> GetWhole(const qkArgument& argument) {
    if (auto* number = std::get_if<int32_t>(&argument)) return uint32_t(*number);
    if (auto* number = std::get_if<uint32_t>(&argument)) return *number;
    return std::nullopt;
}

// The sign, the padding, the rest.
std::u16string Pad(const Conversion& conversion, bool isNegative, std::u16string_view text) {
    std::u16string field(isNegative ? u"-" : u"");
    // The sign isn't counted in the width: -5 with "%04d" gives "-0005".
    field.append(std::max(conversion.m_iWidth, text.size()) - text.size(), conversion.m_iPadding);
    return field.append(text);
}

// None for an unknown letter, or an argument of another kind.
std::optional<std::u16string> Write(const Conversion& conversion, const qkArgument& argument) {
    auto pad = [&](bool isNegative, std::string_view text) {
        return Pad(conversion, isNegative, qkWideFromNarrow(text));
    };
    // Cutting the character to a byte would let others pass for letters: 0x164 would become 'd'.
    // '?' matches no case below.
    char letter = conversion.m_iLetter < 128 ? char(conversion.m_iLetter) : '?';
    switch (letter) {
        case 'd':
        case 'i':
        case 'u': {
            auto number = GetWhole(argument);
            if (!number) return std::nullopt;
            bool isNegative = letter != 'u' && int32_t(*number) < 0;
            // Negated as an unsigned number, so that the lowest one, -2147483648, works too.
            return pad(isNegative, WriteWhole(isNegative ? -*number : *number, conversion.m_iPrecision.value_or(1)));
        }
        case 'c':
        case 'C': {
            auto code = GetWhole(argument);
            if (!code) return std::nullopt;
            return Pad(conversion, false, std::u16string(1, char16_t(*code)));
        }
        case 's':
        case 'S':
            if (auto* text = std::get_if<std::string_view>(&argument)) {
                return pad(false, text->substr(0, conversion.m_iPrecision.value_or(text->npos)));
            }
            if (auto* text = std::get_if<std::u16string_view>(&argument)) {
                return Pad(conversion, false, text->substr(0, conversion.m_iPrecision.value_or(text->npos)));
            }
            return std::nullopt;
    }

    auto* real = std::get_if<double>(&argument);
    if (!real) return std::nullopt;
    // Taken from the sign bit, as a comparison with 0 would miss -0.0.
    bool isNegative = std::signbit(*real);
    // Written with a float's digits: 0.1 with ten decimals shows as 0.1000000015.
    float magnitude = std::abs(float(*real));
    size_t precision = conversion.m_iPrecision.value_or(6);
    switch (letter) {
        case 'f':
            return pad(isNegative, WriteReal(magnitude, std::chars_format::fixed, precision));
        case 'e':
        case 'E':
            return pad(isNegative, WriteScientific(magnitude, precision, letter));
        case 'g':
        case 'G':
            return pad(isNegative, WriteShort(magnitude, precision, letter == 'g' ? 'e' : 'E'));
    }
    return std::nullopt;
}

}  // namespace

std::u16string qkVSprintfWide(std::u16string_view format, std::initializer_list<qkArgument> arguments) {
    std::u16string text;
    auto argument = arguments.begin();
    while (!format.empty()) {
        size_t plain = std::min(format.find(u'%'), format.size());
        text += format.substr(0, plain);
        format.remove_prefix(plain);
        if (!Skip(format, u'%')) break;
        Conversion conversion = ReadConversion(format);
        if (conversion.m_iLetter == u'%') {
            text += u'%';
            continue;
        }
        // Checked after the percent sign's own case, which uses up no argument. Arguments that are
        // left over at the end are ignored.
        if (argument == arguments.end()) return {};
        std::optional<std::u16string> field = Write(conversion, *argument++);
        if (!field) return {};
        text += *field;
    }
    return text;
}
