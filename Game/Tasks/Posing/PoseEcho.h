// Girls who copy another one's poses, each after a moment of her own.
#pragma once

#include <vector>

#include "Game/Characters/HubPlayer.h"

class CPoseEcho {
public:
    void Copy(int pose, const std::vector<CHubPlayer*>& girls);
    void Update();  // once in each frame

private:
    struct Echo {
        ECNodeRef m_xGirl;
        int m_iPose;
        float m_fDelay;  // seconds
    };
    std::vector<Echo> m_axPending;
};
