// Where girls pose: at a point the played one may begin, her buttons strike poses, and rows of them bring money.
// Lessons and shows direct her turns themselves.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Music.h"
#include "Game/Common/Prompt.h"
#include "Game/Hub/Places/PosingPoints.h"
#include "Game/Tasks/Posing/PosingRound.h"
#include "Game/Tasks/Posing/SeatedPet.h"
#include "Game/Tasks/StopOption.h"
#include "Veltra/World/Nodes/Group.h"

// The second base of nodes that direct turns: of points of their own kind, and of whole shows.
class CPosingActivity : public CPosingDirector {
public:
    // The camera that shows the turn; none: the present one stays.
    virtual Name GetTurnCamera() const { return {}; }

    virtual int GetPoseSet() const;  // the set from which rows are drawn; by default that of the player's progress

    virtual void OnTurnBegun() {}  // called when the turn has begun, with the rows of its point

    // Called with the points for the last rows, if all of them were done.
    virtual void OnTurnEnded(int /*points*/) {}

protected:
    void BeginMusic() {
        if (GetLook().m_xMusic) m_xMusic.Push(GetLook().m_xMusic, 0.5f);
    }
    void EndMusic() { m_xMusic.Pop(0.5f); }

private:
    CMusicLevel m_xMusic;
};

// The points are its members.
class CPosingPointManager : public CVWorldNodeGroup, private CPosingRound::Owner {
public:
    static constexpr Name Camera = "posing camera";  // rides around whoever poses

    CPosingPointManager() { m_bWantsUpdate = true; }
    static CPosingPointManager* Find(CVMode_World& world);  // null: it has none

    void Join() override;
    void Leave() override;
    void Update() override;

    // ---- Turns of the played girl

    CPosingPoint* FindPoint(const qmVector& place) const;  // within reach from there; null: none is open
    void Begin(CPosingPoint& point, CVWorldNode* activity);
    void End();

    CPosingRound* GetRound() { return m_pxTurn ? &m_pxTurn->m_xRound : nullptr; }  // while she poses
    CPosingDisplay* GetDisplay() { return m_xDisplay ? &*m_xDisplay : nullptr; }

private:
    struct Turn {
        ECNodeRef m_xPoint, m_xGirl, m_xActivity;
        CHubPlayer::Freeze m_pxFreeze;
        CPosingRound m_xRound;
        std::optional<CStopOption> m_xStop;
        CHeldCamera m_xCamera;
        CVRampKind m_eWay = CVRampKind::Ignore;  // of the picture, there and back
        Ref<CVChannelActorResource> m_pxRig;
        std::vector<CPoseButton> m_aeCopied;     // the pose that she copies
        CLock m_xButtonLock{CLocked::Steering};  // for a frame: the button that began it strikes no pose
        CSeatedPet m_xPet;
        CLock m_xIconLock{CLocked::Icons}, m_xPromptLock{CLocked::Prompts}, m_xCounterLock{CLocked::Counters};
    };

    std::vector<int> ChoosePoses() override;
    std::u16string GetPoseName(int pose) const override;
    void OnButtons(std::span<const CPoseButton> row, bool isTooLate) override;
    void OnPose(int pose, bool isWanted) override;
    bool OnPoseEnded() override;
    Next OnRowsDone() override;
    Next OnTimeOut() override;

    CPosingLook GetLook() override { return GetActivity().GetLook(); }
    CPosingActivity& GetActivity();  // who directs this turn; by default nobody, and she poses as she likes
    void AskForCopy();
    void FollowWithCamera(CPosingPoint& point);

    std::optional<CPosingDisplay> m_xDisplay;
    CPrompt m_xPrompt;
    std::unique_ptr<Turn> m_pxTurn;
    int m_iFirstAsked = -1;  // the first pose of the rows before
    CPosingActivity m_xNobody;
};
