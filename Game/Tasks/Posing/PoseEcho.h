// Girls who copy another one's poses, each after a moment of her own.
#pragma once

#include <vector>

#include "Game/Characters/HubPlayer.h"

class CPoseEcho {
public:
    void Add(CHubPlayer& girl) { m_axGirls.push_back({girl.GetRef()}); }
    void Copy(int pose);  // all but the played girl strike this pose
    bool Update();        // once in each frame; true while any of them poses, or will

private:
    struct Girl {
        ECNodeRef m_xNode;
        int m_iPose = -1;  // the pose that she is about to strike; -1: none
        float m_fDelay = 0;
    };
    std::vector<Girl> m_axGirls;
};
