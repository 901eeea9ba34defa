// Where the player's pet shows its tricks for money: the player presses their buttons, and earns more with the rows
// that are asked for.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Common/Help.h"
#include "Game/Common/Prompt.h"
#include "Game/Hub/Places/PosingPoints.h"
#include "Game/Tasks/Posing/PosingRound.h"
#include "Game/Tasks/StopOption.h"
#include "Veltra/World/Nodes/Group.h"

// Runs the turns at all points, which are its members.
class CPetPosingPointManager : public CVWorldNodeGroup, private CPosingRound::Owner {
public:
    CPetPosingPointManager() { m_bWantsUpdate = true; }

    void Resolve() override;
    void Unresolve() override;
    void Update() override;

private:
    // A turn, from when the girl asks for it until the player steers her again.
    struct Turn {
        ECNodeRef m_xPoint;
        CPetNPC::Posing m_pxPosing;
        CHubPlayer::Freeze m_pxFreeze;
        CStopOption m_xStop;
        CPosingRound m_xRound;
        CHeldCamera m_xCamera;
        CLock m_xIconLock{CLocked::Icons}, m_xPromptLock{CLocked::Prompts};
    };

    std::vector<int> ChooseRandomPoses() override;
    std::u16string GetPoseName(int pose) const override;

    CPetPosingPoint* FindPoint() const;
    void Begin(CPetPosingPoint& point);
    void End();

    std::optional<CPosingDisplay> m_xDisplay;
    CPrompt m_xPrompt{CPosingHelp};
    std::unique_ptr<Turn> m_pxTurn;
};

bool CIsPetModelReady();  // of the player's pet
Ref<CVTextureResource> CGetPetButton(CPoseButton button, bool lit);

// Where the pet stands for a camera: at what that looks at, else at the point itself.
CVWorldNode& CFindPetPlace(const ECNodeRef& camera, CVWorldNode& point);
