/*
 * Checks semaphores and a mutex between two threads, which take turns by signalling.
 */
#include "Quessa/Kernel/Thread.h"

#include <gtest/gtest.h>

TEST(Thread, SleepsUntilItIsSignalled) {
    qkSemaphore work = qkCreateSemaphore(), done = qkCreateSemaphore();
    qkMutex mutex = qkCreateMutex();
    qkThread thread = qkCreateThread([&] {
        qkLockMutex(mutex);
        qkSignalSemaphore(done);
        qkWaitSemaphore(work);
        qkUnlockMutex(mutex);
        qkSignalSemaphore(done);
    });
    ASSERT_TRUE(thread.joinable());
    // Returns only once the thread has locked the mutex, so the refused deletion doesn't depend on
    // timing.
    qkWaitSemaphore(done);
    EXPECT_FALSE(qkDeleteMutex(mutex)) << "the thread holds it";
    qkSignalSemaphore(work);
    qkWaitSemaphore(done);
    EXPECT_TRUE(qkDeleteMutex(mutex));
    qkDeleteSemaphore(work);
}
