// Nodes in the order in which they came. They may come and go while the list is walked: who comes waits for the next
// walk, who goes is no longer visited.
#pragma once

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

class CVWorldNode;

class CVNodeList {
public:
    void Add(CVWorldNode* node) { m_apxNodes.push_back(node); }

    void Remove(const CVWorldNode* node) {
        auto place = std::ranges::find(m_apxNodes | std::views::reverse, node);
        if (place == m_apxNodes.rend()) return;
        if (m_iWalks > 0) {
            *place = nullptr;
            m_bGaps = true;
        } else {
            m_apxNodes.erase(place.base() - 1);
        }
    }

    template <class Visit>
    void ForEach(Visit visit) {
        ++m_iWalks;
        for (size_t i = 0, count = m_apxNodes.size(); i < count; ++i) {
            if (m_apxNodes[i]) visit(*m_apxNodes[i]);
        }
        if (--m_iWalks == 0 && std::exchange(m_bGaps, false)) std::erase(m_apxNodes, nullptr);
    }

    // Not during a walk.
    template <class Order>
    void Sort(Order order) {
        std::ranges::stable_sort(m_apxNodes, order);
    }

    CVWorldNode* GetFirst() const {
        auto first = std::ranges::find_if(m_apxNodes, [](const CVWorldNode* node) { return node; });
        return first == m_apxNodes.end() ? nullptr : *first;
    }

private:
    std::vector<CVWorldNode*> m_apxNodes;
    int m_iWalks = 0;
    bool m_bGaps = false;
};
