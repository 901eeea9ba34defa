// A face that feels, speaks and blinks: poses of the joints of the head, over whatever the body does. It lives as long
// as the actor's data is there.
#pragma once

#include <optional>
#include <span>

#include "Game/Common/Speech.h"
#include "Quessa/Kernel/Name.h"
#include "Veltra/Resources/AnimatedActorResource.h"

class CFacialExpression {
public:
    // The numbers stand in scripts.
    enum Emotion { Sad, Happy, Surprised, Afraid, Disgusted, Angry, Wondering, Embarrassed, Neutral, Unchanged };
    static constexpr int Silent = 6;  // a mouth that says nothing; 0 to 5 say m, u, o, a, e, f

    explicit CFacialExpression(CVNodeActorResource& actor);

    void Update(float seconds);
    void SetExpression(int emotion);
    void Speak(int mouth);

    bool m_bBlinks = true;

private:
    void ShowExpression();
    qaMotionLayer* Show(qaMotionLayer* before, Name pose, int priority);
    void Weigh(qaMotionLayer* layer, std::span<const Name> joints, float weight) const;

    CVNodeActorResource& m_xActor;
    qaMotionLayer *m_pxExpression = nullptr, *m_pxMouth = nullptr;
    int m_iEmotion = Neutral, m_iMouth = Silent;
    float m_fNextBlink, m_fBlinkLeft = 0;  // seconds
};

// Girls and people have one while their movements are there.
struct CFaceOwner : CSpeaker {
    virtual ~CFaceOwner() = default;
    void OnSpeech(const CSpeechEvent& event) override {
        if (!m_xFace) return;
        m_xFace->Speak(event.m_xLips.m_iMouth);
        m_xFace->SetExpression(event.m_iEmotion);
    }

    std::optional<CFacialExpression> m_xFace;
};
