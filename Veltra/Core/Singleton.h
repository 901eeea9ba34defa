// What there is one of while the engine runs.
#pragma once

// Whoever constructs it makes it known to all; a test stands up just those that it needs.
template <class T>
class CVSingleton {
public:
    CVSingleton(const CVSingleton&) = delete;
    CVSingleton& operator=(const CVSingleton&) = delete;

    static T& Get() { return *s_pxInstance; }

protected:
    CVSingleton() { s_pxInstance = static_cast<T*>(this); }
    ~CVSingleton() { s_pxInstance = nullptr; }

private:
    static inline T* s_pxInstance = nullptr;
};
