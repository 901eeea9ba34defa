#include "Game/Characters/Scenes/SceneFunctions.h"

#include "Game/Characters/Scenes/Cutscene.h"

void PlayConversation::Run() {
    if (CConversations* conversations = CConversations::Find()) conversations->Start(m_iConversation);
}

bool IsConversationPlaying::Test() {
    return CIsConversationRunning();
}

void PlayCutscene::Run() {
    CStartCutscene({m_sWorld, m_iLoadingScreen, m_bNoFade ? 0 : 0.25f});
}

bool IsCutscenePlaying::Test() {
    return CIsCutsceneRunning();
}
