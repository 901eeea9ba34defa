// How scenes move those who take part, whatever they are.
#pragma once

#include <optional>

#include "Game/Characters/SegmentPlayer.h"
#include "Quessa/Actor/Actor.h"

class CVWorldNode;

// In place of what they do by themselves. False when there is no such movement: then they do that again.
bool CPlayActor(CVWorldNode& actor, Name segment, CSegmentPlay play = {});
void CStopActor(CVWorldNode& actor);

// Where the keys of that data have led the actor by now, from where they begin. Nothing while it plays something else.
std::optional<qaPose> CFindActorWay(const CVActorResource& actor, const qaActorData& data);
