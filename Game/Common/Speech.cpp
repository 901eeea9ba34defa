#include "Game/Common/Speech.h"

#include <array>

#include "Game/Common/VoiceManager.h"
#include "Quessa/Kernel/Random.h"

bool CSay(int line, const CSpeechOptions& options) {
    CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->Say(line, options);
}

std::vector<int> CListLines(const CVWorldNode& list, int category) {
    std::vector<int> lines;
    const auto* table = dynamic_cast<const CVWorldNodeDataTable*>(&list);
    if (!table) return lines;
    for (const Ref<CECEntityClass>& entry : table->m_apxRows) {
        const auto* row = dynamic_cast<const CECVoiceListDTHeader*>(entry.Get());
        if (row && row->m_iCategory == category) lines.push_back(row->m_iLine);
    }
    return lines;
}

bool CSayAny(const CVWorldNode& list, int category, const CSpeechOptions& options) {
    static std::array<int, 3> s_aiLast;  // the newest first: nobody repeats these who has anything else to say
    std::vector<int> lines = CListLines(list, category);
    if (lines.empty()) return false;
    for (int line : s_aiLast) {
        if (lines.size() > 1) std::erase(lines, line);
    }
    const int line = lines[size_t(qkRandom()) % lines.size()];
    s_aiLast = {line, s_aiLast[0], s_aiLast[1]};
    return CSay(line, options);
}

bool CSayListed(const ECNodeRef& list, int category, size_t number, const CSpeechOptions& options) {
    std::vector<int> lines = list ? CListLines(*list.Get(), category) : std::vector<int>();
    return number < lines.size() && CSay(lines[number], options);
}

void CStopSpeech(bool withQueue) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->Stop(withQueue);
}
void CDropWaitingLines() {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->DropWaiting();
}
void CSilence(const CVWorldNode& speaker) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->Silence(speaker);
}
void CHushRemarks(const CVWorldNode& speaker) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->HushRemarks(speaker);
}
void CSetSeasonSubtitles(Name table) {
    if (CVoiceManager* voices = CVoiceManager::Find()) voices->m_xSeasonTexts = table;
}
Name CGetSubtitle(int line) {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices ? voices->GetSubtitle(line) : Name();
}
int CGetSpokenLine() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices ? voices->GetLine() : CNoVoiceLine;
}
bool CIsSpeaking() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->IsBusy(true);
}
bool CIsSpeakingInEarnest() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->IsBusy(false);
}
bool CIsSpeechShown() {
    const CVoiceManager* voices = CVoiceManager::Find();
    return voices && voices->IsTextShown();
}
