// Hair and skirts swing behind who wears them: where a pose wants their ends, these arrive late and go too far.
#pragma once

#include <array>

#include "Veltra/Resources/ActorResource.h"

class CSwing {
public:
    // Turns the joints of what hangs, in a part that has its wearer's pose.
    void Update(const CVActorResource& wearer, CVActorResource& part);

private:
    struct End {
        qmVector m_xTarget, m_xLag, m_xSpeed;  // in the world
    };
    std::array<End, 5> m_axEnds;
};
