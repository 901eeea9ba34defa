/*
 * Turns keys into channel values and press or repeat events, once a frame. Maps enter their
 * address in a list when they are made and take it out when they die; qiUpdateMaps reads the pads,
 * then walks that list and has UpdateChannel work out each bound channel. The phase of a channel
 * carries over from frame to frame whether it is at rest, pressed, repeating or silenced, and
 * decides which event comes next.
 */
#include "Quessa/Input/InputMap.h"

#include <algorithm>
#include <limits>

using Phase = qiChannel::Phase;

static std::vector<qiMap*> s_apxMaps;

qiMap::qiMap() {
    s_apxMaps.push_back(this);
}

qiMap::~qiMap() {
    std::erase(s_apxMaps, this);
    // Otherwise the update would go on passing over all other maps.
    if (qiExclusiveMap == this) qiExclusiveMap = nullptr;
}

qiChannel& qiCreateChannel(qiMap& map, std::string_view name, qiChannelType type, uint32_t flags, int range) {
    return map.m_axChannels.emplace_back(qiChannel{
        .m_sName = std::string(name), .m_eType = type, .m_iFlags = flags, .m_iRange = range ? range : qiFullScale});
}

static int ReadKey(const qiChannel& channel, qiInputCode code) {
    using enum qiReading;
    // In the order of qiChannelType, which is the index.
    constexpr qiReading ByType[] = {Digital, Magnitude, Signed, Signed};
    return qiReadInputCode(code, ByType[size_t(channel.m_eType)]);
}

void qiBindInput(qiChannel& channel, qiInputCode positive, qiInputCode negative) {
    if (positive.Port() != qiInputCode::FirstTwoPorts && negative.Port() != qiInputCode::FirstTwoPorts) {
        channel.m_axBindings.push_back({positive, negative});
        // Only tells that something is pressed: range and direction are not applied before the
        // next update. The phase stays as it is, so that update can still tell the press.
        channel.m_iValue = ReadKey(channel, positive) | ReadKey(channel, negative);
        return;
    }
    // Such a code gives 0 when read, so it becomes one binding for each port. Both inputs move to
    // the same port, even if only one of them asked for it.
    for (uint32_t port : {0, 1}) qiBindInput(channel, positive.WithPort(port), negative.WithPort(port));
}

void qiSetChannelRepeat(qiChannel& channel, int delay, int interval) {
    channel.m_iRepeatDelay = qkMillisecondsToTicks(float(delay));
    channel.m_iRepeatInterval = qkMillisecondsToTicks(float(interval));
}

static void Release(qiChannel& channel, Phase phase) {
    channel.m_iValue = 0;
    channel.m_eEvent = qiChannelEvent::None;
    channel.m_fHeldTime = channel.m_fLastHeldTime = channel.m_fIdleTime = 0;
    channel.m_ePhase = phase;
}

void qiEnableMap(qiMap& map, bool enable) {
    map.m_bEnabled = enable;
    if (enable) return;
    for (qiChannel& channel : map.m_axChannels) {
        // In this phase a key that is still held when the map is switched on again counts as a new
        // press.
        Release(channel, Phase::Released);
        channel.m_iHoldOffFrames = 0;
    }
}

void qiResetChannel(qiChannel& channel) {
    // TellEvent has no event for this phase, and only a value of 0 leads out of it.
    Release(channel, Phase::Silent);
}

// ---- The work of each frame

static int qiReadBinding(const qiChannel& channel, const qiChannel::Binding& binding) {
    const auto& [positive, negative] = binding;
    int value = ReadKey(channel, positive);
    // A percentage in the code does not count here: any value becomes the full scale.
    if (channel.m_eType == qiChannelType::Digital) return value ? qiFullScale : 0;
    if (channel.m_eType != qiChannelType::Magnitude) value -= ReadKey(channel, negative);
    return positive.IsNegative() ? -value : value;
}

static int Approach(int value, int target, int step) {
    // Stops at the target instead of passing it; with a step of 0 the value stays.
    return value < target ? std::min(value + step, target) : std::max(value - step, target);
}

