// The ring that turns above a girl's head: the player can go on as her, or has chosen her.
#pragma once

#include "Veltra/Records/NodeRef.h"

class CHalo {
public:
    CHalo() = default;  // nothing is seen
    explicit CHalo(ECNodeRef model) : m_xModel(std::move(model)) {}

    void Show(CVWorldNode* girl);  // null: over nobody
    void Update();                 // in each frame

private:
    ECNodeRef m_xModel, m_xGirl;
    float m_fTurn = 0;  // 0 to 1
};
