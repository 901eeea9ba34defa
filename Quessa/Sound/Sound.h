// The sound module as a whole. Volumes go from 0 to 255, pans from -255 (left) to 255 (right).
#pragma once

bool qsInit();
void qsShutdown();

// The work of each frame: streams, sound patches, and the events of audio memory.
void qsUpdate();

enum class qsOutputMode { Mono, Stereo, Surround };
void qsSetOutputMode(qsOutputMode mode);
qsOutputMode qsGetOutputMode();

struct qsReverbSettings {
    int m_iPreset = 0;                 // 0 to 38
    int m_iLevel = 0;                  // 0 to 255: how much of each sound goes into the room, from its next start on
    int m_iValue1 = 0, m_iValue2 = 0;  // kept for whoever asks for the settings
};
void qsSetReverb(const qsReverbSettings& settings);
void qsSetReverb();  // a dry room: preset 0, at the level that was set last
void qsReverbOff();
qsReverbSettings qsGetReverb();

// How loud a volume is, from 0 to 1.
float qsGetLevel(int volume);

// The part of a new voice that goes through the reverb.
float qsReverbSend();
