// Texts that people write: keys with their texts, in UTF-8. A text may hold, in braces,
//   {star}               the picture of that name, as high as the line
//   {tint 128 60 60 128} from here on in another colour, up to {end}; 128 changes nothing
//   {slant -20}          leaning to the right; to the left above 0
//   {wave 10 1 20 2}     moving: how slowly, how much later from letter to letter, how far,
//                        and 1 from side to side, 2 up and down, 3 both
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

class Settings;

std::u16string WideText(std::string_view text);

constexpr char16_t NoBreakSpace = 0xA0;  // each font has it

// "texts.uk+shops.text.yaml" adds to the table of "texts.uk.text.yaml".
constexpr std::string_view TextEnding = ".text.yaml";
std::vector<uint8_t> ReadTextSource(const std::filesystem::path& path, Settings& settings);
