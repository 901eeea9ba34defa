/*
 * Builds a binary tree over boxes that stay, and tests a moving box against a single one. Each box
 * is known by its index in the list that was passed in. The builder halves that list again and
 * again and writes every parent before its children, so the first child is always the next entry.
 * The search relies on this order, and on leaves alone having items.
 */
#include "Quessa/Collision/BoxTree.h"

#include <algorithm>

static constexpr float qmVector::*s_apfAxes[] = {&qmVector::x, &qmVector::y, &qmVector::z};

qcBoxSweep::qcBoxSweep(const qcAABoxData& box, const qmVector* motion)
    : m_xCentre((box.m_xMinimum + box.m_xMaximum) * 0.5f), m_xHalfSize((box.m_xMaximum - box.m_xMinimum) * 0.5f) {
    if (motion) m_xMotion = *motion;
}

// Grows the other box by the half size, so that the mover shrinks to a point that travels from 0
// along its motion. enter and leave are fractions of that way, held within 0 and 1. A box from 4
// to 6, a half size of 1 and a motion of 10 give 0.3 to 0.7 on that axis. The axes must share some
// moment; a single one, a mere touch, is enough.
bool qcBoxSweep::Meets(const qcAABoxData& box) const {
    float enter = 0, leave = 1;
    for (float qmVector::*axis : s_apfAxes) {
        float minimum = box.m_xMinimum.*axis - m_xHalfSize.*axis - m_xCentre.*axis;
        float maximum = box.m_xMaximum.*axis + m_xHalfSize.*axis - m_xCentre.*axis;
        float motion = m_xMotion.*axis;
        // Without motion there is nothing to divide by: the axis either rules the box out for good
        // or sets no limit.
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

// ---- The tree

namespace {
struct Item {
    uint32_t m_iNumber;
    qmVector m_xMiddle;
};
}  // namespace

// Splits the items in two along the axis on which their middles lie furthest apart.
static size_t Halve(std::span<Item> items) {
    qcAABoxData middles{items[0].m_xMiddle, items[0].m_xMiddle};
    for (const Item& item : items) qcAddToBox(middles, item.m_xMiddle);
    qmVector size = middles.m_xMaximum - middles.m_xMinimum;
    float qmVector::*longest =
        *std::ranges::max_element(s_apfAxes, {}, [&](float qmVector::*axis) { return size.*axis; });
    size_t half = items.size() / 2;
    // Splits by count, not by position, so neither half is empty even when all middles coincide,
    // and the recursion ends.
    std::ranges::nth_element(items, items.begin() + ptrdiff_t(half), {},
                             [&](const Item& item) { return item.m_xMiddle.*longest; });
    return half;
}

struct qcBoxTree::Builder {
    void Build(std::span<Item> items) {
        constexpr size_t ItemsInLeaf = 2;
        size_t number = m_xTree.m_axNodes.size();
        // Filled as a local copy, since the recursion grows the list and would invalidate a
        // reference into it. The blank entry added next keeps the parent's place ahead of its
        // children.
        Node node{m_axBoxes[items[0].m_iNumber]};
        m_xTree.m_axNodes.emplace_back();
        if (items.size() <= ItemsInLeaf) {
            node.m_iFirstItem = uint32_t(m_xTree.m_aiItems.size());
            node.m_iItems = uint32_t(items.size());
            for (const Item& item : items) {
                m_xTree.m_aiItems.push_back(item.m_iNumber);
                qcAddToBox(node.m_xBox, m_axBoxes[item.m_iNumber]);
            }
        } else {
            size_t half = Halve(items);
            Build(items.first(half));
            node.m_iSecond = uint32_t(m_xTree.m_axNodes.size());
            Build(items.subspan(half));
            for (size_t child : {number + 1, size_t(node.m_iSecond)})
                qcAddToBox(node.m_xBox, m_xTree.m_axNodes[child].m_xBox);
        }
        m_xTree.m_axNodes[number] = node;
    }

    qcBoxTree& m_xTree;
    std::span<const qcAABoxData> m_axBoxes;
};

qcBoxTree::qcBoxTree(std::span<const qcAABoxData> boxes) {
    std::vector<Item> items;
    // The sum is twice the middle, which does no harm because the middles are only compared with
    // each other.
    for (const qcAABoxData& box : boxes) items.push_back({uint32_t(items.size()), box.m_xMinimum + box.m_xMaximum});
    if (!items.empty()) Builder{*this, boxes}.Build(items);
}
