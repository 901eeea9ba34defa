#include "Game/Characters/Scenes/SceneFunctions.h"

#include "Game/Characters/Scenes/Cutscene.h"
#include "Game/Characters/Scenes/CutsceneController.h"

void PlayConversation::Run() {
    if (CConversations* conversations = CConversations::Find()) conversations->Play(m_iConversation);
}

bool IsConversationPlaying::Test() {
    return CIsConversationRunning();
}

void PlayCutscene::Run() {
    CStartCutscene({m_sWorld, m_iLoadingScreen, m_bNoFade ? 0 : 0.25f});
}

void CutsceneCameraTrigger::Run() {
    if (CCutsceneController* scene = CCutsceneController::Find()) scene->SetSkipLevel(m_iStep);
}

bool IsCutscenePlaying::Test() {
    return CIsCutsceneRunning();
}
