/*
 * Keeps listeners under the case-blind hash of an event's name and calls them at once, in the
 * order they were added. Creation is counted, so an event must be created before it can take
 * listeners, and it goes with its last user. Removing a listener takes it off its event's list and
 * marks it as well, because a raise that is under way works on a copy of that list.
 */
#include "Quessa/Kernel/Events.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <vector>

#include "Quessa/Kernel/NameHash.h"

namespace {
struct Listener {
    qkEventListener m_iNumber;
    qkEventCallback m_fnCallback;
    bool m_bRemoved = false;
};
struct Event {
    int m_iUsers = 0;
    std::vector<std::shared_ptr<Listener>> m_apxListeners;  // the oldest first
};
}  // namespace

static std::unordered_map<uint32_t, Event> s_axEvents;  // by name hash
static int s_iCallbacks = 0;                            // under way, one within the other

static Event* qkFindEvent(std::string_view name) {
    auto place = s_axEvents.find(qkStringCRCNoCase(name));
    return place == s_axEvents.end() ? nullptr : &place->second;
}

void qkCreateEvent(std::string_view name) {
    ++s_axEvents[qkStringCRCNoCase(name)].m_iUsers;
}

static void RemoveListeners(Event& event) {
    for (auto& listener : event.m_apxListeners) listener->m_bRemoved = true;
    event.m_apxListeners.clear();
}

bool qkDeleteEvent(std::string_view name) {
    Event* event = qkFindEvent(name);
    if (!event) return false;
    // Created twice, an event outlives the first deletion with its listeners: the count falls from
    // 2 to 1.
    if (--event->m_iUsers > 0) return true;
    RemoveListeners(*event);
    s_axEvents.erase(qkStringCRCNoCase(name));
    return true;
}

void qkShutdownEvents() {
    for (auto& [hash, event] : s_axEvents) RemoveListeners(event);
    s_axEvents.clear();
}

qkEventListener qkAddEventCallback(std::string_view name, qkEventCallback callback) {
    static qkEventListener s_iLast = 0;
    Event* event = qkFindEvent(name);
    if (!event) return 0;
    // Numbers start at 1, which leaves 0 free to mean that there is no such event.
    event->m_apxListeners.push_back(std::make_shared<Listener>(++s_iLast, std::move(callback)));
    return s_iLast;
}

void qkRemoveEventClient(qkEventListener listener) {
    for (auto& [hash, event] : s_axEvents) {
        auto place = std::ranges::find(event.m_apxListeners, listener, [](const auto& l) { return l->m_iNumber; });
        if (place == event.m_apxListeners.end()) continue;
        (*place)->m_bRemoved = true;
        event.m_apxListeners.erase(place);
        return;
    }
}

void qkFlushEventQueue(std::string_view name) {
    if (Event* event = qkFindEvent(name)) RemoveListeners(*event);
}

bool qkHasEventListener(std::string_view name) {
    const Event* event = qkFindEvent(name);
    return event && !event->m_apxListeners.empty();
}

bool qkRaiseEvent(const qkEvent& event) {
    const Event* found = qkFindEvent(event.m_sName);
    if (!found) return false;
    // A copy, since a callback may add and remove listeners, itself among them.
    std::vector<std::shared_ptr<Listener>> listeners = found->m_apxListeners;
    // Only the copy is used from here on, since a callback may delete the event that found points
    // to. The shared pointers keep a callback alive while it runs, even if it removes itself.
    // Listeners added meanwhile wait for the next raise.
    for (auto& listener : listeners) {
        if (listener->m_bRemoved) continue;
        // A count rather than a flag: when a callback raises another event, it goes from 2 back to
        // 1, and the outer call still shows.
        ++s_iCallbacks;
        listener->m_fnCallback(event);
        --s_iCallbacks;
    }
    return true;
}

bool qkIsRaisingEvent() {
    return s_iCallbacks > 0;
}
