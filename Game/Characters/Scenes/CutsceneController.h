// Directs a cutscene: its rows tell who does and says what, step by step. When it goes, all stand where they stood.
#pragma once

#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Cameras/PosingCamera.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/ScreenFade.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/World/Nodes/DataTable.h"

class CCutsceneController : public CVWorldNodeDataTable, public CVSingleton<CCutsceneController> {
public:
    CCutsceneController() { m_bWantsUpdate = true; }

    void OnWorldLoaded() override;
    void Unresolve() override;
    void Update() override;

    // The camera sets the pace: a step begins when it has come there. But it waits for those who are still busy with
    // the step before.
    void SetSkipLevel(uint32_t step);

private:
    // Somebody who takes part, or who is hidden meanwhile.
    struct Actor {
        ECNodeRef m_xNode;
        bool m_bVisible, m_bEnabled, m_bDetached;  // before
        bool m_bPlays;
        Ref<CVAnimDataResource> m_pxMovements = nullptr;  // that the scene lends
        Ref<CVAnimDataResource> m_pxOwnMovements = nullptr;
    };
    struct Row {
        const CECCutsceneControllerDTHeader* m_pxRow;
        ECNodeRef m_xActor;
    };

    Actor* FindActor(const CVWorldNode* node);  // null: not in this scene
    void CallActor(const Row& row, CVWorldNode* origin);
    void LendMovements(Actor& actor, Name movements);
    void HideOtherGirls();
    void BeginCamera(const CECCutsceneController& settings, CVWorldNode* origin);
    bool IsCameraAt(uint32_t step) const;
    bool IsBusy() const;
    void BeginStep();
    void PlayActorSegment(const Row& row);
    void Lead(const Actor& actor) const;
    void Skip();
    void End();

    Ref<CVTransform> m_pxOrigin;  // from which the scene's own movements lead
    std::vector<Row> m_axRows;
    std::vector<Actor> m_axActors;
    size_t m_iNext = 0;     // row
    float m_fTimeLeft = 0;  // of the present step, seconds
    CHeldCamera m_xHeldCamera;
    Ref<CPosingCamera> m_pxCamera;  // if that one rides on a rig
    uint32_t m_iCameraStep = 0;
    bool m_bOver = false;
    CVController* m_pxPad = nullptr;
    CScreenFade::Listener m_pxFade;  // at a skip
};
