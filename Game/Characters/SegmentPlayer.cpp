/*
 * Keeps one movement going and at most one waiting, on both kinds of actor. Play begins a movement
 * or puts it into m_xNext; messages of the actor come back through Hear to OnEnded and OnTurned,
 * which begin the waiting one or call m_fnGoOn. The present movement is given up through Drop,
 * which raises m_iCount, so that later messages of it are ignored. An m_fnEnded is called only
 * when its movement has been forgotten already, so it may call Play itself.
 */
#include "Game/Characters/SegmentPlayer.h"

#include <algorithm>
#include <utility>

#include "Quessa/Actor/Motion/Animation.h"

// Forgets the present movement and returns it. The caller then calls its m_fnEnded, which may begin the next movement.
CSegmentPlayer::Playing CSegmentPlayer::Drop() {
    ++m_iCount;
    return std::exchange(m_xPlaying, {});
}

void CSegmentPlayer::DropLayer(float fadeOut) {
    qaMotionLayer* layer = std::exchange(m_pxLayer, nullptr);
    if (!layer) return;
    // Without its callback the old layer can fade away unheard; the flag has it removed
    // afterwards.
    layer->m_fnCallback = nullptr;
    layer->m_iFlags |= qaLayerRemoveWhenSilent;
    qaSetMotionLayerWeight(*layer, 0, fadeOut);
}

void CSegmentPlayer::FadeOut(float seconds) {
    DropLayer(seconds);
    if (m_pxGroup) qaSetMotionLayerWeight(*m_pxGroup, 0, seconds);
}

void CSegmentPlayer::Begin(CVActorResource& actor, qaMotionLayer* group) {
    m_pxActor = &actor;
    m_pxGroup = group;
    if (!group) return;
    auto hearFade = [this](qaLayerMessage, auto&, const qaMotionLayer& faded) {
        // This completes a Stop that left early because the group was still seen. A group that has
        // faded in reports too, but with a weight above 0.
        if (faded.m_fWeight <= 0) Stop(0);
        return false;
    };
    qaSetMotionLayerCallback(*group, hearFade, qaLayerMessageBit(qaLayerMessage::FadeReached));
}

void CSegmentPlayer::ForgetNext() {
    const std::optional<Waiting> next = std::exchange(m_xNext, std::nullopt);
    if (next && next->m_xPlay.m_fnEnded) next->m_xPlay.m_fnEnded(false);
}

void CSegmentPlayer::End() {
    FadeOut(0);
    if (m_pxGroup) m_pxGroup->m_fnCallback = nullptr;
    // Cleared before the callbacks, so that a Play from one of them returns false.
    m_pxActor = nullptr;
    m_pxGroup = nullptr;
    Playing last = Drop();
    ForgetNext();
    if (last.m_fnEnded) last.m_fnEnded(false);
}

void CSegmentPlayer::Stop(float fadeOut) {
    FadeOut(fadeOut);
    if (m_pxGroup && m_pxGroup->m_fWeight > 0) return;  // it ends when it has faded
    Playing last = Drop();
    ForgetNext();
    if (last.m_fnEnded) last.m_fnEnded(false);
    if (!m_xPlaying.m_xSegment) m_fnGoOn(last.m_xSegment);
}

void CSegmentPlayer::OnEnded() {
    if (m_pxLayer) FadeOut(m_pxLayer->m_fFadeOutSeconds);
    Playing last = Drop();
    // The callback comes first: if it begins another movement, neither the waiting one nor
    // m_fnGoOn gets its turn here.
    if (last.m_fnEnded) last.m_fnEnded(true);
    if (!m_xPlaying.m_xSegment && !PlayNext()) m_fnGoOn(last.m_xSegment);
}

void CSegmentPlayer::OnTurned() {
    if (!PlayNext() && m_xPlaying.m_bOwn) m_fnGoOn(m_xPlaying.m_xSegment);
}

