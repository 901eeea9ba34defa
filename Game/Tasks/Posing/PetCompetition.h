// The pets' show: the player's pet shows three tricks in each of three rounds, is ranked among four others and wins
// money.
#pragma once

#include <array>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Hub/Places/PosingPoints.h"
#include "Game/Tasks/Posing/PetShowPages.h"
#include "Game/Tasks/Posing/PosingRound.h"
#include "Game/Tasks/StopOption.h"
#include "Game/Tasks/TaskMove.h"
#include "Game/World/Arrival.h"
#include "Veltra/World/Nodes/Group.h"

// The show begins by itself when the girl comes into its room with her pet. The first member is the point where the pet
// stands.
class CPetCompetitionManager : public CVWorldNodeGroup, private CPosingRound::Owner {
public:
    CPetCompetitionManager() { m_bWantsUpdate = true; }

    void Resolve() override;
    void Unresolve() override;
    void Update() override;

private:
    enum class Step {
        Waiting,  // for her to come
        Greeting,
        Opening,
        Rounds,
        Closing,
        Results,
        Leaving,
        Farewell,
        Over  // the show is over, and waits until she has left
    };

    // What the show holds while it runs: the girl, the pet, the camera. It gives them back when this is destroyed.
    class Stage {
    public:
        Stage(CPetCompetitionManager& show, CPetCompetitionPosingPoint& point);
        ~Stage();

        // Held while the rounds go on.
        CPetNPC::Posing m_pxPosing;
        std::unique_ptr<CPosingRound> m_pxRound;

        std::optional<CStopOption> m_xStop;

    private:
        CHeldCamera m_xCamera;
        std::vector<CLock> m_axLocks;
        CNeededSector m_xTexts{CPetPartManager::FindTextSector()};  // with the names of all pets
    };

    const CECPetCompetitionManager& GetSettings() const { return *GetEntityClass<CECPetCompetitionManager>(); }
    CPetCompetitionPosingPoint* FindPoint() const;
    bool IsGirlInside() const;

    void SetStep(Step step, int line = CNoVoiceLine);
    void Begin();
    void BeginRounds();
    void UpdateRound();
    void EndRounds();
    void AnnounceRound();
    Next GoOnToNextRound();
    void Stop();
    void ShowResults();
    void ReadPad();
    void LetHerOut();
    void Finish();

    std::vector<int> ChooseRandomPoses() override;
    std::u16string GetPoseName(int pose) const override;
    int GetPosePoints(int pose, Asked asked) const override;
    int GetRowPoints(int pose) const override;
    int GetMoney() const override { return m_iScore; }
    void OnPose(int pose, Asked asked) override;
    Next OnRowsDone() override;
    Next OnTimeOut() override { return GoOnToNextRound(); }

    Step m_eStep = Step::Waiting;
    int m_iRound = 0;
    int m_iScore = 0, m_iTricks = 0, m_iLists = 0;
    std::optional<CPosingDisplay> m_xDisplay;
    std::unique_ptr<Stage> m_pxStage;
    std::unique_ptr<CPetShowPages> m_pxPages;
    CTaskMove m_xWayOut;
};
