// How scenes move those who take part, whatever they are.
#pragma once

#include <functional>

#include "Quessa/Kernel/Name.h"

class CVWorldNode;

struct CActorPlay {
    bool m_bLoop = false;
    std::function<void()> m_fnEnded = {};  // once, however it ends
};

// In place of what they do by themselves. False when there is no such movement: then they go on as before.
bool CPlayActor(CVWorldNode& actor, Name segment, CActorPlay play = {});
void CStopActor(CVWorldNode& actor);
