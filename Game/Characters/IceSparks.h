// What her skates throw up from the ice: copies of two effects of her world for each foot, one of them for full speed.
#pragma once

#include <vector>

#include "Veltra/World/NodeAdvanced.h"

constexpr Name CFeet[] = {"j_leg_l4_balloffoot", "j_leg_r4_balloffoot"};

class CIceSparks {
public:
    void Begin(CVWorldNodeAdvanced& girl);  // none where her world lacks the effects
    void Update(float speed);               // once a frame
    void End();

private:
    struct Effect {
        ECNodeRef m_xNode;
        bool m_bFast;
    };
    std::vector<Effect> m_axEffects;
};
