#include "Game/Common/Rumble.h"

#include "Game/Common/CommonWorld.h"
#include "Game/Common/RumbleRecords.h"
#include "Quessa/Input/Rumble.h"
#include "Veltra/World/Nodes/DataTable.h"

static const CECRumbleManagerDTHeader* FindPattern(Name name) {
    CGameMode_CommonWorld* common = CGameMode_CommonWorld::Find();
    auto* table = common ? common->FindFirst<CVWorldNodeDataTable>(CECRumbleManager::Info) : nullptr;
    if (!table) return nullptr;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        auto* pattern = dynamic_cast<const CECRumbleManagerDTHeader*>(row.Get());
        if (pattern && Name(pattern->m_sName) == name) return pattern;
    }
    return nullptr;
}

void CPlayRumble(Name name) {
    if (!CProgress::Find() || !CProgress::Get().GetRumbleSetting()) return;
    const CECRumbleManagerDTHeader* row = FindPattern(name);
    if (!row) return;
    const CRumblePattern& pattern = row->m_xPattern;
    const int rise = int8_t(pattern.m_iRise);  // 255 is -1, for half of what is left
    if (rise + pattern.m_iHold > 100) return;
    qiAddRumbleEffect(0, {.m_iStrength = pattern.m_iStrength,
                          .m_iDuration = pattern.m_iTime,
                          .m_iDelay = pattern.m_iDelay,
                          .m_iAttackPercent = rise,
                          .m_iSustainPercent = pattern.m_iHold,
                          .m_eWaveform = qiWaveform(pattern.m_iWave)});
}

void CStopRumble() {
    qiResetPad(-1);
}
