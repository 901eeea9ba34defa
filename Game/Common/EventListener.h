// Listens to an event as long as this object exists. The event may be created later.
#pragma once

#include <string>

#include "Quessa/Kernel/Events.h"

class CEventListener {
public:
    CEventListener(std::string_view event, qkEventCallback callback) : m_sEvent(event) {
        qkCreateEvent(event);
        m_iListener = qkAddEventCallback(event, std::move(callback));
    }
    CEventListener(const CEventListener&) = delete;
    ~CEventListener() {
        qkRemoveEventClient(m_iListener);
        qkDeleteEvent(m_sEvent);
    }

private:
    std::string m_sEvent;
    qkEventListener m_iListener;
};
