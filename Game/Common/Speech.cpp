#include "Game/Common/Speech.h"

bool CSay(int, const CSpeechOptions&) {
    return false;
}
bool CSayAny(const CVWorldNode&, int, const CSpeechOptions&) {
    return false;
}
void CStopSpeech(bool) {}
bool CIsSpeaking() {
    return false;
}
