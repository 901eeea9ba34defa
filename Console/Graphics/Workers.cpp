#include "Console/Graphics/Workers.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace Console {

namespace {

// The caller works as well and waits only for helpers that have begun. So nobody waits for a core that is busy with
// something else, nor for threads that are missing in a forked process.
class Workers {
public:
    Workers() {
        for (int i = 1; i < int(std::thread::hardware_concurrency()); ++i) {
            std::thread([this, i] { Help(i); }).detach();
        }
    }

    void Run(int count, const std::function<void(int)>& work) {
        {
            std::lock_guard lock(m_xMutex);
            m_pxWork = &work;
            m_iCount = count;
            m_iNext = 0;
        }
        if (m_iLimit > 1) m_xBegin.notify_all();
        TakePieces(work);
        std::unique_lock lock(m_xMutex);
        m_pxWork = nullptr;
        m_xEnd.wait(lock, [this] { return m_iHelping == 0; });
    }

    std::atomic<int> m_iLimit = AllCores;

private:
    void TakePieces(const std::function<void(int)>& work) {
        for (int piece; (piece = m_iNext++) < m_iCount;) work(piece);
    }

    void Help(int number) {
        std::unique_lock lock(m_xMutex);
        for (;;) {
            m_xBegin.wait(lock, [&] { return m_pxWork && m_iNext < m_iCount && number < m_iLimit; });
            const std::function<void(int)>& work = *m_pxWork;
            ++m_iHelping;
            lock.unlock();
            TakePieces(work);
            lock.lock();
            if (--m_iHelping == 0) m_xEnd.notify_one();
        }
    }

    std::mutex m_xMutex;
    std::condition_variable m_xBegin, m_xEnd;
    const std::function<void(int)>* m_pxWork = nullptr;
    int m_iCount = 0, m_iHelping = 0;
    std::atomic<int> m_iNext = 0;
};

}  // namespace

// Never deleted: its threads wait in it until the program is gone.
static Workers& GetWorkers() {
    static Workers* workers = new Workers;
    return *workers;
}

void LimitCores(int count) {
    GetWorkers().m_iLimit = count;
}

void RunOnAllCores(int count, const std::function<void(int)>& work) {
    GetWorkers().Run(count, work);
}

}  // namespace Console
