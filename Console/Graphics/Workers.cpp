#include "Console/Graphics/Workers.h"

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Console {

namespace {

class Workers {
public:
    explicit Workers(int helpers) {
        for (int i = 0; i < helpers; ++i) m_axThreads.emplace_back([this] { Help(); });
    }

    ~Workers() {
        {
            std::lock_guard lock(m_xMutex);
            m_bEnding = true;
        }
        m_xBegin.notify_all();
        for (std::thread& thread : m_axThreads) thread.join();
    }

    void Run(int count, const std::function<void(int)>& work) {
        {
            std::lock_guard lock(m_xMutex);
            m_pxWork = &work;
            m_iCount = count;
            m_iNext = 0;
            m_iBusy = int(m_axThreads.size());
            ++m_iRound;
        }
        m_xBegin.notify_all();
        TakePieces();
        std::unique_lock lock(m_xMutex);
        m_xEnd.wait(lock, [this] { return m_iBusy == 0; });
    }

private:
    void TakePieces() {
        for (int piece; (piece = m_iNext++) < m_iCount;) (*m_pxWork)(piece);
    }

    void Help() {
        std::unique_lock lock(m_xMutex);
        for (uint32_t round = 0;;) {
            m_xBegin.wait(lock, [&] { return m_bEnding || m_iRound != round; });
            if (m_bEnding) return;
            round = m_iRound;
            lock.unlock();
            TakePieces();
            lock.lock();
            if (--m_iBusy == 0) m_xEnd.notify_one();
        }
    }

    std::mutex m_xMutex;
    std::condition_variable m_xBegin, m_xEnd;
    const std::function<void(int)>* m_pxWork = nullptr;
    int m_iCount = 0, m_iBusy = 0;
    uint32_t m_iRound = 0;
    bool m_bEnding = false;
    std::atomic<int> m_iNext = 0;
    std::vector<std::thread> m_axThreads;
};

}  // namespace

static std::unique_ptr<Workers> s_pxWorkers;

void LimitCores(int count) {
    if (count == 0) count = int(std::max(1u, std::thread::hardware_concurrency()));
    s_pxWorkers = std::make_unique<Workers>(count - 1);
}

void RunOnAllCores(int count, const std::function<void(int)>& work) {
    if (!s_pxWorkers) LimitCores(0);
    s_pxWorkers->Run(count, work);
}

}  // namespace Console
