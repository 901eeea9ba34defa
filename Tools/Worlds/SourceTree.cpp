#include "Tools/Worlds/SourceTree.h"

#include <algorithm>
#include <filesystem>
#include <regex>
#include <set>
#include <stdexcept>

namespace fs = std::filesystem;

void FailAt(const std::string& file, int line, const std::string& what) {
    throw std::runtime_error(file + ":" + std::to_string(line) + ": " + what);
}

const SourceTree* SourceTree::Find(std::string_view key) const {
    auto place = std::ranges::find(m_axItems, key, &SourceTree::m_sKey);
    return m_eKind == Kind::Block && place != m_axItems.end() ? &*place : nullptr;
}

namespace {

constexpr int DeepestUse = 20, DeepestBlock = 200;

// Reads one file: the world's, or that of a part.
class TreeReader {
public:
    // "Use" is the block that asks for the part.
    explicit TreeReader(const std::string& file, const SourceTree* use = nullptr, int depth = 0)
        : m_sFile(file), m_pxUse(use), m_iDepth(depth) {}

    SourceTree Read(const YAML::Node& node);

    std::set<std::string> m_asFilled;  // entries of "use" that the part has places for

private:
    SourceTree ReadBlock(const YAML::Node& node);
    SourceTree ReadText(const YAML::Node& node);
    SourceTree PutIn(const SourceTree& use) const;
    const SourceTree& Fill(const std::string& name, int line);

    const std::string& m_sFile;
    const SourceTree* m_pxUse;
    int m_iDepth, m_iBlocks = 0;
};

SourceTree TreeReader::Read(const YAML::Node& node) {
    if (node.IsScalar()) return ReadText(node);
    if (m_iBlocks == DeepestBlock) FailAt(m_sFile, node.Mark().line + 1, "this lies too deep, or in itself");
    ++m_iBlocks;
    SourceTree tree = ReadBlock(node);
    --m_iBlocks;
    return tree;
}

SourceTree TreeReader::ReadBlock(const YAML::Node& node) {
    SourceTree tree{m_sFile, node.Mark().line + 1, SourceTree::Kind::Nothing, {}, {}, {}};
    if (node.IsSequence()) {
        tree.m_eKind = SourceTree::Kind::Row;
        for (const YAML::Node& source : node) {
            SourceTree item = Read(source);
            if (source.IsMap() && source["use"].IsDefined() && item.m_eKind == SourceTree::Kind::Row) {
                std::ranges::move(item.m_axItems, std::back_inserter(tree.m_axItems));
            } else {
                tree.m_axItems.push_back(std::move(item));
            }
        }
    }
    if (node.IsMap()) {
        tree.m_eKind = SourceTree::Kind::Block;
        for (const auto& entry : node) {
            SourceTree item = Read(entry.second);
            item.m_sKey = ReadText(entry.first).m_sText;
            if (item.m_sFile == m_sFile) item.m_iLine = entry.first.Mark().line + 1;
            tree.m_axItems.push_back(std::move(item));
        }
    }
    return tree.Find("use") ? PutIn(tree) : tree;
}

SourceTree TreeReader::ReadText(const YAML::Node& node) {
    SourceTree tree{m_sFile, node.Mark().line + 1, SourceTree::Kind::Text, {}, {}, {}};
    static const std::regex place("\\$([A-Za-z][A-Za-z0-9]*)");
    const std::string& text = node.Scalar();
    auto done = text.begin();
    for (std::smatch match; std::regex_search(done, text.end(), match, place); done = match[0].second) {
        const SourceTree& value = Fill(match[1], tree.m_iLine);
        if (match.length() == long(text.size())) return value;
        if (value.m_eKind != SourceTree::Kind::Text) FailAt(value.m_sFile, value.m_iLine, "this is no text");
        tree.m_sText.append(done, match[0].first) += value.m_sText;
    }
    tree.m_sText.append(done, text.end());
    return tree;
}

const SourceTree& TreeReader::Fill(const std::string& name, int line) {
    if (!m_pxUse) FailAt(m_sFile, line, "only a part has places like \"$" + name + "\"");
    const SourceTree* value = m_pxUse->Find(name);
    if (!value) FailAt(m_pxUse->m_sFile, m_pxUse->m_iLine, "the part needs \"" + name + "\"");
    m_asFilled.insert(name);
    return *value;
}

// Beside the world's folder or above it.
fs::path FindPart(const SourceTree& use, const std::string& name) {
    for (fs::path folder = fs::absolute(use.m_sFile); folder.has_relative_path();) {
        folder = folder.parent_path();
        fs::path part = folder / "Parts" / (name + ".yaml");
        if (fs::exists(part)) return part;
    }
    FailAt(use.m_sFile, use.m_iLine, "no part is called \"" + name + "\"");
}

YAML::Node LoadPart(const std::string& file) {
    try {
        return YAML::LoadFile(file);
    } catch (const YAML::ParserException& error) {
        FailAt(file, error.mark.line + 1, error.msg);
    }
}

// Blocks grow together; of anything else only the change remains.
void Change(SourceTree& part, const std::vector<SourceTree>& changes) {
    for (const SourceTree& change : changes) {
        auto own = std::ranges::find(part.m_axItems, change.m_sKey, &SourceTree::m_sKey);
        if (own == part.m_axItems.end()) {
            part.m_axItems.push_back(change);
        } else if (own->m_eKind == SourceTree::Kind::Block && change.m_eKind == SourceTree::Kind::Block) {
            Change(*own, change.m_axItems);
        } else {
            *own = change;
        }
    }
}

SourceTree TreeReader::PutIn(const SourceTree& use) const {
    if (m_iDepth == DeepestUse) FailAt(use.m_sFile, use.m_iLine, "this part uses itself");
    SourceTree part = *use.Find("use");
    std::vector<SourceTree> changes = use.m_axItems;
    std::erase_if(changes, [](const SourceTree& change) { return change.m_sKey == "use"; });
    if (part.m_eKind == SourceTree::Kind::Text) {
        std::string file = FindPart(use, part.m_sText);
        TreeReader reader(file, &use, m_iDepth + 1);
        part = reader.Read(LoadPart(file));
        std::erase_if(changes, [&](const SourceTree& change) { return reader.m_asFilled.contains(change.m_sKey); });
    }
    if (part.m_eKind != SourceTree::Kind::Block && !changes.empty())
        FailAt(changes[0].m_sFile, changes[0].m_iLine, "the part has no \"" + changes[0].m_sKey + "\"");
    Change(part, changes);
    return part;
}

}  // namespace

SourceTree ReadSourceTree(const std::string& file, const YAML::Node& document) {
    return TreeReader(file).Read(document);
}
