// Records of a world template are plain structs that name their members once, in the order of their tokens:
//
//     struct CECCursor : CECEntityClass {
//         ECNodeRef m_pxButtonManager;
//         float m_fSpeed = 5;
//         void Fields(CVFieldList& list) override { LIST(m_pxButtonManager, m_fSpeed); }
//     };
//
// Whatever is done with a record (reading, writing, linking, acquiring, describing) is a walk along that list.
#pragma once

#include <concepts>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Display/Colour.h"
#include "Quessa/Maths/Vector.h"
#include "Veltra/Core/Ref.h"
#include "Veltra/Records/Choice.h"
#include "Veltra/Records/Members.h"

class CVActionList;
class CVFieldList;
struct CVActionTime;
struct CVConditionParms;
struct CVConditionTree;
struct ECClassRef;
struct ECNodeRef;
struct ECResourceRef;
struct ECRowClass;
struct ECRowValues;
struct ECSectorRef;

#define LIST(...) list(#__VA_ARGS__, {__VA_ARGS__})

// A member of a record, whatever its type. (One function for each type of member, not for each record: there are
// hundreds of records.)
class CVMember {
public:
    template <class T>
    requires(!std::same_as<T, CVMember>) CVMember(T& member);

private:
    friend class CVFieldList;

    void* m_pxMember;
    void (*m_fnWalk)(CVFieldList& list, void* member);
};

// What kind of member a record has, with the codes that its schema is made of.
enum class CVKind : uint8_t {
    Int,  // numbers and choices
    Float,
    Flag,
    Int8,  // these five are amounts, which can lie between two others
    UInt8,
    Int16,
    UInt16,
    Int32,
    Text32,  // so many letters, or the name of such a text
    Text64,
    Text128,
    Name = 12,
    Node,
    Hash,
    Resource,
    Colour,
    Vector,
    Class = 24,
    TextKey,
    BitSet,
    Actions,
    Heading,
};

class CVFieldList {
public:
    virtual ~CVFieldList() = default;

    // Called through LIST, which adds the members' names for whoever describes records. Members that a record holds
    // only sometimes stand behind an "if", in a LIST of their own.
    void operator()(const char* names, std::initializer_list<CVMember> members);

    // A row whose number of items stands elsewhere in the record.
    template <class T>
    void Items(const char* name, std::vector<T>& items, int32_t& count);

    // The items of the rows from here on have values of this class, which stands once in front of them all.
    void RowsOf(const ECRowClass& header) { m_pxRowClass = &header; }

    // A member that counts in a record's schema, but has no token.
    void Heading() { Kind(CVKind::Heading); }

    // Ends the walk: the rest of the record cannot be read, as when it begins with an unknown class.
    virtual void Reject(const char* /*why*/) {}

protected:
    // A walk overrides the kinds that concern it. All come down to the first four.
    virtual void Int(int32_t&) {}
    virtual void Hash(uint32_t&) {}
    virtual void Float(float&) {}
    virtual void Text(std::string&, size_t /*size, with the end; 0: any*/) {}

    virtual void AnyName(Name& name) { HashOf(name); }
    virtual void NodeClass(ClassName& name) { HashOf(name); }
    virtual void BitSet(ECBitSet& set);
    virtual void TextKey(ECTextRef& text);
    virtual void Node(ECNodeRef& node);
    virtual void Sector(ECSectorRef& sector);
    virtual void Resource(ECResourceRef& resource);
    virtual void Class(ECClassRef&) {}
    virtual void RowClass(ECRowClass&) {}
    virtual void RowValues(const ECRowClass& /*header*/, ECRowValues&) {}
    virtual void Time(CVActionTime& time);
    virtual void Actions(CVActionList&) {}
    virtual void Choice(int32_t& number, std::string_view /*names*/) { Int(number); }
    virtual void Condition(Ref<CVConditionParms>&) {}
    virtual void Conditions(CVConditionTree& tree);

    virtual void Enter() {}  // the members of a block or the items of a row follow
    virtual void Leave() {}
    virtual bool Present(bool present);     // before something that need not be there
    virtual bool Switch(bool on);           // before a value that counts only while it is on
    virtual int32_t Count(int32_t count) {  // of a row, which says it itself
        Int(count);
        return count;
    }
    virtual int32_t ItemCount(int32_t count) { return count; }  // of a row whose number was walked before
    virtual void Kind(CVKind) {}
    virtual void Cut(int32_t /*number*/) {}  // a number of the template was too large for its member

    template <class T>
    void HashOf(T& name) {
        uint32_t hash = name.GetHash();
        Hash(hash);
        name = T::FromHash(hash);
    }

    // The name of the member that is being walked.
    std::string_view GetMemberName() const;

private:
    friend class CVMember;

