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

    // Templates may name another than the class's own.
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

    // Null for a name that no class has.
    const ECClass* Find(Name name) const;

    // A new one with its defaults.
    Ref<CECEntityClass> Create(const ECClass& type) const;

    // The one that all nodes of a world share who don't need values of their own. As it may name nodes, each world has
    // its own; without one it is what new worlds begin with.
    Ref<CECEntityClass> GetShared(const ECClass& type, const CVNodeFinder* world);
    void ChangeShared(const CECEntityClass& values);  // for all who share it, in every world
    void ForgetWorld(const CVNodeFinder& world);

    // For a node's copy: a shared record itself, of any other a copy.
    static Ref<CECEntityClass> CloneOrShare(const Ref<CECEntityClass>& record);

    const std::unordered_map<Name, ECClass>& GetClasses() const { return m_axClasses; }

private:
    void Add(const ECClass& type);
    static Ref<CECEntityClass> Copy(const CECEntityClass& record);

    std::unordered_map<Name, ECClass> m_axClasses;
    std::unordered_map<const ECClass*, std::map<const CVNodeFinder*, Ref<CECEntityClass>>> m_apxShared;
};

// How a record of a template names its entity class, with the values that it gives it.
struct ECClassRef {
    enum class Use { Shared, Own, ChangeShared };  // the numbers stand in templates

    Use m_eUse = Use::Own;
    Ref<CECEntityClass> m_pxValues;
    bool m_bMissing = false;  // the template names a class that doesn't exist

    // For the node that is made from the record. Null when it names none. Reading a template changes nothing; only
    // this puts values into a shared record.
    Ref<CECEntityClass> Take(const CVNodeFinder* world) const;
};

// The class of a whole row: it stands once in front, and each item has values of its own (CVFieldList::RowsOf).
struct ECRowClass {
    enum class Use { None, Shared, Own };  // shared: all items have the same, and none stands in the template

    Use m_eUse = Use::None;
    const ECClass* m_pxClass = nullptr;  // null: nobody knows it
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
