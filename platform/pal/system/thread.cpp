#include "pal/Thread.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace
{
std::atomic<std::thread::id> mainThread{std::this_thread::get_id()};

class Event : public Quenlark::Zorvexa::PAL::Thread::ZrEventObj
{
public:
    void signal() override
    {
        const std::lock_guard lock(m_mutex);
        m_signalled = true;
        m_changed.notify_all();
    }

    void reset() override
    {
        const std::lock_guard lock(m_mutex);
        m_signalled = false;
    }

    int wait(int milliseconds) override
    {
        std::unique_lock lock(m_mutex);
        const auto isSignalled = [this] { return m_signalled; };
        if (milliseconds < 0)
            m_changed.wait(lock, isSignalled);
        else if (!m_changed.wait_for(lock, std::chrono::milliseconds(milliseconds), isSignalled))
            return 1;
        return 0;
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    bool m_signalled = false;
};
} // namespace

namespace Quenlark::Zorvexa::PAL::Thread
{
bool isMainThread()
{
    return std::this_thread::get_id() == mainThread;
}

void initFPU() {}

ZrEventObj* ZrEventObj::newClass()
{
    return new Event;
}
} // namespace Quenlark::Zorvexa::PAL::Thread

void zr::becomeMainThread()
{
    mainThread = std::this_thread::get_id();
}
