/*
 * Keeps actions and conditions in two separate tables, filled when the object is made, and finds
 * their entries by a name without spaces.
 */
#include "Veltra/Records/ScriptTables.h"

#include "Veltra/Records/EngineFunctions.h"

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

// A name that is already in the chosen table keeps its first entry, since emplace doesn't
// overwrite.
void CVScriptTables::Add(const CVScriptFunctionEntry& function, bool isAction) {
    (isAction ? m_axActions : m_axConditions).emplace(NameOf(function.m_xInfo.m_sName), function);
}

Name CVScriptTables::NameOf(std::string_view function) {
    // "Play Sound" and "PlaySound" give the same name.
    std::string solid(function);
    std::erase(solid, ' ');
    return Name(solid);
}

const CVScriptFunctionEntry* CVScriptTables::Find(const Table& table, Name name) {
    auto place = table.find(name);
    return place == table.end() ? nullptr : &place->second;
}
