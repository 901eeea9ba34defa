#include "Tools/Worlds/RecordSource.h"

#include <set>
#include <stdexcept>

#include "Tools/Pack/PackageWriter.h"
#include "Veltra/Script/ActionList.h"
#include "Veltra/Script/ConditionTree.h"
#include "Veltra/World/EntityClass.h"
#include "Veltra/World/ResourceRef.h"

namespace {

// "m_apxGuessSlot" is "guessSlot" to those who write worlds.
std::string PlainName(std::string_view member) {
    if (member.starts_with("m_")) member.remove_prefix(2);
    while (!member.empty() && std::islower(uint8_t(member[0]))) member.remove_prefix(1);
    std::string name(member);
    if (!name.empty()) name[0] = char(std::tolower(uint8_t(name[0])));
    return name;
}

const YAML::Node s_xNothing(YAML::NodeType::Undefined);

// Nodes are handles into the document: assigning one would change the document, so they are only copied.
class RecordSource : public CVFieldList {
public:
    RecordSource(const std::string& file, std::vector<NodeMention>& mentions) : m_sFile(file), m_axMentions(mentions) {}

    void Push(const YAML::Node& source) { m_axBlocks.push_back({source, 0, {}}); }

    // Whatever nobody asked for is a slip of the pen.
    void Pop() {
        const Block& block = m_axBlocks.back();
        if (block.m_xSource.IsSequence() && block.m_iNext < block.m_xSource.size()) Fail("too many items");
        if (block.m_xSource.IsMap()) {
            for (const auto& entry : block.m_xSource) {
                if (block.m_asKnown.contains(entry.first.Scalar())) continue;
                m_iLine = entry.first.Mark().line + 1;
                Fail("nothing here is called \"" + entry.first.Scalar() + "\"");
            }
        }
        m_axBlocks.pop_back();
    }

    void Reject(const char* why) override { Fail(why); }

protected:
    void Int(int32_t& value) override {
        bool flag = value != 0;
        YAML::Node source = Next();
        if (!source.IsDefined() || YAML::convert<int32_t>::decode(source, value)) return;
        if (!YAML::convert<bool>::decode(source, flag)) FailKind(source, "number");
        value = flag;
    }
    void Hash(uint32_t& value) override { Take(value, "number"); }
    void Float(float& value) override { Take(value, "number"); }
    void Text(std::string& text, size_t size) override {
        Take(text, "text");
        if (size > 0 && text.size() >= size) Fail("the text is longer than " + std::to_string(size - 1));
    }
    void Name(Name& name) override {
        std::string text;
        if (Take(text, "name")) name = HashOfName(text);
    }
    void NodeClass(ClassName& name) override {
        std::string text;
        if (Take(text, "name")) name.m_iHash = qkStringCRC(text);
    }
    void BitSet(ECBitSet& set) override;
    void TextKey(ECTextRef& text) override;
    void Node(ECNodeRef& node) override { Mention(node.m_iName); }
    void Sector(ECSectorRef& sector) override { Mention(sector.m_iName); }
    void Resource(ECResourceRef& resource) override;
    void Time(CVActionTime& time) override;
    void Class(ECClassRef& record) override;
    void Actions(CVActionList& actions) override;
    void Conditions(CVConditionTree& tree) override;
    void Cut(int32_t number) override { Fail(std::to_string(number) + " does not fit"); }

    void Enter() override {
        YAML::Node source = Next();
        if (source.IsDefined() && source.IsScalar()) FailKind(source, "row or block of values");
        Push(source);
    }
    void Leave() override { Pop(); }
    bool Present(bool present) override {
        if (IsNone()) return Next(), false;
        return present || Look(PlainName(GetMemberName())).IsDefined();
    }
    bool Switch(bool on) override {
        m_bSwitchedOff = IsNone();
        return !m_bSwitchedOff && (on || Look(PlainName(GetMemberName())).IsDefined());
    }
    int32_t Count(int32_t count) override {
        const YAML::Node& source = m_axBlocks.back().m_xSource;
        return source.IsSequence() ? int32_t(source.size()) : count;
    }
    int32_t ItemCount(int32_t count) override { return Count(count); }

private:
    struct Block {
        const YAML::Node m_xSource;
        size_t m_iNext;
        std::set<std::string> m_asKnown;
    };

