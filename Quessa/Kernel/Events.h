// Named events: whoever knows the name can raise one, and every listener is called at once.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <typeinfo>

struct qkEvent {
    std::string_view m_sName, m_sText;

    // The struct that came with the event; null when it came with another type or with nothing.
    template <class T>
    const T* Data() const {
        return m_pxType && *m_pxType == typeid(T) ? static_cast<const T*>(m_pxData) : nullptr;
    }

    const void* m_pxData = nullptr;
    const std::type_info* m_pxType = nullptr;
};

// An event lives as long as somebody who created it.
void qkCreateEvent(std::string_view name);
bool qkDeleteEvent(std::string_view name);  // false: no such event
void qkShutdownEvents();

// A listener goes with its event, or earlier when it is removed; both may happen while it is being called.
// Its number is never used again, so it may also be removed when it is gone already.
using qkEventListener = uint32_t;
using qkEventCallback = std::function<void(const qkEvent&)>;
qkEventListener qkAddEventCallback(std::string_view name, qkEventCallback callback);  // 0: no such event
void qkRemoveEventClient(qkEventListener listener);
void qkFlushEventQueue(std::string_view name);  // removes all of an event
bool qkHasEventListener(std::string_view name);

// False when there is no such event.
bool qkRaiseEvent(const qkEvent& event);

inline bool qkGenerateEvent(std::string_view name, std::string_view text = {}) {
    return qkRaiseEvent({name, text});
}
template <class T>
bool qkGenerateEvent(std::string_view name, std::string_view text, const T& data) {
    return qkRaiseEvent({name, text, &data, &typeid(T)});
}

// True while a listener is being called.
bool qkIsRaisingEvent();
