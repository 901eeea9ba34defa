// Conversations, in which the played girl and somebody else talk, and cutscenes, as other folders see them. The player
// can't steer the girl meanwhile.
#pragma once

#include <string>

#include "Game/Progress/Ids.h"
#include "Quessa/Kernel/Name.h"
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
struct CRunningCutscene : CVSingleton<CRunningCutscene> {
    explicit CRunningCutscene(std::string world) : m_sWorld(std::move(world)) {}

    const std::string m_sWorld;
};

inline bool CIsConversationRunning() {
    return CConversations::Find() && CConversations::Get().GetPlayingConversation() != CNoConversation;
}
// Any, or one whose world's name begins so.
inline bool CIsCutsceneRunning(std::string_view world = {}) {
    const auto* scene = CRunningCutscene::Find();
    return scene && Name(std::string_view(scene->m_sWorld).substr(0, world.size())) == Name(world);
}
inline bool CIsSceneRunning() {
    return CIsConversationRunning() || CIsCutsceneRunning();
}
