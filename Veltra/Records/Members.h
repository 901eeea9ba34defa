// Kinds of member that a record can have besides numbers, vectors (qmVector) and colours (qColour).
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

#include "Quessa/Kernel/Name.h"

// The name of something that is neither a node nor a resource: a part of an actor, a callback.
struct ECLabel : Name {
    using Name::Name;
};

struct ECEntityClassName : Name {
    using Name::Name;
};

// Counts as a text in a record's schema.
struct ECTextName : Name {
    using Name::Name;
};

// A number that counts or measures something. A plain integer is a choice.
template <class T>
struct ECAmount {
    T m_iValue = 0;

    constexpr ECAmount(T value = 0) : m_iValue(value) {}
    constexpr operator T() const { return m_iValue; }
};

// Members of a set of 32. The first is the highest bit, in masks and saves too; only templates begin with the lowest.
struct ECBitSet {
    uint32_t m_iBits = 0;

    constexpr ECBitSet() = default;
    constexpr ECBitSet(std::initializer_list<int> members) {
        for (int member : members) m_iBits |= GetBit(member);
    }

    constexpr bool Has(int member) const { return m_iBits & GetBit(member); }

private:
    // Templates may ask for any number: those that no set can hold are in none.
    static constexpr uint32_t GetBit(int member) { return member >= 0 && member < 32 ? 0x80000000 >> member : 0; }
};

// A text that takes up to Size - 1 characters.
template <size_t Size>
struct ECText : std::string {
    using std::string::string;
    using std::string::operator=;
};

// Something inside a file, by the names of both: a text in a string table, an animation of an actor. Most look in the
// common table.
struct ECTextRef {
    Name m_iTable = "stringtable", m_iKey;
};

// A value that counts only while it is on. Both always stand in the template.
template <class T>
struct ECOverride {
    bool m_bOn = false;
    T m_iValue = 0;
};
