// The names of a choice's numbers, as Veltra/Records/Choice.h writes them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Letter case does not count.
std::optional<int32_t> FindChoice(std::string_view names, std::string_view name);

// The number itself when it has no name.
std::string GetChoiceName(std::string_view names, int32_t number);