bool CSegmentPlayer::PlayNext() {
    if (!m_xNext) return false;
    Waiting next = *std::exchange(m_xNext, std::nullopt);
    // A blend below 0 would put it back into m_xNext when a loop has turned, as the loop still
    // counts as playing.
    next.m_xPlay.m_fBlend = 0;
    if (Play(next.m_xSegment, next.m_xPlay, next.m_bOwn)) return true;
    if (next.m_xPlay.m_fnEnded) next.m_xPlay.m_fnEnded(false);
    return false;
}

bool CSegmentPlayer::HasMovement(Name segment) const {
    auto* mover = dynamic_cast<CVAnimatedActorResource*>(m_pxActor);
    return mover && mover->GetAnimData() && mover->GetAnimData()->FindAnimationFor(segment, -1);
}

bool CSegmentPlayer::Play(Name segment, CSegmentPlay play, bool isOwn) {
    if (!m_pxActor || !segment) return false;
    if (play.m_fBlend < 0 && m_xPlaying.m_xSegment) {
        if (!HasMovement(segment)) return false;
        ForgetNext();
        m_xNext = {segment, std::move(play), isOwn};
        return true;
    }
    play.m_fBlend = std::max(play.m_fBlend, 0.0f);
    // With m_iCount at 4 this movement gets number 5, and the Drop further down raises the count
    // to 5. Messages with number 4 then come from the movement before and are ignored.
    const Hear hear = [this, number = m_iCount + 1](bool isOver) {
        if (number == m_iCount) isOver ? OnEnded() : OnTurned();
    };
    auto* channels = dynamic_cast<CVChannelActorResource*>(m_pxActor);
    auto* layers = dynamic_cast<CVNodeActorResource*>(m_pxActor);
    auto hearChannel = [hear](qaChannelMessage message) {
        if (message == qaChannelMessage::Wrapped) hear(false);
    };
    bool plays = channels ? channels->PlayAnimation(
                                segment, {.m_eTurns = play.m_bLoop ? CVAnimTurns::LoopVariants : CVAnimTurns::Once,
                                          .m_fBlend = play.m_fBlend,
                                          .m_fSpeed = play.m_fSpeed,
                                          .m_bNeverTheSame = true,
                                          .m_fnEnded = [hear] { hear(true); },
                                          .m_fnEvent = hearChannel})
                          : layers && PlayOnLayer(*layers, segment, play, hear);
    // A movement that can't begin leaves m_xPlaying, m_xNext and their callbacks as they were.
    if (!plays) return false;
    Playing last = Drop();
    m_xPlaying = {segment, isOwn, std::move(play.m_fnEnded)};
    ForgetNext();
    if (last.m_fnEnded) last.m_fnEnded(false);
    return true;
}

bool CSegmentPlayer::PlayOnLayer(CVNodeActorResource& actor, Name segment, const CSegmentPlay& play, const Hear& hear) {
    // The play time is the inverse of the speed: speed 2 gives 0.5.
    qaMotionLayer* layer = actor.PlayLayerAnimation(
        m_pxGroup, segment, {.m_iLoops = play.m_bLoop ? -1 : 1, .m_fPlayTime = 1 / play.m_fSpeed});
    if (!layer) return false;
    layer->m_fFadeOutSeconds = play.m_fFadeOut;
    auto hearLayer = [hear](qaLayerMessage message, auto&, auto&) {
        hear(message == qaLayerMessage::Ended);
        return false;
    };
    qaSetMotionLayerCallback(*layer, hearLayer,
                             qaLayerMessageBit(qaLayerMessage::Ended) | qaLayerMessageBit(qaLayerMessage::Wrapped));
    DropLayer(m_pxGroup ? 0 : play.m_fBlend);  // in a group one takes over from another at once
    m_pxLayer = layer;
    // A layer alone under its parent has nothing to blend with, so it gets no fade.
    bool isFirst = layer->m_pxParent->m_apxChildren.size() == 1;
    if (m_pxGroup) {
        qaSetMotionLayerWeight(*m_pxGroup, 1, play.m_fBlend);
    } else if (!isFirst) {
        qaSetMotionLayerWeight(*layer, 1, play.m_fBlend, 0);
    }
    return true;
}
