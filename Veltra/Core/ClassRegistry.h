// Creates modes, cameras, contexts and controllers by class name.
#pragma once

#include <unordered_map>

#include "Veltra/Core/NamedObject.h"
#include "Veltra/Core/Singleton.h"

class CVClassRegistry : public CVSingleton<CVClassRegistry> {
public:
    using Factory = Ref<CVNamedObject> (*)();

    // A second registration of a name replaces the first: so the game puts its classes in place of the engine's.
    void Register(Name name, Factory factory) { m_axFactories[name] = factory; }
    template <class T>
    void Register(Name name) {
        Register(name, [] { return Ref<CVNamedObject>(new T); });
    }

    bool Has(Name name) const { return m_axFactories.contains(name); }

    // Null for a name that nobody registered.
    Ref<CVNamedObject> Create(Name name) const {
        auto place = m_axFactories.find(name);
        return place == m_axFactories.end() ? nullptr : place->second();
    }
    // Null also when the class of that name is no T.
    template <class T>
    Ref<T> Create(Name name) const {
        return RefCast<T>(Create(name));
    }

private:
    std::unordered_map<Name, Factory> m_axFactories;
};
