// The base of the games in which girls pose together: a lesson, a party, a class, a concert, a show. One begins where
// its task is, once for each time that this was taken; some may be played again later.
#pragma once

#include "Game/Hub/StandIns.h"
#include "Game/Tasks/Posing/Crowd.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Game/Tasks/TaskGroupNode.h"
#include "Game/Tasks/TaskMove.h"

class CPosingMiniGame : public CTaskGroupNode<CECPosingMiniGame>, public CPosingActivity {
public:
    CPosingMiniGame();
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    bool Complete() override;
    std::optional<float> WantsPhoto() override;
    void AfterCompletion() override;

    bool UsesPosingCamera() const override { return false; }

protected:
    // ---- The course of a game

    virtual bool IsReady() const;  // whether all who take part are there, and their places
    virtual void BeginPosing();
    virtual void OnActivityEntered() {}  // the player sees where he is, and has read what it is about
    virtual void Play() {}               // in each frame
    virtual void OnFinish() {}           // asked for by FinishPosing
    virtual void OnCancelled();          // the player gave it up, and her pose is over
    virtual void StopActivity();         // all girls are where they were, and free
    void EndPosing();                    // the player goes on with the girl who began

    // ---- For the games

    CPosingPointManager& GetManager() const { return *CPosingPointManager::Find(GetWorld()); }
    bool IsRunning() const { return m_bRunning; }
    void FinishPosing() { m_bFinishes = true; }
    bool IsIn(const CHubPlayer& girl) const { return girl.GetSector() == GetSector(); }
    CHubPlayer* GetGirl(size_t place) const;  // 0: who began, then the others; null: there are not so many
    CPosingPoint* FindPoint(size_t place) const;

    void Place(CHubPlayer* girl /*or none*/, const ECNodeRef& place);  // where she waits for poses
    void BeginTurn();                                                  // of the played girl, at the point where she is
    void Hold(bool on) { m_xHold = on ? CLock(CLocked::Steering) : CLock(); }  // she doesn't pose meanwhile
    void ShowTeleportMessage();
    void InTheDark(std::function<void()> change, std::function<void()> then = {});

    CCrowd& GetCrowd() { return *m_xCrowd; }
    void LaunchFireworks1() const { CLaunchFireworks(GetSettings()->m_pxFireworks1.Get()); }
    void LaunchFireworks2() const { CLaunchFireworks(GetSettings()->m_pxFireworks2.Get()); }

    bool m_bBeginsInTheDark = true;  // also while a door still leads her here
    bool m_bDue = false;             // its task was taken, and it hasn't begun yet

private:
    uint32_t GetStateVersion() const override { return 4; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

    bool CanBegin(const CHubPlayer& girl) const;
    void EnablePlaces(bool on) const;

    struct Member {
        ECNodeRef m_xGirl;
        CHubPlayer::Freeze m_pxFreeze;
    };
    bool m_bRunning = false, m_bFinishes = false, m_bCancelled = false;
    bool m_bEntered = false;       // since it began
    bool m_bAvailable = false;     // also without its task
    bool m_bMessageShown = false;  // until she gives the task up
    std::vector<ECNodeRef> m_axGirls;
    std::vector<Member> m_axPlaced;
    std::vector<CLock> m_axLocks;
    CLock m_xIcons;
    std::optional<CStandIns> m_xStandIns;
    std::optional<CCrowd> m_xCrowd;
    std::optional<CStopOption> m_xStop;
    std::optional<CEventListener> m_xTeleported;
    CTaskMove m_xMove;
    CPrompt m_xPrompt{CPosingHelp};
    CLock m_xHold;
};
