// Where girls pose: at a point the played one may begin, her buttons strike poses, and rows of them bring money.
// Lessons and shows direct her turns themselves.
#pragma once

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Prompt.h"
#include "Game/Hub/Places/PosingPoints.h"
#include "Game/Tasks/Posing/PosingRound.h"
#include "Game/Tasks/StopOption.h"
#include "Veltra/World/Nodes/Group.h"

// The second base of nodes that direct turns: of points of their own kind, and of whole shows.
class CPosingActivity : public CPosingDirector {
public:
    virtual bool UsesPosingCamera() const { return true; }  // else the present camera stays
    virtual bool HasStopOption() const { return false; }    // in the pause menu: that of every point
    virtual void OnTurnBegun() {}                           // with the rows of its point; it may set others

    // Called when somebody wanted the turn to end, with the points for the last rows, if all of them were done.
    virtual void OnTurnEnded(int /*points*/) {}
};

// The points are its members.
class CPosingPointManager : public CVWorldNodeGroup, private CPosingRound::Owner {
public:
    CPosingPointManager() { m_bWantsUpdate = true; }
    static CPosingPointManager* Find(CVMode_World& world);  // null: it has none

    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    CPosingPoint* FindPoint(const qmVector& place) const;  // within reach from there; null: none is enabled

    // ---- Turns of the played girl

    void Begin(CPosingPoint& point, CVWorldNode* activity);
    void EndPosingTurn();  // at once, and nobody wanted it
    bool IsRunning() const { return bool(m_pxTurn); }
    void Stop();  // after the present pose
    void SetPoseRows(const std::vector<int>& poses, bool withClock = false);
    void ClearPoseRows() { SetPoseRows({}); }

    // The buttons of a pose, as if they had just been entered; none: they go.
    void ShowEnteredSequence(std::span<const CPoseButton> buttons, bool glows = false);
    CPosingDisplay* GetDisplay() { return m_xDisplay ? &*m_xDisplay : nullptr; }

private:
    struct Turn {
        ECNodeRef m_xPoint, m_xGirl, m_xActivity;
        CHubPlayer::Freeze m_pxFreeze;
        CPosingRound m_xRound;
        std::optional<CStopOption> m_xStop = {};
        CHeldCamera m_xCamera = {};
        Ref<CVChannelActorResource> m_pxRig = {};
        std::vector<CPoseButton> m_aeCopied = {};  // the pose that she copies
        CLock m_xButtonLock{CLocked::Steering};    // for a frame: the button that began it strikes no pose
        CLock m_xIconLock{CLocked::Icons}, m_xPromptLock{CLocked::Prompts};
    };

    std::vector<int> ChooseRandomPoses() override;
    std::u16string GetPoseName(int pose) const override;
    void OnButtons(std::span<const CPoseButton> row, bool isTooLate) override;
    void OnPose(int pose, Asked asked) override;
    bool OnPoseEnded() override;
    Next OnRowsDone() override;
    Next OnTimeOut() override { return GetActivity().OnTimeOut(); }

    CPosingActivity& GetActivity();  // who directs this turn; by default nobody, and she poses as she likes
    const CECPosingPoint& GetPoint() const { return *m_pxTurn->m_xPoint->GetEntityClass<CECPosingPoint>(); }
    void BeginCopy();
    void FollowWithCamera(CPosingPoint& point);

    CPoseButtonIcons m_xIcons;
    std::optional<CPosingDisplay> m_xDisplay;
    CPrompt m_xPrompt{CPosingHelp};
    std::unique_ptr<Turn> m_pxTurn;
    CPosingActivity m_xNobody;
};

// Shows the girl with a camera, which looks at her as it looks at whom it is for.
CHeldCamera CShowGirl(CHubPlayer& girl, Name camera, CVRampKind kind = CVRampKind::Ignore);
