// Objects that live as long as somebody holds them.
#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

#include "Quessa/Kernel/Heap.h"

// Holders keep a Ref. An object that is a member of another one, or stands on the stack, is never held by one.
class CVCounted : public qkHeapObject<qkModule::veCore> {
public:
    CVCounted() = default;
    virtual ~CVCounted() = default;

    // Holders are never copied.
    CVCounted(const CVCounted&) {}
    CVCounted& operator=(const CVCounted&) { return *this; }

protected:
    // Called when the last holder lets go.
    virtual void Destroy() { delete this; }

private:
    template <class T>
    friend class Ref;

    mutable int m_iRefCount = 0;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_pxObject(object) {
        if (object) ++Count(object);
    }
    Ref(const Ref& other) : Ref(other.m_pxObject) {}
    Ref(Ref&& other) noexcept : m_pxObject(std::exchange(other.m_pxObject, nullptr)) {}
    template <std::derived_from<T> U>
    Ref(const Ref<U>& other) : Ref(other.Get()) {}
    ~Ref() { Release(m_pxObject); }

    // The old object goes last: its end may look at this very holder.
    Ref& operator=(Ref other) noexcept {
        std::swap(m_pxObject, other.m_pxObject);
        return *this;
    }

    T* Get() const { return m_pxObject; }
    T* operator->() const { return m_pxObject; }
    T& operator*() const { return *m_pxObject; }
    explicit operator bool() const { return m_pxObject; }
    bool IsOnlyHolder() const { return m_pxObject && Count(m_pxObject) == 1; }

    bool operator==(const Ref& other) const { return m_pxObject == other.m_pxObject; }
    bool operator==(const T* object) const { return m_pxObject == object; }

private:
    static int& Count(const CVCounted* object) { return object->m_iRefCount; }
    static void Release(T* object) {
        if (!object) return;
        if (Count(object) > 1) {
            --Count(object);
            return;
        }
        // The last one stays counted, so that whoever holds the object for a moment while it goes doesn't end it again.
        static_cast<CVCounted*>(object)->Destroy();
    }

    T* m_pxObject = nullptr;
};

template <class T, class... Arguments>
Ref<T> MakeRef(Arguments&&... arguments) {
    return new T(std::forward<Arguments>(arguments)...);
}

// The same object as another class, or null when it is none of it.
template <class T, class U>
Ref<T> RefCast(const Ref<U>& object) {
    return dynamic_cast<T*>(object.Get());
}
