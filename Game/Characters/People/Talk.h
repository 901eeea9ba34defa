// What somebody has to say to the girl who talks to him: first the conversations of his list, one after another, then
// lines of his own. Before that he may remark something by himself.
#pragma once

#include <optional>

#include "Game/Characters/NPCChatter.h"
#include "Game/Common/EventListener.h"

class CNPC;
struct CECNPC;

float CGetSightAngle(const CVWorldNode& girl, const CVWorldNode& other);  // 0: she faces it

class CNPCTalk {
public:
    CNPCTalk(CNPC& npc, const CECNPC& settings);

    // Once a frame. She is near, and he may react to her.
    void Update(bool seesGirl);

    bool HasNews() const;     // a task waits for her, maybe behind a chat
    int m_iConversation = 0;  // of the list: the next one. To be saved

private:
    int FindConversation(int following = 0) const;  // so many places behind the next one
    bool HasTopic() const;                          // a conversation waits for her, or its task is under way
    void PassConversation();
    void PassTask(int task);
    bool HasWords() const;
    bool LeadsToTask(int said) const;
    bool OfferAtPlace();
    int ChooseConversation() const;
    void Answer();

    CNPC& m_xNPC;
    const CECNPC& m_xSettings;
    std::optional<CNPCChatter> m_xChatter;
    bool m_bAsked = false;          // while somebody speaks: he answers after that
    bool m_bOffered = false;        // what a sign tells of, for which he may have sent for her: it came first
    int m_iSaid = CNoConversation;  // just now: she needn't ask again for the task that comes after it
    CEventListener m_xTaskChanged;
};
