// The settings of the program by name: from the command line, and what the game adds to them.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Core/Singleton.h"

// What must be known before the platform layer starts.
struct CVStartValues {
    int m_iHeapKilobytes = 0x5000;
    uint32_t m_iInitFlags = qkInitDefault;
};

// Letter case does not count in names. A name may stand several times, and its values keep their order.
class CVOptions : public CVSingleton<CVOptions> {
public:
    static CVStartValues ReadPlatformOptions(std::span<const std::string> arguments);

    // Arguments are NAME=VALUE or NAME. A value in double quotes may have been split at its blanks.
    void ParseCommandLine(std::span<const std::string> arguments);

    // Replacing changes the first value of that name; else, or when there is none, another one is added.
    void Set(std::string_view name, std::string_view value, bool replace = false);
    void SetInt(std::string_view name, int value, bool replace = false);
    void SetDefaultInt(std::string_view name, std::string_view shortName, int value);  // unless it was given
    void RemoveEntry(std::string_view name);

    // The first value of that name; null: the option was not given.
    const std::string* Find(std::string_view name) const;
    std::vector<std::string> FindAll(std::string_view name) const;

    // The value given under the long name, else that under the short one, else "otherwise"; for a text nothing.
    int GetInt(std::string_view name, std::string_view shortName, int otherwise) const;
    std::string GetText(std::string_view name, std::string_view shortName) const;

private:
    struct Entry {
        Name m_xName;
        std::string m_sValue;
    };
    std::vector<Entry> m_axEntries;
};
