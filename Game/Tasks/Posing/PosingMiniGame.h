// The base of the games in which girls pose together: a lesson, a party, a class. One begins where its task is, once
// for each time that this was taken; some may be played again later. Whatever ends it, all girls are where they were,
// and free.
#pragma once

#include "Game/Hub/MoveGirl.h"
#include "Game/Tasks/Posing/PosingCast.h"
#include "Game/Tasks/Posing/PosingGameRecords.h"
#include "Game/Tasks/Posing/PosingPointManager.h"
#include "Game/Tasks/TaskNode.h"

class CPosingMiniGame : public CTaskNode<CVWorldNodeGroup, CECPosingMiniGame>, public CPosingActivity {
public:
    CPosingMiniGame();
    void Leave() override;
    void Update() override;
    void Render(int pass, const CVPortalView* view) override;

    // ---- CTask
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    bool Complete() override;
    std::optional<float> WantsPhoto() override;
    void AfterCompletion() override;

protected:
    // ---- What each game does

    virtual bool HasAllGirls() const { return true; }
    // Where the game begins: by default the point at the first girl's place. Null: it can't begin.
    virtual const CPosingPoint* FindFirstPoint() const;
    virtual void SetUp() = 0;  // called when the screen is dark: puts the girls to their places
    virtual void Begin() = 0;  // called when the player sees them there
    virtual void Play() = 0;   // once in each frame from then on
    virtual std::u16string GetResult() const { return {}; }  // told to whoever has played it for the pleasure of it
    virtual void TidyUp() {}  // called when the screen is dark again, or the city is left

    // ---- For them

    CPosingPointManager& GetManager() const { return *CPosingPointManager::Find(GetWorld()); }
    CHubPlayer* GetGirl(size_t number) const;  // the played one first; null: there are not so many
    CHubPlayer* FindPartner() const;           // Quila, or Elowa when she is played; null: she isn't there
    void Place(CHubPlayer* girl, const ECNodeRef& place) { m_pxCast->Place(girl, place); }
    void AllowHelp() { m_pxCast->AllowHelp(); }
    void BeginTurn(bool withRows = false);  // of the played girl, at her place; without rows there is no clock
    void Hold(bool on);                     // on: the played girl doesn't pose until this is switched off
    bool IsHasty() const;                   // the player wants to pose, and hears that it isn't the time
    void Say(size_t line, CHubPlayer& speaker) const;  // says a line of the game's instructions

    // What its host says about it, one line after the other; nothing where his list has none.
    enum Remark { HostBegins = 1, HostYawns = 4, HostCounts = 5, HostWonders = 7, HostThanks = 8 };
    void LetHostSay(Remark remark, size_t line, const ECNodeRef& host) const;
    bool HasHeardAll();  // when nothing is left but the last words: whoever has read them may go on
    void InTheDark(std::function<void()> change, std::function<void()> then = {});

    // Above the girls: whose turn it is, or which pose was struck, and how the game ended. Hidden without a text.
    void ShowTurn(std::u16string_view text = {}) const { ShowText("Party Posing Pose Name", text); }
    void ShowOutcome(std::u16string_view text = {}) const { ShowText("Party Posing Results", text); }
    void ShowTexts(bool on) const;

    void Finish();  // ends the game, and completes its task

    // True when the game could not begin, while its task runs on.
    bool IsWaiting() const { return m_eState == State::Idle && IsActive() && !m_bDue; }
    void TryAgain() { m_bDue = true; }

    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

private:
    enum class State { Idle, Beginning, Playing, Ending };

    void SetState(State state);
    bool CanOpen();
    void Open();
    void GiveInstructions();
    void Close(std::function<void()> then = {});
    void ShowText(std::string_view node, std::u16string_view text) const;
    void Clear();
    void EnablePlaces(bool on) const;

    State m_eState = State::Idle;
    bool m_bDue = false;         // its task was taken, and it hasn't begun yet
    bool m_bOffered = false;     // also without its task
    bool m_bInstructed = false;  // until she gives the task up
    std::unique_ptr<CPosingCast> m_pxCast;
    std::vector<ECNodeRef> m_axGirls;
    std::unique_ptr<CMoveGirl> m_pxMove;
    std::optional<CStopOption> m_xStop;
    CPrompt m_xPrompt;
    CLock m_xHold;
};