    // What the source says of the member that is due: by its name in a block, by its place in a row.
    YAML::Node Look(const std::string& name) const {
        const Block& block = m_axBlocks.back();
        if (block.m_xSource.IsSequence()) return block.m_xSource[block.m_iNext];
        return block.m_xSource.IsMap() ? block.m_xSource[name] : s_xNothing;
    }
    bool IsNone() const {
        const YAML::Node source = Look(PlainName(GetMemberName()));
        return source.IsDefined() && source.IsScalar() && source.Scalar() == "none";
    }
    YAML::Node Next() {
        Block& block = m_axBlocks.back();
        std::string name = PlainName(GetMemberName());
        const YAML::Node source = Look(name);
        bool isNew = !block.m_xSource.IsMap() || block.m_asKnown.insert(name).second;
        if (!isNew) Fail("two members are called \"" + name + "\"");
        ++block.m_iNext;
        if (std::exchange(m_bSwitchedOff, false) || !source.IsDefined()) return s_xNothing;
        m_iLine = source.Mark().line + 1;
        return source;
    }

    template <class T>
    bool Take(T& value, const char* kind) {
        YAML::Node source = Next();
        if (!source.IsDefined()) return false;
        if (!YAML::convert<T>::decode(source, value)) FailKind(source, kind);
        return true;
    }

    void Mention(Name& name) {
        std::string text;
        if (!Take(text, "name")) return;
        name = HashOfName(text);
        m_axMentions.push_back({text, m_iLine});
    }

    // "NAME" alone, or "NAME: {VALUES}".
    struct Named {
        std::string m_sName;
        const YAML::Node m_xValues;
    };
    Named ReadNamed(const YAML::Node& source) {
        m_iLine = source.Mark().line + 1;
        if (source.IsScalar()) return {source.Scalar(), s_xNothing};
        if (!source.IsMap() || source.size() != 1) Fail("a name with its values is missing here");
        m_iLine = source.begin()->first.Mark().line + 1;
        return {source.begin()->first.Scalar(), source.begin()->second};
    }

    void ReadConditions(const YAML::Node& source, CVConditionTree& tree);
    CVConditionTreeItem ReadCondition(const YAML::Node& source);
    Ref<CVConditionParms> ReadTest(const std::string& name, const YAML::Node& values);

    [[noreturn]] void FailKind(const YAML::Node& source, const char* kind) {
        Fail((source.IsScalar() ? "\"" + source.Scalar() + "\"" : "this") + " is no " + kind);
    }
    [[noreturn]] void Fail(const std::string& what) { FailAt(m_sFile, m_iLine, what); }

