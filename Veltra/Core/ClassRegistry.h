// Creates modes, cameras, contexts and controllers by class name.
#pragma once

#include <unordered_map>

#include "Veltra/Core/NamedObject.h"
#include "Veltra/Core/Singleton.h"

class CVClassRegistry : public CVSingleton<CVClassRegistry> {
public:
    using Factory = Ref<CVNamedObject> (*)();

    // A second registration of a name replaces the first: so the game puts its classes in place of the engine's.
    void Register(std::string_view name, Factory factory) { m_axFactories[qkStringCRCNoCase(name)] = factory; }
    template <class T>
    void Register(std::string_view name) {
        Register(name, [] { return Ref<CVNamedObject>(new T); });
    }

    // Null for a name that nobody registered.
    Ref<CVNamedObject> Create(std::string_view name) const { return CreateByHash(qkStringCRCNoCase(name)); }
    Ref<CVNamedObject> CreateByHash(uint32_t nameHash) const {
        auto place = m_axFactories.find(nameHash);
        return place == m_axFactories.end() ? nullptr : place->second();
    }
    // Or one that is not a T.
    template <class T>
    Ref<T> Create(std::string_view name) const {
        return RefCast<T>(Create(name));
    }

private:
    std::unordered_map<uint32_t, Factory> m_axFactories;  // by name hash
};
