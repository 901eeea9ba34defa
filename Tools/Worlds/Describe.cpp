/*
 * Describes records as the text one would write for them, with their default values and a comment
 * on what may stand there. A describer takes the place of a reader or writer of fields: the record
 * hands it each member, and it builds a tree of names, values and comments that is printed at the
 * end. On top of it, a word is looked up among nodes, entity classes, actions and conditions.
 */
#include "Tools/Worlds/Describe.h"

#include <algorithm>
#include <iomanip>
#include <map>
#include <sstream>

#include "Tools/Worlds/Choices.h"
#include "Tools/Worlds/PlainName.h"
#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/ConditionTree.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/World/NodeRegistry.h"

namespace {

struct Described {
    std::string m_sName, m_sValue, m_sComment;
    std::vector<Described> m_axItems;
    bool m_bGroup = false;
};

class RecordDescriber : public CVFieldList {
public:
    std::string Print() const {
        std::string text;
        // The record itself is the first item of the top, and only its members are printed. It
        // must have been described before, or there is no first item.
        for (const Described& member : m_xTop.m_axItems[0].m_axItems) text += PrintLines(member, "  ");
        return text;
    }

protected:
    void Int(int32_t& value) override {
        // A kind holds for one number only, so it is set back here. A flag with a value other than
        // 0 and 1 is printed as a number.
        bool isFlag = std::exchange(m_eKind, CVKind::Int) == CVKind::Flag;
        if (isFlag && (value == 0 || value == 1)) return Add(value ? "yes" : "no");
        Add(std::to_string(value));
    }
    void Hash(uint32_t& value) override { Add(std::to_string(value)); }
    void Float(float& value) override {
        std::ostringstream text;
        text << value;
        Add(text.str());
    }
    // Without the quotes an empty text would read as no value at all.
    void Text(std::string& text, size_t) override { Add(text.empty() ? "\"\"" : text); }
    void Choice(int32_t& value, std::string_view names) override {
        Add(GetChoiceName(names, value), std::string(names));
    }
    void AnyName(Name& name) override { AddName(name); }
    void NodeClass(ClassName& name) override { AddName(name.GetHash()); }
    void BitSet(ECBitSet& set) override {
        std::string members;
        for (int member = 0; member < 32; ++member) {
            if (set.Has(member)) members += (members.empty() ? "" : ", ") + std::to_string(member);
        }
        Add("[" + members + "]", "numbers from 0 to 31");
    }
    void TextKey(ECTextRef& text) override { AddName(text.m_iKey, "key of a text, or [table, key]"); }
    void Node(ECNodeRef& node) override { AddName(node.m_iName, "name of a node"); }
    void Sector(ECSectorRef& sector) override { AddName(sector.m_iName, "name of a sector"); }
    void Resource(ECResourceRef& resource) override {
        // In the order of the resource kinds, which index it: a new kind needs its word here.
        const char* kinds[] = {"texture", "actor", "actor", "string table", "texture", "actor", "resource"};
        AddName(resource.m_iName, "name of a " + std::string(kinds[size_t(resource.m_eKind)]));
    }
    // This and the next six print a fixed form and don't look at the value they get.
    void Class(ECClassRef&) override { Add("\"\"", "an entity class, with its values"); }
    void RowClass(ECRowClass&) override { Add("\"\"", "an entity class, of which each item has values"); }
    void RowValues(const ECRowClass&, ECRowValues&) override { Add("{}"); }
    void Time(CVActionTime&) override { Add("0", "seconds, or \"30 frames\""); }
    void Actions(CVActionList&) override { Add("[]", "actions"); }
    void Condition(Ref<CVConditionParms>&) override { Add("[]", "a condition"); }
    void Conditions(CVConditionTree&) override { Add("[]", "conditions"); }

    void Kind(CVKind kind) override { m_eKind = kind; }
    void Enter() override {
        Add("");
        // The pointer stays good because the list that holds this group gets no further items
        // until Leave; meanwhile new ones go into the group itself.
        Described& group = GetGroup().m_axItems.back();
        group.m_bGroup = true;
        m_apxGroups.push_back(&group);
    }
    void Leave() override { m_apxGroups.pop_back(); }
    bool Present(bool present) override {
        m_sNext = present ? "" : "none unless it is written; ";
        // The answer depends on the depth and not on whether the part is there. So absent parts
        // can be shown too, but no longer once six groups are open.
        return m_apxGroups.size() < 6;
    }
    bool Switch(bool on) override {
        if (!on) m_sNext = "off unless it is written; ";
        return on;
    }
    // One shows what the others look like.
    int32_t Count(int32_t count) override { return std::max(count, 1); }
    int32_t ItemCount(int32_t count) override { return Count(count); }

private:
    Described& GetGroup() { return m_apxGroups.empty() ? m_xTop : *m_apxGroups.back(); }

