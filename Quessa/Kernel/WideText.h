// Texts that the player sees: 16-bit characters, and the formatter that fills them in.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

std::u16string qkWideFromNarrow(std::string_view text);
std::string qkNarrowFromWide(std::u16string_view text);  // the low byte of each character

using qkArgument = std::variant<int32_t, uint32_t, double, std::string_view, std::u16string_view>;

// '%', then optionally '0', a width, a precision and 'l', then d i u f e E g G s S c C or '%'. A conversion that is
// unknown or whose argument is missing or of another kind makes the whole text empty.
std::u16string qkFormatWide(std::u16string_view format, std::initializer_list<qkArgument> arguments);

template <class... Arguments>
std::u16string qkSprintfWide(std::u16string_view format, const Arguments&... arguments) {
    return qkFormatWide(format, {qkArgument(arguments)...});
}
