#include "Veltra/Resources/Missing.h"

#include <set>
#include <unordered_map>

#include "Quessa/Kernel/Log.h"
#include "Veltra/Resources/ResourceManager.h"

static std::unordered_map<uint32_t, std::string> s_asNames;

void CVRememberNames(const std::vector<std::string>& names) {
    for (const std::string& name : names) s_asNames.emplace(qkStringCRCNoCase(name), name);
}

void CVLogMissing(const char* kind, uint32_t nameHash) {
    static std::set<std::pair<std::string, uint32_t>> s_axLogged;
    if (nameHash == 0 || !s_axLogged.emplace(kind, nameHash).second) return;
    auto name = s_asNames.find(nameHash);
    if (name != s_asNames.end()) return qkPrintf("Missing: %s \"%s\"\n", kind, name->second.c_str());
    qkPrintf("Missing: %s 0x%08x\n", kind, nameHash);
}

void CVLogMissingResources(const CVMode& owner) {
    constexpr const char* Kinds[] = {"texture", "actor",          "sample",       "font",           "texts", "picture",
                                     "set",     "collision mesh", "stream",       "lip movement",   "mesh",  "world",
                                     "sounds",  "sound",          "light matrix", "simulation data"};
    CVResourceManager::Get().ForEachOf(owner, [&](const CVResource& resource) {
        auto kind = size_t(resource.GetType());
        if (kind < std::size(Kinds) && resource.IsMissing()) CVLogMissing(Kinds[kind], resource.GetNameHash());
    });
}
