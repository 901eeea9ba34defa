// Models of a few corners, as a modeller's program writes them.
#pragma once

#include <cstdint>
#include <string>

// The description says what the numbers are.
inline std::string MakeGlb(std::string description, const std::string& numbers = "") {
    auto word = [](size_t value) { return std::string(reinterpret_cast<const char*>(&value), sizeof(uint32_t)); };
    description.resize((description.size() + 3) / 4 * 4, ' ');
    return "glTF" + word(2) + word(28 + description.size() + numbers.size()) + word(description.size()) + "JSON" +
           description + word(numbers.size()) + std::string("BIN\0", 4) + numbers;
}

template <class Number>
void AppendNumbers(std::string& numbers, const std::initializer_list<Number>& more) {
    numbers.append(reinterpret_cast<const char*>(more.begin()), more.size() * sizeof(Number));
}
