/*
 * Turns a YAML document into a tree of values that remember their file and line, with each block
 * that says "use" replaced by what it names. A TreeReader walks one file. It reads the entries
 * beside "use" first, then a second reader loads a named part and takes its "$" places from them;
 * entries that fill no place are laid over the part as changes. Once the document is read, the
 * additions of the world and its sectors are taken out and appended to the nodes they name.
 */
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

// Only a block is searched, because an item in a row can still carry the key of the place it was
// filled from. Among equal keys the first counts.
const SourceTree* SourceTree::Find(std::string_view key) const {
    auto place = std::ranges::find(m_axItems, key, &SourceTree::m_sKey);
    return m_eKind == Kind::Block && place != m_axItems.end() ? &*place : nullptr;
}

namespace {

// A "use" inside the twentieth nested part fails, and so does the 201st nested block of one file.
// Without these limits a part that uses itself would recurse without end.
constexpr int DeepestUse = 20, DeepestBlock = 200;

// The items of a part that is a row join the one that it stands in.
void PutInRow(SourceTree& row, SourceTree part) {
    if (part.m_eKind != SourceTree::Kind::Row) return row.m_axItems.push_back(std::move(part));
    std::ranges::move(part.m_axItems, std::back_inserter(row.m_axItems));
}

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
    SourceTree ReadPart(const SourceTree& use, const std::string& name, std::vector<SourceTree>& changes) const;
    const SourceTree& Fill(const std::string& name, int line);

    // The file's name and the block below are only referred to, so both must outlive the reader.
    // The block is null for the file that the reading starts from.
    const std::string& m_sFile;
    const SourceTree* m_pxUse;
    // The first counts parts within parts, the second how deep Read is inside this one file.
    int m_iDepth, m_iBlocks = 0;
};

SourceTree TreeReader::Read(const YAML::Node& node) {
    if (node.IsScalar()) return ReadText(node);
    // Marks count lines from 0 and people from 1, hence the + 1 here and elsewhere.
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
            // This must be asked of the source: once read, a part that is a row looks like a row
            // written in place, which has to stay a single item.
            bool isPart = source.IsMap() && source["use"].IsDefined();
            if (isPart) {
                PutInRow(tree, Read(source));
            } else {
                tree.m_axItems.push_back(Read(source));
            }
        }
    }
    if (node.IsMap()) {
        tree.m_eKind = SourceTree::Kind::Block;
        for (const auto& entry : node) {
            SourceTree item = Read(entry.second);
            // A key goes through ReadText as well, so it may contain places.
            item.m_sKey = ReadText(entry.first).m_sText;
            // An item written in this file is reported at its key. One that came from elsewhere
            // keeps its own line, which would mean nothing together with this file's.
            if (item.m_sFile == m_sFile) item.m_iLine = entry.first.Mark().line + 1;
            tree.m_axItems.push_back(std::move(item));
        }
    }
    // The entries have been read by now, so places of an outer part are filled before their values
    // go on to an inner one.
    return tree.Find("use") ? PutIn(tree) : tree;
}

