// Input maps: the channels that a part of the program listens to, each fed by the keys that are bound to it.
#pragma once

#include <cstdint>
#include <deque>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Timer.h"

enum class qiChannelType {
    Digital,    // 0 or the range
    Magnitude,  // 0 to the range
    Axis,       // as far on either side
    HeldAxis,   // an axis whose repeats are told by its event alone, while its value stays
};
enum class qiChannelEvent { None, Repeat, Press };

// The numbers stand in world templates.
enum qiChannelFlag : uint32_t {
    qiOneShot = 1,     // it has its value in the first frame of a press only
    qiAutoRepeat = 4,  // the value comes again and again while the key is held
    qiSnapsBack = 8    // a channel that changes in steps jumps to 0 when the other direction is pressed
};

struct qiChannel {
    std::string m_sName;
    qiChannelType m_eType = qiChannelType::Digital;
    uint32_t m_iFlags = 0;  // qiChannelFlag
    int m_iRange = qiFullScale;

    int m_iValue = 0;
    qiChannelEvent m_eEvent = qiChannelEvent::None;
    float m_fHeldTime = 0, m_fIdleTime = 0;  // seconds
    float m_fLastHeldTime = 0;               // in the frame in which it is let go
    int m_iHoldOffFrames = 0;                // so long nothing counts as pressed

    // By how much the value changes in a frame while a key is held (0: all at once), and back to 0 afterwards (0: it
    // stays).
    int m_iAttackStep = 0, m_iDecayStep = 0;

    struct Binding {
        qiInputCode m_xPositive, m_xNegative;
    };
    std::vector<Binding> m_axBindings;

    qkTicks m_iRepeatDelay = qkTicksPerSecond / 3, m_iRepeatInterval = qkTicksPerSecond / 20;
    enum class Phase { Released, Pressed, Repeating, Silent } m_ePhase = Phase::Released;
    qkTicks m_iPhaseStart = 0;
};

// A map follows the pads as long as it lives.
struct qiMap {
    qiMap();
    ~qiMap();
    qiMap(const qiMap&) = delete;
    qiMap& operator=(const qiMap&) = delete;

    bool m_bEnabled = true;
    float m_fIdleTime = std::numeric_limits<float>::max();  // seconds since anything was pressed
    std::deque<qiChannel> m_axChannels;                     // a deque, since callers keep references to the channels
};

qiChannel& qiCreateChannel(qiMap& map, std::string_view name, qiChannelType type, uint32_t flags = 0, int range = 0);

// The first binding that gives a value counts. A negative input pulls the other way. Until the next update the channel
// has what is pressed now.
void qiBindInput(qiChannel& channel, qiInputCode positive, qiInputCode negative = {});

// In milliseconds. Without it: a third and a twentieth of a second.
void qiSetChannelRepeat(qiChannel& channel, int delay, int interval);

// A map that is switched off has nothing pressed.
void qiEnableMap(qiMap& map, bool enable);

// Unless it is null, only this map goes on; all others keep their values.
inline qiMap* qiExclusiveMap = nullptr;

// What is held now counts again only after it was let go.
void qiResetChannel(qiChannel& channel);

// The work of each frame. True when a controller came or went.
bool qiUpdateMaps(float seconds);
