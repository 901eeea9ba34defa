/*
 * Turns a text file, and the files that add to it, into one string table. Each text passes through
 * the same steps: what stands in braces becomes single characters that count into a list of items,
 * the rest becomes UTF-16, and then line breaks, apostrophes, empty lines and spaces before marks
 * are adjusted. The items and the set of keys are shared by all files of the table.
 */
#include "Tools/Pack/TextSource.h"

#include <yaml-cpp/yaml.h>

#include <algorithm>
#include <locale>
#include <set>
#include <sstream>
#include <stdexcept>

#include "Quessa/Display/Text/Font.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Pack/StringTableWriter.h"

namespace fs = std::filesystem;

std::u16string WideText(std::string_view text) {
    // One unit for each byte is always enough: two bytes of UTF-8 give one unit, four give two.
    // The surplus is cut off below.
    std::u16string wide(text.size(), u' ');
    auto& converter = std::use_facet<std::codecvt<char16_t, char8_t, std::mbstate_t>>(std::locale::classic());
    auto* begin = reinterpret_cast<const char8_t*>(text.data());
    const char8_t* read = nullptr;
    char16_t* written = nullptr;
    std::mbstate_t state{};
    auto result =
        converter.in(state, begin, begin + text.size(), read, wide.data(), wide.data() + wide.size(), written);
    // A character cut short at the end is refused here too, as the result is then partial.
    if (result != std::codecvt_base::ok) throw std::runtime_error("not UTF-8: " + std::string(text));
    wide.resize(size_t(written - wide.data()));
    return wide;
}

// What stands between two braces.
static qkTextItem ReadItem(const std::string& source) {
    std::istringstream words(source);
    std::string name;
    words >> name;
    if (name == "end") return {qkTextItem::End};
    std::vector<int> numbers;
    for (int number; words >> number;) numbers.push_back(number);
    // Without numbers the whole source is a picture's name, even if it is "tint" or "wave".
    if (numbers.empty()) return {qkTextItem::Picture, 0, HashOfName(source)};

    qkTextItem item = name == "wave"    ? qkTextItem{qkTextItem::Wave}
                      : name == "slant" ? qkTextItem{qkTextItem::Slant}
                      : name == "tint"  ? qkTextItem{qkTextItem::Tint}
                                        : throw std::runtime_error("no text can hold {" + source + "}");
    // Missing numbers count as 0 and those after the fourth are dropped. The first ends up in the
    // highest byte: {tint 128 60 60 128} gives 0x803C3C80. A wave's fourth number moves to the
    // flags, so {wave 10 1 20 2} gives 0x0A011400 and flags 2.
    numbers.resize(4);
    if (item.m_eKind == qkTextItem::Wave) item.m_iFlags = uint8_t(std::exchange(numbers[3], 0));
    for (int number : numbers) item.m_iValue = item.m_iValue << 8 | uint8_t(number);
    return item;
}

static std::u16string TakeItems(std::string_view source, std::vector<qkTextItem>& items) {
    std::u16string text;
    for (size_t open; (open = source.find('{')) != source.npos;) {
        size_t close = source.find('}', open);
        if (close == source.npos) throw std::runtime_error("a brace is not closed: " + std::string(source));
        qkTextItem item = ReadItem(std::string(source.substr(open + 1, close - open - 1)));
        auto place = std::ranges::find(items, item);
        // Equal items share one character. For a new one the place is the end of the list, which
        // is the index it is about to get; push_back must come after this, since it can invalidate
        // the iterator.
        text += WideText(source.substr(0, open)) + char16_t(qkFirstTextItem + (place - items.begin()));
        if (place == items.end()) items.push_back(item);
        source.remove_prefix(close + 1);
    }
    return text + WideText(source);
}

// French puts a space before a mark and inside its quotes: no line ends there.
static void BindMarks(std::u16string& text) {
    constexpr std::u16string_view marks = u"!?:;»";
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        bool isBound = marks.find(text[i + 1]) != marks.npos || (i > 0 && text[i - 1] == u'«');
        if (text[i] == u' ' && isBound) text[i] = NoBreakSpace;
    }
}

// A line is as high as what stands in it.
static void FillEmptyLines(std::u16string& text) {
    for (size_t i = 1; i < text.size(); ++i) {
        // The blank goes between two breaks, so three in a row get two blanks.
        if (text[i - 1] == qdLineBreak && text[i] == qdLineBreak) text.insert(i, 1, u' ');
    }
}

// The table's own file, and those that add to it.
static std::vector<fs::path> ListFiles(const fs::path& path) {
    std::vector<fs::path> files;
    // The path must end with TextEnding: "texts.uk.text.yaml" gives the beginning "texts.uk+".
    std::string name = path.filename(), beginning = name.substr(0, name.size() - TextEnding.size()) + "+";
    for (const fs::directory_entry& file : fs::directory_iterator(path.parent_path())) {
        std::string other = file.path().filename();
        if (other == name || (other.starts_with(beginning) && other.ends_with(TextEnding)))
            files.push_back(file.path());
    }
    // A directory lists its files in no particular order; sorted, the same files give the same
    // table.
    std::ranges::sort(files);
    return files;
}

static YAML::Node LoadTexts(const fs::path& file) {
    try {
        return YAML::LoadFile(file);
    } catch (const YAML::ParserException& error) {
        // The parser counts lines from 0, people from 1.
        throw std::runtime_error(file.filename().string() + ":" + std::to_string(error.mark.line + 1) + ": " +
                                 error.msg);
    }
}

std::vector<uint8_t> ReadTextSource(const fs::path& path, Settings&) {
    std::vector<PackedText> texts;
    std::vector<qkTextItem> items;
    std::set<uint32_t> keys;
    for (const fs::path& file : ListFiles(path)) {
        for (const auto& text : LoadTexts(file)) {
            std::string key = text.first.as<std::string>();
            // The hashes are compared, not the keys, since the table holds nothing else of a key.
            // Two keys of one hash are therefore refused as well, across all files of the table.
            if (!keys.insert(HashOfName(key)).second)
                throw std::runtime_error(file.filename().string() + ": a second text is called " + key);
            std::u16string wide = TakeItems(text.second.as<std::string>(), items);
            std::ranges::replace(wide, u'\n', qdLineBreak);
            std::ranges::replace(wide, u'\'', u'’');  // whichever was typed, it bends like the quotation marks
            FillEmptyLines(wide);
            BindMarks(wide);
            texts.push_back({HashOfName(key), wide});
        }
    }
    return WriteStringTable(texts, items);
}
