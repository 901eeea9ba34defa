// Texts that the player sees: 16-bit characters, and the formatter that fills them in.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <variant>

std::u16string qkWideFromNarrow(std::string_view text);  // each byte becomes one character
std::string qkNarrowFromWide(std::u16string_view text);  // the low byte of each character

using qkArgument = std::variant<int32_t, uint32_t, double, std::string_view, std::u16string_view>;

// A conversion is '%', optionally '0' (in place of blanks), a width, a precision ('.' and digits) and 'l', then a
// letter:
//   d i u      whole numbers; the precision is the least number of digits
//   f          with so many decimals, 6 unless the precision says otherwise
//   e E        as 1.5e+002
//   g G        the shorter of both, without zeros at the end
//   s S ls     texts of any characters, cut at the precision
//   c C lc     a character by its code
//   %          a percent sign
// A minus sign stands before the padding and beside the width. Anything else, or a missing argument, gives an empty
// text.
std::u16string qkVSprintfWide(std::u16string_view format, std::initializer_list<qkArgument> arguments);

template <class... Arguments>
std::u16string qkSprintfWide(std::u16string_view format, const Arguments&... arguments) {
    return qkVSprintfWide(format, {qkArgument(arguments)...});
}