    void Add(const std::string& value, const std::string& comment = "") {
        // What Present or Switch left behind goes in front of the comment and is used up. With no
        // comment to follow, the "; " at its end is cut off.
        std::string all = std::exchange(m_sNext, "") + comment;
        if (all.ends_with("; ")) all.resize(all.size() - 2);
        GetGroup().m_axItems.push_back({PlainName(GetMemberName()), value, all, {}});
    }

    // Nobody knows the text of a default's name; worlds may write its number as well.
    void AddName(uint32_t hash, const std::string& comment = "") {
        std::ostringstream text;
        // Always eight digits, so 255 becomes 0x000000ff. A hash of 0 stands for no name and is
        // printed as an empty text.
        text << "0x" << std::hex << std::setfill('0') << std::setw(8) << hash;
        Add(hash == 0 ? "\"\"" : text.str(), comment);
    }

    // The items of a row are all called like the row.
    static bool IsRow(const Described& group) {
        // The first item is enough to tell. A group without items counts as a row, so it prints as
        // [].
        return group.m_axItems.empty() || group.m_axItems[0].m_sName == group.m_sName;
    }
    static std::string PrintInline(const Described& item) {
        if (!item.m_bGroup) return item.m_sValue;
        std::string text;
        for (const Described& part : item.m_axItems)
            text += (text.empty() ? "" : ", ") + (IsRow(item) ? "" : part.m_sName + ": ") + PrintInline(part);
        return IsRow(item) ? "[" + text + "]" : "{" + text + "}";
    }
    static std::string PrintLines(const Described& item, const std::string& indent) {
        // Tries one line first. A group wider than 120 characters, not counting the comment, is
        // split into its members, two blanks further in, and each of them is tried again; a row
        // always stays on one line. Parts printed inside a line don't show their comments.
        std::string line = indent + item.m_sName + ": " + PrintInline(item);
        constexpr size_t Widest = 120;
        if (line.size() > Widest && item.m_bGroup && !IsRow(item)) {
            line = indent + item.m_sName + ":\n";
            for (const Described& part : item.m_axItems) line += PrintLines(part, indent + "  ");
            return line;
        }
        return line + (item.m_sComment.empty() ? "" : "  # " + item.m_sComment) + "\n";
    }

    Described m_xTop;  // holds the record
    std::vector<Described*> m_apxGroups;
    std::string m_sNext;  // belongs to the comment of the next value
    CVKind m_eKind = CVKind::Int;
};

// Letter case and blanks don't count.
std::string Fold(std::string text) {
    std::erase(text, ' ');
    // The parameter is unsigned because tolower must not get a negative value, which a char beyond
    // ASCII can be.
    std::ranges::transform(text, text.begin(), [](uint8_t c) { return char(std::tolower(c)); });
    return text;
}

}  // namespace

std::string DescribeRecord(CVMember record) {
    RecordDescriber describer;
    // The record enters as a group without a name, the one whose members Print shows.
    describer("", {record});
    return describer.Print();
}

std::string DescribeAll(const std::string& word) {
    std::map<std::string, std::string> found;  // by name
    auto add = [&](const char* kind, const std::string& name, CVRecord& record) {
        // The map sorts the descriptions by name and holds one for each, the last that was added.
        found[name] = std::string(kind) + " " + name + "\n" + DescribeRecord(record);
    };
    // Part of a name is enough.
    auto isMeant = [&](const std::string& name) { return Fold(name).find(Fold(word)) != std::string::npos; };

    // Nodes are asked for by the word as it was typed, not by isMeant. Those without a record have
    // nothing to describe.
    const CVNodeClass* node = CVWorldNodeRegistry::Get().FindKeyword(word);
    if (node && node->m_pxRecord) add("node", word, *node->MakeRecord());
    auto& classes = CECEntityClassRegistry::Get();
    for (const auto& [hash, type] : classes.GetClasses()) {
        if (isMeant(type.m_xInfo.m_sName)) add("entity class", type.m_xInfo.m_sName, *classes.CreateDefault(type));
    }
    for (const auto& [hash, function] : CVScriptTables::Get().GetActions()) {
        // A call is made for the function just to have a record with its default values;
        // conditions below do the same.
        if (isMeant(function.m_xInfo.m_sName))
            add("action", function.m_xInfo.m_sName, *CVMakeCall<CVActionListEntry>(function));
    }
    for (const auto& [hash, function] : CVScriptTables::Get().GetConditions()) {
        if (isMeant(function.m_xInfo.m_sName))
            add("condition", function.m_xInfo.m_sName, *CVMakeCall<CVConditionParms>(function));
    }
    std::string text;
    for (const auto& [name, description] : found) text += description + "\n";
    return text.empty() ? "nothing is called \"" + word + "\"\n" : text;
}
