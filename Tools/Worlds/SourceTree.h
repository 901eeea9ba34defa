// A file in YAML whose parts have been put in. Each value knows the file and line that it came from.
//
// What repeats stands in a file of its own, Disc/Parts/NAME.yaml, and comes in by "use", with other values where it
// needs them:
//   - {use: caption, name: Go, colour: [0, 0, 0]}
// An entry beside "use" fills the places of its name in the part ("$girl", also within a text: "About $girl"), or else
// stands in place of the part's own entry. When the part is a row, its items join the row that uses it.
// "use: voices/*" puts in all files of that folder, one after another.
// "use: *button" takes something that stands in the same file already, marked there as "&button".
//
// What a world or one of its sectors adds to others stands beside its "sectors" or "nodes":
//   additions:
//     - Square Room: [{keyword: refpoint, name: Stage}]  below that node, in that sector, or as rows of that table
//     - {use: tasks/songs}                               a part that says the same
#pragma once

#include <yaml-cpp/yaml.h>

#include <string>
#include <string_view>
#include <vector>

struct SourceTree {
    enum class Kind { Nothing, Text, Row, Block };

    std::string m_sFile;
    int m_iLine = 1;
    Kind m_eKind = Kind::Nothing;
    std::string m_sKey;  // in a block
    std::string m_sText;
    std::vector<SourceTree> m_axItems;

    const SourceTree* Find(std::string_view key) const;  // null: the block has no such entry

    // False when the text is no such value.
    template <class T>
    bool Get(T& value) const {
        return m_eKind == Kind::Text && YAML::convert<T>::decode(YAML::Node(m_sText), value);
    }
};

// Errors name file and line (std::runtime_error).
SourceTree ReadSourceTree(const std::string& file, const YAML::Node& document);

[[noreturn]] void FailAt(const std::string& file, int line, const std::string& what);
