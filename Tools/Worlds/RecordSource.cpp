#include "Tools/Worlds/RecordSource.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "Quessa/Maths/Vector.h"
#include "Tools/Pack/PackageWriter.h"
#include "Tools/Worlds/Choices.h"
#include "Tools/Worlds/NavMeshSource.h"
#include "Tools/Worlds/PlainName.h"
#include "Tools/Worlds/SourceTree.h"
#include "Tools/Worlds/TalkSource.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/ConditionTree.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"

namespace {

class RecordSource : public CVFieldList {
public:
    RecordSource(const SourceTree& source, std::vector<Mention>& mentions)
        : m_axMentions(mentions), m_pxPlace(&source) {}

    // Null says nothing of any member.
    void Push(const SourceTree* source) { m_axBlocks.push_back({source, 0, {}}); }

    // Whatever nobody asked for is a slip of the pen.
    void Pop() {
        const Block& block = m_axBlocks.back();
        if (IsRow(block.m_pxSource) && block.m_iNext < block.m_pxSource->m_axItems.size()) Fail("too many items");
        if (block.m_pxSource && block.m_pxSource->m_eKind == SourceTree::Kind::Block) {
            for (const SourceTree& entry : block.m_pxSource->m_axItems) {
                if (block.m_asKnown.contains(entry.m_sKey)) continue;
                m_pxPlace = &entry;
                Fail("nothing here is called \"" + entry.m_sKey + "\"");
            }
        }
        m_axBlocks.pop_back();
    }

    void Reject(const char* why) override { Fail(why); }

protected:
    void Int(int32_t& value) override {
        bool flag = value != 0;
        const SourceTree* source = Next();
        if (!source || source->Get(value)) return;
        if (!source->Get(flag)) FailKind(*source, "number");
        value = flag;
    }
    void Choice(int32_t& value, std::string_view names) override {
        if (const SourceTree* source = Next()) value = ReadChoice(*source, names);
    }
    void Hash(uint32_t& value) override { Take(value, "number"); }
    void Float(float& value) override { Take(value, "number"); }
    void Text(std::string& text, size_t size) override {
        Take(text, "text");
        if (size > 0 && text.size() >= size) Fail("the text is longer than " + std::to_string(size - 1));
    }
    void AnyName(Name& name) override {
        std::string text;
        if (Take(text, "name")) name = HashOfName(text);
    }
    void NodeClass(ClassName& name) override {
        std::string text;
        if (Take(text, "name")) name = text;
    }
    void BitSet(ECBitSet& set) override;
    void TextKey(ECTextRef& text) override;
    void Node(ECNodeRef& node) override { Mentioned(node.m_iName); }
    void Sector(ECSectorRef& sector) override { Mentioned(sector.m_iName); }
    void Resource(ECResourceRef& resource) override;
    void Time(CVActionTime& time) override;
    void Class(ECClassRef& record) override;
    void RowClass(ECRowClass& header) override;
    void RowValues(const ECRowClass& header, ECRowValues& values) override;
    void Actions(CVActionList& actions) override;
    void Conditions(CVConditionTree& tree) override;
    void Cut(int32_t number) override { Fail(std::to_string(number) + " does not fit"); }

    void Enter() override {
        const SourceTree* source = Next();
        if (source && source->m_eKind == SourceTree::Kind::Text) FailKind(*source, "row or block of values");
        Push(source);
    }
    void Leave() override { Pop(); }
    bool Present(bool present) override {
        if (IsNone()) return Next(), false;
        return present || Look(PlainName(GetMemberName()));
    }
    bool Switch(bool on) override {
        m_bSwitchedOff = IsNone();
        return !m_bSwitchedOff && (on || Look(PlainName(GetMemberName())));
    }
    int32_t Count(int32_t count) override {
        const SourceTree* source = m_axBlocks.back().m_pxSource;
        return IsRow(source) ? int32_t(source->m_axItems.size()) : count;
    }
    int32_t ItemCount(int32_t count) override { return Count(count); }

private:
    struct Block {
        const SourceTree* m_pxSource;
        size_t m_iNext;
        std::set<std::string> m_asKnown;
    };

    static bool IsRow(const SourceTree* source) { return source && source->m_eKind == SourceTree::Kind::Row; }

