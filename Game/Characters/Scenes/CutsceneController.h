// Directs a cutscene: its rows tell who does and says what, step by step. When it goes, all stand where they stood.
#pragma once

#include <memory>
#include <vector>

#include "Game/Characters/Scenes/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Veltra/Core/Controller.h"
#include "Veltra/Resources/AnimDataResource.h"
#include "Veltra/World/Nodes/DataTable.h"

class CCutsceneController : public CVWorldNodeDataTable {
public:
    CCutsceneController() { m_bWantsUpdate = true; }

    void OnWorldLoaded() override;
    void Leave() override;
    void Update() override;

private:
    // Somebody who takes part, or who is hidden meanwhile.
    struct Actor {
        ECNodeRef m_xNode;
        bool m_bVisible, m_bEnabled;  // before
        bool m_bPlays;
        Ref<CVAnimDataResource> m_pxMovements = nullptr;  // that the scene lends
        std::shared_ptr<bool> m_pxPlay = nullptr;         // as long as its last movement is wanted
    };
    struct Row {
        const CECCutsceneControllerDTHeader* m_pxRow;
        ECNodeRef m_xActor;
    };

    void CallActor(const Row& row, const CVWorldNode* origin);
    void HideOthers();
    void BeginStep();
    static void Play(Actor& actor, const CECCutsceneControllerDTHeader& row);
    void Skip();
    void End();

    std::vector<Row> m_axRows;
    std::vector<Actor> m_axActors;
    size_t m_iNext = 0;     // row
    float m_fTimeLeft = 0;  // of the step, seconds
    bool m_bBegun = false, m_bOver = false;
    CVController* m_pxPad = nullptr;
    CScreenFade::Listener m_pxFade;  // at a skip
};
