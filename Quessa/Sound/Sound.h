// The sound module as a whole. Volumes go from 0 to 255, pans from -255 (left) to 255 (right).
#pragma once

#include <cstdint>

#include "Quessa/Maths/Matrix.h"

bool qsInit();
void qsShutdown();

// The work of each frame: streams, sound patches, and the events of audio memory.
void qsUpdate();

enum class qsOutputMode { Mono, Stereo, Surround };
void qsSetOutputMode(qsOutputMode mode);

struct qsReverbSettings {
    int m_iPreset = 0;                 // 0 to 38
    int m_iLevel = 0;                  // 0 to 255: how much of each sound goes into the room, from its next start on
    int m_iValue1 = 0, m_iValue2 = 0;  // kept for whoever asks for the settings
};
void qsSetReverb(const qsReverbSettings& settings);
void qsReverbOff();
qsReverbSettings qsGetReverb();

// Where positioned sounds are heard from: the display's camera, unless a view matrix was set.
struct qsListener {
    qmVector m_xPosition;
    qmMatrix m_xViewRotation, m_xViewMatrix;
};
const qsListener& qsGetListener();
void qsSetListenerMatrix(const qmMatrix* viewMatrix);

// Once in each frame, when the camera stands: moves all positioned sounds to where they are heard now.
void qsUpdateListener();
