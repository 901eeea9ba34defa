#include "Console/Machine.h"

#include <cstdlib>
#include <string_view>

namespace Console {

// The first two letters of the user's locale.
Language GetLanguage() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(name);
        if (!value || !*value) continue;
        std::string_view locale(value);
        if (locale.starts_with("de")) return Language::German;
        if (locale.starts_with("fr")) return Language::French;
        if (locale.starts_with("es")) return Language::Spanish;
        if (locale.starts_with("it")) return Language::Italian;
        if (locale.starts_with("nl")) return Language::Dutch;
        break;
    }
    return Language::English;
}

}  // namespace Console
