// A girl shows the played one how to pose: first whatever she likes, and then what rows ask for.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CPosingTutorial : public CPosingMiniGame {
public:
    CPosingTutorial() { m_bBeginsInTheDark = false; }

    void GetEvaluation(CTaskEvaluation&) const override {}

    // ---- CPosingActivity
    bool UsesPosingCamera() const override { return true; }
    void OnTurnBegun() override { GetManager().ClearPoseRows(); }
    bool OnPoseEnded() override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;

protected:
    void BeginPosing() override;
    void Play() override;

private:
    enum class Step { Greeting, Trying, Asking, Rows, Again, Praise };

    void Tell(Step step);
    bool HasHeard(int frames);
    void OfferRows();

    Step m_eStep = Step::Greeting;
    int m_iPoses = 0;
    float m_fTime = 0;   // seconds in this step
    int m_iSilence = 0;  // frames of it in which nobody spoke
};
