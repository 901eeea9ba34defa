// Threads, locks and semaphores: the standard library's own, under the layer's names.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <semaphore>
#include <system_error>
#include <thread>

#include "Quessa/Kernel/Log.h"

using qkThread = std::jthread;  // who deletes it waits until it has ended
using qkMutex = std::unique_ptr<std::recursive_mutex>;
using qkSemaphore = std::unique_ptr<std::counting_semaphore<>>;

// Runs the entry at once. Not joinable when there can't be one more thread.
[[nodiscard]] inline qkThread qkCreateThread(std::function<void()> entry) {
    try {
        return qkThread(std::move(entry));
    } catch (const std::system_error&) {
        return {};
    }
}

inline qkMutex qkCreateMutex() {
    return std::make_unique<std::recursive_mutex>();
}
inline void qkLockMutex(const qkMutex& mutex) {
    mutex->lock();
}
inline void qkUnlockMutex(const qkMutex& mutex) {
    mutex->unlock();
}
// False while another thread holds it: then it stays.
inline bool qkDeleteMutex(qkMutex& mutex) {
    if (!mutex->try_lock()) {
        qkPrintf("qkDeleteMutex: Mutex not deleted since it is still in used\n");
        return false;
    }
    mutex->unlock();
    mutex.reset();
    return true;
}

inline qkSemaphore qkCreateSemaphore() {
    return std::make_unique<std::counting_semaphore<>>(0);
}
inline void qkWaitSemaphore(const qkSemaphore& semaphore) {
    semaphore->acquire();
}
inline void qkSignalSemaphore(const qkSemaphore& semaphore) {
    semaphore->release();
}
inline void qkDeleteSemaphore(qkSemaphore& semaphore) {
    semaphore.reset();
}
