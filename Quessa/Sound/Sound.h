// The sound module as a whole. Volumes go from 0 to 255, pans from -255 (left) to 255 (right).
#pragma once

#include <cstdint>

#include "Quessa/Maths/Matrix.h"

bool qsInit();
void qsShutdown();

enum class qsOutputMode { Mono, Stereo, Surround };
void qsSetOutputMode(qsOutputMode mode);

struct qsReverbSettings {
    int m_iPreset = 0;  // 0 to 38
    int m_iLevel = 0;   // 0 to 255
    int m_iValue1 = 0, m_iValue2 = 0;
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
void qsUpdateListener();

// Heaps of audio memory: a world's sounds can be given back together.
struct qARAMHeap;
qARAMHeap* qARAMCreateSubHeap(uint32_t size);
void qARAMDeleteSubHeap(qARAMHeap* heap);
void qARAMSetCurrentHeap(qARAMHeap* heap);  // null: the main one
