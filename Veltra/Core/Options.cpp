/*
 * Keeps settings as a list of name and text pairs, and turns text into numbers only when asked for
 * them. ParseCommandLine adds each piece of the arguments behind the earlier ones, so of two equal
 * names the lookups return the first. ReadPlatformOptions parses pieces with the same helpers but
 * fills a CVStartValues, needs no CVOptions object, and lets a later piece overrule an earlier
 * one.
 */
#include "Veltra/Core/Options.h"

#include <algorithm>
#include <cstdlib>

#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Name.h"

// Several options in one argument are parted by this byte.
constexpr char Separator = '\x95';

namespace {

struct Setting {
    std::string_view m_sName, m_sValue;

    bool IsNamed(std::string_view name, std::string_view shortName) const {
        Name hash = Name(m_sName);
        return hash == Name(name) || hash == Name(shortName);
    }
};

}  // namespace

static Setting ParseSetting(std::string_view piece) {
    size_t equals = piece.find('=');
    // Only the first '=' parts name and value: A=b=c gives A and b=c. A bare name gets an empty
    // value, just as NAME= does.
    if (equals == piece.npos) return {piece, {}};
    std::string_view value = piece.substr(equals + 1);
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    return {piece.substr(0, equals), value};
}

// Reads the decimal number that the text begins with.
static int ToInt(std::string_view text) {
    // The copy ends in a zero byte, which strtol needs and a view doesn't promise. 12ab gives 12,
    // and text that begins with no number gives 0.
    return int(std::strtol(std::string(text).c_str(), nullptr, 10));
}

template <class Use>
static void ForEachPiece(std::string_view argument, Use use) {
    while (true) {
        size_t end = argument.find(Separator);
        use(argument.substr(0, end));
        if (end == argument.npos) return;
        argument.remove_prefix(end + 1);
    }
}

void CVOptions::ParseCommandLine(std::span<const std::string> arguments) {
    for (size_t i = 0; i < arguments.size(); ++i) {
        std::string argument = arguments[i];
        // A single quote means that the value goes on in the next arguments: NAME="a, b and c"
        // become NAME="a b c". Without a closing quote all the remaining arguments are joined.
        bool isOpen = std::ranges::count(argument, '"') == 1;
        while (isOpen && i + 1 < arguments.size()) {
            const std::string& next = arguments[++i];
            argument += " " + next;
            isOpen = next.find('"') == next.npos;
        }
        ForEachPiece(argument, [&](std::string_view piece) {
            qkPrintf("%d: %.*s\n", int(i), int(piece.size()), piece.data());
            Setting setting = ParseSetting(piece);
            Set(setting.m_sName, setting.m_sValue);
        });
    }
}

void CVOptions::Set(std::string_view name, std::string_view value, bool replace) {
    Name hash = Name(name);
    auto entry = replace ? std::ranges::find(m_axEntries, hash, &Entry::m_xName) : m_axEntries.end();
    if (entry == m_axEntries.end()) {
        m_axEntries.push_back({hash, std::string(value)});
    } else {
        entry->m_sValue = value;
    }
}

void CVOptions::SetInt(std::string_view name, int value, bool replace) {
    Set(name, std::to_string(value), replace);
}

// The result is written under the long name: with 7 given under the short name and a default of 3,
// the long name holds 7 afterwards.
void CVOptions::SetDefaultInt(std::string_view name, std::string_view shortName, int value) {
    SetInt(name, GetInt(name, shortName, value), true);
}

void CVOptions::RemoveEntry(std::string_view name) {
    std::erase_if(m_axEntries, [hash = Name(name)](const Entry& e) { return e.m_xName == hash; });
}

// The pointer leads into the list, so it must not be kept while entries are added or removed.
const std::string* CVOptions::Find(std::string_view name) const {
    auto entry = std::ranges::find(m_axEntries, Name(name), &Entry::m_xName);
    return entry == m_axEntries.end() ? nullptr : &entry->m_sValue;
}

std::vector<std::string> CVOptions::FindAll(std::string_view name) const {
    std::vector<std::string> values;
    for (const Entry& entry : m_axEntries) {
        if (entry.m_xName == Name(name)) values.push_back(entry.m_sValue);
    }
    return values;
}

static const std::string* FindEither(const CVOptions& options, std::string_view name, std::string_view shortName) {
    const std::string* value = options.Find(name);
    return value ? value : options.Find(shortName);
}

int CVOptions::GetInt(std::string_view name, std::string_view shortName, int otherwise) const {
    const std::string* value = FindEither(*this, name, shortName);
    // An option given without a number still counts as given and yields 0, not the fallback.
    return value ? ToInt(*value) : otherwise;
}

std::string CVOptions::GetText(std::string_view name, std::string_view shortName) const {
    const std::string* value = FindEither(*this, name, shortName);
    return value ? *value : std::string();
}

static void ParsePlatformArgument(std::string_view piece, CVStartValues& values) {
    Setting setting = ParseSetting(piece);
    if (setting.IsNamed("heapsize", "hs")) values.m_iHeapKilobytes = ToInt(setting.m_sValue);
    if (!setting.IsNamed("nodebugoutput", "nd")) return;
    // The '=' is looked for again because both nd and nd= parse to an empty value: the first sets
    // the flag, the second clears it.
    bool isOn = piece.find('=') == piece.npos || setting.m_sValue == "1" || Name(setting.m_sValue) == Name("true");
    values.m_iInitFlags = isOn ? values.m_iInitFlags | qkInitNoOutput : values.m_iInitFlags & ~qkInitNoOutput;
}

CVStartValues CVOptions::ReadPlatformOptions(std::span<const std::string> arguments) {
    CVStartValues values;
    for (const std::string& argument : arguments) {
        ForEachPiece(argument, [&](std::string_view piece) { ParsePlatformArgument(piece, values); });
    }
    return values;
}
