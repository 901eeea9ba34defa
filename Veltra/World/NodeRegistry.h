// What a world template can be made of: each kind of node by its keyword, and named classes that take its place.
#pragma once

#include <unordered_map>

#include "Veltra/Core/Singleton.h"
#include "Veltra/World/Node.h"

struct CVNodeClass {
    Ref<CVNodeRecord> (*m_fnMakeRecord)();  // null: nodes of the class have none
    std::unique_ptr<CVWorldNode> (*m_fnMakeNode)();
};

template <class T>
Ref<CVNodeRecord> CVMakeNodeRecord() {
    return new typename T::Record;
}

class CVNodeRegistry : public CVSingleton<CVNodeRegistry> {
public:
    CVNodeRegistry();  // with the engine's own

    // A second registration of a name replaces the first: so the game puts its classes in place of the engine's. A
    // class that has no record says "using Record = void".
    template <class T>
    void RegisterKeyword(std::string_view keyword) {
        m_axKeywords[qkStringCRCNoCase(keyword)] = Describe<T>();
    }
    template <class T>
    void RegisterClass(std::string_view className) {
        m_axClasses[qkStringCRC(className)] = Describe<T>();
    }

    // Null for a name that nobody registered. Classes are found only in their own letter case.
    const CVNodeClass* FindKeyword(std::string_view keyword) const {
        return Find(m_axKeywords, qkStringCRCNoCase(keyword));
    }
    const CVNodeClass* FindClass(uint32_t classHash) const { return Find(m_axClasses, classHash); }

    static std::unique_ptr<CVWorldNode> MakeNode(const CVNodeClass& type);

private:
    using Classes = std::unordered_map<uint32_t, CVNodeClass>;  // whose items stay where they are

    template <class T>
    static CVNodeClass Describe() {
        CVNodeClass description{nullptr, [] { return std::unique_ptr<CVWorldNode>(new T); }};
        if constexpr (!std::is_void_v<typename T::Record>) description.m_fnMakeRecord = CVMakeNodeRecord<T>;
        return description;
    }
    static const CVNodeClass* Find(const Classes& classes, uint32_t hash) {
        auto place = classes.find(hash);
        return place == classes.end() ? nullptr : &place->second;
    }

    Classes m_axKeywords, m_axClasses;
};
