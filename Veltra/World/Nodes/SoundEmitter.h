// Places that can be heard: one plays a sound of a package while the listener is near, the other a stream of the disc.
#pragma once

#include "Veltra/Sound/SoundManager.h"
#include "Veltra/Sound/SoundPatchResource.h"
#include "Veltra/World/Node.h"

struct CVSoundEmitterRecord : CVNodeRecord {
    int32_t m_iVolume = 255;
    float m_fNear = 100, m_fFar = 1000;
    float m_fMinimumDelay = 0, m_fMaximumDelay = 0;  // seconds before each play
    int32_t m_iRepeatCount = -1;                     // for ever
    std::string m_sSound;
    int32_t m_iMode = 3;  // odd ones change as the listener comes nearer, the others stay as they began
    uint8_t m_bDry = 0;   // without reverb

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_iVolume, m_fNear, m_fFar, m_fMinimumDelay, m_fMaximumDelay, m_iRepeatCount, m_sSound, m_iMode, m_bDry);
    }
};

class CVWorldNodeSoundEmitter : public CVWorldNode {
public:
    using Record = CVSoundEmitterRecord;

    CVWorldNodeSoundEmitter() : CVWorldNode(CVNodeType::SoundEmitter) { m_bWantsUpdate = true; }

    void Link() override;
    void Unresolve() override;
    void Update() override;
    void SetEnabled(bool enabled) override;
    void CopyTo(CVWorldNode& target) const override;

    virtual bool InRange() const;  // of the listener

private:
    void SetPlaying(bool playing);

    int m_iFramesToWait = 20;  // until the listener stands where the world begins
    bool m_bPlaying = false;   // was asked to; what has ended meanwhile isn't played again
    Ref<CVSoundPatchResource> m_pxSound;
};

struct CVAudioStreamEmitterRecord : CVNodeRecord {
    int32_t m_iVolume = 255, m_iReserved = 0;
    float m_fNear = 100, m_fFar = 1000;
    float m_afReserved2[2] = {};
    std::string m_sStream, m_sTrack;
    ECChoice<"fades, fades 2, pans, pans 2, plain"> m_iMode = 2;  // with the distance; who pans fades as well

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_iVolume, m_iReserved, m_fNear, m_fFar, m_afReserved2, m_sStream, m_sTrack, m_iMode);
    }
};

class CVWorldNodeAudioStreamEmitter : public CVWorldNode {
public:
    using Record = CVAudioStreamEmitterRecord;

    CVWorldNodeAudioStreamEmitter() : CVWorldNode(CVNodeType::AudioStreamEmitter) {}

    void Link() override;
    void Unresolve() override;
    void SetEnabled(bool enabled) override;

private:
    Ref<CVStreamEmitter> m_pxEmitter;
};
