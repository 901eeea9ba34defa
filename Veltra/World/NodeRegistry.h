// What a world template can be made of: each kind of node by its keyword, and named classes that take its place.
#pragma once

#include <unordered_map>

#include "Veltra/Core/Singleton.h"
#include "Veltra/World/Node.h"

struct CVNodeClass {
    const CVRecordType* m_pxRecord;  // null: nodes of the class have none
    std::unique_ptr<CVWorldNode> (*m_fnCreateNode)();

    // A record with its defaults, or null when the class has none.
    Ref<CVNodeRecord> MakeRecord() const {
        return m_pxRecord ? static_cast<CVNodeRecord*>(m_pxRecord->m_fnMake()) : nullptr;
    }
};

class CVWorldNodeRegistry : public CVSingleton<CVWorldNodeRegistry> {
public:
    CVWorldNodeRegistry();  // with the engine's own

    // A second registration of a name replaces the first: so the game puts its classes in place of the engine's. A
    // class that has no record says "using Record = void".
    template <class T>
    void RegisterKeyword(Name keyword) {
        m_axKeywords[keyword] = Describe<T>();
    }
    template <class T>
    void RegisterClass(ClassName name) {
        m_axClasses[name] = Describe<T>();
    }

    // The class of that keyword, or null.
    const CVNodeClass* FindKeyword(Name keyword) const { return Find(m_axKeywords, keyword); }
    const CVNodeClass* FindClass(ClassName name) const { return Find(m_axClasses, name); }

    // Makes a node from this record, or without one from the defaults of its class.
    static std::unique_ptr<CVWorldNode> CreateNode(const CVNodeClass& type, const Ref<CVNodeRecord>& record = nullptr);

private:
    template <class T>
    static CVNodeClass Describe() {
        CVNodeClass description{nullptr, [] { return std::unique_ptr<CVWorldNode>(new T); }};
        if constexpr (!std::is_void_v<typename T::Record>) description.m_pxRecord = &CVRecordTypeOf<typename T::Record>;
        return description;
    }
    template <class T>
    static const CVNodeClass* Find(const std::unordered_map<T, CVNodeClass>& classes, T name) {
        auto place = classes.find(name);
        return place == classes.end() ? nullptr : &place->second;
    }

    // Nodes point to these items, which the map never moves.
    std::unordered_map<Name, CVNodeClass> m_axKeywords;
    std::unordered_map<ClassName, CVNodeClass> m_axClasses;
};
