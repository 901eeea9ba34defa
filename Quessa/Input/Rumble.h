// The motors of the controllers: effects that swell and fade, played by pulses, since a motor only runs or stands.
#pragma once

#include "Quessa/Kernel/Timer.h"

// The numbers stand in the game's tables.
enum class qiWaveform { Constant, Sine, Square, Triangle, Random };

struct qiRumbleEffect {
    int m_iStrength;                // 32767 is full; what plays together adds up
    int m_iDuration, m_iDelay = 0;  // milliseconds
    int m_iAttackPercent = -1;      // -1: attack and decay share what the sustain leaves
    int m_iSustainPercent = 100;
    qiWaveform m_eWaveform = qiWaveform::Constant;
};

// False for no strength, no such port, or a port that plays eight effects already.
bool qiAddRumbleEffect(int port, const qiRumbleEffect& effect);

// Shakes a port without an effect, from 0 to 65535, until its next effect or call. False when it has no controller.
bool qiRumble(int port, int strength);

// Both take a port, or -1 for all. Effects go on after a stop, but a reset forgets them.
void qiStopRumble(int port);
void qiResetPad(int port);

// All ports are still as long as one of these lives; their effects go on afterwards.
class qiRumblePause {
public:
    qiRumblePause();
    ~qiRumblePause();
    qiRumblePause(const qiRumblePause&) = delete;
    qiRumblePause& operator=(const qiRumblePause&) = delete;
};

void qiInitRumble();
void qiUpdateRumble(qkTicks frameTime);