SourceTree TreeReader::ReadText(const YAML::Node& node) {
    SourceTree tree{m_sFile, node.Mark().line + 1, SourceTree::Kind::Text, {}, {}, {}};
    static const std::regex place("\\$([A-Za-z][A-Za-z0-9]*)");
    const std::string& text = node.Scalar();
    auto done = text.begin();
    // With "girl: Lamp", the text "About $girl now" collects "About " and "Lamp" here and " now"
    // after the loop. The search goes on behind the match in the source, so a "$" inside a filled
    // value isn't looked at again.
    for (std::smatch match; std::regex_search(done, text.end(), match, place); done = match[0].second) {
        const SourceTree& value = Fill(match[1], tree.m_iLine);
        // A place that makes up the whole text hands over its value as it is, so that may also be
        // a row or a block.
        if (match.length() == long(text.size())) return value;
        if (value.m_eKind != SourceTree::Kind::Text) FailAt(value.m_sFile, value.m_iLine, "this is no text");
        tree.m_sText.append(done, match[0].first) += value.m_sText;
        tree.m_sFile = value.m_sFile, tree.m_iLine = value.m_iLine;  // a wrong name is mended there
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
fs::path FindPart(const SourceTree& use, const fs::path& name) {
    // The search starts at the file that says "use", and the nearest "Parts" that has the name
    // wins. From Disc/Parts/common/a.yaml it tries Disc/Parts/common/Parts, then Disc/Parts/Parts,
    // then Disc/Parts.
    for (fs::path folder = fs::absolute(use.m_sFile); folder.has_relative_path();) {
        folder = folder.parent_path();
        if (fs::exists(folder / "Parts" / name)) return folder / "Parts" / name;
    }
    FailAt(use.m_sFile, use.m_iLine, "no part is called \"" + (name.parent_path() / name.stem()).string() + "\"");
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
            // If the part has {position: [0, 0, 5], facing: 60} under a key and the change has
            // {facing: 90}, the position stays and only the facing is replaced.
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
    // A text names a file. A block or row was marked in the same file and has been read already,
    // so everything beside "use" remains a change to it.
    if (part.m_eKind == SourceTree::Kind::Text) part = ReadPart(use, part.m_sText, changes);
    // Only a block has entries to replace. Beside a row, whatever filled no place is reported
    // here, which also catches misspelt names.
    if (part.m_eKind != SourceTree::Kind::Block && !changes.empty())
        FailAt(changes[0].m_sFile, changes[0].m_iLine, "the part has no \"" + changes[0].m_sKey + "\"");
    Change(part, changes);
    return part;
}

// What fills a place in it is no change any more.
SourceTree TreeReader::ReadPart(const SourceTree& use, const std::string& name,
                                std::vector<SourceTree>& changes) const {
    if (name.ends_with("/*")) {
        SourceTree all{use.m_sFile, use.m_iLine, SourceTree::Kind::Row, {}, {}, {}};
        std::string folder = name.substr(0, name.size() - 2);
        std::set<std::string> parts;
        // A folder lists its files in no fixed order. The set sorts them, so the same files give
        // the same row each time.
        for (const auto& file : fs::directory_iterator(FindPart(use, folder))) parts.insert(file.path().stem());
        // Every part is given the whole "use", so one entry can fill places in several of them. It
        // is no longer a change as soon as one part has used it.
        for (const std::string& part : parts) PutInRow(all, ReadPart(use, folder + "/" + part, changes));
        return all;
    }
    std::string file = FindPart(use, name + ".yaml");
    TreeReader reader(file, &use, m_iDepth + 1);
    SourceTree part = reader.Read(LoadPart(file));
    std::erase_if(changes, [&](const SourceTree& change) { return reader.m_asFilled.contains(change.m_sKey); });
    return part;
}

// ---- What a world adds to its parts

// Sectors, and the nodes in them.
SourceTree* FindNode(SourceTree& tree, const std::string& name) {
    const SourceTree* own = tree.Find("name");
    if (own && own->m_sText == name) return &tree;
    for (SourceTree& list : tree.m_axItems) {
        if (list.m_sKey != "sectors" && list.m_sKey != "nodes" && list.m_sKey != "children") continue;
        for (SourceTree& node : list.m_axItems) {
            if (SourceTree* found = FindNode(node, name)) return found;
        }
    }
    return nullptr;
}

void AddTo(SourceTree& node, const SourceTree& items) {
    const SourceTree* keyword = node.Find("keyword");
    // What has no keyword is taken for a sector.
    std::string name = !keyword ? "nodes" : keyword->m_sText == "datatable" ? "rows" : "children";
    if (!node.Find(name)) node.m_axItems.push_back({items.m_sFile, items.m_iLine, SourceTree::Kind::Row, name, {}, {}});
    PutInRow(*std::ranges::find(node.m_axItems, name, &SourceTree::m_sKey), items);
}

std::vector<SourceTree> TakeAdditions(SourceTree& block) {
    auto additions = std::ranges::find(block.m_axItems, "additions", &SourceTree::m_sKey);
    if (additions == block.m_axItems.end()) return {};
    std::vector<SourceTree> parts = std::move(additions->m_axItems);
    block.m_axItems.erase(additions);
    return parts;
}

void PutAdditions(SourceTree& world) {
    std::vector<SourceTree> parts;
    auto sectors = std::ranges::find(world.m_axItems, "sectors", &SourceTree::m_sKey);
    // Documents without sectors, such as the voices that TalkSource.cpp reads, stay as they are.
    if (sectors == world.m_axItems.end()) return;
    for (SourceTree& sector : sectors->m_axItems) std::ranges::move(TakeAdditions(sector), std::back_inserter(parts));
    // This may erase an entry in front of "sectors" and shift it, so the iterator must not be used
    // from here on.
    std::ranges::move(TakeAdditions(world), std::back_inserter(parts));
    for (const SourceTree& part : parts) {
        if (part.m_eKind != SourceTree::Kind::Block)
            FailAt(part.m_sFile, part.m_iLine, "this doesn't say where it goes");
        for (const SourceTree& items : part.m_axItems) {
            // Looked up anew for each entry: an addition may go below a node that an earlier one
            // brought, and a growing list moves its nodes, so kept pointers would dangle.
            SourceTree* node = FindNode(world, items.m_sKey);
            if (!node) FailAt(items.m_sFile, items.m_iLine, "no node or sector is called \"" + items.m_sKey + "\"");
            AddTo(*node, items);
        }
    }
}

}  // namespace

SourceTree ReadSourceTree(const std::string& file, const YAML::Node& document) {
    SourceTree tree = TreeReader(file).Read(document);
    PutAdditions(tree);
    return tree;
}
