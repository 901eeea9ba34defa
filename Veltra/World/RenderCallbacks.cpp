/*
 * Runs callbacks between the drawn nodes from one list that is sorted by priority. m_iNext marks
 * the next one to run, and adding or removing an entry shifts it, so callbacks may change the list
 * while it is run.
 */
#include "Veltra/World/RenderCallbacks.h"

#include <algorithm>

int CVRenderCallbacks::AddRenderCallback(int priority, Place place, std::function<void()> callback, int id,
                                         bool onlyWithNodes) {
    // Among equal priorities a new entry goes after those with Before and ahead of those with
    // Behind, so the newest Behind runs first.
    auto comesLater = [&](const Entry& entry) {
        return entry.m_iPriority > priority || (entry.m_iPriority == priority && entry.m_ePlace == Place::Behind);
    };
    auto position = std::ranges::find_if(m_axEntries, comesLater);
    if (size_t(position - m_axEntries.begin()) < m_iNext) ++m_iNext;  // what is running stays the one that ran last
    if (id == 0) id = m_iNextId;
    m_iNextId = std::max(m_iNextId, id) + 1;
    m_axEntries.insert(position, {priority, place, std::move(callback), id, onlyWithNodes});
    return id;
}

bool CVRenderCallbacks::RemoveRenderCallback(int id) {
    auto position = std::ranges::find(m_axEntries, id, &Entry::m_iId);
    if (position == m_axEntries.end()) return false;
    if (size_t(position - m_axEntries.begin()) < m_iNext) --m_iNext;
    m_axEntries.erase(position);
    return true;
}

void CVRenderCallbacks::RunBefore(int priority) {
    while (m_iNext < m_axEntries.size()) {
        const Entry& entry = m_axEntries[m_iNext];
        // A Behind entry of priority 5 waits for a node of at least 6; a Before entry runs already
        // at 5.
        bool isDue = entry.m_ePlace == Place::Before ? priority >= entry.m_iPriority : priority > entry.m_iPriority;
        if (!isDue) break;
        RunNext(priority);
    }
    // Set after the loop, since RunNext still compares with the nodes that were drawn before.
    m_xLast = priority;
}

void CVRenderCallbacks::RunRest() {
    while (m_iNext < m_axEntries.size()) RunNext(m_xLast);
}

void CVRenderCallbacks::RunNext(std::optional<int> duePriority) {
    // The index moves on first, so that an entry that removes itself counts as passed and
    // RemoveRenderCallback steps the index back.
    const Entry& entry = m_axEntries[m_iNext++];
    bool hasNodes = entry.m_iPriority == duePriority || entry.m_iPriority == m_xLast;
    if (entry.m_bOnlyWithNodes && !hasNodes) return;
    auto callback = entry.m_fnCallback;  // it may add others, or remove itself
    callback();
}