    void Field(int32_t& choice) { Kind(CVKind::Int), Int(choice); }
    void Field(float& number) { Kind(CVKind::Float), Float(number); }
    void Field(Name& name) { Kind(CVKind::Name), AnyName(name); }
    void Field(ECLabel& name) { Kind(CVKind::Text32), AnyName(name); }
    void Field(ECTextName& name) { Kind(CVKind::Text128), AnyName(name); }
    void Field(ClassName& name) { Kind(CVKind::Text32), NodeClass(name); }
    void Field(ECEntityClassName& name) { Kind(CVKind::Class), AnyName(name); }
    void Field(ECNodeRef& node) { Kind(CVKind::Node), Node(node); }
    void Field(ECSectorRef& sector) { Kind(CVKind::Node), Sector(sector); }
    void Field(uint32_t& number) { Kind(CVKind::Hash), Hash(number); }
    void Field(ECResourceRef& resource) { Kind(CVKind::Resource), Resource(resource); }
    void Field(qColour& colour);
    void Field(qmVector& vector);
    void Field(ECTextRef& text) { Kind(CVKind::TextKey), TextKey(text); }
    void Field(ECBitSet& set) { Kind(CVKind::BitSet), BitSet(set); }
    void Field(CVActionTime& time) { Time(time); }
    void Field(CVActionList& actions) { Kind(CVKind::Actions), Actions(actions); }
    void Field(Ref<CVConditionParms>& condition) { Condition(condition); }
    void Field(CVConditionTree& tree) { Conditions(tree); }
    void Field(ECClassRef& record) { Class(record); }
    void Field(ECRowClass& header) { RowClass(header); }
    void Field(ECRowValues& values) { RowValues(*m_pxRowClass, values); }
    void Field(std::string& text) { Kind(CVKind::Text64), Text(text, 0); }

    template <ECNames Names>
    void Field(ECChoice<Names>& choice) {
        Kind(CVKind::Int), Choice(choice.m_iValue, Names);
    }
    template <size_t Size>
    void Field(ECText<Size>& text) {
        Kind(Size == 32 ? CVKind::Text32 : Size == 64 ? CVKind::Text64 : Size == 128 ? CVKind::Text128 : CVKind::Name);
        Text(text, Size);
    }
    template <std::integral T>  // bytes and other small numbers, most of them a yes or no
    void Field(T& flag) {
        int32_t number = flag;
        Kind(CVKind::Flag), Int(number);
        Store(flag, std::same_as<T, bool> ? number & 1 : number);
    }
    template <class T>
    void Field(ECAmount<T>& amount) {
        constexpr auto Smallest = sizeof(T) == 1 ? CVKind::Int8 : CVKind::Int16;
        Kind(sizeof(T) == 4 ? CVKind::Int32 : CVKind(int(Smallest) + std::unsigned_integral<T>));
        Part(amount.m_iValue);
    }
    template <class T>
    void Part(T& amount) {
        int32_t number = int32_t(amount);
        Int(number);
        Store(amount, number);
    }
    template <class T>
    void Store(T& value, int32_t number) {
        value = T(number);
        if (int32_t(value) != number) Cut(number);
    }

    template <class T>
    requires requires(T& block, CVFieldList& list) { block.Fields(list); }
    void Field(T& block) {
        Enter();
        block.Fields(*this);
        Leave();
    }
    template <class T, size_t N>
    void Field(T (&items)[N]) {
        Enter();
        for (T& item : items) Field(item);
        Leave();
    }
    template <class T>
    void Field(std::vector<T>& items) {
        Enter();
        WalkItems(items, Count(int32_t(items.size())));
        Leave();
    }
    template <class T>
    void Field(ECOverride<T>& member) {
        Kind(CVKind::Flag);
        member.m_bOn = Switch(member.m_bOn);
        Field(member.m_iValue);
    }
    template <class T>
    void Field(std::optional<T>& member) {
        if (!Present(member.has_value())) return member.reset();
        if (!member) member.emplace();
        Field(*member);
    }

    // The row grows item by item: a damaged count then meets the end of the data before that of the memory.
    template <class T>
    void WalkItems(std::vector<T>& items, int32_t count) {
        if (items.size() > size_t(count)) items.resize(size_t(count));
        for (int32_t i = 0; i < count; ++i) {
            if (size_t(i) == items.size()) items.emplace_back();
            Field(items[size_t(i)]);
        }
    }

    const char* m_sNames = "";
    size_t m_iMember = 0;
    const ECRowClass* m_pxRowClass = nullptr;
};

template <class T>
requires(!std::same_as<T, CVMember>) CVMember::CVMember(T& member)
    : m_pxMember(&member), m_fnWalk([](CVFieldList& list, void* member) { list.Field(*static_cast<T*>(member)); }) {}

template <class T>
void CVFieldList::Items(const char* name, std::vector<T>& items, int32_t& count) {
    m_sNames = name, m_iMember = 0;
    Enter();
    WalkItems(items, count = ItemCount(count));
    Leave();
}
