/*
 * Logs what can't be found, with readable text where there is some. CVRememberNames fills the
 * table that CVLogMissing consults, so it has to come first: a thing already logged as a number
 * isn't logged again.
 */
#include "Veltra/Resources/Missing.h"

#include <set>
#include <unordered_map>

#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/ResourceManager.h"

static std::unordered_map<Name, std::string> s_asNames;

void CVRememberNames(const std::vector<std::string>& names) {
    for (const std::string& name : names) s_asNames.emplace(Name(name), name);
}

void CVLogMissing(const char* kind, Name name) {
    static std::set<std::pair<std::string, uint32_t>> s_axLogged;
    // Kind and hash count together, so one name can be logged both as a texture and as a sound. A
    // name of 0 is skipped.
    if (!name || !s_axLogged.emplace(kind, name.GetHash()).second) return;
    auto known = s_asNames.find(name);
    const char* text = known != s_asNames.end() ? known->second.c_str() : name.GetLiteral();
    if (text) return qkPrintf("Missing: %s \"%s\"\n", kind, text);
    qkPrintf("Missing: %s 0x%08x\n", kind, name.GetHash());
}

void CVLogMissingResources(const CVMode& owner) {
    // Indexed by the value of CVResourceType, so the order must follow that enum. Types past the
    // end are passed over.
    constexpr const char* Kinds[] = {"texture", "actor",          "sample",       "font",           "texts", "picture",
                                     "set",     "collision mesh", "stream",       "lip movement",   "mesh",  "world",
                                     "sounds",  "sound",          "light matrix", "simulation data"};
    CVResourceManager::Get().ForEachOf(owner, [&](const CVResource& resource) {
        auto kind = size_t(resource.GetType());
        if (kind < std::size(Kinds) && resource.IsMissing()) CVLogMissing(Kinds[kind], resource.GetId());
    });
}
