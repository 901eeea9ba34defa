#include "Game/Characters/Scenes/Actors.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Veltra/Resources/AnimatedActorResource.h"

static CVChannelActorResource* FindMover(CVWorldNode& actor) {
    auto* object = dynamic_cast<CVWorldNodeAdvanced*>(&actor);
    return object ? dynamic_cast<CVChannelActorResource*>(object->GetActor()) : nullptr;
}

bool CPlayActor(CVWorldNode& actor, Name segment, CActorPlay play) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor))
        return girl->PlayAction(segment, {.m_bLoop = play.m_bLoop, .m_fnEnded = std::move(play.m_fnEnded)});
    if (auto* npc = dynamic_cast<CNPC*>(&actor)) {
        auto end = [ended = std::move(play.m_fnEnded)](bool) {
            if (ended) ended();
        };
        return npc->PlaySegment(segment, {.m_bLoop = play.m_bLoop, .m_fnEnded = end});
    }
    CVChannelActorResource* mover = FindMover(actor);
    if (!mover) return false;
    CVAnimTurns turns = play.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once;
    return mover->PlayAnimation(segment, {.m_eTurns = turns, .m_fBlend = 0.2f, .m_fnEnded = std::move(play.m_fnEnded)});
}

void CStopActor(CVWorldNode& actor) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor)) return girl->StopAction();
    if (auto* npc = dynamic_cast<CNPC*>(&actor)) return npc->StopSegment();
    if (CVChannelActorResource* mover = FindMover(actor)) mover->StopAll();
}
