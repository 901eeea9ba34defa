// Entity classes: records that configure the nodes of a world, and rows of the game's data tables. A template names one
// for nearly every node and says which values differ from its defaults.
#pragma once

#include <map>
#include <unordered_map>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Records/Record.h"

// Each class has one of its own, even when it adds no member to its parent.
struct ECInfo {
    int m_iType;  // 1 to 50: the engine's
    const char* m_sName;
    const char* m_sNodeClass;  // "": it configures none
    uint32_t m_iSchema;        // a hash over the kinds of its members
};

struct ECClass {
    const ECInfo& m_xInfo;
    const CVRecordType& m_xRecord;
};

struct CECEntityClass : CVRecord {
    const ECClass& GetClass() const { return *m_pxClass; }
    const ECInfo& GetInfo() const { return m_pxClass->m_xInfo; }

    // Takes the numbers that lie between those of two records of this class: at 0 the first one's.
    void Lerp(const CECEntityClass& from, const CECEntityClass& to, float t);

    // The class of node that this record asks for: the one in Info, unless a template names another.
    ClassName m_xNodeClass;

private:
    friend class CECEntityClassRegistry;

    const ECClass* m_pxClass = nullptr;
    bool m_bShared = false;
};

class CECEntityClassRegistry : public CVSingleton<CECEntityClassRegistry> {
public:
    template <class... Classes>
    void Register() {
        (Add({Classes::Info, CVRecordTypeOf<Classes>}), ...);
    }

    // The entity class of that name, or null.
    const ECClass* Find(Name name) const;

    // The one that configures nodes of this class, or null.
    const ECClass* FindForNode(ClassName nodeClass) const;

    // A new record of that class, with its defaults.
    Ref<CECEntityClass> CreateDefault(const ECClass& type) const;

    // The record that all nodes of a world share who need no values of their own. As it may name nodes, each world has
    // its own; without a world: the one that new worlds copy.
    Ref<CECEntityClass> GetShared(const ECClass& type, const CVNodeFinder* world);

    // Gives these values to all who share the record of their class, in every world.
    void ChangeShared(const CECEntityClass& values);
    void ForgetWorld(const CVNodeFinder& world);

    // The record for the copy of a node: the same one when it is shared, else a copy.
    static Ref<CECEntityClass> CloneOrShare(const Ref<CECEntityClass>& record);
    static Ref<CECEntityClass> Copy(const CECEntityClass& record);

    const std::unordered_map<Name, ECClass>& GetClasses() const { return m_axClasses; }

private:
    void Add(const ECClass& type);

    std::unordered_map<Name, ECClass> m_axClasses;
    std::unordered_map<ClassName, const ECClass*> m_apxForNodes;
    std::unordered_map<const ECClass*, std::map<const CVNodeFinder*, Ref<CECEntityClass>>> m_apxShared;
};

// How a record of a template names its entity class, with the values that it gives it.
struct ECClassRef {
    enum class Use { Shared, Own, ChangeShared };  // the numbers stand in templates

    Use m_eUse = Use::Own;
    Ref<CECEntityClass> m_pxValues;
    bool m_bMissing = false;  // the template names a class that doesn't exist

    // The entity class for the node that is made from this record, or null. Reading a template changes nothing; only
    // this puts values into a shared record.
    Ref<CECEntityClass> Take(const CVNodeFinder* world) const;
};

// The class of a whole row: it stands once in front, and each item has values of its own (CVFieldList::RowsOf).
struct ECRowClass {
    enum class Use { None, Shared, Own };  // shared: all items have the same, and none stands in the template

    Use m_eUse = Use::None;
    const ECClass* m_pxClass = nullptr;  // null: there is no such class
};

struct ECRowValues {
    Ref<CECEntityClass> m_pxValues;

    ECRowValues() = default;
    ECRowValues(ECRowValues&&) = default;
    ECRowValues(const ECRowValues& other) : m_pxValues(CECEntityClassRegistry::Get().CloneOrShare(other.m_pxValues)) {}
    ECRowValues& operator=(ECRowValues other) {
        m_pxValues = other.m_pxValues;
        return *this;
    }
};
