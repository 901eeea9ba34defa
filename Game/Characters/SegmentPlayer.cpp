#include "Game/Characters/SegmentPlayer.h"

#include <utility>

// Forgets what plays, and answers it: whoever began it has yet to hear of its end, and may begin the next one then.
CSegmentPlayer::Playing CSegmentPlayer::Drop() {
    ++m_iCount;
    return std::exchange(m_xPlaying, {});
}

void CSegmentPlayer::End() {
    m_pxActor = nullptr;
    m_pxLayer = nullptr;
    Playing last = Drop();
    if (last.m_fnEnded) last.m_fnEnded(false);
}

void CSegmentPlayer::Stop() {
    Playing last = Drop();
    if (last.m_fnEnded) last.m_fnEnded(false);
    if (!m_xPlaying.m_xSegment) m_fnGoOn(last.m_xSegment);
}

void CSegmentPlayer::OnEnded() {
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
    constexpr float FadeOut = 0.2f;
    qaMotionLayer* layer = actor.PlayLayerAnimation(
        nullptr, segment, {.m_iLoops = play.m_bLoop ? -1 : 1, .m_fPlayTime = 1 / play.m_fSpeed});
    if (!layer) return false;
    layer->m_fFadeOutSeconds = FadeOut;
    auto hear = [this, end](qaLayerMessage, auto&, qaMotionLayer& ended) {
        if (m_pxLayer == &ended) m_pxLayer = nullptr;  // it fades out by itself
        end();
        return false;
    };
    qaSetMotionLayerCallback(*layer, hear, qaLayerMessageBit(qaLayerMessage::Ended));
    bool isFirst = !layer->m_pxParent || layer->m_pxParent->m_apxChildren.size() == 1;
    qaSetMotionLayerWeight(*layer, 1, isFirst ? 0 : play.m_fBlend, 0);
    if (m_pxLayer) {
        m_pxLayer->m_fnCallback = nullptr;
        m_pxLayer->m_iFlags |= qaLayerRemoveWhenSilent;
        qaSetMotionLayerWeight(*m_pxLayer, 0, play.m_fBlend);
    }
    m_pxLayer = layer;
    return true;
}
