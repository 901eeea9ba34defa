/*
 * Finds a rumble pattern by name among the rows of the manager's table and plays it on pad 0,
 * provided that progress exists and has rumble turned on.
 */
#include "Game/Common/Rumble.h"

#include "Game/Progress/Progress.h"
#include "Quessa/Input/Rumble.h"

// Rows of another type are skipped, and of two rows with the same name the first one wins.
const CRumblePattern* CRumbleManager::FindPattern(Name name) const {
    for (const Ref<CECEntityClass>& row : m_apxRows) {
        const auto* pattern = dynamic_cast<const CECRumbleManagerDTHeader*>(row.Get());
        if (pattern && Name(pattern->m_sName) == name) return &pattern->m_xPattern;
    }
    return nullptr;
}

void CRumbleManager::StopAll() {
    qiResetPad(-1);
}

void CRumbleManager::Unresolve() {
    StopAll();
    CVWorldNodeDataTable::Unresolve();
}

void CPlayRumble(Name name) {
    if (!CProgress::Find() || !CProgress::Get().GetRumbleSetting()) return;
    const CRumblePattern* found = CRumbleManager::Find() ? CRumbleManager::Get().FindPattern(name) : nullptr;
    if (!found) return;
    const CRumblePattern& pattern = *found;
    const int rise = int8_t(pattern.m_iRise);  // 255 is -1, for half of what is left
    // Shares above the whole play nothing: a rise of 60 and a hold of 50 make 110. With a rise of
    // -1 even a hold of 100 passes, as 99.
    if (rise + pattern.m_iHold > 100) return;
    qiAddRumbleEffect(0, {.m_iStrength = pattern.m_iStrength,
                          .m_iDuration = pattern.m_iTime,
                          .m_iDelay = pattern.m_iDelay,
                          .m_iAttackPercent = rise,
                          .m_iSustainPercent = pattern.m_iHold,
                          .m_eWaveform = qiWaveform(pattern.m_iWave)});
}
