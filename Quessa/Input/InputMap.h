// Input maps: the channels that a part of the program listens to, each fed by the keys that are bound to it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "Quessa/Input/Pads.h"
#include "Quessa/Kernel/Timer.h"

enum class qiChannelType { Digital = 1, Magnitude = 2, Axis = 3, HeldAxis = 4 };
enum class qiChannelEvent { None = 0, Repeat = 1, Press = 2 };
enum qiChannelFlag : uint32_t { qiOneShot = 1, qiAutoRepeat = 4, qiSnapOnReverse = 8 };

struct qiMap;

struct qiChannel {
    std::string m_sName;
    qiChannelType m_eType;
    uint32_t m_iFlags = 0;
    int m_iRange = qiFullScale;

    int m_iValue = 0;
    qiChannelEvent m_eEvent = qiChannelEvent::None;
    int m_iActiveFrames = 0, m_iIdleFrames = 0;
    float m_fHeldTime = 0, m_fLastHeldTime = 0, m_fIdleTime = 0;  // seconds; the second only in the frame of a release
    int m_iHoldOffFrames = 0;                                     // reads 0 for so long

    int m_iAttackStep = 0, m_iDecayStep = 0;
    qkTicks m_iRepeatDelay = qkTicksPerSecond / 3, m_iRepeatInterval = qkTicksPerSecond / 20, m_iRepeatTime = 0;

    struct Binding {
        qiInputCode m_xPositive, m_xNegative;
    };
    std::vector<Binding> m_axBindings;
    qiMap* m_pxMap = nullptr;
};

// Maps live until they are deleted; all are updated each frame unless one of them is exclusive.
qiMap* qiCreateMap(int channels);
void qiDeleteMap(qiMap* map);
void qiEnableMap(qiMap& map, bool enable);
void qiSetExclusiveMap(qiMap* map);

// Null when the map is full. Channels stay where they are as long as their map lives.
qiChannel* qiCreateChannel(qiMap& map, std::string_view name, qiChannelType type, uint32_t flags = 0, int range = 0,
                           int attackStep = 0, int decayStep = 0);
bool qiBindInput(qiChannel& channel, qiInputCode positive, qiInputCode negative = {});
void qiSetChannelRepeat(qiChannel& channel, int delayMilliseconds, int intervalMilliseconds);

// What is held now counts again only after it was let go.
void qiResetChannel(qiChannel& channel);

// True when a controller came or went since the last call.
bool qiUpdateMaps(float seconds);
