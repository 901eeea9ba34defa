// A girl shows the played one how to pose: first whatever she likes, and then what rows ask for.
#pragma once

#include "Game/Tasks/Posing/PosingMiniGame.h"

class CPosingTutorial : public CPosingMiniGame {
public:
    Name GetTurnCamera() const override { return CPosingPointManager::Camera; }
    CPosingLook GetLook() override { return {.m_xHeading = "CARD_ACROBATICS"}; }
    bool OnPoseEnded() override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;

protected:
    bool HasAllGirls() const override { return FindPartner(); }
    void SetUp() override;
    void Begin() override;
    void Play() override;

private:
    enum class Lesson { Greeting, Rows, Again, Praise };  // the lines of the one who teaches

    void Tell(Lesson lesson);

    Lesson m_eLesson = Lesson::Greeting;
    int m_iTrials = 0;
    float m_fTime = 0;  // seconds
};
