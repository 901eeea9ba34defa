// Girls who copy another one's poses, each after a moment of her own.
#pragma once

#include <vector>

#include "Game/Characters/HubPlayer.h"

class CPoseEcho {
public:
    void Add(CHubPlayer& girl) { m_axGirls.push_back({girl.GetRef()}); }
    void Copy(int pose);  // the played girl's: she doesn't copy herself
    bool Update();        // once in each frame; true while any of them poses, or will

private:
    struct Girl {
        ECNodeRef m_xNode;
        int m_iPose = -1;  // that she is about to strike
        float m_fDelay = 0;
    };
    std::vector<Girl> m_axGirls;
};
