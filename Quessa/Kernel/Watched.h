// For what others hold on to without keeping it.
#pragma once

#include <memory>

template <class T>
class qkWatched {
public:
    qkWatched() = default;
    qkWatched(const qkWatched&) {}  // a copy is another thing, which nobody watches yet
    qkWatched& operator=(const qkWatched&) { return *this; }

    // Null once this has gone.
    std::weak_ptr<T> Watch() {
        if (!m_pxThis) m_pxThis = {static_cast<T*>(this), [](T*) {}};
        return m_pxThis;
    }

    std::weak_ptr<const T> Watch() const { return const_cast<qkWatched*>(this)->Watch(); }

private:
    std::shared_ptr<T> m_pxThis;
};
