/*
 * Plays animations on an actor instance from a queue, one channel after another; an instance with
 * motion layers goes to the layer update instead. A request becomes a channel at the back of the
 * queue. In each update the front one moves on, and when it ends, the time left goes to the next.
 * Passed frames and messages are only noted on the way and sent once the walk is over, so their
 * callbacks can change the queue without disturbing it.
 */
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "Quessa/Actor/Motion/AnimEvents.h"
#include "Quessa/Actor/Motion/LayerUpdate.h"
#include "Quessa/Actor/Motion/Sampling.h"

bool qaStartChannelAnimation(qaActorInstance& instance, qaChannelRequest request) {
    if (!instance.m_pxChannels) return false;
    qaChannels& channels = *instance.m_pxChannels;
    if (channels.m_axQueue.size() >= channels.m_iLimit) return false;
    qaChannel channel{std::move(request)};
    const qaAnimSegment& segment = *channel.m_pxSegment;
    if (channel.m_iRate == 0) channel.m_iRate = segment.UnitsPerTick();
    // In a segment from 0 to 100 a looping start at 130 is 30 beyond and begins at 30; without the
    // loop the clamp makes it 100. A start before the segment is raised to its first frame either
    // way.
    int frame = channel.m_iStartFrame.value_or(segment.m_iStart), beyond = frame - segment.m_iEnd;
    // Beyond the end of a loop it is as far into the next turn.
    if (channel.m_bLoop && beyond > 0) frame = segment.m_iStart + beyond % (segment.m_iEnd - segment.m_iStart + 1);
    channel.m_iFrame = std::clamp(frame, segment.m_iStart, segment.m_iEnd);
    channel.m_fProgress = channel.m_fBlendRate > 0 ? 0 : 1;
    channels.m_axQueue.push_back(std::move(channel));
    return true;
}

// Callbacks may start something new, which stays.
template <class Matches>
static void Stop(qaActorInstance& instance, Matches matches) {
    if (!instance.m_pxChannels) return;
    // The kept channels are back in the queue before the first callback runs, so whatever a
    // callback starts lands behind them and is not stopped in this round.
    std::deque<qaChannel> kept, stopped;
    size_t place = 0;
    for (qaChannel& channel : instance.m_pxChannels->m_axQueue) {
        (matches(channel, place++) ? stopped : kept).push_back(std::move(channel));
    }
    instance.m_pxChannels->m_axQueue = std::move(kept);
    for (qaChannel& channel : stopped) {
        if (!channel.m_fnCallback) continue;
        channel.m_fnCallback(qaChannelMessage::Stopped, instance, *channel.m_pxSegment);
        if (!qaStands(instance)) return;
    }
}

// Places count from the front: 0 stops everything, 1 leaves the front channel and drops those
// waiting behind it.
void qaStopChannels(qaActorInstance& instance, size_t first) {
    Stop(instance, [first](const qaChannel&, size_t place) { return place >= first; });
}

// Needs the animation still alive, since its segments are read here. Layers lose the segment but
// stay in the tree, while channels are stopped with a callback.
void qaForgetAnimation(const qaActorData& animation, qaActorInstance& instance) {
    if (instance.m_pxLayers) {
        qaForEachMotionLayer(*instance.m_pxLayers->m_pxRoot, [&](qaMotionLayer& layer) {
            if (layer.m_pxSegment && layer.m_pxSegment->m_pxActor == &animation) qaForgetSegment(layer);
        });
    }
    Stop(instance, [&](const qaChannel& channel, size_t) { return channel.m_pxSegment->m_pxActor == &animation; });
}

const qaAnimSegment* qaGetActiveChannelSegment(const qaActorInstance& instance) {
    if (!instance.m_pxChannels || instance.m_pxChannels->m_axQueue.empty()) return nullptr;
    return instance.m_pxChannels->m_axQueue.front().m_pxSegment;
}

// ---- The frame's work

