/*
 * Keeps the last sixteen blade positions as left and right edges and draws them as one triangle
 * strip.
 */
#include "Game/Characters/IceTrail.h"

#include <algorithm>

#include "Veltra/World/WorldMode.h"

constexpr size_t Length = 16;

void CIceTrail::Add(const qmVector& place, const qmVector& side, bool isCut) {
    // V flips between 0 and 1 from cut to cut, so the older cuts keep theirs when a new one goes
    // in front.
    const float v = m_axCuts.empty() ? 0 : 1 - m_axCuts.front().m_fV;
    m_axCuts.push_front({place + side, place - side, isCut, v});
    if (m_axCuts.size() > Length) m_axCuts.pop_back();
}

void CIceTrail::Draw() const {
    if (m_axCuts.size() < 2) return;
    constexpr int FadePerCut = 10;
    qdVertexBuffer<qdVertex>& strip = CVMode_World::LockVerts3D();
    for (size_t i = 0; i < m_axCuts.size(); ++i) {
        const Cut& cut = m_axCuts[i];
        // With 16 cuts the newest comes to 160 and is capped at 127, while the oldest gets 10.
        int alpha = cut.m_bCut ? std::min(127, FadePerCut * int(m_axCuts.size() - i)) : 0;
        qColour colour{255, 255, 255, uint8_t(alpha)};
        for (auto [corner, u] : {std::pair(cut.m_xLeft, 0.0f), {cut.m_xRight, 1.0f}}) {
            strip.push_back({.x = corner.x, .y = corner.y, .z = corner.z, .m_xColour = colour, .u = u, .v = cut.m_fV});
        }
    }
    CVMode_World::DrawVerts3D(strip.size(), QPRIM_TRISTRIP);
}