static int ReadValue(const qiChannel& channel) {
    const bool isStepped = channel.m_iAttackStep > 0 && channel.m_eType != qiChannelType::Digital;
    for (const qiChannel::Binding& binding : channel.m_axBindings) {
        int value = qiReadBinding(channel, binding);
        if (!value) continue;
        // With a range of 100, a key at 16380 gives 50. The product is made in 64 bits, since
        // large ranges would not fit in 32.
        const int target = int(int64_t(value) * channel.m_iRange / qiFullScale);
        const bool turns = (target < 0) != (channel.m_iValue < 0) && binding.m_xNegative.Key();
        // From 12000 towards -32760 in steps of 4000, a channel that snaps back goes to -4000, any
        // other to 8000.
        const int before = turns && channel.m_iFlags & qiSnapsBack ? 0 : channel.m_iValue;
        return isStepped ? Approach(before, target, channel.m_iAttackStep) : target;
    }
    // As long as this has not come down to 0, UpdateChannel takes the channel as held, and a key
    // pressed meanwhile makes no new press.
    return isStepped ? Approach(channel.m_iValue, 0, channel.m_iDecayStep) : 0;
}

static bool RepeatsItself(const qiChannel& channel) {
    return channel.m_iFlags & qiAutoRepeat && !(channel.m_iFlags & qiOneShot);
}

// What a channel that is held tells in this frame.
static qiChannelEvent TellEvent(qiChannel& channel) {
    qkTicks now = qkGetTicks(), passed = now - channel.m_iPhaseStart;
    switch (channel.m_ePhase) {
        case Phase::Released:
            channel.m_ePhase = Phase::Pressed;
            channel.m_iPhaseStart = now;
            return qiChannelEvent::Press;
        case Phase::Pressed:
        case Phase::Repeating: {
            bool isFirst = channel.m_ePhase == Phase::Pressed;
            bool isDue = passed >= (isFirst ? channel.m_iRepeatDelay : channel.m_iRepeatInterval);
            if (!RepeatsItself(channel) || !isDue) return qiChannelEvent::None;
            channel.m_ePhase = Phase::Repeating;
            // Counted from now and not from when it was due, so a long frame gives one repeat and
            // not several.
            channel.m_iPhaseStart = now;
            return qiChannelEvent::Repeat;
        }
        default:
            return qiChannelEvent::None;
    }
}

static void UpdateChannel(qiChannel& channel, float seconds) {
    int value = ReadValue(channel);
    // The channel is released meanwhile, so a key held throughout gives a press once the count is
    // over.
    if (channel.m_iHoldOffFrames > 0) --channel.m_iHoldOffFrames, value = 0;
    if (!value) {
        // Taken out before Release clears them. In the next frame the held time is 0, so the last
        // one shows for a single frame.
        const float idle = channel.m_fIdleTime + seconds, held = channel.m_fHeldTime;
        Release(channel, Phase::Released);
        channel.m_fIdleTime = idle;
        channel.m_fLastHeldTime = held;
        return;
    }
    channel.m_iValue = value;
    channel.m_fHeldTime += seconds;
    channel.m_fIdleTime = channel.m_fLastHeldTime = 0;
    channel.m_eEvent = TellEvent(channel);

    bool comesInBeats =
        channel.m_iFlags & qiOneShot || (RepeatsItself(channel) && channel.m_eType != qiChannelType::HeldAxis);
    bool isSilent = channel.m_ePhase == Phase::Silent && RepeatsItself(channel);
    // Between the beats the value is 0, while the times and the phase go on as for a held key.
    if ((comesInBeats && channel.m_eEvent == qiChannelEvent::None) || isSilent) channel.m_iValue = 0;
}

bool qiUpdateMaps(float seconds) {
    qiReadPads();
    for (qiMap* map : s_apxMaps) {
        if (!map->m_bEnabled || (qiExclusiveMap && qiExclusiveMap != map)) continue;
        // Ends as the shortest idle time of the bound channels: 0 while one is held, and this
        // maximum if none is bound.
        map->m_fIdleTime = std::numeric_limits<float>::max();
        for (qiChannel& channel : map->m_axChannels) {
            if (channel.m_axBindings.empty()) continue;
            UpdateChannel(channel, seconds);
            map->m_fIdleTime = std::min(map->m_fIdleTime, channel.m_fIdleTime);
        }
    }
    return qiTakePadChange();
}
