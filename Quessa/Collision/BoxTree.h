// Finds the boxes that another box meets, standing or moving.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "Quessa/Collision/Shape.h"

// True also when the boxes only touch.
inline bool qcBoxesMeet(const qcAABoxData& a, const qcAABoxData& b) {
    const qmVector &lowA = a.m_xMinimum, &highA = a.m_xMaximum, &lowB = b.m_xMinimum, &highB = b.m_xMaximum;
    return lowA.x <= highB.x && lowB.x <= highA.x && lowA.z <= highB.z && lowB.z <= highA.z && lowA.y <= highB.y &&
           lowB.y <= highA.y;
}
inline void qcAddToBox(qcAABoxData& box, const qmVector& point) {
    qmVector &low = box.m_xMinimum, &high = box.m_xMaximum;
    low.x = std::min(low.x, point.x), high.x = std::max(high.x, point.x);
    low.y = std::min(low.y, point.y), high.y = std::max(high.y, point.y);
    low.z = std::min(low.z, point.z), high.z = std::max(high.z, point.z);
}
inline void qcAddToBox(qcAABoxData& box, const qcAABoxData& other) {
    qcAddToBox(box, other.m_xMinimum);
    qcAddToBox(box, other.m_xMaximum);
}
inline qcAABoxData qcBoxAround(const qmVector& centre, float radius) {
    const qmVector reach{radius, radius, radius};
    return {centre - reach, centre + reach};
}

// A box that moves. Meets() tests the room that it passes through, which is less than the box around its whole way.
struct qcBoxSweep {
    qcBoxSweep(const qcAABoxData& box, const qmVector* motion);
    bool Meets(const qcAABoxData& box) const;

    qmVector m_xCentre, m_xHalfSize, m_xMotion{0, 0, 0};
};

// A binary tree over boxes that stay.
class qcBoxTree {
public:
    explicit qcBoxTree(std::span<const qcAABoxData> boxes = {});

    qcAABoxData Bounds() const { return m_axNodes.empty() ? qcAABoxData() : m_axNodes[0].m_xBox; }

    template <class Visit>
    void Find(const qcBoxSweep& sweep, const Visit& visit) const {
        if (!m_axNodes.empty()) Find(sweep, visit, 0);
    }

private:
    struct Node {
        qcAABoxData m_xBox;
        uint32_t m_iSecond = 0;  // the second child; the first one follows its parent in the list
        uint32_t m_iFirstItem = 0, m_iItems = 0;
    };

    struct Builder;

    template <class Visit>
    void Find(const qcBoxSweep& sweep, const Visit& visit, size_t number) const {
        const Node& node = m_axNodes[number];
        if (!sweep.Meets(node.m_xBox)) return;
        for (uint32_t i = 0; i < node.m_iItems; ++i) visit(m_aiItems[node.m_iFirstItem + i]);
        if (node.m_iItems > 0) return;
        Find(sweep, visit, number + 1);
        Find(sweep, visit, node.m_iSecond);
    }

    std::vector<Node> m_axNodes;
    std::vector<uint32_t> m_aiItems;
};
