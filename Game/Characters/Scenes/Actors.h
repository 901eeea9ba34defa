// How scenes move those who take part, whatever they are.
#pragma once

#include <functional>
#include <optional>

#include "Quessa/Actor/Actor.h"

class CVActorResource;
class CVWorldNode;

struct CActorPlay {
    bool m_bLoop = false;
    float m_fBlend = 0.2f;                 // seconds from the present pose
    std::function<void()> m_fnEnded = {};  // once, however it ends
};

// In place of what they do by themselves. False when there is no such movement: then they go on as before.
bool CPlayActor(CVWorldNode& actor, Name segment, CActorPlay play = {});
void CStopActor(CVWorldNode& actor);

// Where the keys of that data have led the actor by now, from where they begin. Nothing while it plays something else.
std::optional<qaPose> CFindActorWay(const CVActorResource& actor, const qaActorData& data);
