/*
 * Carries out what scripts ask for about speech, help, seasons and fades, by passing their
 * parameters on to the game's own functions.
 */
#include "Game/Common/SpeechFunctions.h"

#include "Game/Common/Flow.h"
#include "Game/Common/Help.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Ids.h"
#include "Veltra/World/ScriptCall.h"

void PlayVoiceParms::Run() {
    // This has to come before the speaker is put into the options.
    CVFindScriptNode(m_pxSpeaker);
    CPlayVoiceLine(m_iLine, {.m_iPriority = m_iPriority, .m_xSpeaker = m_pxSpeaker, .m_bQueued = m_bQueued != 0});
}

void ClearVoiceQueueParms::Run() {
    CFlushSpeechQueue();
}

void StopVoiceParms::Run() {
    CStopSpeech();
}

bool IsVoicePlayingParms::Test() {
    return CGetPlayingLine() != CNoVoiceLine;
}

void OverrideContextHelpParms::Run() {
    CSetPersistentHelp(m_xHelp.m_iKey);
}

void GoToNextSeasonParms::Run() {
    if (CFlow* flow = CFlow::Find()) flow->GoToNextSeason();
}

bool IsScreenFadeActiveParms::Test() {
    const CLoadingScreen* screen = CLoadingScreen::Find();
    // A loading screen that covers the worlds counts as well, even if the fade itself isn't dark.
    return CIsScreenDark() || (screen && screen->CoversWorlds());
}