    // What the source says of the member that is due: by its name in a block, by its place in a row. Null: nothing.
    const SourceTree* Look(const std::string& name) const {
        const Block& block = m_axBlocks.back();
        if (!block.m_pxSource) return nullptr;
        if (!IsRow(block.m_pxSource)) return block.m_pxSource->Find(name);
        const std::vector<SourceTree>& items = block.m_pxSource->m_axItems;
        return block.m_iNext < items.size() ? &items[block.m_iNext] : nullptr;
    }
    bool IsNone() const {
        const SourceTree* source = Look(PlainName(GetMemberName()));
        return source && source->m_sText == "none";
    }
    const SourceTree* Next() {
        Block& block = m_axBlocks.back();
        std::string name = PlainName(GetMemberName());
        const SourceTree* source = Look(name);
        bool isNamed = block.m_pxSource && !IsRow(block.m_pxSource);
        if (isNamed && !block.m_asKnown.insert(name).second) Fail("two members are called \"" + name + "\"");
        ++block.m_iNext;
        if (std::exchange(m_bSwitchedOff, false) || !source) return nullptr;
        m_pxPlace = source;
        return source;
    }

    template <class T>
    bool Take(T& value, const char* kind) {
        const SourceTree* source = Next();
        if (source && !source->Get(value)) FailKind(*source, kind);
        return source;
    }

    void Mentioned(Name& name) {
        std::string text;
        if (!Take(text, "name")) return;
        name = HashOfName(text);
        m_axMentions.push_back({text, m_pxPlace->m_sFile, m_pxPlace->m_iLine});
    }

    // "NAME" alone, or "NAME: {VALUES}".
    struct Named {
        std::string m_sName;
        const SourceTree* m_pxValues;
    };
    Named ReadNamed(const SourceTree& source) {
        m_pxPlace = &source;
        if (source.m_eKind == SourceTree::Kind::Text) return {source.m_sText, nullptr};
        if (source.m_eKind != SourceTree::Kind::Block || source.m_axItems.size() != 1)
            Fail("a name with its values is missing here");
        m_pxPlace = &source.m_axItems[0];
        return {m_pxPlace->m_sKey, m_pxPlace};
    }

    int32_t ReadChoice(const SourceTree& source, std::string_view names);
    void ReadConditions(const SourceTree& source, CVConditionTree& tree);
    CVConditionTreeItem ReadCondition(const SourceTree& source);
    Ref<CVConditionParms> ReadTest(const std::string& name, const SourceTree* values);

    [[noreturn]] void FailKind(const SourceTree& source, const std::string& kind) {
        bool isText = source.m_eKind == SourceTree::Kind::Text;
        Fail((isText ? "\"" + source.m_sText + "\"" : "this") + " is no " + kind);
    }
    [[noreturn]] void Fail(const std::string& what) { FailAt(m_pxPlace->m_sFile, m_pxPlace->m_iLine, what); }

