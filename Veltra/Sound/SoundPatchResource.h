// A sound from a package that plays itself: after a delay, again and again, faded, and from a place that may move.
#pragma once

#include "Quessa/Sound/SoundPatch.h"
#include "Veltra/Core/Transform.h"
#include "Veltra/Resources/Resource.h"

class CVSoundPatchResource : public CVResource {
public:
    CVSoundPatchResource(Name package, Name name) : CVResource(CVResourceType::SoundPatch, package, name) {}
    Ref<CVSoundPatchResource> Clone() const { return new CVSoundPatchResource(GetPackage(), GetId()); }
    ~CVSoundPatchResource() override { Silence(); }

    // Begins when the data is loaded.
    void Play(float fadeInSeconds = 0);
    void Stop(float fadeOutSeconds = 0);
    bool IsPlaying() const { return m_bPlaying; }

    void SetVolume(int volume);
    void SetDistances(const qsRange& range);

    // With neither of these the sound is heard everywhere.
    void SetTransform(const Ref<CVTransform>& transform);  // changes as this place or the listener moves
    void SetPosition(const qmVector& position);            // stays as loud, and on the side, as it began

    void Update();

    float m_fMinimumDelay = 0, m_fMaximumDelay = 0;  // seconds before each play
    int m_iRepeats = 0;                              // plays after the first; -1: for ever
    uint32_t m_iPlayFlags = 0;                       // qsPlayFlag

protected:
    bool Load(const qkPackage& package) override;
    void Unload() override;

private:
    void Wait();
    void Start();
    void ApplyVolume();
    bool IsSounding() const;
    void Silence();

    qsSampleRecord* m_pxSample = nullptr;  // the sound is either a sample or a patch
    qsSoundPatch* m_pxPatch = nullptr;
    int m_iVoice = -1;
    qsSoundHandle m_iSound = 0;

    int m_iVolume = 255;
    qsRange m_xRange{900000, 1000000};
    Ref<CVTransform> m_pxTransform;
    bool m_bFollows = false;

    bool m_bPlaying = false;
    bool m_bStarted = false;  // the delay is over
    float m_fDelay = 0;       // seconds until the delay is over
    int m_iRepeatsLeft = 0;
    float m_fLevel = 1, m_fFadeRate = 0;  // part of the volume, and how it changes in a second
};
