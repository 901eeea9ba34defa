// The motors of the controllers.
#pragma once

#include "Quessa/Kernel/Timer.h"

enum class qiWaveform { Constant, Sine, Square, Triangle, Random };

struct qiRumbleEffect {
    int m_iStrength;                // 1 to 65535
    int m_iDuration, m_iDelay = 0;  // milliseconds
    int m_iAttackPercent = -1;      // -1: attack and decay share what the sustain leaves
    int m_iSustainPercent = 100;
    qiWaveform m_eWaveform = qiWaveform::Constant;
};

// False while the port plays eight effects already.
bool qiAddRumbleEffect(int port, const qiRumbleEffect& effect);
void qiStopRumble(int port);  // -1: all
void qiResetPad(int port);    // -1: all

// Silent as long as one of these lives.
class qiRumblePause {
public:
    qiRumblePause();
    ~qiRumblePause();
    qiRumblePause(const qiRumblePause&) = delete;
    qiRumblePause& operator=(const qiRumblePause&) = delete;
};

void qiUpdateRumble(qkTicks frameTime);