    std::vector<Mention>& m_axMentions;
    std::vector<Block> m_axBlocks;
    const SourceTree* m_pxPlace;  // what complaints are about
    bool m_bSwitchedOff = false;  // the value after the switch says nothing
};

// By name, or by number where it has none.
int32_t RecordSource::ReadChoice(const SourceTree& source, std::string_view names) {
    int32_t number = 0;
    if (source.Get(number)) return number;
    auto choice = FindChoice(names, source.m_sText);
    if (!choice) FailKind(source, "choice: " + std::string(names));
    return *choice;
}

// The members of the set, by number.
void RecordSource::BitSet(ECBitSet& set) {
    const SourceTree* source = Next();
    if (!source) return;
    if (!IsRow(source)) FailKind(*source, "row of numbers");
    set = {};
    for (const SourceTree& item : source->m_axItems) {
        int member = 0;
        if (!item.Get(member)) FailKind(item, "number");
        if (member < 0 || member > 31) Fail("a set has the members 0 to 31");
        set.m_iBits |= 0x80000000u >> member;
    }
}

void RecordSource::TextKey(ECTextRef& text) {
    const SourceTree* source = Next();
    if (!source) return;
    bool isPair = IsRow(source) && source->m_axItems.size() == 2;
    if (source->m_eKind != SourceTree::Kind::Text && !isPair) FailKind(*source, "text's key, alone or after its table");
    if (isPair) text.m_iTable = HashOfName(source->m_axItems[0].m_sText);
    const std::string& key = isPair ? source->m_axItems[1].m_sText : source->m_sText;
    text.m_iKey = HashOfName(key);
    m_axMentions.push_back({key, source->m_sFile, source->m_iLine, Mention::InFile});
}

void RecordSource::Resource(ECResourceRef& resource) {
    const SourceTree* source = Next();
    if (!source) return;
    bool isPair = IsRow(source) && source->m_axItems.size() == 2;
    if (source->m_eKind != SourceTree::Kind::Text && !isPair)
        FailKind(*source, "resource's name, alone or with its kind of package");
    resource.m_iName = HashOfName(isPair ? source->m_axItems[0].m_sText : source->m_sText);
    if (isPair) resource.m_eSource = CVResourceSource(ReadChoice(source->m_axItems[1], ECSourceChoice::Names));
}

// Seconds, or "30 frames".
void RecordSource::Time(CVActionTime& time) {
    const SourceTree* source = Next();
    if (!source) return;
    int end = 0;
    std::sscanf(source->m_sText.c_str(), "%d frame%n", &time.m_iTime, &end);
    time.m_bFrames = end > 0;
    if (time.m_bFrames) return;
    float seconds = 0;
    if (!source->Get(seconds)) FailKind(*source, "time");
    time.m_iTime = int32_t(std::lround(seconds * 1000));
}

// The number of the one that the text begins with, which it then loses. -1: none.
static int32_t TakeWord(std::string& text, std::initializer_list<std::string_view> words) {
    for (const std::string_view& word : words) {
        if (!(text + ' ').starts_with(std::string(word) + ' ')) continue;
        text.erase(0, word.size() + 1);
        return int32_t(&word - words.begin());
    }
    return -1;
}

void RecordSource::Class(ECClassRef& record) {
    const SourceTree* source = Next();
    if (!source) return;
    Named named = ReadNamed(*source);
    bool isShared = TakeWord(named.m_sName, {"shared"}) == 0;
    auto& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.Find(HashOfName(named.m_sName));
    if (!type) Fail("no entity class is called \"" + named.m_sName + "\"");
    using enum ECClassRef::Use;
    record = {!isShared ? Own : named.m_pxValues ? ChangeShared : Shared, registry.CreateDefault(*type)};
    Push(named.m_pxValues);
    record.m_pxValues->Fields(*this);
    Pop();
}

void RecordSource::RowClass(ECRowClass& header) {
    std::string name;
    if (!Take(name, "name")) return;
    header.m_eUse = TakeWord(name, {"shared"}) == 0 ? ECRowClass::Use::Shared : ECRowClass::Use::Own;
    header.m_pxClass = CECEntityClassRegistry::Get().Find(HashOfName(name));
    if (!header.m_pxClass) Fail("no entity class is called \"" + name + "\"");
}

void RecordSource::RowValues(const ECRowClass& header, ECRowValues& values) {
    if (header.m_eUse != ECRowClass::Use::Own) return;
    values.m_pxValues = CECEntityClassRegistry::Get().CreateDefault(*header.m_pxClass);
    Push(Next());
    values.m_pxValues->Fields(*this);
    Pop();
}

void RecordSource::Actions(CVActionList& actions) {
    const SourceTree* source = Next();
    if (!source) return;
    if (!IsRow(source)) FailKind(*source, "row of actions");
    for (const SourceTree& step : source->m_axItems) {
        Named named = ReadNamed(step);
        const CVScriptFunctionEntry* function = CVScriptTables::Get().FindAction(CVScriptTables::NameOf(named.m_sName));
        if (!function) Fail("no action is called \"" + named.m_sName + "\"");
        auto entry = CVMakeCall<CVActionListEntry>(*function);
        Push(named.m_pxValues);
        entry->m_xTiming.Fields(*this);
        entry->Fields(*this);
        Pop();
        actions.m_apxEntries.push_back(entry);
    }
}

void RecordSource::Conditions(CVConditionTree& tree) {
    const SourceTree* source = Next();
    if (source) ReadConditions(*source, tree);
}

void RecordSource::ReadConditions(const SourceTree& source, CVConditionTree& tree) {
    if (!IsRow(&source)) return tree.m_axItems.push_back(ReadCondition(source));
    for (const SourceTree& condition : source.m_axItems) tree.m_axItems.push_back(ReadCondition(condition));
}

CVConditionTreeItem RecordSource::ReadCondition(const SourceTree& source) {
    Named named = ReadNamed(source);
    std::string name = named.m_sName;
    CVConditionTreeItem item;
    item.m_xOutput.m_iOutput = 1 + TakeWord(name, {"not", "begins", "ends"});  // as CVConditionOutput::Mode
    int32_t joint = TakeWord(name, {"all", "any", "none", "one", "more than", "fewer than", "exactly"});
    if (joint < 0) {
        item.m_pxCondition = ReadTest(name, named.m_pxValues);
        return item;
    }
    item.m_iKind = CVConditionTreeItem::Group;
    item.m_pxGroup = new CVConditionTree;
    item.m_pxGroup->m_iOperator = joint;
    bool hasNumber = YAML::convert<int32_t>::decode(YAML::Node(name), item.m_pxGroup->m_iNumber);
    if (hasNumber != (joint >= CVConditionTree::MoreThan)) Fail("\"" + named.m_sName + "\" is no condition");
    if (!named.m_pxValues) Fail("the conditions are missing here");
    ReadConditions(*named.m_pxValues, *item.m_pxGroup);
    return item;
}

Ref<CVConditionParms> RecordSource::ReadTest(const std::string& name, const SourceTree* values) {
    const CVScriptFunctionEntry* function = CVScriptTables::Get().FindCondition(CVScriptTables::NameOf(name));
    if (!function) Fail("no condition is called \"" + name + "\"");
    auto test = CVMakeCall<CVConditionParms>(*function);
    Push(values);
    test->Fields(*this);
    Pop();
    return test;
}

// Gives each row of a table the class that the table names once.
void NameRows(SourceTree& tree) {
    for (SourceTree& item : tree.m_axItems) NameRows(item);
    const SourceTree* keyword = tree.Find("keyword");
    if (!keyword || keyword->m_sText != "datatable") return;
    auto type = std::ranges::find(tree.m_axItems, "rowClass", &SourceTree::m_sKey);
    if (type == tree.m_axItems.end()) return;
    std::string name = type->m_sText;
    tree.m_axItems.erase(type);
    auto rows = std::ranges::find(tree.m_axItems, "rows", &SourceTree::m_sKey);
    if (rows == tree.m_axItems.end()) return;
    for (SourceTree& row : rows->m_axItems) {
        row.m_sKey = name;
        row = {row.m_sFile, row.m_iLine, SourceTree::Kind::Block, {}, {}, {row}};
    }
}

// Puts a rotation in place of the degrees on the compass.
void TurnHeadings(SourceTree& tree) {
    for (SourceTree& item : tree.m_axItems) TurnHeadings(item);
    if (tree.m_sKey != "placement" && tree.m_sKey != "offset") return;
    for (SourceTree& entry : tree.m_axItems) {
        float degrees = 0;
        if (entry.m_sKey != "facing") continue;
        if (!entry.Get(degrees)) FailAt(entry.m_sFile, entry.m_iLine, "\"" + entry.m_sText + "\" is no number");
        float half = degrees * qmPi / 360;
        SourceTree number = entry;
        entry.m_sKey = "rotation", entry.m_eKind = SourceTree::Kind::Row;
        for (float part : {0.0f, std::sin(half), 0.0f, std::cos(half)}) {
            number.m_sText = std::to_string(part);
            entry.m_axItems.push_back(number);
        }
    }
}

// ---- Movements

// Nodes of a model have those of its file "animData", or else those of its first mesh.
const SourceTree* FindMoves(const SourceTree& node) {
    if (const SourceTree* moves = node.Find("animData")) return moves;
    const SourceTree* meshes = node.Find("meshes");
    return meshes && !meshes->m_axItems.empty() ? meshes->m_axItems[0].Find("name") : nullptr;
}

void CollectMoves(const SourceTree& tree, std::map<uint32_t, std::string>& models) {
    for (const SourceTree& item : tree.m_axItems) CollectMoves(item, models);
    const SourceTree *name = tree.Find("name"), *moves = FindMoves(tree);
    if (name && moves) models[HashOfName(name->m_sText)] = moves->m_sText;
}

void MentionMovements(const SourceTree& tree, const std::map<uint32_t, std::string>& models,
                      std::vector<Mention>& mentions) {
    for (const SourceTree& item : tree.m_axItems) MentionMovements(item, models, mentions);
    auto mention = [&](const SourceTree* movement, const std::string& model) {
        if (movement)
            mentions.push_back({movement->m_sText, movement->m_sFile, movement->m_iLine, Mention::Movement, model});
    };
    if (const SourceTree* moves = FindMoves(tree)) mention(tree.Find("startAnimation"), moves->m_sText);
    const SourceTree* node = tree.m_sKey == "vaPlayAnim" ? tree.Find("node") : nullptr;
    const auto model = node ? models.find(HashOfName(node->m_sText)) : models.end();
    if (model != models.end()) mention(tree.Find("animation"), model->second);
}

}  // namespace

void ReadRecordSource(const std::string& file, const YAML::Node& source, CVMember record,
                      std::vector<Mention>& mentions) {
    // As if it were the only member of a row.
    SourceTree row{file, 1, SourceTree::Kind::Row, {}, {}, {ReadSourceTree(file, source)}};
    MakeNavMeshes(row);
    NameRows(row);
    MakeTalks(row);
    TurnHeadings(row);
    std::map<uint32_t, std::string> models;
    CollectMoves(row, models);
    MentionMovements(row, models, mentions);
    RecordSource reader(row, mentions);
    reader.Push(&row);
    reader("", {record});
    reader.Pop();
}
