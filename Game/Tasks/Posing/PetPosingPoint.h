// Where the player's pet shows its tricks for money: the player presses their buttons, and earns more with the rows
// that are asked for.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Common/Prompt.h"
#include "Game/Hub/PosingPoints.h"
#include "Game/Tasks/Posing/PosingDisplay.h"
#include "Veltra/World/Nodes/Group.h"

struct CPauseMenuEvent;

// All points are its members.
class CPetPosingPointManager : public CVWorldNodeGroup {
public:
    CPetPosingPointManager() { m_bWantsUpdate = true; }

    void Join() override;
    void Leave() override;
    void Update() override;

private:
    struct Row {
        int m_iPose;
        bool m_bDone;
    };
    // From when the girl asks for it until she has the pad again.
    struct Round {
        ECNodeRef m_xPoint;
        CPetNPC::Posing m_pxPosing;  // null: it is over
        std::shared_ptr<const bool> m_pxFreeze;
        CLock m_xIconLock{CLocked::Icons}, m_xPromptLock{CLocked::Prompts};
        CHeldCamera m_xCamera = {};
        std::vector<Row> m_axRows;
        float m_fTime, m_fTimeLeft;  // seconds; 0 from the beginning: as long as she likes
        int m_iPose = -1;            // that it does
    };

    CPetPosingPoint* FindPoint() const;
    void Begin(CPetPosingPoint& point);
    void GoOn();
    void OnPose(int pose);
    void CountDown();
    void End();
    void OnMenu(const CPauseMenuEvent& event);

    std::optional<CPosingDisplay> m_xDisplay;
    std::optional<CPrompt> m_xPrompt;
    std::optional<CEventListener> m_xMenu;
    std::optional<Round> m_xRound;
};
