/*
 * Plays and stops movements on scene actors of three kinds: the played girl, NPCs, and other nodes
 * with a channel actor resource. CPlayActor and CStopActor find out the kind by casts in the same
 * order, so that what one starts the other can stop. CFindActorWay works the other way round: it
 * reads from an actor's running animation how far the keys have led it.
 */
#include "Game/Characters/Scenes/Actors.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Quessa/Actor/Motion/MotionLayer.h"
#include "Quessa/Actor/Motion/Sampling.h"
#include "Veltra/Resources/AnimatedActorResource.h"

static CVChannelActorResource* FindMover(CVWorldNode& actor) {
    auto* object = dynamic_cast<CVWorldNodeAdvanced*>(&actor);
    return object ? dynamic_cast<CVChannelActorResource*>(object->GetActor()) : nullptr;
}

static bool PlayThing(CVChannelActorResource& mover, Name segment, CSegmentPlay play) {
    // Nothing can be played before the instance exists and its animation data is loaded; the
    // caller then hears false.
    if (!mover.GetInstance() || !mover.GetAnimData() || !mover.GetAnimData()->IsLoaded()) return false;
    auto hear = [ended = std::move(play.m_fnEnded)](qaChannelMessage message) {
        bool isOver = message == qaChannelMessage::Ended || message == qaChannelMessage::Stopped;
        // The listener gets true when the movement ran to its end and false when it was stopped;
        // other messages don't reach it.
        if (ended && isOver) ended(message == qaChannelMessage::Ended);
    };
    CVAnimTurns turns = play.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once;
    return mover.PlayAnimation(segment, {.m_eTurns = turns, .m_fBlend = play.m_fBlend, .m_fnEvent = hear});
}

// The player's pet may be either. What suits a dog and no cat is there for cats too, with "k" behind its name.
static bool IsCat(const CNPC& npc) {
    // An NPC that is no pet, or a missing part table, counts as no cat, so just the plain name is
    // tried.
    const auto* pet = dynamic_cast<const CPetNPC*>(&npc);
    const auto* table = CPetPartManager::Find();
    return pet && table && table->GetBreedKind(pet->GetBreed()) == CPetKind::Cat;
}
static Name OfCats(Name segment) {
    // The segment's own hash is the starting value, so the CRC goes on from it as if the letter
    // stood behind the name, whose text isn't needed.
    return Name::FromHash(qkStringCRC("k", segment));
}

static bool Play(CVWorldNode& actor, Name segment, CSegmentPlay play) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor)) return girl->PlayAction(segment, std::move(play));
    if (auto* npc = dynamic_cast<CNPC*>(&actor))
        return (IsCat(*npc) && npc->PlaySegment(OfCats(segment), play)) || npc->PlaySegment(segment, std::move(play));
    CVChannelActorResource* mover = FindMover(actor);
    return mover && PlayThing(*mover, segment, std::move(play));
}

bool CPlayActor(CVWorldNode& actor, Name segment, CSegmentPlay play) {
    const bool plays = segment && Play(actor, segment, std::move(play));
    // An empty segment ends up here too, so playing nothing is a way to stop the actor.
    if (!plays) CStopActor(actor);
    return plays;
}

void CStopActor(CVWorldNode& actor) {
    if (auto* girl = dynamic_cast<CHubPlayer*>(&actor)) return girl->StopAction();
    if (auto* npc = dynamic_cast<CNPC*>(&actor)) return npc->StopSegment();
    if (CVChannelActorResource* mover = FindMover(actor)) mover->StopAll();
}

// ---- Its way

namespace {
struct Playing {
    const qaAnimSegment* m_pxSegment;
    int m_iFrame;
};
}  // namespace

// The newest layer stands first.
static std::optional<Playing> FindPlaying(const qaMotionLayer& layer, const qaActorData& data) {
    // The layer itself is looked at before its children, and the first one that plays a segment of
    // this data decides.
    if (layer.m_eState == qaLayerState::Playing && layer.m_pxSegment && layer.m_pxSegment->m_pxActor == &data)
        return Playing{layer.m_pxSegment, qaFractionToFrame(*layer.m_pxSegment, layer.m_fPosition)};
    for (const auto& child : layer.m_apxChildren) {
        if (auto playing = FindPlaying(*child, data)) return playing;
    }
    return {};
}

static std::optional<Playing> FindPlaying(const qaActorInstance& instance, const qaActorData& data) {
    // An instance with layers is searched through them alone; otherwise the front of the channel
    // queue is what counts.
    if (instance.m_pxLayers) return FindPlaying(*instance.m_pxLayers->m_pxRoot, data);
    if (instance.m_pxChannels->m_axQueue.empty()) return {};
    const qaChannel& first = instance.m_pxChannels->m_axQueue.front();
    return first.m_pxSegment->m_pxActor == &data ? std::optional(Playing{first.m_pxSegment, first.m_iFrame})
                                                 : std::nullopt;
}

std::optional<qaPose> CFindActorWay(const CVActorResource& actor, const qaActorData& data) {
    const qaActorInstance* instance = actor.GetInstance();
    if (!instance || !instance->m_pxMotionNode) return {};
    std::optional<Playing> playing = FindPlaying(*instance, data);
    const qaActorNode* keys = qaFindAnimationNode(data, *instance->m_pxMotionNode);
    // Without keys for the motion node there is no way to tell, even if the data is playing.
    if (!playing || !keys) return {};
    qaPose way;
    qaSampleKeys(*keys, playing->m_iFrame, true, way);
    return way;
}
