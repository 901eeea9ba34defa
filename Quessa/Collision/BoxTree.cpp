#include "Quessa/Collision/BoxTree.h"

#include <algorithm>
#include <numeric>

static constexpr float qmVector::*s_apfAxes[] = {&qmVector::x, &qmVector::y, &qmVector::z};

void qcAddToBox(qcBox& box, const qmVector& point) {
    for (float qmVector::*axis : s_apfAxes) {
        box.m_xMinimum.*axis = std::min(box.m_xMinimum.*axis, point.*axis);
        box.m_xMaximum.*axis = std::max(box.m_xMaximum.*axis, point.*axis);
    }
}

qcBoxSweep::qcBoxSweep(const qcBox& box, const qmVector* motion)
    : m_xCentre((box.m_xMinimum + box.m_xMaximum) * 0.5f), m_xHalfSize((box.m_xMaximum - box.m_xMinimum) * 0.5f) {
    if (motion) m_xMotion = *motion;
}

bool qcBoxSweep::Meets(const qcBox& box) const {
    float enter = 0, leave = 1;
    for (float qmVector::*axis : s_apfAxes) {
        float minimum = box.m_xMinimum.*axis - m_xHalfSize.*axis - m_xCentre.*axis;
        float maximum = box.m_xMaximum.*axis + m_xHalfSize.*axis - m_xCentre.*axis;
        float motion = m_xMotion.*axis;
        if (motion == 0) {
            if (minimum > 0 || maximum < 0) return false;
            continue;
        }
        float inverse = 1 / motion;
        enter = std::max(enter, std::min(minimum * inverse, maximum * inverse));
        leave = std::min(leave, std::max(minimum * inverse, maximum * inverse));
    }
    return enter <= leave;
}

qcBoxTree::qcBoxTree(std::span<const qcBox> boxes) : m_aiItems(boxes.size()) {
    std::iota(m_aiItems.begin(), m_aiItems.end(), 0);
    if (!boxes.empty()) Build(boxes, m_aiItems);
}

// Halves the items along the axis on which their middles lie furthest apart.
void qcBoxTree::Build(std::span<const qcBox> boxes, std::span<uint32_t> items) {
    constexpr size_t ItemsInLeaf = 2;
    size_t number = m_axNodes.size();
    Node node{boxes[items[0]]};
    auto middle = [&](uint32_t item) { return boxes[item].m_xMinimum + boxes[item].m_xMaximum; };
    qcBox middles{middle(items[0]), middle(items[0])};
    for (uint32_t item : items) {
        qcAddToBox(node.m_xBox, boxes[item].m_xMinimum);
        qcAddToBox(node.m_xBox, boxes[item].m_xMaximum);
        qcAddToBox(middles, middle(item));
    }
    m_axNodes.push_back(node);
    if (items.size() <= ItemsInLeaf) {
        m_axNodes[number].m_iFirstItem = uint32_t(items.data() - m_aiItems.data());
        m_axNodes[number].m_iItems = uint32_t(items.size());
        return;
    }
    qmVector size = middles.m_xMaximum - middles.m_xMinimum;
    float qmVector::*longest =
        *std::ranges::max_element(s_apfAxes, {}, [&](float qmVector::*axis) { return size.*axis; });
    size_t half = items.size() / 2;
    std::ranges::nth_element(items, items.begin() + ptrdiff_t(half), {},
                             [&](uint32_t item) { return middle(item).*longest; });
    Build(boxes, items.first(half));
    m_axNodes[number].m_iSecond = uint32_t(m_axNodes.size());
    Build(boxes, items.subspan(half));
}
