/*
 * Hands the fields of actions and tests on to conversations and cutscenes; each method is a single
 * call.
 */
#include "Game/Characters/Scenes/SceneFunctions.h"

#include "Game/Characters/Scenes/Cutscene.h"
#include "Game/Characters/Scenes/CutsceneController.h"

void PlayConversationParms::Run() {
    if (CConversations* conversations = CConversations::Find()) conversations->Play(m_iConversation);
}

bool IsConversationPlayingParms::Test() {
    return CIsConversationRunning();
}

void PlayCutsceneParms::Run() {
    CStartCutscene({m_sWorld, m_iLoadingScreen, m_bNoFade ? 0 : 0.25f});
}

void CutsceneCameraTriggerParms::Run() {
    // With no cutscene there is no camera to report, so nothing happens.
    if (CCutsceneController* scene = CCutsceneController::Find()) scene->SetSkipLevel(m_iStep);
}

bool IsCutscenePlayingParms::Test() {
    return CIsCutsceneRunning();
}
