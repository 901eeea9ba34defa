// The played girl and somebody else talk, line by line, and the camera shows who speaks. Then another conversation may
// follow, a task be done, or one be offered.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Veltra/World/Nodes/DataTable.h"

class CSimulationObject;

// Whether she will do it, with its name and what it pays: a sum, at most a sum, or each pose; or before another one,
// which then makes room. False: nobody can ask.
bool CAskAboutTask(int task, std::function<void(bool yes)> whenAnswered);

class CConversationManager : public CVWorldNodeDataTable, public CConversations {
public:
    CConversationManager() { m_bWantsUpdate = true; }

    void Leave() override;
    void Update() override;

    bool CanStart(int conversation) const override;
    bool Start(int conversation, const CVWorldNode* about) override;
    bool StartAtPlace(const CVWorldNode& person) override;
    void Stop() override;
    int GetRunning() const override { return m_xRunning ? int(m_xRunning->m_pxRow->m_iConversation) : CNoConversation; }
    int GetTask(int conversation) const override;

private:
    enum class State { Talks, Asks, WaitsForAnswer, Ends };
    struct Running {
        const CECConversationDTHeader* m_pxRow;
        ECNodeRef m_xGirl, m_xOther;
        int m_iNumber;           // tells it from others of the same row
        size_t m_iLine = 0;      // that is spoken or comes next
        float m_fLineTime = 0;   // seconds
        bool m_bGoesOn = false;  // A was pressed
        ECNodeRef m_xSpeaker = {};
        int m_iPromisedTask = CNoTask;  // that the player has taken: it begins when all has been said
        State m_eState = State::Talks;
        std::vector<CLock> m_axLocks = {};
        CHeldCamera m_xCamera = {};
    };

    const CECConversationDTHeader* FindRow(int conversation) const;
    // The promised task starts when all has been said. False: it can't begin, and the promise stays with the caller.
    bool Begin(int conversation, int promisedTask, const CVWorldNode* about = nullptr);
    void End();
    bool IsAt(int number, State state) const;
    void SayNext();
    void ShowSpeaker();
    void OnAllSaid();
    void Answer(bool yes);

    std::optional<Running> m_xRunning;
    int m_iCount = 0;
    std::set<int> m_aiKnownOffers;  // the player has heard all that leads to the question
    std::vector<int> m_aiSilent;    // conversations without a word, since the last one that had any
};
