/*
 * Looks up strings in the common world's table and formats times and dates. Without that world or
 * its table both lookups give an empty string.
 */
#include "Game/Common/Texts.h"

#include "Game/Common/CommonWorld.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Modes/EngineObject.h"

static const CVStringTableResource* FindTexts() {
    const CGameMode_CommonWorld* common = CGameMode_CommonWorld::Find();
    return common ? common->GetTexts() : nullptr;
}

const std::u16string& CFindText(Name key, size_t following) {
    // Static, so that the reference returned stays valid after the call.
    static const std::u16string none;
    const CVStringTableResource* texts = FindTexts();
    return texts ? texts->GetString(key, following) : none;
}

std::u16string CFormatMinutesSeconds(int seconds) {
    // 125 seconds become 2:05. Minutes don't roll over into hours: 3600 seconds become 60:00.
    return qkSprintfWide(u"%d:%02d", seconds / 60, seconds % 60);
}

std::u16string CFormatDateTime(const Console::DateTime& time) {
    const bool isPAL = CVEngineObject::Get().m_bPAL;
    return qkSprintfWide(u"%02d/%02d/%04d %d:%02d:%02d", isPAL ? time.m_iDay : time.m_iMonth,
                         isPAL ? time.m_iMonth : time.m_iDay, time.m_iYear, time.m_iHour, time.m_iMinute,
                         time.m_iSecond);
}

std::u16string CFindOptionalText(Name key) {
    const CVStringTableResource* texts = FindTexts();
    // FindString can give null, which ends here as an empty string.
    const std::u16string* text = texts ? texts->FindString(key) : nullptr;
    return text ? *text : std::u16string();
}
