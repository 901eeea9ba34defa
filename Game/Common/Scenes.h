// Conversations, in which the played girl and somebody else talk, and cutscenes, as other folders see them. The player
// can't steer the girl meanwhile.
#pragma once

#include "Game/Progress/Ids.h"
#include "Veltra/Core/Singleton.h"

class CVWorldNode;

// There is one while a city has conversations.
class CConversations : public CVSingleton<CConversations> {
public:
    virtual ~CConversations() = default;
    virtual bool CanPlay(int conversation) const = 0;  // its tasks allow it, and no scene runs
    virtual bool Play(int conversation) = 0;           // true: it runs now
    virtual void Stop() = 0;                           // at once, and nothing follows
    virtual int GetPlayingConversation() const = 0;    // or CNoConversation
    virtual int GetTask(int conversation) const = 0;   // that it completes, or else offers; or CNoTask
};

// There is one from when a cutscene is asked for until all stand again where they stood.
class CRunningCutscene : public CVSingleton<CRunningCutscene> {};

inline bool CIsConversationRunning() {
    return CConversations::Find() && CConversations::Get().GetPlayingConversation() != CNoConversation;
}
inline bool CIsCutsceneRunning() {
    return CRunningCutscene::Find();
}
inline bool CIsSceneRunning() {
    return CIsConversationRunning() || CIsCutsceneRunning();
}