namespace {

// Halves go up: with a step of 160, 239 becomes 160 and 240 becomes 320.
int NearestMultiple(int frame, int step) {
    return (frame + step / 2) / step * step;
}

// Whoever hears of one may free the animation of the next.
using Animation = std::weak_ptr<const qaActorData>;

// The callback is a copy, because Play may have dropped the channel before Report runs. The
// segment is a bare pointer, followed only if the animation has not expired.
struct Message {
    qaChannelCallback m_fnCallback;
    qaChannelMessage m_eMessage;
    const qaAnimSegment* m_pxSegment;
    Animation m_pxAnimation;
};

struct PassedFrames {
    Animation m_pxAnimation;
    int m_iFirst, m_iLast;
};

// What happens on the way waits until the channels are done with, since whoever hears of it may start and stop them.
class ChannelPlayer {
public:
    ChannelPlayer(qaActorInstance& instance, qaRootMotion motion) : m_xInstance(instance), m_xRoot(motion) {}

    void Play(float ticks);
    void Report();

private:
    void Tell(const qaChannel& channel, qaChannelMessage message);
    void Pass(const qaChannel& channel, int from, int to, bool withFrom);
    bool Advance(qaChannel& channel, float& ticks);
    void TurnOver(qaChannel& channel, int beyond);
    void Pose(const qaChannel& channel);