    std::string m_sFile;
    std::vector<NodeMention>& m_axMentions;
    std::vector<Block> m_axBlocks;
    int m_iLine = 1;
    bool m_bSwitchedOff = false;  // the value after the switch says nothing
};

// The members of the set, by number.
void RecordSource::BitSet(ECBitSet& set) {
    std::vector<int> members;
    if (!Take(members, "row of numbers")) return;
    set = {};
    for (int member : members) {
        if (member < 0 || member > 31) Fail("a set has the members 0 to 31");
        set.m_iBits |= 0x80000000u >> member;
    }
}

void RecordSource::TextKey(ECTextRef& text) {
    YAML::Node source = Next();
    if (!source.IsDefined()) return;
    std::vector<std::string> names;
    if (source.IsScalar()) names = {source.Scalar()};
    if (names.empty() && (!YAML::convert<std::vector<std::string>>::decode(source, names) || names.size() != 2)) {
        FailKind(source, "text's key, alone or after its table");
    }
    if (names.size() == 2) text.m_iTable = HashOfName(names[0]);
    text.m_iKey = HashOfName(names.back());
}

void RecordSource::Resource(ECResourceRef& resource) {
    YAML::Node source = Next();
    if (!source.IsDefined()) return;
    bool isPair = source.IsSequence() && source.size() == 2;
    if (!source.IsScalar() && !isPair) FailKind(source, "resource's name, alone or with its kind of package");
    resource.m_iName = HashOfName(isPair ? source[0].Scalar() : source.Scalar());
    int32_t package = int32_t(resource.m_eSource);
    if (isPair && !YAML::convert<int32_t>::decode(source[1], package)) FailKind(source[1], "number");
    resource.m_eSource = CVResourceSource(package);
}

// Seconds, or "30 frames".
void RecordSource::Time(CVActionTime& time) {
    YAML::Node source = Next();
    if (!source.IsDefined()) return;
    int end = 0;
    if (source.IsScalar()) std::sscanf(source.Scalar().c_str(), "%d frame%n", &time.m_iTime, &end);
    time.m_bFrames = end > 0;
    if (time.m_bFrames) return;
    float seconds = 0;
    if (!YAML::convert<float>::decode(source, seconds)) FailKind(source, "time");
    time.m_iTime = int32_t(std::lround(seconds * 1000));
}

void RecordSource::Class(ECClassRef& record) {
    YAML::Node source = Next();
    if (!source.IsDefined()) return;
    Named named = ReadNamed(source);
    auto& registry = CECEntityClassRegistry::Get();
    const ECClass* type = registry.Find(HashOfName(named.m_sName));
    if (!type) Fail("no entity class is called \"" + named.m_sName + "\"");
    record = {ECClassRef::Use::Own, registry.Create(*type)};
    Push(named.m_xValues);
    record.m_pxValues->Fields(*this);
    Pop();
}

void RecordSource::Actions(CVActionList& actions) {
    YAML::Node source = Next();
    if (!source.IsDefined()) return;
    if (!source.IsSequence()) FailKind(source, "row of actions");
    for (const YAML::Node& step : source) {
        Named named = ReadNamed(step);
        const CVScriptFunctionEntry* function =
            CVScriptTables::Get().FindAction(CVScriptTables::NameOf(named.m_sName));
        if (!function) Fail("no action is called \"" + named.m_sName + "\"");
        auto entry = CVMakeCall<CVActionListEntry>(*function);
        Push(named.m_xValues);
        entry->m_xTiming.Fields(*this);
        entry->Fields(*this);
        Pop();
        actions.m_apxEntries.push_back(entry);
    }
}

void RecordSource::Conditions(CVConditionTree& tree) {
    YAML::Node source = Next();
    if (source.IsDefined()) ReadConditions(source, tree);
}

void RecordSource::ReadConditions(const YAML::Node& source, CVConditionTree& tree) {
    if (!source.IsSequence()) return tree.m_axItems.push_back(ReadCondition(source));
    for (const YAML::Node& condition : source) tree.m_axItems.push_back(ReadCondition(condition));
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

CVConditionTreeItem RecordSource::ReadCondition(const YAML::Node& source) {
    Named named = ReadNamed(source);
    std::string name = named.m_sName;
    CVConditionTreeItem item;
    item.m_xOutput.m_iOutput = 1 + TakeWord(name, {"not", "begins", "ends"});  // as CVConditionOutput::Mode
    int32_t joint = TakeWord(name, {"all", "any", "none", "one", "more than", "fewer than", "exactly"});
    if (joint < 0) {
        item.m_pxCondition = ReadTest(name, named.m_xValues);
        return item;
    }
    item.m_iKind = CVConditionTreeItem::Group;
    item.m_pxGroup = new CVConditionTree;
    item.m_pxGroup->m_iOperator = joint;
    bool hasNumber = YAML::convert<int32_t>::decode(YAML::Node(name), item.m_pxGroup->m_iNumber);
    if (hasNumber != (joint >= CVConditionTree::MoreThan)) Fail("\"" + named.m_sName + "\" is no condition");
    ReadConditions(named.m_xValues, *item.m_pxGroup);
    return item;
}

Ref<CVConditionParms> RecordSource::ReadTest(const std::string& name, const YAML::Node& values) {
    const CVScriptFunctionEntry* function = CVScriptTables::Get().FindCondition(CVScriptTables::NameOf(name));
    if (!function) Fail("no condition is called \"" + name + "\"");
    auto test = CVMakeCall<CVConditionParms>(*function);
    Push(values);
    test->Fields(*this);
    Pop();
    return test;
}

}  // namespace

void ReadRecordSource(const std::string& file, const YAML::Node& source, CVMember record,
                      std::vector<NodeMention>& mentions) {
    RecordSource reader(file, mentions);
    // As if it were the only member of a row.
    YAML::Node row;
    row.push_back(source);
    reader.Push(row);
    reader("", {record});
    reader.Pop();
}

void FailAt(const std::string& file, int line, const std::string& what) {
    throw std::runtime_error(file + ":" + std::to_string(line) + ": " + what);
}
