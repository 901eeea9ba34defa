// What is drawn between the nodes of a world: each callback has a priority among theirs.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

class CVRenderCallbacks {
public:
    enum class Place {
        Before,  // the nodes of its priority
        Behind,  // the nodes of its priority, and the callbacks with Before
    };

    // The id is for removing it; 0 takes the next free one. "onlyWithNodes": it doesn't run while no node of its
    // priority is drawn.
    int AddRenderCallback(int priority, Place place, std::function<void()> callback, int id = 0,
                          bool onlyWithNodes = false);
    bool RemoveRenderCallback(int id);  // false: no callback has this id

    // For each view: those that are due before a node of this priority is drawn, by rising priorities, and at last all
    // that are left.
    void Begin() { m_iNext = 0, m_xLast.reset(); }
    void RunBefore(int priority);
    void RunRest();

private:
    struct Entry {
        int m_iPriority;
        Place m_ePlace;
        std::function<void()> m_fnCallback;
        int m_iId;
        bool m_bOnlyWithNodes;
    };
    std::vector<Entry> m_axEntries;  // in the order in which they run
    void RunNext(std::optional<int> duePriority);

    int m_iNextId = 1;
    size_t m_iNext = 0;
    std::optional<int> m_xLast;  // priority of the node that was drawn last
};
