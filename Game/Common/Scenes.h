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
    virtual bool CanStart(int conversation) const = 0;  // its tasks allow it, and no scene runs
    // True: it runs now. What she talks about to herself is in the picture with her.
    virtual bool Start(int conversation, const CVWorldNode* about = nullptr) = 0;
    // What somebody offers at a place of its own, where a sign tells of it: once that place is enabled.
    virtual bool StartAtPlace(const CVWorldNode& person) = 0;
    virtual void Stop() = 0;                          // at once, and nothing follows
    virtual int GetRunning() const = 0;               // or CNoConversation
    virtual int GetTask(int conversation) const = 0;  // that it completes, or else offers; or CNoTask
};

// There is one from when a cutscene is asked for until all stand again where they stood.
class CRunningCutscene : public CVSingleton<CRunningCutscene> {};

inline bool CIsConversationRunning() {
    return CConversations::Find() && CConversations::Get().GetRunning() != CNoConversation;
}
inline bool CIsCutsceneRunning() {
    return CRunningCutscene::Find();
}
inline bool CIsSceneRunning() {
    return CIsConversationRunning() || CIsCutsceneRunning();
}
