#include "Game/Characters/SegmentPlayer.h"

#include <utility>

#include "Quessa/Actor/Motion/Animation.h"

// Forgets the present movement and returns it. The caller then calls its m_fnEnded, which may begin the next movement.
CSegmentPlayer::Playing CSegmentPlayer::Drop() {
    ++m_iCount;
    return std::exchange(m_xPlaying, {});
}

void CSegmentPlayer::FadeOut(float seconds) {
    qaMotionLayer* layer = std::exchange(m_pxLayer, nullptr);
    if (!layer) return;
    layer->m_fnCallback = nullptr;
    layer->m_iFlags |= qaLayerRemoveWhenSilent;
    qaSetMotionLayerWeight(*layer, 0, seconds);
    if (m_pxGroup) qaSetMotionLayerWeight(*m_pxGroup, 0, seconds);
}

void CSegmentPlayer::Begin(CVActorResource& actor, qaMotionLayer* group) {
    m_pxActor = &actor;
    m_pxGroup = group;
}

void CSegmentPlayer::End() {
    FadeOut(0);
    m_pxActor = nullptr;
    m_pxGroup = nullptr;
    Playing last = Drop();
    if (last.m_fnEnded) last.m_fnEnded(false);
}

void CSegmentPlayer::Stop(float fadeOut) {
    FadeOut(fadeOut);
    Playing last = Drop();
    if (last.m_fnEnded) last.m_fnEnded(false);
    if (!m_xPlaying.m_xSegment) m_fnGoOn(last.m_xSegment);
}

void CSegmentPlayer::OnEnded() {
    if (m_pxLayer) FadeOut(m_pxLayer->m_fFadeOutSeconds);
    Playing last = Drop();
    if (last.m_fnEnded) last.m_fnEnded(true);
    if (!m_xPlaying.m_xSegment) m_fnGoOn(last.m_xSegment);
}

bool CSegmentPlayer::Play(Name segment, CSegmentPlay play, bool isOwn) {
    if (!m_pxActor || !segment) return false;
    auto end = [this, number = m_iCount + 1] {
        if (number == m_iCount) OnEnded();
    };
    auto* channels = dynamic_cast<CVChannelActorResource*>(m_pxActor);
    auto* layers = dynamic_cast<CVNodeActorResource*>(m_pxActor);
    bool plays =
        channels ? channels->PlayAnimation(segment, {.m_eTurns = play.m_bLoop ? CVAnimTurns::Loop : CVAnimTurns::Once,
                                                     .m_fBlend = play.m_fBlend,
                                                     .m_fSpeed = play.m_fSpeed,
                                                     .m_fnEnded = end})
                 : layers && PlayOnLayer(*layers, segment, play, end);
    if (!plays) return false;
    Playing last = Drop();
    m_xPlaying = {segment, isOwn, play.m_bLoop, std::move(play.m_fnEnded)};
    if (last.m_fnEnded) last.m_fnEnded(false);
    return true;
}

bool CSegmentPlayer::PlayOnLayer(CVNodeActorResource& actor, Name segment, const CSegmentPlay& play,
                                 std::function<void()> end) {
    qaMotionLayer* layer = actor.PlayLayerAnimation(
        m_pxGroup, segment, {.m_iLoops = play.m_bLoop ? -1 : 1, .m_fPlayTime = 1 / play.m_fSpeed});
    if (!layer) return false;
    layer->m_fFadeOutSeconds = play.m_fFadeOut;
    auto hear = [end](qaLayerMessage, auto&, auto&) {
        end();
        return false;
    };
    qaSetMotionLayerCallback(*layer, hear, qaLayerMessageBit(qaLayerMessage::Ended));
    FadeOut(play.m_fBlend);
    m_pxLayer = layer;
    bool isFirst = layer->m_pxParent->m_apxChildren.size() == 1;
    if (m_pxGroup) {
        qaSetMotionLayerWeight(*m_pxGroup, 1, play.m_fBlend);
    } else if (!isFirst) {
        qaSetMotionLayerWeight(*layer, 1, play.m_fBlend, 0);
    }
    return true;
}
