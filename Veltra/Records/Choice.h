// A number of a record that stands for one of several things. Whoever writes worlds writes its name.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

// "point, directional, spot": they count from 0, or from the number that a name is given: "left = 223, right".
template <size_t Size>
struct ECNames {
    char m_sNames[Size];

    consteval ECNames(const char (&names)[Size]) {
        for (size_t i = 0; i < Size; ++i) m_sNames[i] = names[i];
    }
    constexpr operator std::string_view() const { return {m_sNames, Size - 1}; }
};

// ECChoice<"point, directional, spot"> m_iKind = CVLightKind::Directional;
template <ECNames List>
struct ECChoice {
    static constexpr std::string_view Names = List;

    int32_t m_iValue = 0;

    constexpr ECChoice(int32_t value = 0) : m_iValue(value) {}
    template <class T>
    requires std::is_enum_v<T>
    constexpr ECChoice(T value) : m_iValue(int32_t(value)) {}

    constexpr operator int32_t() const { return m_iValue; }
    template <class T>
    requires std::is_enum_v<T>
    constexpr explicit operator T() const { return T(m_iValue); }
};

// Those that many records have.
using ECSourceChoice = ECChoice<"none, world, sector, world with sector, any">;  // CVResourceSource
using ECBlendChoice = ECChoice<                                                  // qdBlendMode
    "alpha, add, multiply, subtract, opaque, destination alpha, add destination alpha, add one, subtract one, keep, "
    "add keep alpha, none = 255">;
using ECCurveChoice = ECChoice<"linear, ease in, ease out, ease in out">;  // CVCurve
using ECSplineUnitChoice = ECChoice<"distance, segment, thousandth">;      // CVSplineUnit
using ECSplineWrapChoice = ECChoice<"ping-pong, clamp, loop">;             // CVSplineWrap
