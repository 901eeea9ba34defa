/*
 * Fills the tables of actions and conditions when constructed, and finds their entries by the hash
 * of their name.
 */
#include "Veltra/Script/ScriptTables.h"

#include "Veltra/Script/EngineFunctions.h"

CVScriptTables::CVScriptTables() {
    CVRegisterConditions(*this);
    CVRegisterCounterActions(*this);
    CVRegisterEffectActions(*this);
    CVRegisterMovementActions(*this);
    CVRegisterNodeActions(*this);
    CVRegisterOverlayActions(*this);
    CVRegisterPhysicsFunctions(*this);
    CVRegisterSoundActions(*this);
    CVRegisterViewActions(*this);
    CVRegisterWorldActions(*this);
}

// emplace keeps the first entry of a hash; a later function whose name hashes the same is dropped.
void CVScriptTables::Add(const CVScriptFunctionEntry& function, bool isAction) {
    (isAction ? m_axActions : m_axConditions).emplace(GetNameHash(function.m_xInfo.m_sName), function);
}

uint32_t CVScriptTables::GetNameHash(std::string_view name) {
    // Spaces don't count: "vf Node Exists" gets the hash of "vfNodeExists".
    std::string solid(name);
    std::erase(solid, ' ');
    return qkStringCRCNoCase(solid);
}

const CVScriptFunctionEntry* CVScriptTables::Find(const Table& table, uint32_t nameHash) {
    auto place = table.find(nameHash);
    return place == table.end() ? nullptr : &place->second;
}
