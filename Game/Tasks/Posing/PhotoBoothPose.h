// A photo booth: it asks for one pose after another and photographs each, until she keeps one.
#pragma once

#include "Game/Tasks/Posing/PhotoBoothTutorial.h"
#include "Game/Tasks/Posing/PoseShutter.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Game/Tasks/TaskMove.h"

class CPhotoBoothPose : public CPosingPoint, public CPosingActivity {
public:
    CPhotoBoothPose() { m_bWantsUpdate = true; }
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    // ---- CPosingPoint
    void OnPosingEnded() override;

    // ---- CPosingActivity
    bool HasStopOption() const override { return true; }
    void OnTurnBegun() override;
    bool OnPoseEnded() override;
    Next OnRowsDone() override { return Next::Free; }

private:
    struct Visit {
        CPoseShutter m_xShutter = {};
        bool m_bHasPhoto = false;
        bool m_bKept = false;   // the last one
        bool m_bWaits = false;  // for her to keep it, or to want another pose
        CLock m_xHold = {};
        CLock m_xAlbum{CLocked::Album};  // only what she keeps is for the album
    };
    void MeetGirl();
    void Choose();

    std::unique_ptr<Visit> m_pxVisit;
    bool m_bNear = false;
    CTaskMove m_xMove;
    CPhotoBoothTutorial m_xTutorial;
};
