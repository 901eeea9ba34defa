/*
 * Looks names up in a list such as "a, b = 5, c", in both directions. One walk over the list
 * numbers the names and stops at the first match.
 */
#include "Tools/Worlds/Choices.h"

#include <charconv>

#include "Quessa/Kernel/NameHash.h"

// Until "use" says yes to a name and its number.
template <class Use>
static bool FindName(std::string_view names, Use use) {
    for (int32_t number = 0; !names.empty(); ++number) {
        std::string_view name = names.substr(0, names.find(", "));
        // The last name has no comma behind it, hence the limit.
        names.remove_prefix(std::min(name.size() + 2, names.size()));
        if (size_t mark = name.find(" = "); mark != name.npos) {
            // Counting goes on from a written number: "a, b = 5, c" gives 0, 5 and 6.
            std::from_chars(name.data() + mark + 3, name.data() + name.size(), number);
            name = name.substr(0, mark);
        }
        if (use(name, number)) return true;
    }
    return false;
}

std::optional<int32_t> FindChoice(std::string_view names, std::string_view name) {
    std::optional<int32_t> found;
    FindName(names, [&](std::string_view other, int32_t number) {
        if (qkStringCRCNoCase(other) == qkStringCRCNoCase(name)) found = number;
        return found.has_value();
    });
    return found;
}

std::string GetChoiceName(std::string_view names, int32_t number) {
    std::string found = std::to_string(number);
    FindName(names, [&](std::string_view name, int32_t other) {
        if (other == number) found = name;
        return other == number;
    });
    return found;
}
