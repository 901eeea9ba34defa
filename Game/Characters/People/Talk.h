// What somebody has to say to the girl who talks to him: first the conversations of his list, one after another, then
// lines of his own. Before that he may remark something by himself.
#pragma once

#include <optional>

#include "Game/Characters/NPCChatter.h"
#include "Game/Common/EventListener.h"

class CNPC;
struct CECNPC;
enum CVPass : uint8_t;

class CNPCTalk {
public:
    CNPCTalk(CNPC& npc, const CECNPC& settings);

    void Update(bool isNear);  // once a frame: he may talk to her

    bool HasTopic() const;  // a conversation waits for her, or its task is under way
    bool m_bIsMarked = false;
    void DrawMarker(CVPass pass) const;  // above his head
    int m_iConversation = 0;             // of the list: the next one

private:
    int FindConversation() const;
    void PassConversation();
    void PassTask(int task);
    void Answer();

    CNPC& m_xNPC;
    const CECNPC& m_xSettings;
    std::optional<CNPCChatter> m_xChatter;
    CEventListener m_xTaskChanged;
};