    qaActorInstance& m_xInstance;
    qaRootMover m_xRoot;
    std::vector<PassedFrames> m_axPassed;
    std::vector<Message> m_axMessages;
};

void ChannelPlayer::Tell(const qaChannel& channel, qaChannelMessage message) {
    if (channel.m_fnCallback && !channel.m_bSilent) {
        const qaAnimSegment* segment = channel.m_pxSegment;
        m_axMessages.push_back({channel.m_fnCallback, message, segment, segment->m_pxActor->Watch()});
    }
}

// The frame a channel stands on was noted when it got there, so it counts again only at the first
// step or a new turn. Without it, frames 4 to 6 give 5 to 6, 6 down to 4 gives 4 to 5, and
// standing at 4 gives the empty range 5 to 4.
void ChannelPlayer::Pass(const qaChannel& channel, int from, int to, bool withFrom) {
    if (!channel.m_pxSegment->m_bHasEvents) return;
    int first = qaNearestFrame(from), last = qaNearestFrame(to);
    int without = withFrom ? 0 : 1;
    if (from <= to) {
        first += without;
    } else {
        std::swap(first, last);
        last -= without;
    }
    m_axPassed.push_back({channel.m_pxSegment->m_pxActor->Watch(), first, last});
}

// Goes on from the other end of the segment, as far as the time has gone beyond this one.
void ChannelPlayer::TurnOver(qaChannel& channel, int beyond) {
    // Comes first, as the length and the ends used below must be those of the new segment.
    if (channel.m_bRandomVariant) {
        channel.m_pxSegment = qaPickNextVariant(*channel.m_pxSegment, channel.m_bNeverTheSame);
    }
    const qaAnimSegment& segment = *channel.m_pxSegment;
    // More than one turn may be left: 250 beyond in a segment from 0 to 100 gives 250 % 101 = 48,
    // so the frame is 48, or 52 when running backwards.
    beyond %= segment.m_iEnd - segment.m_iStart + 1;
    int begin = channel.m_iRate > 0 ? segment.m_iStart : segment.m_iEnd;
    channel.m_iFrame = channel.m_iRate > 0 ? begin + beyond : begin - beyond;
    Tell(channel, qaChannelMessage::Wrapped);
    Pass(channel, begin, channel.m_iFrame, true);
    m_xRoot.JumpTo(begin);
    m_xRoot.MoveTo(channel.m_iFrame);
}

// False when the channel has ended before the time was over; then the rest is left.
bool ChannelPlayer::Advance(qaChannel& channel, float& ticks) {
    const qaAnimSegment& segment = *channel.m_pxSegment;
    bool first = !std::exchange(channel.m_bStarted, true);
    if (first) Tell(channel, qaChannelMessage::Started);
    const qaNodeInstance* motionNode = m_xInstance.m_pxMotionNode;
    m_xRoot.Begin(motionNode ? qaFindAnimationNode(*segment.m_pxActor, *motionNode) : nullptr, channel.m_iFrame);
    if (channel.m_fProgress < 1) {
        channel.m_fProgress += channel.m_fBlendRate * ticks;
        // Only the time left once it stands alone moves it.
        if (channel.m_fProgress > 1) ticks = (std::exchange(channel.m_fProgress, 1) - 1) / channel.m_fBlendRate;
    }

    // At rate 300, one tick takes a channel from 900 to 1200; in a segment ending at 1000 it is
    // 200 beyond and is set to 1000. Backwards the start is the end that counts, so beyond is
    // positive past either edge.
    int before = channel.m_iFrame, after = before + int(float(channel.m_iRate) * ticks);
    if (m_xInstance.m_bSnapToRate) after = NearestMultiple(after, segment.UnitsPerTick());
    int end = channel.m_iRate > 0 ? segment.m_iEnd : segment.m_iStart;
    int beyond = channel.m_iRate > 0 ? after - end : end - after;
    channel.m_iFrame = beyond > 0 ? end : after;
    // Must precede TurnOver, which may exchange the segment these frames belong to.
    Pass(channel, before, channel.m_iFrame, first);
    m_xRoot.MoveTo(channel.m_iFrame);
    if (beyond <= 0) return true;

    if (channel.m_bLoop || channel.m_iRepeats > 1) {
        if (channel.m_fProgress >= 1) --channel.m_iRepeats;  // those while it fades in don't count
        TurnOver(channel, beyond);
        return true;
    }
    Tell(channel, qaChannelMessage::Ended);
    // With 200 of 300 units beyond the end, two thirds of the time go to the next channel.
    ticks *= float(beyond) / float(std::abs(after - before));
    return false;
}

void ChannelPlayer::Pose(const qaChannel& channel) {
    if (m_xInstance.m_bSkipWhenUnseen && m_xInstance.m_eVisibility == qdVisibility::Outside) return;
    qaBlendPose(m_xInstance, *channel.m_pxSegment->m_pxActor, channel.m_iFrame, channel.m_fProgress);
    for (qaNodeInstance& node : m_xInstance.m_axNodes) {
        if (node.m_fnPostSample) node.m_fnPostSample(m_xInstance, node);
    }
}

// The last channel holds its end.
void ChannelPlayer::Play(float ticks) {
    std::deque<qaChannel>& queue = m_xInstance.m_pxChannels->m_axQueue;
    while (!queue.empty()) {
        bool goesOn = Advance(queue.front(), ticks);
        // One that ended with another behind it needs no pose, since the next is advanced in this
        // same update.
        if (goesOn || queue.size() == 1) Pose(queue.front());
        if (goesOn) break;
        queue.pop_front();
    }
    m_xInstance.m_xRootStep = qaStepInWorld(m_xInstance, m_xRoot.m_xStep);
    m_xInstance.m_xRootTurn = m_xRoot.m_xTurn;
}

void ChannelPlayer::Report() {
    for (const PassedFrames& passed : m_axPassed) {
        if (!qaStands(m_xInstance)) return;
        if (auto animation = passed.m_pxAnimation.lock()) {
            qaDispatchLayerEvents(m_xInstance, *animation, passed.m_iFirst, passed.m_iLast);
        }
    }
    for (const Message& message : m_axMessages) {
        if (!qaStands(m_xInstance)) return;
        if (message.m_pxAnimation.expired()) continue;
        // A callback that answers true drops the messages still waiting.
        if (message.m_fnCallback(message.m_eMessage, m_xInstance, *message.m_pxSegment)) return;
    }
}

}  // namespace

// Layers win over channels, whose queue then stands still. Without layers m_pxChannels must be
// set, as Play reads it unchecked. Nothing may touch the instance after Report, whose callbacks
// can end it.
void qaUpdateActorAnimation(qaActorInstance& instance, float ticks, qaRootMotion motion) {
    instance.m_fTicks = ticks;
    if (instance.m_pxLayers) {
        qaUpdateMotionLayers(instance, ticks, motion);
        return;
    }
    ChannelPlayer player(instance, motion);
    player.Play(ticks);
    player.Report();
}
