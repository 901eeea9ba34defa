#include "Game/Characters/Scenes/Actors.h"

#include "Game/Characters/HubPlayer.h"
#include "Veltra/Resources/AnimatedActorResource.h"

static CVChannelActorResource* FindMover(CVWorldNode& actor) {
    auto* object = dynamic_cast<CVWorldNodeAdvanced*>(&actor);
    return object ? dynamic_cast<CVChannelActorResource*>(object->GetActor()) : nullptr;
}

bool CPlayActor(CVWorldNode& actor, Name segment, CActorPlay play) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor))
        return girl->PlayAction(segment, {.m_bLoop = play.m_bLoop, .m_fnEnded = std::move(play.m_fnEnded)});
    CVChannelActorResource* mover = FindMover(actor);
    if (!mover) return false;
    CVAnimTurns turns = play.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once;
    return mover->PlayAnimation(segment, {.m_eTurns = turns, .m_fBlend = 0.2f, .m_fnEnded = std::move(play.m_fnEnded)});
}

void CStopActor(CVWorldNode& actor) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor)) return girl->StopAction();
    if (CVChannelActorResource* mover = FindMover(actor)) mover->StopAll();
}
