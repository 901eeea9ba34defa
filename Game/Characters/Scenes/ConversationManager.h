// The played girl and somebody else talk, line by line, and the camera shows who speaks. Then another conversation may
// follow, a task be done, or one be offered.
#pragma once

#include <optional>
#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/Scenes/SceneRecords.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Veltra/World/Nodes/DataTable.h"

class CConversationManager : public CVWorldNodeDataTable, public CConversations {
public:
    CConversationManager() { m_bWantsUpdate = true; }

    void Unresolve() override;
    void Update() override;

    bool CanPlay(int conversation) const override;
    bool Play(int conversation) override;
    void Stop() override;
    int GetPlayingConversation() const override {
        return m_xRunning ? int(m_xRunning->m_pxRow->m_iConversation) : CNoConversation;
    }
    int GetTask(int conversation) const override;

private:
    enum class State { Talks, Asks, WaitsForAnswer, Ends };
    struct Running {
        const CECConversationDTHeader* m_pxRow;
        ECNodeRef m_xGirl, m_xOther;
        int m_iNumber;       // tells it from others of the same row
        size_t m_iLine = 0;  // that is spoken or comes next
        ECNodeRef m_xSpeaker = {};
        int m_iPromisedTask = CNoTask;  // that the player has taken: it begins when all has been said
        State m_eState = State::Talks;
        std::optional<bool> m_bAccepted = {};  // the city stands still meanwhile, and hears it once it goes on
        std::vector<CLock> m_axLocks = {};
        CHeldCamera m_xCamera = {};
    };

    const CECConversationDTHeader* FindRow(int conversation) const;
    // The promised task starts when all has been said. False: it can't begin, and the promise stays with the caller.
    bool Begin(int conversation, int promisedTask);
    void End();
    bool IsAt(int number, State state) const;
    void SayNext();
    void OnVoiceLineEvent(int number);  // the present line of that conversation is over
    void ShowSpeaker();
    void OnAllSaid();
    void OnConversationFinished(bool accepted);

    std::optional<Running> m_xRunning;
    int m_iCount = 0;
    std::vector<int> m_aiSilent;  // conversations without a word, since the last one that had any
};
