// A photo booth: it asks for one pose after another and photographs each, until she keeps one.
#pragma once

#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Posing/PhotoBoothLesson.h"
#include "Game/Tasks/Posing/PoseShutter.h"
#include "Game/Tasks/Posing/PosingPointManager.h"

class CPhotoBoothPose : public CPosingPoint, public CPosingActivity {
public:
    void Join() override;
    void Leave() override;
    void Update() override;

    Name GetTurnCamera() const override;
    CPosingLook GetLook() override { return {.m_xHeading = "CARD_PHOTO", .m_sTones = "pose_flash"}; }
    void OnTurnBegun() override;
    bool OnPoseEnded() override;
    Next OnRowsDone() override { return Next::Free; }
    void OnTurnEnded(int points) override;

private:
    // What the booth holds while a girl is in it.
    struct Visit {
        CStopOption m_xStop;
        CPoseShutter m_xShutter = {};
        bool m_bHasPhoto = false;
        bool m_bKept = false;     // that one
        bool m_bChooses = false;  // whether to keep it or to pose again
        size_t m_iPraise = 0;
        CLock m_xChoiceLock = {};
    };
    bool IsBooth() const;
    CVWorldNode* FindView() const;
    void MeetGirl();
    void Choose();
    void ShowChoice(bool show);

    std::unique_ptr<Visit> m_pxVisit;
    bool m_bNear = false;
    std::unique_ptr<CMoveGirl> m_pxMove;
    CPhotoBoothLesson m_xLesson;
};
