/*
 * Lets other code start, stop and ask about speech without knowing whether there is a voice
 * manager. While there is none, nothing is played and the queries answer false or CNoVoiceLine.
 * Lines can also be chosen by category from a data table.
 */
#include "Game/Common/Speech.h"

#include "Game/Common/VoiceManager.h"
#include "Quessa/Kernel/Random.h"

bool CPlayVoiceLine(int line, const CSpeechOptions& options) {
    CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->QueueLine(line, options);
}

// The lines keep the order of the table, on which the numbers in CPickVoiceLine depend. A null
// list, or a node that is no data table, gives an empty result.
std::vector<int> CListVoiceLines(const CVWorldNode* list, int category) {
    std::vector<int> lines;
    const auto* table = dynamic_cast<const CVWorldNodeDataTable*>(list);
    if (!table) return lines;
    for (const Ref<CECEntityClass>& entry : table->m_apxRows) {
        const auto* row = dynamic_cast<const CECVoiceListDTHeader*>(entry.Get());
        if (row && row->m_iCategory == category) lines.push_back(row->m_iLine);
    }
    return lines;
}

size_t CCountVoiceLines(const CVWorldNode* list, int category) {
    return CListVoiceLines(list, category).size();
}

int CPickVoiceLine(const CVWorldNode* list, int category, size_t number) {
    const std::vector<int> lines = CListVoiceLines(list, category);
    // Numbers count from 0 within the category: of three lines, 2 is the last, and 3 gives
    // CNoVoiceLine.
    return number < lines.size() ? lines[number] : CNoVoiceLine;
}

bool CPlayRandomVoiceLine(const CVWorldNode* list, int category, const CSpeechOptions& options) {
    const std::vector<int> lines = CListVoiceLines(list, category);
    // The check for emptiness must stay in front, since a remainder by 0 is undefined. The cast
    // keeps a negative random number from becoming a negative index.
    return !lines.empty() && CPlayVoiceLine(lines[size_t(qkRandom()) % lines.size()], options);
}

int CGetPlayingLine() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices ? voices->GetPlayingLine() : CNoVoiceLine;
}
bool CIsSpeaking() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->IsBusy();
}
void CStopSpeech(bool withQueue) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->Stop(withQueue);
}
void CFlushSpeechQueue() {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->FlushCallbacks();
}
void CSilence(const CVWorldNode& speaker) {
    CVoiceManager* voices = CVoiceManager::Find();
    // While somebody else is the speaker nothing stops, so his line isn't cut off.
    if (voices && voices->GetSpeaker() == &speaker) voices->Stop(true);
}
void CSetSeasonSubtitles(Name table) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->m_xSeasonTexts = table;
}
